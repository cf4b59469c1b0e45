/*
 * Draws recorded batches of quads with OpenGL ES 3 and manages the textures they use. tidy() opens
 * a frame: it advances the frame number, which selects the vertex buffer, and does a limited share
 * of the pending uploads and deletions. submit() then copies a recording's corners with send() and
 * draws its batches, while pass() runs a shader over a whole canvas. Storages with a texture form
 * a list from _first; upload() links them and forget() unlinks them. submit() binds the batches'
 * textures as they are, so they must be uploaded before.
 */
#include "scene/Backend.h"

#include "base/Log.h"

#include <GLES3/gl3.h>

#include <bit>

namespace dunmire {

namespace {

// Storage::free() reaches the backend through this pointer, so it is set before start() and reset
// at the very end of the destructor.
Painter::Backend* theBackend = nullptr;

// Source coordinates are quarters of a pixel. For kind.x below 4, bit 0 picks the right edge and
// bit 1 the lower one: a source from 40 to 80 covers pixels 10 to 20, and sampling is held between
// 10.5 and 19.5. From 4 on, source.xy is a single point with its fraction in source.zw.
// Multiplying the position by depth and passing depth as w leaves the place on the screen
// unchanged, but makes the texture coordinates interpolate in perspective.
const char* VERTEX_SHADER = R"(#version 300 es
uniform vec4 target;        // factor and offset from pixels to the GPU's coordinates
uniform vec2 quarters[SAMPLERS]; // per texture: a quarter of a pixel in texture coordinates
layout(location = 0) in vec2 position;
layout(location = 1) in vec4 source;
layout(location = 2) in vec4 color;
layout(location = 3) in uvec2 kind;
layout(location = 4) in float depth;
out highp vec2 at;
out lowp vec4 tint;
flat out highp vec4 within;
flat out lowp int place;
void main() {
    gl_Position = vec4((position * target.xy + target.zw) * depth, 0.0, depth);
    highp vec2 quarter = quarters[kind.y];
    if (kind.x < 4u) {
        at = vec2((kind.x & 1u) != 0u ? source.z : source.x, (kind.x & 2u) != 0u ? source.w : source.y) * quarter;
        // half a pixel inside, so that smoothing doesn't reach the neighbours in the atlas
        highp vec2 middle = (source.xy + source.zw) * 0.5;
        within = vec4(min(source.xy + 2.0, middle), max(source.zw - 2.0, middle)) * quarter.xyxy;
    } else {
        at = (source.xy + source.zw / 65536.0) * quarter;
        within = vec4(0.0, 0.0, 1.0, 1.0);
    }
    tint = color;
    place = int(kind.y);
}
)";

// PICK becomes a chain of comparisons, because GLSL ES 3.00 allows only constant indices into an
// array of samplers.
const char* FRAGMENT_SHADER = R"(#version 300 es
precision mediump float;
uniform sampler2D pictures[SAMPLERS];
in highp vec2 at;
in lowp vec4 tint;
flat in highp vec4 within;
flat in lowp int place;
out lowp vec4 color;
void main() {
    highp vec2 point = clamp(at, within.xy, within.zw);
    PICK
    color *= tint;
}
)";

// The corners come from gl_VertexID alone and land at (-1, -1), (3, -1) and (-1, 3), so no vertex
// buffer is needed.
const char* PASS_VERTEX_SHADER = R"(#version 300 es
out highp vec2 at;
void main() {
    // one triangle that covers the whole canvas
    at = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(at * 2.0 - 1.0, 0.0, 1.0);
}
)";

// An effect's code is appended to this text and must define shade().
const char* PASS_FRAGMENT_SHADER = R"(#version 300 es
precision highp float;
precision highp sampler2D;
uniform sampler2D picture;
uniform vec2 pixel;
uniform vec4 values[8];
in vec2 at;
out vec4 color;
vec4 shade(vec2 at);
void main() { color = shade(at); }
)";

