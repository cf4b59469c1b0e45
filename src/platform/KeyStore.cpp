#include "base/Log.h"
#include "platform/parts.h"

#include <condition_variable>
#include <deque>
#include <future>
#include <libsecret/secret.h>
#include <mutex>
#include <thread>

namespace dunmire {

namespace {

using namespace std::chrono_literals;

class MemoryKeyStore : public KeyStore {
public:
    void put(const std::string& name, const std::string& secret) override { _secrets[name] = secret; }
    std::optional<std::string> get(const std::string& name) override {
        auto found = _secrets.find(name);
        return found == _secrets.end() ? std::nullopt : found->second;
    }
    void remove(const std::string& name) override { _secrets[name] = std::nullopt; }

protected:
    bool knows(const std::string& name) const { return _secrets.contains(name); }

private:
    /// An empty optional means that the key ring has no such secret
    std::map<std::string, std::optional<std::string>> _secrets;
};

/// The desktop's key ring. A worker thread talks to it, because it may ask the player for a password first. The
/// main thread waits only when a secret is read for the first time.
class KeyRing : public MemoryKeyStore {
public:
    KeyRing() : _cancel(g_cancellable_new()), _worker([this] { work(); }) {}
    ~KeyRing() override {
        {
            std::unique_lock lock(_mutex);
            _ending = true;
            _changed.notify_all();
            // wait for unsaved secrets, but only 2 seconds, because the key ring may hang or ask for a password
            if (!_changed.wait_for(lock, 2s, [this] { return _ended; })) g_cancellable_cancel(_cancel);
        }
        _worker.join();
        g_object_unref(_cancel);
    }

    void put(const std::string& name, const std::string& secret) override {
        MemoryKeyStore::put(name, secret);
        post([this, name, secret] {
            GError* error = nullptr;
            secret_password_store_sync(&schema(), SECRET_COLLECTION_DEFAULT, ("Dunmire Slots: " + name).c_str(),
                                       secret.c_str(), _cancel, &error, "name", name.c_str(), nullptr);
            check(error);
        });
    }

    std::optional<std::string> get(const std::string& name) override {
        if (knows(name) || _hangs) return MemoryKeyStore::get(name);
        auto answer = std::make_shared<std::promise<std::optional<std::string>>>();
        auto secret = answer->get_future();
        post([this, name, answer] {
            GError* error = nullptr;
            gchar* found =
                secret_password_lookup_sync(&schema(), _cancel, &error, "name", name.c_str(), nullptr);
            check(error);
            answer->set_value(found ? std::optional<std::string>(found) : std::nullopt);
            secret_password_free(found);
        });
        // one minute, so that the player can type a password
        _hangs = secret.wait_for(60s) != std::future_status::ready;
        if (auto found = _hangs ? std::nullopt : secret.get())
            MemoryKeyStore::put(name, *found);
        else
            MemoryKeyStore::remove(name);
        return MemoryKeyStore::get(name);
    }

    void remove(const std::string& name) override {
        MemoryKeyStore::remove(name);
        post([this, name] {
            GError* error = nullptr;
            secret_password_clear_sync(&schema(), _cancel, &error, "name", name.c_str(), nullptr);
            check(error);
        });
    }

private:
    static const SecretSchema& schema() {
        static const SecretSchema schema{"dunmire.Slots",
                                         SECRET_SCHEMA_NONE,
                                         {{"name", SECRET_SCHEMA_ATTRIBUTE_STRING}},
                                         0,
                                         {},
                                         {},
                                         {},
                                         {},
                                         {},
                                         {},
                                         {}};
        return schema;
    }

    void post(std::function<void()> job) {
        const std::lock_guard lock(_mutex);
        if (!_trouble.empty() && !std::exchange(_complained, true))
            logWarning("The key ring cannot store secrets, so they are lost when the game ends: " + _trouble);
        _jobs.push_back(std::move(job));
        _changed.notify_all();
    }

    void work() {
        std::unique_lock lock(_mutex);
        while (true) {
            _changed.wait(lock, [this] { return _ending || !_jobs.empty(); });
            if (_jobs.empty()) break;
            auto job = std::move(_jobs.front());
            _jobs.pop_front();
            lock.unlock();
            job();
            lock.lock();
        }
        _ended = true;
        _changed.notify_all();
    }

    /// Keeps the error for post(), because this runs on the worker and only the main thread may log.
    void check(GError* error) {
        if (!error) return;
        const std::lock_guard lock(_mutex);
        _trouble = error->message;
        g_error_free(error);
    }

    GCancellable* _cancel;
    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<std::function<void()>> _jobs;
    std::string _trouble;
    bool _ending = false, _ended = false, _complained = false;
    bool _hangs = false; ///< true after a timeout: later reads don't wait for the key ring
    std::thread _worker; ///< declared last, because the thread uses the members above
};

}

std::unique_ptr<KeyStore> makeKeyRing() { return std::make_unique<KeyRing>(); }
std::unique_ptr<KeyStore> makeMemoryKeyStore() { return std::make_unique<MemoryKeyStore>(); }

}
