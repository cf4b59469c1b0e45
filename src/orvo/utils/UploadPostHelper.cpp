/*
 * Joins text fields, a file and a closing "Upload" field into one multipart body in memory. The
 * parts are separated by a boundary that the runtime stores, so the body and the request's header
 * agree.
 */
#include "orvo/utils/UploadPostHelper.h"

#include "base/Loose.h"
#include "orvo/engine/Runtime.h"

namespace dunmire {

namespace {

/// Puts a name in quotation marks and escapes the characters that would end it.
std::string quoted(std::string_view name) {
    std::string text = "\"";
    for (char c : name) {
        switch (c) {
        case '"': text += "%22"; break;
        case '\r': text += "%0D"; break;
        case '\n': text += "%0A"; break;
        default: text += c;
        }
    }
    return text + '"';
}

}

const std::string& UploadPostHelper::getBoundary() {
    // Only the first call adds letters; later ones find 32 characters and return the same text.
    std::string& boundary = Runtime::current().uploadBoundary;
    while (boundary.size() < 32) boundary += char('a' + Runtime::current().random.index(25));
    return boundary;
}

std::string UploadPostHelper::getPostData(Upload upload) {
    // In the body two hyphens precede the boundary; the content type has it without them.
    const std::string line = "\r\n", delimiter = "--" + getBoundary();
    const std::string disposition = delimiter + line + "Content-Disposition: form-data; name=";
    upload.parameters.set("Filename", upload.fileName);

    std::string body;
    // The empty line ends a part's headers. Only names are escaped; values go in as they are.
    for (const auto& [name, value] : upload.parameters.entries())
        body += disposition + quoted(name) + line + line + toText(value) + line;
    body += disposition + quoted(upload.uploadDataFieldName) + "; filename=" + quoted(upload.fileName) + line;
    body += "Content-Type: application/octet-stream" + line + line;
    body += upload.bytes;
    // two line breaks, because the image service expects them
    body += line + line;
    body += disposition + quoted("Upload") + line + line + "Submit Query" + line;
    // Two more hyphens mark the end of the body.
    return body + delimiter + "--";
}

}
