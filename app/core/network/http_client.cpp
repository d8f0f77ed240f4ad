#include "core/network/http_client.h"

#include <fmt/format.h>
#include <glib/gstdio.h>
#include <libsoup/soup.h>
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <algorithm>
#include <optional>

#include "core/network/form_stream.h"
#include "core/network/http_log.h"
#include "core/utils/json.h"
#include "core/utils/sleepless_clock.h"
#include "l10n/texts.h"
#include "toolkit/async/gio.h"

namespace app {
namespace {

template <class T>
std::shared_ptr<T> owned(T* object) {
  return {object, [](T* object) { g_clear_object(&object); }};
}

/// How many bytes the request has beside its headers.
goffset sizeOf(SoupMessage* message) {
  return soup_message_headers_get_content_length(soup_message_get_request_headers(message));
}

/// Cancels an exchange when nothing has moved for a while, in either direction, or when its time is over.
class Patience {
 public:
  Patience(SoupMessage* message, GCancellable* cancellable, std::chrono::milliseconds silence)
      : message_(message), cancellable_(cancellable), silence_(silence) {
    // A message that waits for a free connection gives no signal yet, and its time does not run.
    for (const char* progress : {"network-event", "starting", "wrote-body-data", "got-headers"}) {
      g_signal_connect_swapped(message, progress, G_CALLBACK(+[](Patience* self) { self->moved(); }), this);
    }
    g_signal_connect_swapped(message, "wrote-body", G_CALLBACK(+[](Patience* self) { self->sent(); }), this);
  }
  ~Patience() { g_signal_handlers_disconnect_by_data(message_, this); }

  void moved() {
    quiet_.start(silence_, [this] { end(); });
  }
  /// The service needs time to store a film before it answers.
  void sent() {
    constexpr goffset kStoredInAMillisecond = 10'000;
    quiet_.start(silence_ + std::chrono::milliseconds(sizeOf(message_) / kStoredInAMillisecond), [this] { end(); });
  }
  void endAfter(std::chrono::milliseconds time) {
    whole_.start(time, [this] { end(); });
  }
  bool isOver() const { return isOver_; }

 private:
  void end() {
    isOver_ = true;
    g_cancellable_cancel(cancellable_);
  }

