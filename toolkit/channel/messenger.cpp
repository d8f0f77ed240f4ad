#include "toolkit/channel/messenger.h"

namespace app {

Subscription Messenger::handle(const std::string& channel, Handler handler) {
  auto entry = std::make_shared<Handler>(std::move(handler));
  handlers_[channel] = entry;
  return Subscription([this, channel, entry, alive = lifetime()] {
    if (!*alive) return;
    const auto found = handlers_.find(channel);
    if (found != handlers_.end() && found->second == entry) handlers_.erase(found);
  });
}

Task<MethodReply> Messenger::call(std::string channel, std::string method, Value arguments) {
  const auto found = handlers_.find(channel);
  if (found == handlers_.end()) {
    co_return std::unexpected(MethodError{kNotImplemented, "Nobody answers on " + channel});
  }
  const auto handler = found->second;  // outlives the call even if its owner goes meanwhile
  co_return co_await (*handler)(std::move(method), std::move(arguments));
}

}  // namespace app
