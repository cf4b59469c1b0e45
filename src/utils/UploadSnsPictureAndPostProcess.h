#pragma once
#include "ExternalAPI.h"
#include "base/Scope.h"

namespace dunmire {

class HttpJob;

/// Sharing a moment: asks the server for a gift token while the celebration plays, then passes a link on that
/// carries it.
class UploadSnsPictureAndPostProcess : public IProcess {
public:
    explicit UploadSnsPictureAndPostProcess(ExternalAPI::Share share);
    ~UploadSnsPictureAndPostProcess() override;

    void finishPrepareJob(int count = 1) override;
    void prepare(std::function<void()> callback, int extraJobs = 0) override;
    bool isReady() const override { return !_photoBytes.empty(); }
    bool execute(std::function<void()> callback) override;
    void dispose() override;
    /// Puts a picture where others can see it, and opens the share sheet with a link to it.
    void uploadPhoto(const std::string& jpeg);

private:
    void takeGift(const std::string& token);
    void takePhoto();

    const ExternalAPI::Share _share;
    std::string _snsGift, _photoBytes;
    std::function<void()> _prepareCallback;
    int _prepareJobCount = 1, _donePrepareJobCount = 0;
    bool _asked = false, _isExecuting = false, _isCompleted = false;
    Ref<HttpJob> _upload;
    Scope _preparing;
};

}
