#pragma once

#include <string>

namespace app {

/// A web page that shows Office files, whose address it gets as "?src=". Empty: this build has none.
std::string officeViewerUrl();

}  // namespace app
