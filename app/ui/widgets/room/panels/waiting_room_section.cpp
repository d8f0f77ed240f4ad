/*
 * Lists the people in the waiting room with a button each to reject or accept them. A change of
 * the provider's list updates the rows, and the section hides when nobody waits. Both buttons end
 * in decide(), which first asks rowsAsRead_ whether the press was meant for that person and then
 * passes the decision on to the provider.
 */
#include "ui/widgets/room/panels/waiting_room_section.h"

#include "services/api_error_text.h"
#include "toolkit/widgets/keyboard.h"
#include "ui/widgets/room/panels/panel_people.h"

using namespace ui;

namespace app {

WaitingRoomSection::WaitingRoomSection(const std::string& meetingId)
    : waiting_(waitingRoomParticipantsNotifierProvider(meetingId)) {
  const El heading = text("", "people-heading");
  const El people = column(0);
  setRoot(column(0, {heading, shortList(people), divider()}).id("waiting-room"));
  watch(root(), waiting_, [=, this](const std::vector<WaitingParticipant>& waiting) {
    // Learns of the new list before the rows move, because decide() will ask it about presses on
    // them.
    rowsAsRead_.show(waiting, &WaitingParticipant::participantKey);
    heading.text(countedHeading(texts.room_waitingRoom, waiting.size()));
    changeRows(people, [&] {
      showItems(people, waiting, &WaitingParticipant::participantKey,
                [this](const WaitingParticipant& who) { return person(who); });
      // Hides the heading and the divider along with the rows, and within the same change.
      root().visible(!waiting.empty());
    });
  });
}

/// If a long name and the buttons beside it don't fit, the name is cut.
static void showWhole(El buttons) {
  // The plus turns the lambda into a plain function pointer, which the cast to GtkCallback needs.
  // The cast to GtkLabel expects buttons that hold nothing but text.
  const auto visit = +[](GtkWidget* button, gpointer) {
    gtk_label_set_ellipsize(El(button).child().as<GtkLabel>(), PANGO_ELLIPSIZE_NONE);
  };
  gtk_container_foreach(buttons.as<GtkContainer>(), GtkCallback(visit), nullptr);
}

El WaitingRoomSection::person(const WaitingParticipant& who) {
  // Copied, because the buttons' actions are used long after the reference `who` may have ended.
  const std::string name = nameOf(who), key = who.participantKey;
  const El names = column(0, {text(name)}).css("person-name").expand().align(kFill, kCenter);
  if (who.answeredRing) names.add(text(texts.room_waitingAnsweredCall, "person-answered"));
  const auto reject = [=, this] { return decide(&Waiting::deny, key); };
  const auto accept = [=, this] { return decide(&Waiting::admit, key); };
  // For Ann the button is announced as "Reject: Ann" where the text is "Reject"; otherwise the
  // buttons of all rows would sound the same.
  const El no = button(texts.room_reject, "knock-answer", reject).label(texts.room_reject + (": " + name)),
           yes = button(texts.room_accept, "knock-answer accept", accept).label(texts.room_accept + (": " + name));
  const El answers = row(8, {no.id("reject"), yes.id("accept")});
  showWhole(answers);
  return row(4, {personAvatar(name, key, who.isPhone()), names, answers.align(kEnd, kCenter)})
      .css("person-row at-door")
      .label(name);
}

// The key is taken by value since the coroutine outlasts the call. A member pointer lets rejecting
// and accepting share the check and the error toast.
Task<void> WaitingRoomSection::decide(Decision decision, std::string participantKey) {
  if (!rowsAsRead_.isMeant(participantKey)) co_return;
  // Must come before the call below, which moves the key away.
  rowsAsRead_.letGo(participantKey);
  const auto done = co_await (*waiting_.*decision)(std::move(participantKey));
  if (!done) showAppToast(root(), apiErrorText(done.error()));
}

}  // namespace app
