#include "services/connectivity.h"

#include "toolkit/async/gio.h"

namespace app {

ConnectivityNotifier::ConnectivityNotifier(std::string service, std::chrono::milliseconds pause)
    : StateNotifier(Connectivity::unknown), service_(std::move(service)), pause_(pause) {
  const auto changed = +[](GNetworkMonitor*, gboolean, ConnectivityNotifier* self) { spawn(self->check()); };
  changes_ = g_signal_connect(monitor_, "network-changed", G_CALLBACK(changed), this);
  spawn(check());
}

ConnectivityNotifier::~ConnectivityNotifier() { g_signal_handler_disconnect(monitor_, changes_); }

/// Asks for the service's own host: the monitor's general answer is "none" on a device that reaches
/// it without the internet.
Task<void> ConnectivityNotifier::check() {
  const auto isLatest = checks_.next();
  const std::shared_ptr<GSocketConnectable> service(g_network_address_parse_uri(service_.c_str(), 443, nullptr),
                                                    g_object_unref);
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    g_network_monitor_can_reach_async(monitor_, service.get(), nullptr, done, data);
  });
  const bool reached = g_network_monitor_can_reach_finish(monitor_, result.get(), nullptr);
  if (!isLatest()) co_return;  // the answer is about a former network
  set(reached ? Connectivity::online : Connectivity::offline);
  reached ? again_.stop() : again_.start(pause_, [this] { spawn(check()); });
}

}  // namespace app