// The search goes on behind the inserted text, so a replacement that contains `what` can't cause
// an endless loop.
std::string replaced(std::string text, std::string_view what, const std::string& with) {
    for (size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += with.size()) {
        text.replace(at, what.size(), with);
    }
    return text;
}

// A shader that fails to compile is logged, and the program's name is returned all the same. So
// callers that test the name don't compile it again every frame.
GLuint compile(const std::string& vertex, const std::string& fragment) {
    GLuint program = glCreateProgram();
    for (auto [kind, code] : {std::pair{GL_VERTEX_SHADER, &vertex}, std::pair{GL_FRAGMENT_SHADER, &fragment}}) {
        GLuint shader = glCreateShader(GLenum(kind));
        const char* text = code->c_str();
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        GLint done = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
        if (!done) {
            char reason[1000] = "";
            glGetShaderInfoLog(shader, sizeof(reason), nullptr, reason);
            logError(std::string("shader: ") + reason);
        }
        glAttachShader(program, shader);
        // This only marks the shader; it lives on until the program it is attached to is deleted.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}

}

struct Painter::Backend::Program {
    GLuint name = 0;
    GLint target = -1, quarters = -1;
};

// All names that belong to one OpenGL context, apart from those of the textures and their
// framebuffers. start() replaces the whole struct after a context loss.
struct Painter::Backend::Gl {
    GLsync drawn[2] = {}; ///< signalled when the last two frames are drawn
    // The index buffer is shared by the three streams. `empty` is a vertex array without
    // attributes, for pass().
    GLuint indices = 0, empty = 0;
    // The number of quads that the index buffer covers; it grows with the largest stream.
    size_t indexedQuads = 0;
    /// A vertex buffer. All corners of a frame go into one buffer, and three buffers take turns, so that
    /// writing neither waits for the GPU nor allocates memory.
    struct Stream {
        GLuint corners = 0, layout = 0;
        size_t used = 0, capacity = 0; ///< number of quads
    } streams[3];
    GLuint samplers[3] = {};
    Program programs[4]; ///< shader programs for batches of up to 1, 2, 4 and 8 textures
    struct Pass {
        GLuint name = 0;
        GLint pixel = -1, values = -1;
    };
    // The key is the address of the code, not its text. The same text at another address is
    // compiled again, and an address must not be reused for other code.
    std::unordered_map<const char*, Pass> passes;
};

Painter::Backend* Painter::Backend::current() { return theBackend; }

Painter::Backend::Backend() {
    theBackend = this;
    start();
}

void Painter::Backend::start() {
    _gl = std::make_unique<Gl>();
    glGenBuffers(1, &_gl->indices);
    glGenVertexArrays(1, &_gl->empty);
    for (Gl::Stream& stream : _gl->streams) {
        glGenBuffers(1, &stream.corners);
        glGenVertexArrays(1, &stream.layout);
        glBindVertexArray(stream.layout);
        glBindBuffer(GL_ARRAY_BUFFER, stream.corners);
        // A vertex array remembers its index buffer, so binding the layout in send() is enough to
        // select both.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _gl->indices);
        for (GLuint i = 0; i < 5; ++i) glEnableVertexAttribArray(i);
        auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Corner), offset(offsetof(Corner, x)));
        glVertexAttribPointer(1, 4, GL_UNSIGNED_SHORT, GL_FALSE, sizeof(Corner),
                              offset(offsetof(Corner, source)));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Corner), offset(offsetof(Corner, color)));
        // The shader declares this attribute as uvec2, which needs the integer variant of the
        // call; the colour above is scaled to the range 0 to 1 instead.
        glVertexAttribIPointer(3, 2, GL_UNSIGNED_BYTE, sizeof(Corner), offset(offsetof(Corner, corner)));
        glVertexAttribPointer(4, 1, GL_HALF_FLOAT, GL_FALSE, sizeof(Corner), offset(offsetof(Corner, depth)));
    }

    glGenSamplers(3, _gl->samplers);
    // The order must match the values of Smoothing, because submit() and pass() use them as
    // indices. A bound sampler overrides the texture's own filter settings.
    constexpr GLint smaller[] = {GL_NEAREST, GL_LINEAR, GL_LINEAR_MIPMAP_LINEAR};
    for (int i = 0; i < 3; ++i) {
        glSamplerParameteri(_gl->samplers[i], GL_TEXTURE_MIN_FILTER, smaller[i]);
        glSamplerParameteri(_gl->samplers[i], GL_TEXTURE_MAG_FILTER, i == 0 ? GL_NEAREST : GL_LINEAR);
        glSamplerParameteri(_gl->samplers[i], GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glSamplerParameteri(_gl->samplers[i], GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    }
    std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    for (const char* name : {"llvmpipe", "softpipe", "SwiftShader", "Software"})
        software |= renderer.find(name) != std::string_view::npos;
    // 180 MiB. Without a limit, tidy() doesn't call limitMemory().
    if (software) textureLimit = 180 << 20;
    // compile all programs now, because compiling takes longer than a frame
    for (int samplers = 1; samplers <= Recording::SAMPLERS; samplers *= 2) program(samplers);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glDisable(GL_DITHER);
}

Painter::Backend::~Backend() {
    spare.clear();
    _pool.clear();
    _expected.clear();
    while (_first) forget(*_first);
    // forget() has just moved the remaining textures to this list, so it is emptied after that
    // loop. Here everything goes at once, without the limit per frame. Names that are still 0 are
    // ignored by OpenGL.
    for (const Old& old : _old) glDeleteTextures(1, &old.texture);
    for (GLsync drawn : _gl->drawn) glDeleteSync(drawn);
    for (const Program& program : _gl->programs) glDeleteProgram(program.name);
    for (const auto& [code, pass] : _gl->passes) glDeleteProgram(pass.name);
    glDeleteSamplers(3, _gl->samplers);
    for (const Gl::Stream& stream : _gl->streams) {
        glDeleteVertexArrays(1, &stream.layout);
        glDeleteBuffers(1, &stream.corners);
    }
    glDeleteVertexArrays(1, &_gl->empty);
    glDeleteBuffers(1, &_gl->indices);
    theBackend = nullptr;
}

/// Called for a new OpenGL context. Names of the old context are invalid, so nothing is deleted.
void Painter::Backend::restore() {
    while (_first) {
        Texture::Storage& storage = *_first;
        // Otherwise forget() would delete this name in the new context, where it may belong to
        // something else. The texture names that it puts into _old are dropped below for the same
        // reason.
        storage.framebuffer = 0;
        forget(storage);
    }
    _old.clear();
    start();
}

const Painter::Backend::Program& Painter::Backend::program(int samplers) {
    // Rounds up to the next variant: three textures use the program for four.
    int variant = samplers <= 1 ? 0 : samplers <= 2 ? 1 : samplers <= 4 ? 2 : 3;
    Program& program = _gl->programs[variant];
    if (program.name) return program;

    int count = 1 << variant;
    // For two textures this gives "if (place == 0) color = texture(pictures[0], point); else color
    // = texture(pictures[1], point);". The last branch has no condition, so the colour is set in
    // every case.
    std::string pick;
    for (int i = 0; i < count; ++i) {
        auto place = std::to_string(i);
        if (i > 0) pick += "else ";
        if (i < count - 1) pick += "if (place == " + place + ") ";
        pick += "color = texture(pictures[" + place + "], point);\n    ";
    }
    auto define = [&](const char* code) { return replaced(code, "SAMPLERS", std::to_string(count)); };
    program.name = compile(define(VERTEX_SHADER), replaced(define(FRAGMENT_SHADER), "PICK", pick));
    program.target = glGetUniformLocation(program.name, "target");
    program.quarters = glGetUniformLocation(program.name, "quarters");
    // glUniform1iv() acts on the program in use. The texture units stay stored in the program, so
    // they are set just once.
    glUseProgram(program.name);
    GLint units[Recording::SAMPLERS];
    for (int i = 0; i < count; ++i) units[i] = i;
    glUniform1iv(glGetUniformLocation(program.name, "pictures"), count, units);
    return program;
}

// --- textures

/// Uploads the texture's remaining rows, or at least `most` bytes of them.
void Painter::Backend::upload(Texture::Storage& storage, size_t most) {
    if (storage.disposed || storage.sent == storage.height) return;
    const auto width = GLsizei(storage.width);
    const GLenum format = storage.format();
    glActiveTexture(GL_TEXTURE0);
    if (storage.texture) {
        glBindTexture(GL_TEXTURE_2D, storage.texture);
    } else {
        glGenTextures(1, &storage.texture);
        glBindTexture(GL_TEXTURE_2D, storage.texture);
        // A full chain of mipmaps down to 1 x 1: a longer side of 1024 needs 11 levels, one of 600
        // needs 10.
        const auto longer = unsigned(std::max(storage.width, storage.height));
        glTexStorage2D(GL_TEXTURE_2D, storage.mipmaps ? std::bit_width(longer) : 1, format ? format : GL_RGBA8,
                       width, storage.height);
        // The storage enters the list exactly when it gets a texture name; forget() relies on this
        // when it unlinks.
        storage.next = _first;
        storage.previous = nullptr;
        if (_first) _first->previous = &storage;
        _first = &storage;
        storage.shown = frame;
    }
    // compressed textures consist of blocks of four rows
    const int step = format ? 4 : 1, above = storage.sent;
    const auto bytes = [&] { return format ? storage.compressed.size() : storage.pixels.size(); };
    // Without pixels, refill() gets a chance to supply them. If it doesn't, the storage counts as
    // sent but blank, and clearing waits until the texture is drawn to or read. `sent` is set
    // before the callback, so an upload() of the same storage from inside it returns at once.
    if (bytes() == 0) {
        storage.blank = true;
        storage.sent = storage.height;
        if (storage.refill) storage.refill();
        if (bytes() == 0) return;
        storage.blank = false;
        storage.sent = 0;
        // refill() may have bound another texture.
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, storage.texture);
    }
    // The bytes of one row, or of one row of blocks, rounded up: a compressed texture 10 rows high
    // has three.
    const size_t stepBytes = bytes() / size_t((storage.height + step - 1) / step);
    // The + 1 guarantees progress even if one row exceeds `most`. A texture 1024 wide has 4096
    // bytes per row, so 2 MiB send 513 rows, and a height of 1024 takes two calls. The cap at the
    // height keeps the conversion to int in range.
    const size_t steps = std::min(most / stepBytes + 1, size_t(storage.height));
    storage.sent = std::min(storage.height, above + int(steps) * step);
    const GLsizei rows = storage.sent - above;
    const size_t from = size_t(above / step) * stepBytes;
    if (format)
        glCompressedTexSubImage2D(GL_TEXTURE_2D, 0, 0, above, width, rows, format,
                                  GLsizei(size_t((rows + 3) / 4) * stepBytes), &storage.compressed[from]);
    else
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, above, width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        &storage.pixels[from]);
    if (storage.sent < storage.height) return;
    // Mipmaps are derived from level 0, so they have to wait for its last row.
    if (storage.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    if (!storage.kept) storage.dropPixels();
}

