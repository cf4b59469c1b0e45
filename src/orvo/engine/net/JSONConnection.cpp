/*
 * Collects commands into a packet, posts it as a form field holding JSON, and hands each answer to
 * the service with its number. call() starts a wait for the next frame, which sends the packet to
 * the gateway or, in debug mode, lets the services answer after a delay. _isBusy is set from the
 * start of that wait until finish() has seen every answer, and commands called meanwhile gather
 * for the next packet. Services and listeners may disconnect or release the connection while they
 * are called, so the loops compare _session and hold a reference to the connection.
 */
#include "orvo/engine/net/JSONConnection.h"

#include "base/Guard.h"
#include "base/Json.h"
#include "base/Redact.h"
#include "base/Url.h"
#include "orvo/engine/EngineEvents.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/net/Service.h"
#include "orvo/utils/decodeText.h"

#include <stdexcept>

namespace dunmire {

namespace {

constexpr double LOCAL_ANSWER = 500;
// 32 << 20 is 33,554,432, so about 32 million bytes.
constexpr size_t LARGEST_ANSWER = 32 << 20;
/// Timeout in milliseconds. Services with a shorter timeout have their own timer; a spin waits for half a
/// minute.
constexpr double PATIENCE = 60000;

/// A service that calls the two functions of registerCallback().
class DefaultService : public Service {
public:
    DefaultService(int cmdId, IConnection::OnResult onResult, IConnection::DebugService debugService)
        : Service(cmdId), _onResult(std::move(onResult)), _getDebugData(std::move(debugService)) {}
    void onResult(int error, const Value& data) override {
        if (_onResult) _onResult(error, data);
    }
    // Without a debug function the result is an empty Value, which doDebugService() reports as a
    // missing service.
    Value getDebugData(const Value& data) override { return _getDebugData ? _getDebugData(data) : Value(); }

private:
    IConnection::OnResult _onResult;
    IConnection::DebugService _getDebugData;
};

Value parsed(const std::string& json) {
    auto value = parseJson(json);
    // The message is redacted first, because it may quote the text that was parsed.
    if (!value) throw std::runtime_error(redactText(value.error()));
    return *value;
}

}

JSONConnection::JSONConnection(std::string gateway, bool debugMode)
    : _gateway(std::move(gateway)), _debugMode(debugMode), _timers(Runtime::current().engine.timers()) {
    // Both commands capture this, so the destructor has to unregister them. The returned numbers
    // say which registration to remove.
    _commands[0] = Console::registerCommand(
        "call", {2, [this](const Value& args) { call(toInt32(args[0]), parsed(toText(args[1]))); }});
    _commands[1] = Console::registerCommand(
        "sendPackage", {1, [this](const Value& args) {
                            const Value packet = parsed(toText(args[0]));
                            if (_isBusy)
                                return Console::println("connection is busy, try it later.", LogType::WARNING);
                            // Skips _packet and start(), so it has to mark the connection busy
                            // itself. The packet goes to the gateway even in debug mode.
                            _isBusy = true;
                            sendData(packet);
                        }});
}

JSONConnection::~JSONConnection() {
    for (const auto& [id, service] : _service) service->unregister();
    // The services are released in any case, but the console commands only while a Runtime exists.
    if (!Runtime::exists()) return;
    Console::unregisterCommand("call", _commands[0]);
    Console::unregisterCommand("sendPackage", _commands[1]);
}

// --- session

void JSONConnection::connect() {
    Console::println(fmt::format("connect to {} , debugMode = {}", _gateway, _debugMode));
    // Nothing is opened here. The flag only allows sendData() to post.
    _connected = true;
}

void JSONConnection::disconnect() {
    // Tells a loop that is passing out answers, and may have led to this call, to stop after the
    // current command.
    ++_session;
    _isBusy = _connected = false;
    // The map is emptied before the services are told, so that a service which calls back here
    // can't disturb the loop.
    for (const auto& [id, service] : std::exchange(_service, {})) service->unregister();
    _packet.clear();
    if (_job) std::exchange(_job, nullptr)->cancel();
    _timers.end();
    // Needed if the frame that should send the packet hasn't come yet.
    stopWaiting();
}

void JSONConnection::initialize(const Value& token, const Value& ssid) {
    _packet.setToken(token);
    _packet.setSessionId(ssid);
}

// --- services

void JSONConnection::registerCallback(int cmdId, OnResult onResult, DebugService debugService) {
    registerService(make<DefaultService>(cmdId, std::move(onResult), std::move(debugService)));
}

void JSONConnection::registerService(Ref<Service> service) {
    service->_net = this;
    // A later service with the same number takes the place of the earlier one.
    _service[service->cmdId()] = service;
}

void JSONConnection::unregisterService(int cmdId) {
    // The service has left the map when it is told, but the extracted node keeps it alive for the
    // call. An unknown number does nothing.
    if (auto service = _service.extract(cmdId)) service.mapped()->unregister();
}

Service* JSONConnection::getService(int cmdId) const {
    auto service = _service.find(cmdId);
    return service == _service.end() ? nullptr : service->second.get();
}

// --- sending

void JSONConnection::call(int cmdId, const Value& data) {
    // The command isn't in the packet yet, so it is announced as 1; otherwise an empty packet
    // would look like nothing to send. If the connection is busy, the command is still added and
    // goes out after finish().
    start(1);
    _packet.addCommand(Command::pack(cmdId, data));
}

/// Sends the packet in the next frame, so that it can contain all commands of this one. It doesn't use a timer,
/// because timers may run several times between two frames while files are loading.
void JSONConnection::start(size_t added) {
    if (_isBusy || _packet.length() + added == 0) return;
    _isBusy = true;
    Runtime::current().engine.nativeStage().on(SceneEvent::FRAME, this, &JSONConnection::onEnterFrame);
}

void JSONConnection::stopWaiting() {
    Runtime::current().engine.nativeStage().off(SceneEvent::FRAME, this, &JSONConnection::onEnterFrame);
}

void JSONConnection::onEnterFrame() {
    // The listener must run once per packet, not in each frame.
    stopWaiting();
    const Value packet = _packet.getPacket();
    // Only the log gets the redacted copy; the packet itself is sent unchanged.
    Console::println("json packet sent = " + toJson(redact(packet)));
    if (_debugMode)
        _timers.after(LOCAL_ANSWER, [this, packet] { doDebugService(packet); });
    else
        sendData(packet);
}

void JSONConnection::sendData(const Value& packetData) {
    // This failure also leaves the connection busy, so connect() alone isn't enough afterwards:
    // disconnect() has to clear the flag first.
    if (!_connected) return fail("ioError", "JSONConnection is disconnection.");
    HttpRequest request{.url = _gateway,
                        .method = "POST",
                        .contentType = "application/x-www-form-urlencoded",
                        .body = "packet=" + urlEncoded(toJson(packetData)),
                        .idleMilliseconds = PATIENCE,
                        .maximum = LARGEST_ANSWER};
    // Kept so that disconnect() can cancel the request.
    _job = Runtime::current().engine.platform().http->send(
        std::move(request), [this](HttpAnswer& answer) { loader_onComplete(answer); });
}

// --- receiving

void JSONConnection::loader_onComplete(HttpAnswer& answer) {
    // The request is over, so a disconnect() from one of the callbacks below must not cancel it.
    _job = nullptr;
    // An answer can fail in three steps: the transfer, the JSON and the packet's own format. Each
    // one returns before any service is called.
    if (!answer) return fail(answer.securityError ? "securityError" : "ioError", answer.error, answer.status);
    const std::string text = decodeText(answer.body);
    auto reply = parseJson(text);
    Console::println("json packet received = " + (reply ? toJson(redact(*reply)) : redactText(text)));
    if (!reply) return fail("error", redactText(reply.error()));
    std::vector<Command> commands;
    const auto failure = _packet.unpack(*reply, commands);
    if (!failure.message.empty()) return fail("error", failure.message, failure.id);

    // A callback may release the last other reference to this connection, and the loop still reads
    // its members.
    Ref<JSONConnection> self(this);
    const unsigned session = _session;
    for (const Command& command : commands) {
        doCommandCallback(command.cmdId(), command);
        // if the result's listeners have disconnected, drop the remaining commands
        if (session != _session) return;
    }
    // Comes after the last command, so that calls made by several services while handling their
    // results leave together in one packet.
    finish();
}

void JSONConnection::doCommandCallback(int cmdId, const Command& command) {
    // Redacted together with the command number, though only the data is printed. The service gets
    // the original data.
    const Value shown = redact(Value::object({{"cid", cmdId}, {"data", command.data()}}));
    Console::println(
        fmt::format("received cmd = {}, error = {}, data = {}", cmdId, command.error(), toJson(shown["data"])));
    // the service is kept alive, because its result may unregister it
    Ref<Service> service(getService(cmdId));
    guarded([&] {
        if (service) {
            service->answer(command.error(), command.data());
            service->onResult(command.error(), command.data());
        } else
            noneServiceCallback(cmdId, command.error(), command.data());
    });
}

void JSONConnection::noneServiceCallback(int cmdId, int, const Value&) {
    Console::println(fmt::format("none service cmd = {}", cmdId), LogType::WARNING);
}

/// In debug mode the services answer their own commands, without a server.
void JSONConnection::doDebugService(const Value& packet) {
    Ref<JSONConnection> self(this);
    const unsigned session = _session;
    for (const Value& record : packet[Packet::COMMANDS_FIELD].items()) {
        const Command request = Command::unpack(record);
        Ref<Service> service(getService(request.cmdId()));
        // Stays empty if there is no service or it has no debug data. That command is skipped with
        // a warning and the others are still answered.
        Value answer;
        if (service) guarded([&] { answer = service->getDebugData(request.data()); });
        if (answer.isNone())
            Console::println(fmt::format("none service , cmd = {}", request.cmdId()), LogType::WARNING);
        else
            doCommandCallback(request.cmdId(), Command::unpack(answer));
        // The service may have called disconnect(), which ends the session this packet belongs to.
        if (session != _session) return;
    }
    finish();
}

void JSONConnection::finish() {
    _isBusy = false;
    // Nothing is being added now, so this sends only if commands were collected while the
    // connection was busy.
    start(0);
}

/// Dispatches the error. The connection stays busy, so that nothing is sent until its owner calls disconnect().
void JSONConnection::fail(const std::string& type, const std::string& text, int id) {
    if (type != "error") Console::println(text, LogType::ERROR);
    // A listener may release the connection while it handles the event.
    Ref<JSONConnection> self(this);
    ErrorEvent event(type, text, id);
    dispatch(event);
}

}
