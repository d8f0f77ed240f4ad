/*
 * Shows one incoming call at a time, with its ringtone and expiry, and carries the user's answer
 * to the service. The signed-in account decides in follow() which queue is heard; receive() turns
 * its frames into present() or clear(). Every end of a call passes through clear(), which stops
 * timer, sound and speakers together with the state. accept() and decline() clear first and talk
 * to the service afterwards, so they work on copies of what they need.
 */
#include "providers/room/ring_provider.h"

#include "core/utils/json.h"
#include "core/utils/uri.h"
#include "providers/app_router.h"
#include "providers/preferences/notification_settings_provider.h"
#include "providers/room/room_leave.h"
#include "providers/room/room_reconnect_controller.h"

using namespace std::chrono_literals;

namespace app {

/// Also true while the user is joining, or coming back after a lost connection.
static bool isInMeeting() {
  using Phase = RoomState::Phase;
  // Both phases count: the room may be in error while the reconnect controller is still trying to
  // bring the user back.
  const Phase phase = roomNotifierProvider()->state().phase;
  const auto returning = roomReconnectControllerProvider()->state().phase;
  return (phase != Phase::disconnected && phase != Phase::error) ||
         (returning != RoomReconnectStatus::Phase::idle && returning != RoomReconnectStatus::Phase::exhausted);
}

RingNotifier::RingNotifier() : StateNotifier({}) {
  signedIn_ = auth_->listen([this](const AuthState& auth) { follow(auth); });
  // Its end may have been told while the channel was down.
  connection_ = webSocketNotifierProvider()->listen([this](const WebSocketState& channel) {
    if (channel.isConnected()) spawn(revalidate());
  });
  // The listener above is told of changes; this call takes up the account that is signed in
  // already.
  follow(auth_->state());
}

void RingNotifier::follow(const AuthState& auth) {
  const auto* user = auth.user();
  const auto id = user ? std::optional(user->id) : std::nullopt;
  // Only another account gets past this line. News about the same user neither silences a call nor
  // subscribes again.
  if (std::exchange(userId_, id) == id) return;
  clear();
  calls_ = id ? webSocketNotifierProvider()->subscribe("/user/queue/ring",
                                                       [this](const StompFrame& frame) { receive(frame); })
              : Subscription();
}

void RingNotifier::receive(const StompFrame& frame) {
  const Value body = parseJson(frame.body).value_or(Value());
  const auto* event = body.get<std::string>("event");
  if (!event) return;
  if (*event == "RING_CANCEL") {
    const auto* id = body.get<std::string>("ringId");
    // A cancel for another ring leaves the present one alone.
    if (state() && id && *id == state()->ringId) clear();
  } else if (*event == "RING_START") {
    auto ring = IncomingRing::fromJson(body);
    if (!ring || ring->ringId.empty() || ring->publicJoinId.empty()) return;
    if (isInMeeting()) return spawn(sendDecline(ring->ringId, true));
    // While one call rings, a further one is ignored, without a decline.
    if (!state()) present(std::move(*ring));
  }
}

void RingNotifier::present(IncomingRing ring) {
  const std::chrono::duration<double, std::milli> now = serverNow().time_since_epoch();
  // Milliseconds left, between none and one hour: an expiry 30 s ahead gives 30000, one that is
  // past gives 0, and a call without an expiry rings for 45 s. The upper limit also keeps the
  // value within an int.
  const double left = ring.expiresAt ? std::clamp(*ring.expiresAt - now.count(), 0., 3.6e6) : 45e3;
  expiry_.start(std::chrono::milliseconds(int(left)), [this] { clear(); });
  if (notificationSettingsProvider()->state().soundEnabled) {
    const auto media = localMediaProvider();
    speakers_ = media->hear();
    ringtone_->start(*media->speakers);
  }
  set(std::move(ring));
}

void RingNotifier::clear() {
  expiry_.stop();
  ringtone_->stop();
  speakers_ = {};
  set(std::nullopt);
}

Task<Result<>> RingNotifier::accept() {
  if (!state()) co_return Result<>();
  const IncomingRing ring = *state();
  // Silences the call before the form's question, which may stay open for long.
  clear();
  const auto form = formExitCoordinatorProvider();
  if (!co_await form->mayLeave("")) {
    co_await sendDecline(ring.ringId, false);
    co_return Result<>();
  }
  const auto reply = co_await client_->post({"/meetings/rings/{}/accept", ring.ringId});
  if (!reply) co_return done(reply);
  const auto* meeting = reply->get<std::string>("meetingUuid");
  // The fallback is never empty, because receive() drops rings without a `publicJoinId`.
  const std::string id = meeting && !meeting->empty() ? *meeting : ring.publicJoinId;
  roomReentryGuardProvider()->allowRejoin(id);
  // The user has agreed already; without handlers, a further mayLeave() answers true at once.
  form->stopAsking();
  appRouterProvider()->go("/room/" + encodeUriComponent(id) + "/preview");
  co_return Result<>();
}

Task<void> RingNotifier::decline() {
  if (!state()) co_return;
  const std::string id = state()->ringId;
  clear();
  co_await sendDecline(id, false);
}

Task<void> RingNotifier::sendDecline(std::string ringId, bool busy) {
  const auto reply = co_await client_->post({"/meetings/rings/{}/decline", ringId}, ValueMap{{"busy", busy}});
  if (!reply) g_warning("[ring] declining failed: %s", reply.error().message.c_str());
}

Task<void> RingNotifier::revalidate() {
  if (!state()) co_return;
  const std::string id = state()->ringId;
  const auto reply = co_await client_->get({"/meetings/rings/{}", id});
  if (!reply) co_return;
  const bool* ringing = reply->get<bool>("ringing");
  // Another call may have taken its place during the request, hence the second look at the id. A
  // reply without `ringing` counts as ended, whereas a failed request leaves the call to its
  // expiry.
  if (!(ringing && *ringing) && state() && state()->ringId == id) clear();
}

}  // namespace app