void Painter::Backend::write(Texture::Storage& storage, int x, int y, int width, int height,
                             const uint8_t* pixels) {
    // Creates the texture if necessary, and sends pending rows first, as they would overwrite the
    // new pixels later.
    upload(storage);
    storage.blank = false; // clearing it first would make this call wait for the GPU
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, storage.texture);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

// Takes the texture from a storage that may be used again: with `sent` at 0, the next upload()
// makes a new one. The old texture is only queued here, and tidy() deletes it.
void Painter::Backend::forget(Texture::Storage& storage) {
    if (storage.framebuffer) glDeleteFramebuffers(1, &storage.framebuffer);
    if (storage.texture) {
        _old.push_back({storage.texture, storage.bytesOnGpu()});
        (storage.previous ? storage.previous->next : _first) = storage.next;
        if (storage.next) storage.next->previous = storage.previous;
    }
    storage.texture = storage.framebuffer = 0;
    storage.sent = 0;
    storage.next = storage.previous = nullptr;
    storage.batch = 0;
    std::fill_n(storage.places, 3, 0);
}

void Texture::Storage::free() {
    // Unlike forget() alone, this is final: upload() ignores a disposed storage.
    disposed = true;
    refill = nullptr;
    dropPixels();
    if (texture) Painter::Backend::current()->forget(*this);
}

