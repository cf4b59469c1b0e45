#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire {

/// Builds the body of an HTTP upload: text fields and one file.
class UploadPostHelper {
public:
    UploadPostHelper() = delete;
    /// The separator between the parts; it stays the same until the program ends. The request's content type
    /// must contain it: "multipart/form-data; boundary=" + getBoundary().
    static const std::string& getBoundary();

    struct Upload {
        std::string fileName;
        std::string_view bytes;
        std::string uploadDataFieldName = "filedata";
        Value parameters = {}; ///< text fields by name; getPostData() adds the file's name as "Filename"
    };
    static std::string getPostData(Upload upload);
};

}
