#pragma once
#include "ExternalAPI.h"
#include "base/Scope.h"
#include "bridges/Patience.h"

namespace dunmire {

class HttpJob;
class Texture;

/// Shares a win. While the celebration plays, it requests a gift token from the server and composes a picture
/// of the win. Then it uploads the picture and shares a link that contains picture and token. Without a token a
/// screenshot is shared instead.
class UploadSnsPictureAndPostProcess : public IProcess {
public:
    explicit UploadSnsPictureAndPostProcess(ExternalAPI::Share share);
    ~UploadSnsPictureAndPostProcess() override;

    void finishPrepareJob(int count = 1) override;
    void prepare(std::function<void()> callback, int extraJobs = 0) override;
    bool isReady() const override { return !_photoBytes.empty(); }
    bool execute(std::function<void()> callback) override;
    void dispose() override;
    /// Uploads a picture, and opens the device's share dialog with a link to it.
    void uploadPhoto(const std::string& jpeg);

private:
    void takeGift(const std::string& token);
    void loadParts();
    void part_onLoaded();
    void loadTemplate();
    void compose(const Ref<Texture>& paper);
    void finishOwnJob();
    void takePhoto();

    const ExternalAPI::Share _share;
    std::string _snsGift, _backgroundUrl, _photoBytes;
    std::function<void()> _prepareCallback;
    int _prepareJobCount = 1, _donePrepareJobCount = 0;
    int _partsToLoad = 0;
    bool _isPreparing = false, _isExecuting = false, _isCompleted = false;
    Ref<HttpJob> _upload;
    Patience _patience; ///< with the upload
    Scope _preparing;
};

}
