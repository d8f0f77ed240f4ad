// Named method channels between the host program and the application module. Both live in one
// process and on one main loop, so values pass as they are.
#pragma once

#include <expected>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "toolkit/async/task.h"
#include "toolkit/channel/value.h"
#include "toolkit/state/provider.h"

namespace app {

struct MethodError {
  std::string code, message;
};
using MethodReply = std::expected<Value, MethodError>;

/// The code of the reply when nobody listens on a channel or knows the method.
inline constexpr const char* kNotImplemented = "not_implemented";

class Messenger : public Lifetime {
 public:
  using Handler = std::function<Task<MethodReply>(std::string method, Value arguments)>;

  /// Answers the calls on a channel until the subscription ends. One handler for each channel: a
  /// later one replaces the earlier.
  Subscription handle(const std::string& channel, Handler handler);

  Task<MethodReply> call(std::string channel, std::string method, Value arguments = {});

 private:
  std::map<std::string, std::shared_ptr<Handler>> handlers_;
};

}  // namespace app