size_t Painter::Backend::textureBytes() const {
    size_t bytes = 0;
    // Forgotten textures still take memory until tidy() deletes them.
    for (const Old& old : _old) bytes += old.bytes;
    for (const Texture::Storage* storage = _first; storage; storage = storage->next)
        bytes += storage->bytesOnGpu();
    return bytes;
}

Ref<Texture::Storage> Painter::Backend::canvas(int width, int height) {
    // A single holder means that just the pool has the canvas. The returned reference raises the
    // count, so a second request in the same frame gets another canvas. The size must match
    // exactly.
    auto free = std::find_if(_pool.begin(), _pool.end(), [&](const auto& pooled) {
        return pooled->holders() == 1 && pooled->width == width && pooled->height == height;
    });
    if (free == _pool.end()) free = _pool.insert(free, make<Texture::Storage>(width, height));
    (*free)->blank = true;
    (*free)->shown = frame;
    return *free;
}

// Makes the content real before it is read: pending rows are sent, and a postponed clear is
// carried out.
void Painter::Backend::settle(Texture::Storage& storage) {
    upload(storage);
    if (storage.blank) clear(&storage, storage.width, storage.height, 0, 0);
}

void Painter::Backend::tidy() {
    // wait for the last frame but one: without vsync, frames would queue up faster than the GPU draws them
    GLsync& drawn = _gl->drawn[++frame % 2];
    if (drawn) {
        constexpr GLuint64 second = 1000000000;
        // The flag makes sure that the fence reaches the GPU; without it the wait could last the
        // full second.
        glClientWaitSync(drawn, GL_SYNC_FLUSH_COMMANDS_BIT, second);
        glDeleteSync(drawn);
    }
    drawn = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    _gl->streams[frame % std::size(_gl->streams)].used = 0;

    constexpr unsigned patience = 60;
    // Canvases not shown for more than 60 frames lose their texture; then those that nobody else
    // holds leave the pool.
    for (const auto& pooled : _pool) {
        if (frame - pooled->shown > patience) forget(*pooled);
    }
    std::erase_if(_pool, [](const auto& pooled) { return pooled->holders() == 1 && !pooled->texture; });

    if (textureLimit < SIZE_MAX) limitMemory();
    // the lobby and a machine exchange hundreds of megabytes, so each frame uploads and frees only a few
    constexpr size_t MOST_SENT = 2 << 20, MOST_FREED = 16 << 20;
    // The sum is tested before each deletion, so even a texture above 16 MiB goes in a single
    // frame.
    for (size_t freed = 0; !_old.empty() && freed < MOST_FREED; _old.pop_back()) {
        freed += _old.back().bytes;
        glDeleteTextures(1, &_old.back().texture);
    }
    // Skips entries that are disposed, complete or held by the queue alone, then sends a share of
    // the first wanted one and stops. isWanted is computed beforehand, because pop_front() may
    // destroy the storage.
    while (!_expected.empty()) {
        Texture::Storage& next = *_expected.front();
        const bool isWanted = next.holders() > 1 && !next.disposed && next.sent < next.height;
        if (isWanted) upload(next, MOST_SENT);
        if (!isWanted || next.sent == next.height) _expected.pop_front();
        if (isWanted) break;
    }
}