  SoupMessage* message_;
  GCancellable* cancellable_;
  const std::chrono::milliseconds silence_;
  Timer quiet_, whole_;
  bool isOver_ = false;
};

/// The connection that an exchange goes through. It is kept for later requests, and may die unnoticed until then, as
/// when a router forgets it. The system would give it up only after a quarter of an hour.
class Connection {
 public:
  Connection(SoupMessage* message, GCancellable* cancellable) : message_(message), cancellable_(cancellable) {
    const auto opened = +[](SoupMessage*, GSocketClientEvent event, GIOStream* connection, Connection* self) {
      self->wasKept_ = false;
      if (event != G_SOCKET_CLIENT_CONNECTED || !G_IS_SOCKET_CONNECTION(connection)) return;
      self->socket_ = owned(G_SOCKET(g_object_ref(g_socket_connection_get_socket(G_SOCKET_CONNECTION(connection)))));
      // Over HTTP/2, libsoup ends a request only once something comes from the connection, or an error.
      g_socket_set_keepalive(self->socket_.get(), TRUE);
      self->set(TCP_KEEPIDLE, 10);
      self->set(TCP_KEEPINTVL, 5);
      self->set(TCP_USER_TIMEOUT, 25'000);
    };
    g_signal_connect(message, "network-event", G_CALLBACK(opened), this);
    g_signal_connect_swapped(cancellable, "cancelled", G_CALLBACK(+[](Connection* self) { self->hangUp(); }), this);
  }
  ~Connection() {
    g_signal_handlers_disconnect_by_data(cancellable_, this);
    g_signal_handlers_disconnect_by_data(message_, this);
    constexpr int kLongestWithoutAnyAcknowledgement = 10'000;
    set(TCP_USER_TIMEOUT, kLongestWithoutAnyAcknowledgement);
  }

  /// It had served another request before. libsoup never sends a POST into such a one.
  bool wasKept() const { return wasKept_; }

 private:
  /// Before libsoup closes the connection of a cancelled exchange: with TLS it would say goodbye first, and the whole
  /// program would wait until a full socket has room for that. Over HTTP/2 the connection stays, as others may use it.
  void hangUp() {
    if (socket_ && soup_message_get_http_version(message_) != SOUP_HTTP_2_0)
      g_socket_shutdown(socket_.get(), TRUE, TRUE, nullptr);
  }
  void set(int option, int value) {
    if (socket_) g_socket_set_option(socket_.get(), IPPROTO_TCP, option, value, nullptr);
  }

  SoupMessage* message_;
  GCancellable* cancellable_;
  std::shared_ptr<GSocket> socket_;
  bool wasKept_ = true;
};

/// Prepares a connection that will carry files.
void prepareConnection(SoupMessage*, GSocketClientEvent event, GIOStream* connection) {
  if (event == G_SOCKET_CLIENT_CONNECTED && G_IS_SOCKET_CONNECTION(connection)) {
    // Otherwise the system would take megabytes in advance, and a slow line would seem to stand still until they are
    // sent.
    constexpr int kAhead = 1 << 18;
    GSocket* socket = g_socket_connection_get_socket(G_SOCKET_CONNECTION(connection));
    g_socket_set_option(socket, IPPROTO_TCP, TCP_NOTSENT_LOWAT, kAhead, nullptr);
  }
  if (event == G_SOCKET_CLIENT_TLS_HANDSHAKING) {
    // Over HTTP/2, libsoup 3.2 crashes when a file is refused while it is being read.
    const char* protocols[] = {"http/1.1", nullptr};
    g_tls_connection_set_advertised_protocols(G_TLS_CONNECTION(connection), protocols);
  }
}

/// Lets a server that doesn't want a large form say so before it is sent. Some gateways never answer that, or refuse
/// the question itself, and libsoup would wait for ever.
class Question {
 public:
  Question(SoupMessage* message, GCancellable* cancellable) : message_(message), cancellable_(cancellable) {
    auto* headers = soup_message_get_request_headers(message);
    soup_message_headers_set_expectations(headers, SOUP_EXPECTATION_CONTINUE);
    soup_message_headers_replace(headers, "Connection", "close");  // after a refusal, a server may still wait for it
    g_signal_connect_swapped(message, "wrote-headers", G_CALLBACK(+[](Question* self) { self->wait(); }), this);
    for (const char* answer : {"got-informational", "got-headers"}) {
      g_signal_connect_swapped(message, answer, G_CALLBACK(+[](Question* self) { self->answered(); }), this);
    }
  }
  ~Question() { g_signal_handlers_disconnect_by_data(message_, this); }

  /// Nothing of the form has gone out then.
  bool wasInVain() const { return wasInVain_; }

 private:
  void wait() {
    patience_.start(std::chrono::seconds(1), [this] {
      wasInVain_ = true;
      g_cancellable_cancel(cancellable_);
    });
  }
  void answered() {
    if (patience_.running()) wasInVain_ = soup_message_get_status(message_) == SOUP_STATUS_EXPECTATION_FAILED;
    patience_.stop();
  }

