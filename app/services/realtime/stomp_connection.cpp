/*
 * Speaks STOMP over a libsoup WebSocket. open() connects, sends CONNECT and waits for opened_,
 * which hear() completes once CONNECTED arrives. Signals from the socket pass through the backlog
 * before they act. Every end, be it silence, an ERROR, a closed socket or close(), goes through
 * endWith(), which acts once and releases whoever waits for open() or end(). An object serves for
 * one connection and must be owned by a shared_ptr.
 */
#include "services/realtime/stomp_connection.h"

#include <libsoup/soup.h>

#include <algorithm>
#include <cstdio>

#include "toolkit/async/gio.h"

namespace app {
namespace {

using namespace std::chrono_literals;

// Has to agree with the "heart-beat" header that open() sends: it is the pace that we promise
// there.
constexpr auto kHeartBeat = 10s;
constexpr auto kLeavingTime = 2s;
// 16 MiB. The default limit of libsoup is far lower, and a larger message ends the connection.
constexpr guint64 kLargestMessage = 16 << 20;
constexpr const char* kLeaving = "disconnect";

}  // namespace

StompConnection::StompConnection(std::function<void(const StompFrame&)> receive, std::chrono::milliseconds patience)
    : receive_(std::move(receive)), opening_(g_cancellable_new(), g_object_unref), patience_(patience) {}

StompConnection::~StompConnection() { endWith({.message = "The connection was given up"}); }

Task<Result<>> StompConnection::open(std::string url, std::map<std::string, std::string> headers) {
  // The clock runs from here, so it covers connecting as well as the wait for CONNECTED.
  expectMore();
  const std::shared_ptr<SoupSession> session(soup_session_new(), g_object_unref);
  const std::shared_ptr<SoupMessage> message(soup_message_new("GET", url.c_str()), g_object_unref);
  soup_message_add_flags(message.get(), SOUP_MESSAGE_NO_REDIRECT);  // another server would get our token
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    soup_session_websocket_connect_async(session.get(), message.get(), nullptr, nullptr, G_PRIORITY_DEFAULT,
                                         opening_.get(), done, data);
  });
  GError* error = nullptr;
  auto* socket = soup_session_websocket_connect_finish(session.get(), result.get(), &error);
  if (!socket) {
    // If the silence timer cancelled the attempt, endWith() has run already and this call changes
    // nothing: the future then gives the timer's reason, not "cancelled".
    endWith({.message = error->message});
    g_error_free(error);
    co_return co_await opened_.future();
  }
  socket_.reset(socket, g_object_unref);
  soup_websocket_connection_set_max_incoming_payload_size(socket, kLargestMessage);
  const auto heard = +[](SoupWebsocketConnection*, int, GBytes* bytes, StompConnection* self) {
    gsize size = 0;
    const auto* text = static_cast<const char*>(g_bytes_get_data(bytes, &size));
    // The bytes belong to the signal, so the text is copied, with its size because a frame
    // contains a NUL.
    self->inTurn([self, text = std::string(text, size)] { self->hear(text); });
  };
  const auto closed = +[](SoupWebsocketConnection*, StompConnection* self) {
    // Ending at once would make inTurn() drop frames that still wait, such as an ERROR with the
    // real reason.
    self->inTurn([self] { self->endWith({.message = "The server has closed the connection"}); });
  };
  g_signal_connect(socket, "message", G_CALLBACK(heard), this);
  g_signal_connect(socket, "closed", G_CALLBACK(closed), this);
  headers["accept-version"] = "1.0,1.1,1.2";
  headers["heart-beat"] = "10000,10000";
  // Uses write(), as send() refuses everything until CONNECTED has come.
  write(StompFrame{.command = "CONNECT", .headers = std::move(headers)}.toText());
  co_return co_await opened_.future();
}

void StompConnection::inTurn(std::function<void()> work) {
  backlog_.add([this, work = std::move(work)] {
    // The work may let go of the last owner of this connection, so it is held until the work is
    // done.
    const auto self = shared_from_this();
    if (!isOver_) work();
  });
}