/// Releases atlases that have been out of sight for a while, such as a closed popup's, if textures take more
/// than the limit. They are loaded again when they are shown again, which can take longer than a frame. So only
/// software renderers have a limit: they hold textures in main memory.
void Painter::Backend::limitMemory() {
    constexpr unsigned patience = 200;
    const auto bytes = [](const Texture::Storage* storage) {
        return size_t(storage->width) * size_t(storage->height) * 4;
    };
    // each copy will soon have a texture of its size beside it
    const size_t copies = Texture::Storage::copies;
    size_t total = 2 * copies;
    for (const Texture::Storage* storage = _first; storage; storage = storage->next) total += bytes(storage);
    if (total <= textureLimit) return;
    std::vector<Texture::Storage*> unseen;
    for (Texture::Storage* storage = _first; storage; storage = storage->next) {
        // Only a complete atlas that refill() can bring back may be released.
        const bool canReturn = storage->packed && storage->refill && storage->sent == storage->height;
        if (canReturn && frame - storage->shown > patience) unseen.push_back(storage);
    }
    // the smallest first, because they are loaded again the fastest
    std::ranges::sort(unseen, {}, bytes);
    for (Texture::Storage* storage : unseen) {
        if (total <= textureLimit) break;
        // while nothing is loading, a large atlas isn't released for a small excess
        if (copies == 0 && bytes(storage) > total - textureLimit) break;
        total -= bytes(storage);
        forget(*storage);
    }
}

