/*
 * Runs the notifier behind the schedule form against a practice server, from edits through submit
 * to what the server holds afterwards. A test opens a notifier, changes its form with edit, awaits
 * submit and reads the meetings back through the repository, so that messages and stored data are
 * checked separately. Settings, limits and failures are set on the server beforehand; a refusal is
 * used up by the call it hits, which lets the same notifier try again. Loading runs in the
 * background, so the helpers wait for it wherever a test depends on what has arrived.
 */
#include "providers/scheduling/schedule_provider.h"

#include "core/utils/server_time.h"
#include "data/repositories/meeting_repository.h"
#include "providers/meetings/meeting_list_provider.h"
#include "providers/signed_in.h"

namespace app {
namespace {

using namespace std::chrono;

// Each test gets its own server and the signed-in user anna, who is therefore the host in the
// lists of participants below.
class Schedule : public SignedIn {
 protected:
  using Notifier = std::shared_ptr<ScheduleNotifier>;

  Notifier open(std::optional<MeetingModel> meeting = {}) {
    const auto schedule = std::make_shared<ScheduleNotifier>(std::move(meeting));
    // The notifier exists before this wait, so it sees settings and limits arrive as it would in
    // use. Going on earlier would let a test edit a form that is about to take over preferences.
    EXPECT_TRUE(waitFor([&] {
      return planLimitsProvider()->state().value && userSettingsProvider()->state().value &&
             !planLimitsProvider()->state().loading;
    }));
    return schedule;
  }
  Notifier openNew(std::vector<Invitee> invitees = {}) {
    const auto schedule = open();
    schedule->edit([&](ScheduleForm& form) {
      // Without a title submit would stop at the form's own checks.
      form.title = "Planning";
      form.invitees.list = invitees;
    });
    return schedule;
  }
  /// With its participants, as the user sees it.
  Notifier openPlanned(const std::string& title) {
    const auto schedule = open(find(title));
    const auto details = meetingDetailsNotifierProvider(schedule->state().form.meeting->meetingUuid);
    // The participants come with the details. Before that the form has no invitees to show, and a
    // test would compare an empty list.
    EXPECT_TRUE(waitFor([&] { return !details->state().loading; }));
    return schedule;
  }
  std::vector<MeetingModel> all(const std::string& title) {
    // Asks the server instead of the list provider, so the result doesn't depend on what the
    // client has cached.
    auto meetings = await(meetingRepositoryProvider()->getMeetings()).value();
    std::erase_if(meetings, [&](const MeetingModel& meeting) { return meeting.title != title; });
    return meetings;
  }
  // Throws if there is no such meeting, and takes the first of several; tests that care about the
  // number use all().
  MeetingModel find(const std::string& title) { return all(title).at(0); }
  // Includes the host, in the order in which the server returns them.
  std::vector<std::string> invited(const MeetingModel& meeting) {
    std::vector<std::string> addresses;
    for (const auto& person : await(meetingRepositoryProvider()->getParticipants(meeting.meetingUuid)).value())
      addresses.push_back(person.participantEmail.value_or(""));
    return addresses;
  }

