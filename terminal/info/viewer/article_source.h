// Where an article's text lies. An index may name any file, so what it names is shown only when it lies among
// the market's data ("SYSDATA", but not its list of users), in the information service's folder or in the
// index's own. Any other article is empty.
#pragma once

#include <string>
#include <string_view>

#include "common/datatree/message_index.h"
#include "terminal/core/base/session.h"

namespace terminal {

struct ArticleSource {
    std::string path;
    // Without a length above 0 the whole file counts, whatever the offset.
    int32_t offset = 0;
    int32_t length = 0;
};

// The folder ends in a separator. A bare name lies in it, and so does one of at most so many bytes; any other
// is a path of its own.
ArticleSource SourceOfItem(const Session& session, const common::MessageIndexItem& item,
                           std::string_view folder, size_t longestOwnName = 0);

constexpr int64_t kLongestArticle = 4 << 20;
// As much of it as the file holds, but no more than so many bytes.
std::string ReadArticle(const ArticleSource& source, int64_t most = kLongestArticle);

}  // namespace terminal
