/*
 * Lists the invited people who are candidates for a call, and lets a host ring one or all of them.
 * refresh() joins each candidate with the state of their last call, and stateOf() turns the pair
 * into a sign, a button or both. Presses go through ring(), which reports failures; new states
 * come back through the watched providers, not from ring() itself.
 */
#include "ui/widgets/room/panels/not_here_yet_section.h"

#include "services/api_error_text.h"
#include "toolkit/name.h"
#include "toolkit/widgets/keyboard.h"
#include "ui/widgets/room/panels/panel_people.h"

using namespace ui;

namespace app {

/// What became of the last call; empty if there was none.
static std::string resultOf(const std::string& call) {
  if (call == "DECLINED") return texts.ringStateDeclined;
  if (call == "BUSY") return texts.ringStateBusy;
  if (call == "TIMEOUT") return texts.ringStateNoAnswer;
  if (call == "ACCEPTED") return texts.ringStateJoined;
  return "";
}

// Reasons not listed here, an empty one included, count as unreachable.
static const char* whyNot(const std::string& reason) {
  if (reason == "GUEST") return texts.ringCannotRingGuest;
  if (reason == "OPTED_OUT") return texts.ringCannotRingOptedOut;
  if (reason == "RINGING") return texts.ringStateRinging;
  if (reason == "RATE_LIMITED") return texts.ringCannotRingRateLimited;
  return texts.ringStateUnreachable;
}

NotHereYetSection::NotHereYetSection(const std::string& meetingId)
    : calls_(ringHostProvider(meetingId)), details_(meetingDetailsNotifierProvider(meetingId)) {
  heading_ = text("", "people-heading");
  ringAll_ = button(texts.ringRingAll, "call", [this] { return ring(calls_->ringAll()); }).id("ring-all");
  setRoot(column(0, {row(0, {heading_.expand(), ringAll_.align(kEnd, kCenter)}).css("call-head"), shortList(people_),
                     divider()})
              .id("not-here-yet"));
  followMoves(root(), moved_);
  watch(root(), calls_, [this](auto&&) { refresh(); });
  watch(root(), details_, [this](auto&&) { refresh(); });
}

void NotHereYetSection::refresh() {
  const RingHostState& calls = calls_->state();
  const auto& meeting = details_->state().meeting;
  // Hidden until the meeting details are there, and also if the meeting doesn't ring at the start,
  // nobody is invited or no candidate is left.
  root().visible(meeting && meeting->ringAtStart && meeting->invitedCount > 0 && !calls.candidates.empty());
  heading_.text(countedHeading(texts.room_notHereYet, calls.candidates.size()));
  // With a single person to ring, the button in their row is enough.
  ringAll_.visible(std::ranges::count_if(calls.candidates, &RingCandidate::ringable) > 1);
  std::vector<Invitee> invitees;
  for (const auto& person : calls.candidates) {
    // Every candidate must have a canonicalId, since it is used here without a check. Somebody who
    // wasn't called has no entry and gets an empty call.
    const auto call = calls.states.find(*person.canonicalId);
    invitees.push_back({person, call == calls.states.end() ? "" : call->second});
  }
  keepKeyboard(people_, [&] {
    rowsAsRead_.showIn(people_, invitees, &Invitee::id, [this](const Invitee& invitee) { return personRow(invitee); });
  });
}

El NotHereYetSection::personRow(const Invitee& invitee) {
  const std::string name = plainName(invitee.person.displayName.value_or(""));
  const El shownName = text(name.empty() ? "—" : name, "person-name");
  return row(4, {personAvatar(name, invitee.id()), shownName.expand(), stateOf(invitee).align(kEnd, kCenter)})
      .css("person-row at-door")
      .label(name);
}

El NotHereYetSection::stateOf(const Invitee& invitee) {
  // Comes first because resultOf() doesn't know "RINGING" and would give an empty result, which
  // would offer the ring button during a call.
  if (invitee.call == "RINGING") return text(texts.ringStateRinging, "call-state");
  const std::string whom = ": " + plainName(invitee.person.displayName.value_or(""));
  // The id is copied, since the invitee may be gone by the time of the press.
  const auto callAgain = [this, id = invitee.id()] { return ring(calls_->ring(id)); };
  const std::string result = resultOf(invitee.call);
  // Without a result there is either a button to ring or the reason why not. After "DECLINED",
  // say, the result is shown, with a button to ring again if the person is still ringable.
  if (result.empty())
    return invitee.person.ringable ? button(texts.ringRing, "call", callAgain).label(texts.ringRing + whom).id("ring")
                                   : paragraph(whyNot(invitee.person.reason), "call-state faint");
  const El state = row(4, {text(result, "call-state")});
  if (invitee.person.ringable)
    state.add(iconButton("refresh", texts.ringRingAgain, "", callAgain, 18)
                  .label(texts.ringRingAgain + whom)
                  .id("ring-again"));
  return state;
}

Task<void> NotHereYetSection::ring(Task<Result<>> call) {
  // Has to be asked before the await: afterwards it would no longer tell whether the list had
  // moved at the time of the press.
  if (moved_) co_return;
  const auto done = co_await call;
  if (!done) showAppToast(root(), apiErrorText(done.error()));
}

}  // namespace app