  SoupMessage* message_;
  GCancellable* cancellable_;
  Timer patience_;
  bool wasInVain_ = false;
};

bool isLargeForm(const HttpRequest& request, SoupMessage* message) {
  return !request.parts.empty() && sizeOf(message) > 1'000'000;
}

/// False if one of its files can't be read.
bool setBody(SoupMessage* message, const HttpRequest& request) {
  if (!request.parts.empty()) {
    const FormBody form = formBody(request.parts);
    if (!form.stream) return false;
    g_signal_connect(message, "network-event", G_CALLBACK(prepareConnection), nullptr);
    soup_message_set_request_body(message, form.contentType.c_str(), form.stream.get(), form.length);
  } else if (!request.body.isNull()) {
    const std::string text = toJsonText(request.body);
    GBytes* body = g_bytes_new(text.data(), text.size());
    soup_message_set_request_body_from_bytes(message, "application/json", body);
    g_bytes_unref(body);
  }
  return true;
}

/// Tells how much has gone out.
class Progress {
 public:
  Progress(SoupMessage* message, std::shared_ptr<Transfer> transfer)
      : message_(message), transfer_(std::move(transfer)) {
    const auto add = +[](SoupMessage* message, guint bytes, Progress* self) {
      self->sent_ += bytes;
      self->transfer_->sent.set(double(self->sent_) / double(sizeOf(message)));
    };
    if (transfer_) g_signal_connect(message, "wrote-body-data", G_CALLBACK(add), this);
  }
  ~Progress() { g_signal_handlers_disconnect_by_data(message_, this); }

 private:
  SoupMessage* message_;
  const std::shared_ptr<Transfer> transfer_;
  goffset sent_ = 0;
};

std::string originOf(GUri* uri) {
  return fmt::format("{}://{}:{}", g_uri_get_scheme(uri), g_uri_get_host(uri), g_uri_get_port(uri));
}

/// A reply may send us on to another place, which gets no credentials.
void dropCredentials(SoupMessage* message, gpointer origin) {
  if (originOf(soup_message_get_uri(message)) == *static_cast<std::string*>(origin)) return;
  auto* headers = soup_message_get_request_headers(message);
  soup_message_headers_remove(headers, "Authorization");
  soup_message_headers_remove(headers, "X-Chat-Token");
}

/// Types come from file names, and must not break out of their header.
bool isMediaType(const std::string& text) {
  const auto slash = text.find('/');
  return slash > 0 && slash < text.size() - 1 && std::ranges::all_of(text, [](char c) { return c >= ' ' && c <= '~'; });
}

std::shared_ptr<SoupMessage> newMessage(const HttpRequest& request, const std::string& baseUrl) {
  for (const HttpPart& part : request.parts) {
    if (!isMediaType(part.contentType)) return nullptr;
  }
  std::string address = baseUrl + request.path;
  char before = '?';
  for (const auto& [key, value] : request.query) {
    const std::unique_ptr<char, void (*)(void*)> encoded(g_uri_escape_string(value.c_str(), nullptr, FALSE), g_free);
    address += std::exchange(before, '&') + key + "=" + encoded.get();
  }
  const auto owner = owned(soup_message_new(request.method, address.c_str()));
  SoupMessage* const message = owner.get();
  if (!message) return nullptr;
  soup_message_add_flags(message, SOUP_MESSAGE_COLLECT_METRICS);
  // Over HTTP/2, it would hang if the system gave up a connection that others use as well.
  if (!request.saveTo.empty()) soup_message_add_flags(message, SOUP_MESSAGE_NEW_CONNECTION);
  auto* headers = soup_message_get_request_headers(message);
  soup_message_headers_replace(headers, "Accept", "application/json");
  for (const auto& [name, value] : request.headers) soup_message_headers_replace(headers, name.c_str(), value.c_str());
  if (!setBody(message, request)) return nullptr;
  g_signal_connect_data(
      message, "restarted", G_CALLBACK(dropCredentials), new std::string(originOf(soup_message_get_uri(message))),
      [](gpointer origin, GClosure*) { delete static_cast<std::string*>(origin); }, GConnectFlags(0));
  return owner;
}

bool isSuccess(int status) { return status >= 200 && status < 300; }

HttpReply replyOf(SoupMessage* message, std::string data) {
  HttpReply reply{.status = static_cast<int>(soup_message_get_status(message)), .data = std::move(data)};
  soup_message_headers_foreach(
      soup_message_get_response_headers(message),
      [](const char* name, const char* value, gpointer headers) {
        static_cast<HttpRequest::Pairs*>(headers)->emplace_back(name, value);
      },
      &reply.headers);
  return reply;
}

using Error = std::unique_ptr<GError, void (*)(GError*)>;

/// Where a reply's data goes: into memory, or into a file that has another name until it is whole.
class Sink {
 public:
  Sink(std::string& data, const HttpRequest& request) : data_(data), name_(request.saveTo), limit_(request.limit) {}
  ~Sink() {
    if (program_) g_signal_handlers_disconnect_by_data(program_.get(), this);
    if (!file_) return;
    file_.reset();
    removePart(this);
  }

