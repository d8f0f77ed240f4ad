/*
 * Keeps a STOMP connection going and shares it among subscriptions. connect() starts a loop,
 * keepConnected(), which opens a connection through holdConnection(), waits for its end, pauses
 * and tries again. The number run_ ties a loop to its call: hangUp() raises it, and an older loop
 * stops at its next check. The listeners outlive the connections, and each new connection
 * subscribes them again.
 */
#include "services/realtime/websocket_notifier.h"

#include <glib.h>

#include <algorithm>
#include <cmath>

#include "core/utils/json.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using Phase = WebSocketState::Phase;

/// 500, 750, 1125, 1687 ... 10000 ms.
std::chrono::milliseconds pauseAfter(int failures) {
  // The limit is applied before the conversion, as after many failures the power no longer fits an
  // int. It is reached at failures = 8, where 500 * 1.5^8 would be about 12814.
  return std::chrono::milliseconds(static_cast<int>(std::min(500 * std::pow(1.5, failures), 10000.0)));
}

// CONNECT headers are sent unescaped, so a line break in a guest's name would begin another header
// and a NUL would end the frame.
std::string withoutLineBreaks(std::string text) {
  std::erase_if(text, [](char c) { return c == '\r' || c == '\n' || c == '\0'; });
  return text;
}

bool isAboutAuthentication(const std::string& message) {
  return std::ranges::any_of(std::initializer_list{"Unauthorized", "401", "Authentication"},
                             [&](const char* word) { return message.contains(word); });
}

}  // namespace

WebSocketNotifier::WebSocketNotifier(std::string url, std::shared_ptr<Session> session,
                                     std::chrono::milliseconds patience)
    : StateNotifier({}), url_(std::move(url)), session_(std::move(session)), patience_(patience) {}

WebSocketNotifier::~WebSocketNotifier() { hangUp(); }

void WebSocketNotifier::connect(Identity who) {
  // In the error phase a loop may be in a long pause. That doesn't count as active, so connect()
  // replaces it and tries at once.
  const bool active = state().phase == Phase::connecting || state().phase == Phase::connected;
  const bool another =
      (!who.chatToken.empty() && who.chatToken != who_.chatToken) || sessionNumber_ != session_->number();
  if (active && !another) return;
  hangUp();
  if (another)
    for (auto& [id, listener] : listeners_) listener.isRefused = false;
  who_ = std::move(who);
  sessionNumber_ = session_->number();
  set({Phase::connecting});
  spawn(keepConnected(run_, active ? 300ms : 0ms));  // time for the server to see the old one go
}

void WebSocketNotifier::disconnect() {
  hangUp();
  who_ = {};
  set({Phase::disconnected});
}

void WebSocketNotifier::hangUp() {
  // The number changes first, so the loop that waits for this connection doesn't open another when
  // it ends.
  ++run_;
  if (connection_) spawn(std::exchange(connection_, nullptr)->close());
}

Task<void> WebSocketNotifier::keepConnected(int run, std::chrono::milliseconds pause) {
  int failures = 0;
  while (true) {
    if (pause > 0ms) co_await sleepFor(pause);
    // Checked after each wait, since connect() or disconnect() may have been called meanwhile.
    if (run != run_) co_return;
    const ApiException end = co_await holdConnection(run);
    if (run != run_) co_return;
    g_message("[wr-diag] WS lost: %s", end.message.c_str());
    if (end.code == "refused") {
      const auto* receipt = end.fields.get<std::string>("receipt-id");
      for (auto& [id, listener] : listeners_) {
        // ask() uses the subscription's id as its receipt, so the receipt names the refused one.
        // Without it, the message has to end with the destination; the space keeps a destination
        // from matching the tail of a longer word.
        const bool isNamed = receipt && !receipt->empty() ? *receipt == id  //
                                                          : end.message.ends_with(" " + listener.destination);
        listener.isRefused |= isNamed;
      }
      set({Phase::error, end.message, isAboutAuthentication(end.message)});
    } else if (state().phase == Phase::connected) {
      // Only the loss of a working connection starts the pauses again at 500 ms. Refusals and
      // failed attempts let them grow.
      failures = 0;
      set({Phase::connecting});
    }
    pause = pauseAfter(failures++);
  }
}

