/*
 * Asks for meeting tokens and keeps up to two answers for reuse: early_ for a join, returning_ for
 * coming back after a lost connection. Each holds a future, so whoever comes while the request is
 * running waits for it instead of sending another. serves decides whether a kept answer fits, and
 * ask does the actual request, with the stored identity of the device or guest.
 */
#include "services/livekit_service.h"

#include "core/utils/text.h"
#include "data/repositories/livekit_repository.h"

#include <utility>

using namespace std::chrono_literals;

namespace app {

// Trims last, since the cut can leave a blank at the end.
std::string sendableName(const std::string& name) { return trimmed(shortened(name, 256)); }

LiveKitService::LiveKitService() : repository_(liveKitRepositoryProvider()) {}

bool LiveKitService::serves(const std::optional<Early>& asked, const RoomTicket& ticket,
                            std::chrono::seconds age) const {
  return asked && asked->ticket == ticket && asked->session == session_->number() &&
         Clock::now() - asked->askedAt <= age;
}

void LiveKitService::prewarm(RoomTicket ticket) {
  // Stricter than the 120 seconds in fetchToken: a token that is 110 seconds old is renewed here,
  // so one that is kept has at least 20 seconds left for the join.
  if (serves(early_, ticket, 100s)) return;
  auto answer = start(askEarly(ticket));
  early_ = Early{std::move(ticket), session_->number(), Clock::now(), std::move(answer)};
}

/// The first request looks up names and finds proxies, so that the join needn't wait for that.
static Task<void> findWay(std::string address) {
  if (address.starts_with("ws")) address.replace(0, 2, "http");
  HttpClient server({.baseUrl = std::move(address)});
  co_await server.send({.method = "HEAD", .path = "/"});
}

Task<Result<LiveKitTokenResponse>> LiveKitService::askEarly(RoomTicket ticket) {
  auto token = co_await ask(std::move(ticket));
  // Not awaited, so the token is there without waiting for this request.
  if (token) spawn(findWay(token->wsUrl));
  co_return token;
}

Task<Result<LiveKitTokenResponse>> LiveKitService::fetchToken(RoomTicket ticket) {
  const bool asked = serves(early_, ticket, 120s);
  // Emptied before the wait, so that a second join meanwhile can't use the same token. An answer
  // that doesn't fit is dropped as well.
  const auto early = std::exchange(early_, std::nullopt);
  if (asked) {
    auto answer = co_await early->answer;
    if (answer) co_return answer;  // otherwise things may have changed since
  }
  co_return co_await ask(std::move(ticket));
}

Task<Result<LiveKitTokenResponse>> LiveKitService::askToReturn(RoomTicket ticket, std::chrono::seconds age) {
  // Cleared before the comparison, so that tickets differing only in this share an answer, and
  // coming back never takes over another device's place.
  ticket.takeover = false;
  if (!serves(returning_, ticket, age))
    returning_ = Early{ticket, session_->number(), Clock::now(), start(ask(ticket))};
  // A copy, because forgetReturn may empty returning_ during the wait.
  const auto answer = returning_->answer;
  co_return co_await answer;
}

Task<Result<LiveKitTokenResponse>> LiveKitService::ask(RoomTicket ticket) {
  LiveKitTokenRequest request{.participantName = ticket.participantName.transform(sendableName),
                              .meetingPassword = ticket.passcode,
                              .deviceId = storage_->getOrCreateDeviceId(),
                              .deviceLabel = "linux",
                              .takeover = ticket.takeover};
  std::string chatToken;
  if (ticket.isGuest) {
    request.guestParticipantId = storage_->getOrCreateGuestParticipantId();
    chatToken = (co_await storage_->getGuestChatToken(ticket.meetingUuid)).value_or("");
  }
  auto token = co_await repository_->generateToken(ticket.meetingUuid, std::move(request), std::move(chatToken));
  if (token && token->wsUrl.empty()) token->wsUrl = EnvConfig::current().liveKitUrl;
  // With it a guest comes back as the same person.
  if (token && ticket.isGuest && !token->chatToken.value_or("").empty())
    spawn(storage_->saveGuestChatToken(ticket.meetingUuid, *token->chatToken));
  co_return token;
}

}  // namespace app