  /// Refusals stay in memory, whatever was asked for.
  void open(bool refused, GError** error) {
    if (refused || name_.empty()) return;
    const auto file = owned(g_file_new_for_path(part().c_str()));
    file_ = owned(G_OUTPUT_STREAM(g_file_replace(file.get(), nullptr, FALSE, G_FILE_CREATE_NONE, nullptr, error)));
    if (GApplication* program = g_application_get_default()) {  // which ends without waiting for a download
      program_ = owned(g_object_ref(program));
      g_signal_connect_swapped(program, "shutdown", G_CALLBACK(removePart), this);
    }
  }
  bool isFile() const { return file_ != nullptr; }
  Task<void> add(const char* data, gsize size, GError** error) {
    if (!file_ && size > limit_ - data_.size()) {  // a small reply may unpack to more than there is memory
      g_set_error_literal(error, G_IO_ERROR, G_IO_ERROR_MESSAGE_TOO_LARGE, "The answer is too large.");
      co_return;
    }
    if (!file_) {
      data_.append(data, size);
      co_return;
    }
    const auto written = co_await gioCall([&](GAsyncReadyCallback done, gpointer self) {
      g_output_stream_write_all_async(file_.get(), data, size, G_PRIORITY_DEFAULT, nullptr, done, self);
    });
    g_output_stream_write_all_finish(file_.get(), written.get(), nullptr, error);
  }
  void finish(GError** error) {
    if (!file_ || !g_output_stream_close(file_.get(), nullptr, error)) return;
    const auto from = owned(g_file_new_for_path(part().c_str())), to = owned(g_file_new_for_path(name_.c_str()));
    g_file_move(from.get(), to.get(), G_FILE_COPY_OVERWRITE, nullptr, nullptr, nullptr, error);
  }

 private:
  std::string part() const { return name_ + ".part"; }
  static void removePart(Sink* self) { g_remove(self->part().c_str()); }