  const Invitee ben_{"Ben Okafor", "ben@example.org"}, guest_{"", "guest@example.com"};
};

TEST_F(Schedule, TakesThePreferencesWhenTheyCome) {
  server.act("settings", {{"defaultMeetingDurationMinutes", 45}, {"timeZone", "Asia/Dhaka"}});
  const auto schedule = open();
  EXPECT_EQ(schedule->state().form.length, 45min);
  EXPECT_EQ(schedule->state().form.zone, TimeZone{"Asia/Dhaka"});
}

TEST_F(Schedule, PlansNothingThatIsOverWhenSomebodyComesBackToTheForm) {
  const auto untouched = openNew(), chosen = openNew();
  // One minute is enough to make the start the user's own choice, which followClock must not
  // touch.
  chosen->edit([](ScheduleForm& form) { form.start += 1min; });
  const auto start = chosen->state().form.start;
  const auto later = system_clock::now() + 3h;
  // Puts the client's idea of the server's time three hours ahead without waiting for it.
  updateServerClockOffset(later);
  for (const auto& schedule : {untouched, chosen}) schedule->followClock();
  EXPECT_GT(untouched->state().form.startTime(), later);
  EXPECT_EQ(chosen->state().form.start, start);
  // The offset isn't part of the fixture, so it is put back for the tests that follow. The checks
  // above are EXPECTs, which don't leave the test early.
  updateServerClockOffset(system_clock::now());
}

TEST_F(Schedule, PlansAndInvites) {
  server.act("settings", {{"autoCopyInvitation", true}});
  // Held from before the submission, to show that a list already in use learns of the new meeting.
  const auto list = meetingListNotifierProvider();
  const auto schedule = openNew({ben_, guest_});
  schedule->edit([](ScheduleForm& form) { form.chatPermission = "NO_ONE"; });
  // Started but not awaited, so the notifier is caught while saving. The second submit has to
  // return without planning anything, which the count of one meeting confirms below.
  const auto sending = start(schedule->submit());
  EXPECT_TRUE(schedule->state().saving);
  EXPECT_FALSE(await(schedule->submit()).isDone);  // pressed twice
  const auto outcome = await(sending);
  EXPECT_TRUE(outcome.isDone);
  EXPECT_EQ(outcome.message, "Meeting scheduled successfully • 2 invitations sent • Invitation copied to clipboard");
  ASSERT_EQ(all("Planning").size(), 1u);
  const auto meeting = find("Planning");
  EXPECT_NE(outcome.invitation.find(meeting.publicJoinId()), std::string::npos);
  EXPECT_EQ(meeting.chatPermission, "NO_ONE");
  EXPECT_EQ(invited(meeting), (std::vector<std::string>{"anna@example.org", ben_.email, guest_.email}));
  // The list is refreshed on its own, possibly after submit has finished, and is null until it has
  // loaded.
  EXPECT_TRUE(waitFor([&] {  // the list tells of them, too
    const auto& listed = list->state().meetings;
    return listed && std::ranges::find(*listed, meeting) != listed->end();
  }));
}

TEST_F(Schedule, PlansASeriesThatComesWhenItShould) {
  const auto schedule = openNew();
  schedule->edit([](ScheduleForm& form) {
    form.setZone({"Europe/Berlin"});
    form.setStartDay(2030y / 3 / 1);
    form.setStartTime(9h);
    form.recurrence.on = true;
    form.recurrence.unit = RepeatUnit::month;
    // Set after the start day, because moving the start works out the monthly pattern anew and
    // would turn it into the first Friday.
    form.recurrence.monthly = {.byWeekday = true, .nth = -1, .nthDay = Friday};
    form.recurrence.end = RepeatEnd::afterOccurrences;
    form.recurrence.occurrences = 10;
  });
  EXPECT_EQ(await(schedule->submit()).message, "Recurring meeting scheduled (10 occurrences)");
  const auto series = find("Planning");
  // 1 March 2030 is a Friday, but the last one of the month is the 29th. The clocks change on the
  // 31st, so 09:00 in Berlin is still 08:00 UTC.
  EXPECT_EQ(series.nextOccurrence, sys_days(2030y / 3 / 29) + 8h);

  // A new title moves nothing.
  const auto again = openPlanned("Planning");
  // The pattern has to survive the way to the server and back, or saving a new title would move
  // the series.
  EXPECT_EQ(again->state().form.recurrence, schedule->state().form.recurrence);
  again->edit([](ScheduleForm& form) { form.title = "Outlook"; });
  EXPECT_TRUE(await(again->submit()).isDone);
  EXPECT_EQ(find("Outlook").nextOccurrence, series.nextOccurrence);
}

TEST_F(Schedule, SaysWhatDidNotWork) {
  const auto schedule = openNew({ben_});
  schedule->edit([](ScheduleForm& form) { form.title = " "; });
  EXPECT_FALSE(await(schedule->submit()).isDone);
  EXPECT_EQ(schedule->state().faults.title, "Please enter a meeting title");
  schedule->edit([](ScheduleForm& form) {
    form.title = "Planning";
    form.invitees.typed = "Chris";
  });
  EXPECT_FALSE(await(schedule->submit()).isDone);
  EXPECT_EQ(schedule->state().faults.invitees, "Please enter a valid email address");
  // Both attempts ended at the form's own checks, before a request was made.
  EXPECT_EQ(server.count("POST /meetings"), 0u);

  // Typing nothing clears the rest of the field together with its error, which would otherwise
  // stop the next attempt as well.
  schedule->edit([](ScheduleForm& form) { form.invitees = afterTyping(form.invitees, ""); });
  const auto form = schedule->state().form;
  server.refuse("POST /meetings", "Too many meetings.");
  const auto refused = await(schedule->submit());
  EXPECT_FALSE(refused.isDone);
  EXPECT_EQ(refused.message, "Too many meetings.");
  // After a refusal the form is as it was, saving has ended and no field is marked. The reason is
  // only in the outcome.
  EXPECT_EQ(schedule->state(), (ScheduleState{.form = form}));

  server.refuse("POST /meetings/{m}/invitations/send", "No mail today.");
  const auto planned = await(schedule->submit());
  // The meeting exists although the mails failed, so this counts as done. Reporting a failure
  // would invite the user to plan it a second time.
  EXPECT_TRUE(planned.isDone);
  EXPECT_EQ(planned.message, "Meeting scheduled successfully • Invitations failed: No mail today.");
  EXPECT_EQ(all("Planning").size(), 1u);
}

TEST_F(Schedule, PlansOnceAlthoughTheAnswerGotLost) {
  const auto schedule = openNew({ben_});
  // The server carries out the call, but the client gets no answer. To the notifier this looks
  // like a failure, while the meeting is there.
  server.act("rest/fail", {{"call", "POST /meetings"}, {"status", 0}});
  EXPECT_FALSE(await(schedule->submit()).isDone);
  EXPECT_EQ(all("Planning").size(), 1u);
  schedule->edit([](ScheduleForm& form) { form.passcode = "246810"; });
  EXPECT_TRUE(await(schedule->submit()).isDone);
  ASSERT_EQ(all("Planning").size(), 1u);
  // The second attempt must neither add a meeting nor keep the first one as it was: the one that
  // remains has the passcode entered in between.
  EXPECT_TRUE(find("Planning").isPasswordProtected);
}

TEST_F(Schedule, TakesBackNothingThatWasPlannedOnPurposeMeanwhile) {
  const auto schedule = openNew();
  server.act("rest/fail", {{"call", "POST /meetings"}, {"status", 0}});
  EXPECT_FALSE(await(schedule->submit()).isDone);
  const std::string leftOver = find("Planning").meetingUuid;
  // Same title, but planned by another notifier and with one invitee, which is how it is told
  // apart below.
  EXPECT_TRUE(await(openNew({ben_})->submit()).isDone);  // as on another device
  EXPECT_TRUE(await(schedule->submit()).isDone);
  const auto meetings = all("Planning");
  EXPECT_EQ(meetings.size(), 2u);
  EXPECT_EQ(std::ranges::count(meetings, 1, &MeetingModel::invitedCount), 1);
  // The left-over meeting is replaced by the new attempt, and the other one stays. Looking for the
  // title alone would not be enough to choose between them.
  EXPECT_EQ(std::ranges::count(meetings, leftOver, &MeetingModel::meetingUuid), 0);
}

TEST_F(Schedule, AsksForNoMoreThanThePlanAllows) {
  const auto schedule = openNew();
  server.act("limit", {{"metricKey", "meeting.participants.max"}, {"limit", 25}});
  // The load isn't awaited here, and submit must still ask for the new 25 places instead of the
  // limit the form was opened with.
  planLimitsProvider()->load();  // as another form does
  EXPECT_TRUE(await(schedule->submit()).isDone);
  EXPECT_EQ(find("Planning").maxParticipants, 25);

  // A change costs no places.
  server.act("limit", {{"metricKey", "meeting.participants.max"}, {"limit", 5}});
  EXPECT_TRUE(await(openPlanned("Planning")->submit()).isDone);
  // The plan now allows 5, but the meeting keeps its 25: saving a change doesn't apply the limit
  // again.
  EXPECT_EQ(find("Planning").maxParticipants, 25);
}

TEST_F(Schedule, ChangesAMeetingAndWhoIsInvited) {
  const auto first = openNew({ben_, guest_});
  first->edit([](ScheduleForm& form) { form.agenda = "Figures"; });
  await(first->submit());
  const auto schedule = openPlanned("Planning");
  EXPECT_EQ(schedule->state().form.invitees.list, (std::vector{ben_, guest_}));  // not the host
  schedule->edit([](ScheduleForm& form) {
    form.agenda = "";
    form.chatPermission = "NO_ONE";
    // Compared with the two invited before, Ben stays despite the capitals, the guest is gone, the
    // host is not invited to her own meeting, and the text in the field counts as a new invitee.
    // That leaves one invitation to send and one person to remove.
    form.invitees = {.list = {{"", "BEN@example.org"}, {"", "anna@example.org"}}, .typed = "Chris@example.com"};
  });
  const auto outcome = await(schedule->submit());
  EXPECT_EQ(outcome.message, "Meeting updated successfully · Invitation sent");
  const auto changed = find("Planning");
  EXPECT_EQ(changed.description.value_or(""), "");
  EXPECT_EQ(changed.chatPermission, "NO_ONE");
  EXPECT_EQ(invited(changed), (std::vector<std::string>{"anna@example.org", ben_.email, "chris@example.com"}));
}

TEST_F(Schedule, ChangesAMeetingAsItIsNow) {
  const auto first = openNew();
  first->edit([](ScheduleForm& form) { form.passcode = "246810"; });
  await(first->submit());
  auto listed = find("Planning");
  listed.title = "Old title";
  listed.meetingPassword.reset();
  // Made directly from an outdated copy, as a list might still hold it. The notifier has to fetch
  // the meeting and bring the form up to date, including the password that the copy lacks.
  const auto schedule = std::make_shared<ScheduleNotifier>(listed);
  ASSERT_TRUE(waitFor([&] { return schedule->state().form.title == "Planning"; }));
  EXPECT_EQ(schedule->state().form.passcode, "246810");
}

TEST_F(Schedule, EmptiesNothingThatItHasNotShownYet) {
  const auto first = openNew({ben_});
  first->edit([](ScheduleForm& form) { form.agenda = "Figures"; });
  await(first->submit());
  auto listed = find("Planning");
  listed.description.reset();
  // Doesn't use openPlanned, which would wait for the details; the point is to save before they
  // arrive.
  const auto schedule = std::make_shared<ScheduleNotifier>(listed);
  schedule->edit([](ScheduleForm& form) { form.title = "Outlook"; });
  EXPECT_TRUE(await(schedule->submit()).isDone);  // faster than the service tells about the meeting
  const auto changed = find("Outlook");
  // The agenda and the invitees were missing from the form only because they had not been loaded.
  // Sending them as empty would have erased both.
  EXPECT_EQ(changed.description, "Figures");
  EXPECT_EQ(invited(changed), (std::vector<std::string>{"anna@example.org", ben_.email}));
}

TEST_F(Schedule, TellsWhyAMeetingIsNotChanged) {
  await(openNew({ben_})->submit());
  const auto schedule = openPlanned("Planning");
  server.refuse("PUT /meetings/{m}", "It is running.");
  // Here the change itself was refused, so nothing is saved and the server's reason follows.
  EXPECT_EQ(await(schedule->submit()).message, "Failed to update meeting: It is running.");

  schedule->edit([](ScheduleForm& form) { form.invitees.list.clear(); });
  server.refuse("DELETE /meetings/{m}/participants/{id}", "He is in the meeting.");
  const auto saved = await(schedule->submit());
  // The meeting was updated before the removal failed. The outcome is done and names the person
  // who is still invited.
  EXPECT_TRUE(saved.isDone);
  EXPECT_EQ(saved.message, "Meeting updated successfully · Failed to remove Ben Okafor: He is in the meeting.");
}

TEST_F(Schedule, InvitesAndRemovesAtOnce) {
  await(openNew({ben_})->submit());
  const auto schedule = openPlanned("Planning");
  const auto details = meetingDetailsNotifierProvider(schedule->state().form.meeting->meetingUuid);
  // Ben is already invited, whatever the capitals, so there is nothing to send and nothing to say.
  EXPECT_EQ(await(schedule->invite({{"", "Ben@example.org"}})).message, "");
  EXPECT_EQ(await(schedule->invite({guest_, ben_})).message, "Invitation sent");
  // Host, Ben and the guest. The checks below index into this list, so a different number has to
  // end the test here.
  ASSERT_EQ(details->state().participants.size(), 3u);
  EXPECT_TRUE(isHost(details->state().participants[0], *details->state().meeting));
  EXPECT_EQ(await(schedule->remove(details->state().participants[1])).message, "Ben Okafor removed");
  // Both changes reached the server without submit, and the form's own list has moved along.
  // Otherwise the submit below would count them as open changes and invite Ben again.
  EXPECT_FALSE(schedule->isDirty());
  EXPECT_EQ(await(schedule->submit()).message, "Meeting updated successfully");
  EXPECT_EQ(invited(find("Planning")), (std::vector<std::string>{"anna@example.org", guest_.email}));
}

}  // namespace
}  // namespace app