// --- drawing

void Painter::Backend::bind(Texture::Storage* target, int width, int height) {
    // The texture has to exist before it can be attached to a framebuffer. No target means the
    // window, framebuffer 0.
    if (target) upload(*target);
    if (target && !target->framebuffer) {
        glGenFramebuffers(1, &target->framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, target->framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target->texture, 0);
    } else {
        glBindFramebuffer(GL_FRAMEBUFFER, target ? target->framebuffer : 0);
    }
    glViewport(0, 0, width, height);
}

void Painter::Backend::clear(Texture::Storage* target, int width, int height, Color color, float alpha) {
    bind(target, width, height);
    // glClear() respects the scissor, which submit() leaves enabled.
    glDisable(GL_SCISSOR_TEST);
    // The channels are multiplied by alpha, as blending expects: 0xFF8000 at alpha 0.5 gives red
    // 0.5 and green 0.25.
    auto channel = [&](int shift) { return float(color >> shift & 255) / 255 * alpha; };
    glClearColor(channel(16), channel(8), channel(0), alpha);
    glClear(GL_COLOR_BUFFER_BIT);
    // Has to follow bind(), whose upload() can set the flag.
    if (target) target->blank = false;
}

/// Copies the corners to the GPU and binds their buffer. Returns the index of the first quad in the buffer.
size_t Painter::Backend::send(const Recording& recording) {
    Gl::Stream& stream = _gl->streams[frame % std::size(_gl->streams)];
    size_t quads = recording.used / 4;
    glBindVertexArray(stream.layout);
    glBindBuffer(GL_ARRAY_BUFFER, stream.corners);
    // When the buffer is full, it gets new memory and starts at 0. Draw calls already issued keep
    // the old memory, so their corners stay intact.
    if (stream.used + quads > stream.capacity) {
        stream.used = 0;
        stream.capacity = std::max(quads + quads / 2, size_t(4096));
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(stream.capacity * 4 * sizeof(Corner)), nullptr,
                     GL_STREAM_DRAW);
    }
    // Each quad has two triangles that share corners 1 and 2: the second quad uses 4, 5, 6 and 6,
    // 5, 7. The indices depend on nothing but the quad's number, so they change only when the
    // buffer grows.
    if (stream.capacity > _gl->indexedQuads) {
        _gl->indexedQuads = stream.capacity;
        std::vector<uint32_t> indices(_gl->indexedQuads * 6);
        constexpr uint32_t pattern[] = {0, 1, 2, 2, 1, 3};
        for (size_t i = 0; i < indices.size(); ++i) indices[i] = uint32_t(i / 6 * 4) + pattern[i % 6];
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
    }
    // unsynchronized, because tidy() has waited until the GPU has drawn this buffer's last frame
    auto bytes = GLsizeiptr(recording.used * sizeof(Corner));
    void* target = glMapBufferRange(GL_ARRAY_BUFFER, GLintptr(stream.used * 4 * sizeof(Corner)), bytes,
                                    GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT | GL_MAP_UNSYNCHRONIZED_BIT);
    if (target) std::memcpy(target, recording.corners.get(), size_t(bytes));
    glUnmapBuffer(GL_ARRAY_BUFFER);
    return std::exchange(stream.used, stream.used + quads);
}