/// Opens the connection and returns when it has ended, or could not be opened.
Task<ApiException> WebSocketNotifier::holdConnection(int run) {
  // Asked for at every attempt, as the token may have changed since the last one.
  const auto token = co_await session_->accessToken();
  if (!token) co_return token.error();
  // The empty reason is never looked at: keepConnected() sees the changed number first.
  if (run != run_) co_return ApiException{};
  std::map<std::string, std::string> headers;
  // An empty token means a guest, who is described by the headers below instead.
  if (!token->empty()) {
    headers["Authorization"] = "Bearer " + *token;
  } else {
    const std::pair<const char*, std::string> guest[] = {{"X-Meeting-Id", who_.meetingId},
                                                         {"X-Guest-Name", who_.guestName},
                                                         {"X-Participant-Id", who_.participantId},
                                                         {"X-Chat-Token", who_.chatToken}};
    for (const auto& [name, value] : guest) {
      if (const auto text = withoutLineBreaks(value); !text.empty()) headers[name] = text;
    }
  }
  const auto connection =
      std::make_shared<StompConnection>([this](const StompFrame& frame) { deliver(frame); }, patience_);
  // Stored before it is open, so that hangUp() can also break off an attempt.
  connection_ = connection;
  if (const auto opened = co_await connection->open(url_, headers); !opened) co_return opened.error();
  if (run != run_) co_return ApiException{};
  // Subscribes before the state changes, so a feature that loads its data on "connected" has its
  // subscription under way.
  for (const auto& [id, listener] : listeners_) ask(id);
  set({Phase::connected});
  co_return co_await connection->end();
}

void WebSocketNotifier::ask(const std::string& id) {
  const Listener& listener = listeners_[id];
  // While the connection is still opening, send() does nothing, and holdConnection() asks for this
  // listener later.
  if (!connection_ || listener.isRefused) return;
  connection_->send(
      {.command = "SUBSCRIBE", .headers = {{"id", id}, {"destination", listener.destination}, {"receipt", id}}});
}

void WebSocketNotifier::deliver(const StompFrame& frame) {
  const auto found = listeners_.find(frame.header("subscription"));
  if (found == listeners_.end()) return;
  // A copy, because removing the listener would destroy the function while it runs.
  const auto receive = found->second.receive;  // may end its own subscription
  receive(frame);
}

Subscription WebSocketNotifier::subscribe(std::string destination, std::function<void(const StompFrame&)> receive) {
  // Numbers aren't used twice, so a late frame for an ended subscription finds no listener.
  const std::string id = "sub-" + std::to_string(lastListener_++);
  listeners_[id] = {std::move(destination), std::move(receive)};
  ask(id);
  return Subscription([this, alive = lifetime(), id] {
    // The subscription may outlive the notifier.
    if (!*alive) return;
    // The server doesn't hold a refused subscription, so there is nothing to take back.
    const bool isRefused = listeners_.extract(id).mapped().isRefused;
    if (connection_ && !isRefused) connection_->send({.command = "UNSUBSCRIBE", .headers = {{"id", id}}});
  });
}

bool WebSocketNotifier::send(const std::string& destination, const Value& body) {
  const std::string text = toJsonText(body);
  const bool sent =
      connection_ && connection_->send({.command = "SEND", .headers = {{"destination", destination}}, .body = text});
  g_debug("%s %s: %zu bytes", sent ? "Sent to" : "Not connected, nothing sent to", destination.c_str(), text.size());
  return sent;
}

}  // namespace app