  std::string& data_;
  const std::string& name_;
  const std::size_t limit_;
  std::shared_ptr<GOutputStream> file_;
  std::shared_ptr<GApplication> program_;
};

std::shared_ptr<GCancellable> cancelled() {
  const auto cancellable = owned(g_cancellable_new());
  g_cancellable_cancel(cancellable.get());
  return cancellable;
}

/// Whether a reply that has no more to read is incomplete. libsoup takes a closed connection for the reply's end in two
/// cases: between two chunks, and before the announced length if the connection was to close afterwards anyway.
bool brokeOff(SoupMessage* message, GInputStream* stream) {
  auto* headers = soup_message_get_response_headers(message);
  const SoupEncoding framing = soup_message_headers_get_encoding(headers);
  if (framing == SOUP_ENCODING_CONTENT_LENGTH) {
    return !soup_message_is_keepalive(message) && soup_message_get_status(message) != SOUP_STATUS_NO_CONTENT &&
           std::cmp_less(soup_message_metrics_get_response_body_bytes_received(soup_message_get_metrics(message)),
                         soup_message_headers_get_content_length(headers));
  }
  if (framing != SOUP_ENCODING_CHUNKED) return false;
  // The stream that reads the chunks lies below what unpacks them.
  while (!g_str_equal(G_OBJECT_TYPE_NAME(stream), "SoupBodyInputStream")) {
    if (!G_IS_FILTER_INPUT_STREAM(stream)) return false;
    stream = g_filter_input_stream_get_base_stream(G_FILTER_INPUT_STREAM(stream));
  }
  // If it has had the last chunk, it ends again at once. Otherwise it turns to the connection, which is cancelled.
  char more = 0;
  return g_input_stream_read(stream, &more, 1, cancelled().get(), nullptr) != 0;
}

/// Sends the message and reads the whole reply.
Task<Error> receive(std::shared_ptr<SoupSession> session, SoupMessage* message, GCancellable* cancellable,
                    Patience& patience, std::chrono::milliseconds whole, Sink& sink) {
  // When a kept connection ends just as the request goes out, libsoup goes on with another one. It does so from its
  // queue, which has the default priority, and must have heard of the end before, or takes it for the other one's. Not
  // so with a POST, which never goes out again, and may carry a film that must leave the window its turn.
  const bool mayGoOutAgain = !g_str_equal(soup_message_get_method(message), "POST");
  const int priority = mayGoOutAgain ? G_PRIORITY_DEFAULT - 1 : G_PRIORITY_DEFAULT;
  GError* error = nullptr;
  const auto sent = co_await gioCall([&](GAsyncReadyCallback done, gpointer self) {
    soup_session_send_async(session.get(), message, priority, cancellable, done, self);
  });
  const auto stream = owned(soup_session_send_finish(session.get(), sent.get(), &error));
  if (!error) sink.open(!isSuccess(soup_message_get_status(message)), &error);
  std::vector<char> chunk(1 << 16);
  gssize due = 0;  // a large photo may take its time on a slow line, but a reply that only drips would never end
  for (gssize size = 1; !error && size > 0; patience.moved()) {
    if (due <= 0 && !sink.isFile()) {
      patience.endAfter(whole);
      due = gssize(chunk.size());
    }
    const auto read = co_await gioCall([&](GAsyncReadyCallback done, gpointer self) {
      g_input_stream_read_async(stream.get(), chunk.data(), chunk.size(), G_PRIORITY_DEFAULT, cancellable, done, self);
    });
    size = g_input_stream_read_finish(stream.get(), read.get(), &error);
    due -= size;
    if (size > 0) co_await sink.add(chunk.data(), size, &error);
  }
  if (!error && brokeOff(message, stream.get()))
    g_set_error_literal(&error, G_IO_ERROR, G_IO_ERROR_PARTIAL_INPUT, "The answer broke off.");
  if (!error) sink.finish(&error);
  // After a form that was refused unsent, libsoup would stop the whole program until the server closes the connection.
  if (stream && !soup_message_is_keepalive(message)) g_input_stream_close(stream.get(), cancelled().get(), nullptr);
  co_return Error(error, g_error_free);
}

std::string transportMessage(const GError* error, bool late) {
  const auto is = [&](int code) { return g_error_matches(error, G_IO_ERROR, code); };
  if (late || is(G_IO_ERROR_TIMED_OUT)) return texts.failure_timeout;
  if (error->domain == G_RESOLVER_ERROR || is(G_IO_ERROR_CONNECTION_REFUSED) || is(G_IO_ERROR_HOST_UNREACHABLE) ||
      is(G_IO_ERROR_NETWORK_UNREACHABLE) || is(G_IO_ERROR_CONNECTION_CLOSED) || is(G_IO_ERROR_PARTIAL_INPUT)) {
    return texts.failure_noConnection;
  }
  if (is(G_IO_ERROR_CANCELLED)) return "Request was cancelled";
  return error->message;
}

/// What a refusal says to people: each invalid field's text, or else its message. Empty if it says nothing.
std::string refusalMessage(const Value& body) {
  std::string fields;
  if (const auto* errors = body.get<ValueMap>("errors")) {
    for (const auto& [field, problem] : *errors) {
      const auto* text = problem.as<std::string>();
      fields += (fields.empty() ? "" : "\n") + (text ? *text : toJsonText(problem));
    }
  }
  if (!fields.empty()) return fields;
  for (const char* key : {"message", "error"}) {
    if (const auto* text = body.get<std::string>(key); text && !text->empty()) return *text;
  }
  return "";
}

}  // namespace

/// What is kept open for later requests. After a change of network, or after standby, most of it is dead and doesn't
/// say so. So requests begin anew then, and those that are under way may still end where they are.
class KeptConnections {
 public:
  KeptConnections() {
    const auto changed = +[](KeptConnections* self) { self->session_.reset(); };
    changes_ = g_signal_connect_swapped(monitor_, "network-changed", G_CALLBACK(changed), this);
  }
  ~KeptConnections() { g_signal_handler_disconnect(monitor_, changes_); }