void StompConnection::hear(std::string_view text) {
  // Whatever arrives proves that the server is alive, even a heart-beat.
  expectMore();
  const auto frame = StompFrame::parse(text);
  if (!frame) return;  // a heart-beat
  if (frame->command == "CONNECTED") {
    isOpen_ = true;
    beginHeartBeats(frame->header("heart-beat"));
    opened_.complete();
  } else if (frame->command == "MESSAGE") {
    if (receive_) receive_(*frame);
  } else if (frame->command == "RECEIPT") {
    // Receipts of other frames need no answer.
    if (frame->header("receipt-id") == kLeaving) endWith({.message = "Left"});
  } else if (frame->command == "ERROR") {
    endWith({.message = frame->body.empty() ? frame->header("message") : frame->body,
             .code = "refused",
             .fields = ValueMap{{"receipt-id", frame->header("receipt-id")}}});
  }
}

/// What the server offers: "10000,0" says that it sends something every 10 s and expects nothing.
void StompConnection::beginHeartBeats(const std::string& offer) {
  // A missing or unreadable offer leaves both at 0: we send no beats and allow 24 hours of
  // silence.
  int sends = 0, expects = 0;
  std::sscanf(offer.c_str(), "%d,%d", &sends, &expects);
  if (expects > 0) beat();
  const std::chrono::milliseconds interval(sends);
  // An offer of 10000 allows 25 s of silence, two and a half intervals. 1000 is raised to 10 s and
  // allows the same; 120000 is lowered to 60 s and allows 150 s.
  patience_ = sends > 0 ? 5 * std::clamp<std::chrono::milliseconds>(interval, kHeartBeat, 60s) / 2 : 24h;
  // hear() has started the timer with the patience for opening, so it is started again with the
  // new one.
  expectMore();
}

void StompConnection::expectMore() {
  silence_.start(patience_, [this] { endWith({.message = "The server does not answer"}); });
}

void StompConnection::beat() {
  write("\n");
  heartBeat_.start(kHeartBeat, [this] { beat(); });
}

bool StompConnection::send(const StompFrame& frame) { return isOpen_ && write(frame.toText()); }

/// Also false while the server is closing the connection, before "closed" comes.
bool StompConnection::write(const std::string& text) {
  if (soup_websocket_connection_get_state(socket_.get()) != SOUP_WEBSOCKET_STATE_OPEN) return false;
  GBytes* bytes = g_bytes_new(text.data(), text.size());
  // Takes the length along, so the NUL at the end of a frame is sent too.
  soup_websocket_connection_send_message(socket_.get(), SOUP_WEBSOCKET_DATA_TEXT, bytes);
  g_bytes_unref(bytes);
  return true;
}

Task<void> StompConnection::close() {
  // The caller may drop its pointer right away, while this still waits.
  const auto self = shared_from_this();
  receive_ = nullptr;
  if (send({.command = "DISCONNECT", .headers = {{"receipt", kLeaving}}})) {
    // The receipt for DISCONNECT shows that the server has handled what was sent before. It gets
    // two seconds for that.
    co_await within(kLeavingTime, end());
  }
  endWith({.message = "Left"});
}

void StompConnection::endWith(ApiException reason) {
  // The first reason counts; later ones are ignored.
  if (std::exchange(isOver_, true)) return;
  isOpen_ = false;
  silence_.stop();
  heartBeat_.stop();
  g_cancellable_cancel(opening_.get());
  if (socket_) {
    // The handlers hold a bare pointer to this object, so they go before the socket closes and
    // before the object can.
    g_signal_handlers_disconnect_by_data(socket_.get(), this);
    if (soup_websocket_connection_get_state(socket_.get()) == SOUP_WEBSOCKET_STATE_OPEN) {
      soup_websocket_connection_close(socket_.get(), SOUP_WEBSOCKET_CLOSE_NORMAL, nullptr);
    }
  }
  opened_.complete(std::unexpected(reason));
  ended_.complete(std::move(reason));
}

}  // namespace app
