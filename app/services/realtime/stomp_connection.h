// One STOMP connection over one WebSocket, from its opening to its end.
#pragma once

#include <functional>
#include <memory>

#include "core/errors/api_exception.h"
#include "services/realtime/stomp_frame.h"
#include "toolkit/async/backlog.h"

typedef struct _GCancellable GCancellable;
typedef struct _SoupWebsocketConnection SoupWebsocketConnection;

namespace app {

class StompConnection : public Lifetime, public std::enable_shared_from_this<StompConnection> {
 public:
  /// `receive` gets every MESSAGE. `patience`: how long opening may take.
  StompConnection(std::function<void(const StompFrame&)> receive, std::chrono::milliseconds patience);
  ~StompConnection();

  /// Completes when the server has accepted us. Fails if it doesn't in time, or with its ERROR frame: then the frame's
  /// body is the message, and the code is "refused".
  Task<Result<>> open(std::string url, std::map<std::string, std::string> headers);
  /// Returns when the connection has ended, and says why. After an ERROR frame, the field "receipt-id" has the
  /// receipt that the refused frame asked for.
  Task<ApiException> end() { co_return co_await ended_.future(); }
  /// False if the connection has ended: the frame is then lost.
  bool send(const StompFrame& frame);
  /// Ends the connection. Nothing is received any more, but everything that was sent still arrives.
  Task<void> close();

 private:
  void inTurn(std::function<void()> work);
  void hear(std::string_view text);
  void expectMore();
  void beginHeartBeats(const std::string& offer);
  void beat();
  bool write(const std::string& text);
  void endWith(ApiException reason);

  std::function<void(const StompFrame&)> receive_;
  const std::shared_ptr<GCancellable> opening_;
  std::shared_ptr<SoupWebsocketConnection> socket_;
  Completer<Result<>> opened_;
  Completer<ApiException> ended_;
  bool isOpen_ = false, isOver_ = false;
  std::chrono::milliseconds patience_;  // how long the server may be silent
  Timer silence_, heartBeat_;
  Backlog backlog_;
};

}  // namespace app
