// Why a call to the meeting service failed, and the result of every call that can.
#pragma once

#include <expected>
#include <string>

#include "toolkit/channel/value.h"

namespace app {

struct ApiException {
  std::string message;  ///< as the service or the client says it; may be empty
  int status = 0;       ///< of the reply; 0 when there was none
  std::string code;     ///< "SESSION_REVOKED", "already_joined"; often empty
  Value fields;         ///< the reply's body, where callers find what belongs to a code

  bool operator==(const ApiException&) const = default;
  bool isSessionRevoked() const { return status == 401 && code == "SESSION_REVOKED"; }
  bool isEmailNotVerified() const { return status == 401 && code == "EMAIL_NOT_VERIFIED"; }
};

/// if (!result) return showAppToast(root, apiErrorText(result.error()));
template <class T = void>
using Result = std::expected<T, ApiException>;

/// What `next` makes of a success; a failure stays as it is.
template <class T, class Next>
auto andThen(const Result<T>& result, const Next& next) -> decltype(next(*result)) {
  if (!result) return std::unexpected(result.error());
  return next(*result);
}

/// For calls of which only success or failure matters.
template <class T>
Result<> done(const Result<T>& result) {
  if (!result) return std::unexpected(result.error());
  return {};
}

}  // namespace app
