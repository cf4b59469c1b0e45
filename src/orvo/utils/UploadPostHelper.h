#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire {

/// The body of an HTTP upload: text fields and one file.
class UploadPostHelper {
public:
    UploadPostHelper() = delete;
    /// Separates the parts; the same one until the program ends. It belongs into the content type:
    /// "multipart/form-data; boundary=" + getBoundary().
    static const std::string& getBoundary();

    struct Upload {
        std::string fileName;
        std::string_view bytes;
        std::string uploadDataFieldName = "filedata";
        Value parameters = {}; ///< text fields by name; the file's name is added to it as "Filename"
    };
    static std::string getPostData(Upload upload);
};

}