void Painter::Backend::submit(Recording& recording, Statistics& statistics) {
    if (recording.used == 0) return;
    if (recording.target && recording.target->blank)
        clear(recording.target, recording.width, recording.height, 0, 0);
    else
        bind(recording.target, recording.width, recording.height);

    const size_t quads = recording.used / 4, start = send(recording);
    glEnable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    const bool onWindow = !recording.target;
    // Starts empty for each recording, because the factors in `target` depend on its size.
    const Program* used = nullptr;
    auto mixing = Mixing::none;
    for (size_t i = 0; i < recording.batches.size(); ++i) {
        const Recording::Batch& batch = recording.batches[i];
        // A batch stores just its first quad and ends where the next one begins.
        size_t end = i + 1 < recording.batches.size() ? recording.batches[i + 1].first : quads;
        if (end == batch.first || batch.clip.empty()) continue;

        const Program& program = this->program(batch.samplers);
        if (used != &program) {
            used = &program;
            glUseProgram(program.name);
            // row 0 is the top of a texture, but the bottom of the window
            float x = 2 / float(recording.width), y = (onWindow ? -2 : 2) / float(recording.height);
            // On a window 800 wide, x = 0 becomes -1 and x = 800 becomes 1; y = 0 becomes 1, the
            // upper edge.
            glUniform4f(program.target, x, y, -1, onWindow ? 1 : -1);
        }
        float quarters[Recording::SAMPLERS * 2];
        for (int place = 0; place < batch.samplers; ++place) {
            const Texture::Storage& storage = *batch.storages[size_t(place)];
            glActiveTexture(GLenum(GL_TEXTURE0 + place));
            glBindTexture(GL_TEXTURE_2D, storage.texture);
            auto smoothing = batch.smoothings[size_t(place)];
            // Without mipmaps, a texture is incomplete for a trilinear sampler and would read as
            // black.
            if (smoothing == Smoothing::trilinear && !storage.mipmaps) smoothing = Smoothing::bilinear;
            glBindSampler(GLuint(place), _gl->samplers[int(smoothing)]);
            quarters[place * 2] = 0.25f / float(storage.width);
            quarters[place * 2 + 1] = 0.25f / float(storage.height);
        }
        glUniform2fv(program.quarters, batch.samplers, quarters);
        if (i == 0 || batch.mixing != mixing) {
            mixing = batch.mixing;
            // Colours are already multiplied by alpha, so `normal` adds the source in full.
            // `erase` and `cut` add no colour: they keep the canvas where the source is
            // transparent or opaque, respectively.
            switch (mixing) {
            case Mixing::normal: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA); break;
            case Mixing::multiply: glBlendFunc(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA); break;
            case Mixing::screen: glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_COLOR); break;
            case Mixing::erase: glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_ALPHA); break;
            case Mixing::overlay: glBlendFunc(GL_SRC_ALPHA, GL_DST_ALPHA); break;
            case Mixing::none: glBlendFunc(GL_ONE, GL_ZERO); break;
            case Mixing::cut: glBlendFunc(GL_ZERO, GL_SRC_ALPHA); break;
            }
        }
        const PixelRect& clip = batch.clip;
        // The window's scissor counts from the bottom: with a height of 600, a clip from 100 to
        // 250 starts at 350.
        glScissor(clip.left, onWindow ? recording.height - clip.bottom : clip.top, clip.right - clip.left,
                  clip.bottom - clip.top);
        // The offset is in bytes: start 100 and first 20 give 120 * 6 * 4 = 2880.
        glDrawElements(GL_TRIANGLES, GLsizei((end - batch.first) * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>((start + batch.first) * 6 * sizeof(uint32_t)));
        ++statistics.drawCalls;
        statistics.textures += batch.samplers;
    }
    statistics.quads += int(quads);
}