  std::shared_ptr<SoupSession> forRequest() {
    const auto asleep = SleeplessClock::now().time_since_epoch() - std::chrono::steady_clock::now().time_since_epoch();
    if (asleep - std::exchange(asleep_, asleep) > std::chrono::seconds(1)) session_.reset();
    if (!session_) {
      session_ = owned(soup_session_new_with_options("max-conns", 32, "max-conns-per-host", 16, "timeout", 0, nullptr));
      soup_session_remove_feature_by_type(session_.get(), SOUP_TYPE_AUTH_MANAGER);  // we bring our own tokens
    }
    return session_;
  }
  void drop(const std::shared_ptr<SoupSession>& session) {
    if (session_ == session) session_.reset();
  }

 private:
  GNetworkMonitor* const monitor_ = g_network_monitor_get_default();
  gulong changes_;
  std::shared_ptr<SoupSession> session_;
  std::chrono::nanoseconds asleep_{};  // for how long the computer has slept since it was started
};

Value HttpReply::json() const {
  if (data.empty()) return {};
  auto value = parseJson(data);
  return value ? std::move(*value) : Value(data);
}

HttpClient::HttpClient(Options options)
    : options_(std::move(options)), connections_(std::make_shared<KeptConnections>()) {}

Task<Result<HttpReply>> HttpClient::send(HttpRequest request) {
  for (bool asksFirst = true;; asksFirst = false) {
    const auto message = newMessage(request, options_.baseUrl);
    if (!message) co_return std::unexpected(ApiException{.message = texts.failure_unexpected});
    if (options_.log) logRequest(request, options_.baseUrl);

    const auto cancellable = owned(g_cancellable_new());
    std::optional<Question> question;
    if (asksFirst && isLargeForm(request, message.get())) question.emplace(message.get(), cancellable.get());
    Patience patience(message.get(), cancellable.get(), options_.silence);
    const Progress progress(message.get(), request.transfer);
    const Connection connection(message.get(), cancellable.get());
    const std::stop_callback stop(request.transfer ? request.transfer->stop.get_token() : std::stop_token(),
                                  [&] { g_cancellable_cancel(cancellable.get()); });
    std::string data;
    Sink sink(data, request);
    const auto session = connections_->forRequest();
    const Error error = co_await receive(session, message.get(), cancellable.get(), patience, options_.whole, sink);
    if (question && question->wasInVain()) continue;
    if (error && connection.wasKept()) {
      const bool isDead = g_error_matches(error.get(), G_IO_ERROR, G_IO_ERROR_TIMED_OUT);
      if (isDead || patience.isOver()) connections_->drop(session);
      if (isDead) continue;
    }
    if (error) {
      if (options_.log) logFailure(request, options_.baseUrl, nullptr, error->message);
      const bool isTooLarge = g_error_matches(error.get(), G_IO_ERROR, G_IO_ERROR_MESSAGE_TOO_LARGE);
      co_return std::unexpected(ApiException{.message = transportMessage(error.get(), patience.isOver()),
                                             .code = isTooLarge ? "too_large" : ""});
    }
    HttpReply reply = replyOf(message.get(), std::move(data));
    if (isSuccess(reply.status)) {
      if (options_.log) logReply(request, options_.baseUrl, reply);
      co_return reply;
    }
    ApiException refusal{.status = reply.status, .fields = reply.json()};
    refusal.message = refusalMessage(refusal.fields);
    if (const auto* code = refusal.fields.get<std::string>("code")) refusal.code = *code;
    if (options_.log) logFailure(request, options_.baseUrl, &reply, refusal.message);
    co_return std::unexpected(std::move(refusal));
  }
}

}  // namespace app
