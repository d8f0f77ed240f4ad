#pragma once

#include <string>

namespace app {

/// Whether the text has the form of an e-mail address; white space around it does not matter.
bool isValidEmail(const std::string& text);

}  // namespace app