void Painter::Backend::pass(Texture::Storage& target, const Shader& shader, Texture::Storage& source,
                            std::span<const float> values) {
    Gl::Pass& pass = _gl->passes[shader.code];
    if (!pass.name) {
        pass.name = compile(PASS_VERTEX_SHADER, std::string(PASS_FRAGMENT_SHADER) + shader.code);
        pass.pixel = glGetUniformLocation(pass.name, "pixel");
        pass.values = glGetUniformLocation(pass.name, "values");
    }
    // Must precede bind(), because clearing a blank source binds the source's own framebuffer.
    // Source and target must differ, since OpenGL doesn't define reading the texture being drawn
    // to.
    settle(source);
    bind(&target, target.width, target.height);
    // The triangle replaces every pixel, so a postponed clear is unnecessary.
    target.blank = false;
    glUseProgram(pass.name);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, source.texture);
    glBindSampler(0, _gl->samplers[int(Smoothing::bilinear)]);
    glUniform2f(pass.pixel, 1 / float(source.width), 1 / float(source.height));
    // Missing values are 0, and those beyond 32 are ignored.
    float filled[32] = {};
    std::copy_n(values.begin(), std::min(values.size(), std::size(filled)), filled);
    glUniform4fv(pass.values, 8, filled);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    glBindVertexArray(_gl->empty);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

Bitmap Painter::Backend::read(Texture::Storage* target, int width, int height) {
    Bitmap bitmap{width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    if (target) settle(*target);
    bind(target, width, height);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
    // OpenGL returns the window's lowest row first, so the rows are swapped in pairs; the middle
    // row of an odd height stays. Canvases already have their top row first.
    if (!target) {
        size_t row = size_t(width) * 4;
        for (int y = 0; y < height / 2; ++y) {
            auto upper = bitmap.pixels.begin() + ptrdiff_t(row * size_t(y));
            std::swap_ranges(upper, upper + ptrdiff_t(row),
                             bitmap.pixels.end() - ptrdiff_t(row * size_t(y + 1)));
        }
    }
    for (size_t i = 0; i < bitmap.pixels.size(); i += 4) {
        uint8_t* pixel = &bitmap.pixels[i];
        // additive pixels have colour but alpha 0, so their alpha is taken from their brightness
        int alpha = std::max({pixel[0], pixel[1], pixel[2], pixel[3]});
        if (!target) alpha = 255;
        // Undoes the multiplication by alpha, rounded: 64 at alpha 128 becomes (16320 + 64) / 128
        // = 128. No channel exceeds alpha here, so the result is at most 255; alpha 0 would divide
        // by zero.
        if (alpha != 255 && alpha != 0) {
            for (int channel = 0; channel < 3; ++channel) {
                pixel[channel] = uint8_t((pixel[channel] * 255 + alpha / 2) / alpha);
            }
        }
        pixel[3] = uint8_t(alpha);
    }
    return bitmap;
}

}
