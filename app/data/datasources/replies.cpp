/*
 * Checks the shape of a reply before anything is read from it.
 */
#include "data/datasources/replies.h"

namespace app {

const Result<Value>& objectIn(const Result<Value>& reply) {
  // Static, because the function returns a reference that must outlive the call.
  static const Result<Value> kNoObject = std::unexpected(unreadable());
  return !reply || reply->isNull() || reply->as<ValueMap>() ? reply : kNoObject;
}

Result<std::string> textIn(const Result<Value>& reply, const char* name, const char* otherwise) {
  return andThen(objectIn(reply), [=](const Value& body) -> Result<std::string> {
    const auto* text = body.get<std::string>(name);
    return text ? *text : otherwise;
  });
}

}  // namespace app
