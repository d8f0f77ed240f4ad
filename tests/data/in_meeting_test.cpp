// What hosts and guests do in a running meeting, and what is left of it afterwards.
#include <fstream>

#include "core/utils/json.h"
#include "data/datasources/chat_remote_datasource.h"
#include "data/datasources/report_remote_datasource.h"
#include "data/datasources/shared_media_remote_datasource.h"
#include "data/datasources/whiteboard_remote_datasource.h"
#include "data/repositories/livekit_repository.h"
#include "data/repositories/meeting_repository.h"
#include "support/device.h"
#include "support/practice_server.h"
#include "support/temp_folder.h"

namespace app {
namespace {

using namespace std::chrono_literals;

/// Someone with an account in the stand-up, which ben hosts.
struct Member : Device {
  // The steps depend on each other: the account lets the client ask for a meeting token, and that
  // token holds the chat token for the pass and the two ids for self. A missing one ends the test
  // here, through value().
  Member(const PracticeServer& server, const char* user) : Device(server.api()) {
    signIn(user);
    token = await(LiveKitRepository(client).generateToken("stand-up", {})).value();
    pass = {"stand-up", token.chatToken.value()};
    self = {*token.chatParticipantId, *token.participantId, user};
  }
  LiveKitTokenResponse token;
  MeetingPass pass;
  MeetingMember self;
  // Device is the base and thus complete before these members are made, so they can take its
  // client.
  MeetingRepository meetings{client};
  ChatRemoteDatasource chat{client};
};

TEST(InMeeting, HostsActOnTheOthersAndOthersCannot) {
  PracticeServer server;
  Member ben(server, "ben"), anna(server, "anna");
  const auto& mira = "guest-practice-1";  // the practice participant
  // Asks the server anew each time, so it shows what has taken effect there and not what a call
  // has returned.
  const auto names = [&] {
    std::vector<std::string> names;
    for (const auto& person : await(ben.meetings.getLiveRoster("stand-up")).value()) names.push_back(person.name);
    return names;
  };
  // Mira comes in by herself a little later, so the test has to wait. Ben and anna are not in the
  // roster: holding a token is not yet being connected.
  ASSERT_TRUE(waitFor([&] { return names() == std::vector<std::string>{"Mira Holm"}; }));

  EXPECT_EQ(await(anna.meetings.muteParticipant(anna.pass, mira, true)).error().status, 403);
  EXPECT_EQ(await(anna.meetings.renameParticipant(anna.pass, mira, "M")).error().status, 403);
  // The same call that was refused for mira is allowed for one's own name.
  EXPECT_TRUE(await(anna.meetings.renameParticipant(anna.pass, anna.self.livekitIdentity, "Annie")));
  EXPECT_EQ(await(ben.meetings.muteParticipant(ben.pass, "nobody", true)).error().status, 404);
  EXPECT_TRUE(await(ben.meetings.muteParticipant(ben.pass, mira, true)));
  EXPECT_TRUE(await(ben.meetings.muteParticipant(ben.pass, mira, true, "video")));
  EXPECT_TRUE(await(ben.meetings.muteAllParticipants(ben.pass)));
  EXPECT_TRUE(await(ben.meetings.stopParticipantScreenShare(ben.pass, mira)));
  EXPECT_TRUE(await(ben.meetings.renameParticipant(ben.pass, mira, "Mira")));
  // Still one person, with the name ben gave; anna's refused "M" has left no trace.
  EXPECT_EQ(names(), std::vector<std::string>{"Mira"});

  EXPECT_EQ(await(anna.meetings.grantCoHost("stand-up", anna.self)).error().status, 403);
  EXPECT_TRUE(await(ben.meetings.grantCoHost("stand-up", anna.self)));
  // The role just granted takes effect with the pass anna already has.
  EXPECT_TRUE(await(anna.meetings.kickParticipant(anna.pass, mira)));
  EXPECT_TRUE(waitFor([&] { return names().empty(); }));
  // A co-host has power over guests, but not over the host.
  EXPECT_EQ(await(anna.meetings.kickParticipant(anna.pass, ben.self.livekitIdentity)).error().status, 403);
  // Taken back so that the grant below is a new one. It worked before, so its refusal can come
  // only from the limit of 0.
  EXPECT_TRUE(await(ben.meetings.revokeCoHost("stand-up", anna.self.canonicalId)));
  server.act("limit", {{"metricKey", "meeting.cohosts.max"}, {"limit", 0}});
  EXPECT_EQ(await(ben.meetings.grantCoHost("stand-up", anna.self)).error().code, "plan_limit");
}

TEST(InMeeting, OnlyWhoMayRecordsLocally) {
  PracticeServer server;
  Member ben(server, "ben"), anna(server, "anna");
  // The same call is made before and after the permission, so nothing else can explain the
  // different outcome.
  const auto record = [&] {
    return await(anna.meetings.startLocalRecording(anna.pass, anna.self.livekitIdentity, "Anna"));
  };
  EXPECT_EQ(record().error().status, 403);
  // A guest cannot give the permission to herself either.
  EXPECT_EQ(await(anna.meetings.permitLocalRecording(anna.pass, anna.self)).error().status, 403);
  EXPECT_TRUE(await(ben.meetings.permitLocalRecording(ben.pass, anna.self)));
  EXPECT_EQ(await(ben.meetings.localRecordingState(ben.pass))->permitted.at(0).canonicalId, anna.self.canonicalId);
  EXPECT_TRUE(record());
  EXPECT_EQ(await(ben.meetings.localRecordingState(ben.pass))->recording.at(0).displayName, "Anna");
  EXPECT_TRUE(await(ben.meetings.revokeLocalRecording(ben.pass, anna.self.canonicalId)));
  // Taking it back empties the list of those permitted. Whether the running recording is still
  // listed is not looked at.
  EXPECT_TRUE(await(ben.meetings.localRecordingState(ben.pass))->permitted.empty());
}

TEST(Chat, CarriesFilesAndKnowsLinks) {
  PracticeServer server;
  Member anna(server, "anna");
  // The length is given because of the zero byte: 4 bytes before it, the zero itself and 10 after
  // it make 15. Without it, the text would end after 4, and a client that cuts at zero bytes would
  // go unnoticed.
  const auto picture = std::make_shared<const std::string>("\x89PNG\0not really", 15);
  const auto draft = await(anna.chat.uploadAttachment(
      anna.pass, {.fileName = "Plan – neu.png", .contentType = "image/png", .data = picture}));
  ASSERT_TRUE(draft) << draft.error().message;
  EXPECT_EQ(draft->fileName, "Plan – neu.png");
  EXPECT_EQ(draft->sizeBytes, 15);
  EXPECT_FALSE(draft->toWire().at("url"));

  // The line break would otherwise open a header line of its own within the form.
  EXPECT_FALSE(
      await(anna.chat.uploadAttachment(anna.pass, {.fileName = "x", .contentType = "video/a\r\nb", .data = picture})));
  EXPECT_EQ(await(anna.chat.getAttachmentLinks(anna.pass, 99)).error().status, 404);
  // The practice title comes from the last part of the address, with its hyphen turned into a
  // space.
  EXPECT_EQ(await(anna.chat.unfurl(anna.pass, "https://example.org/summer-party")).value()->title, "summer party");
  // An address that is not of the web is refused as invalid input.
  EXPECT_EQ(await(anna.chat.unfurl(anna.pass, "file:///etc/passwd")).error().status, 422);
}

TEST(Chat, RemembersPinsForAllAndBookmarksForOne) {
  PracticeServer server;
  Member ben(server, "ben"), anna(server, "anna");
  server.act("member/say", {{"user", "ben"}, {"text", "Read this"}});
  // Fetches the history with the member's own pass, since the same message can look different to
  // each. The last message is the one ben has just said, as nothing else is said in this test.
  const auto seenBy = [](Member& member) { return await(member.chat.getHistory(member.pass))->messages.back(); };
  const auto id = seenBy(anna).id.value();

  EXPECT_EQ(await(anna.meetings.pinChatMessage(anna.pass, id, true)).error().status, 403);
  EXPECT_TRUE(await(ben.meetings.pinChatMessage(ben.pass, id, true)));
  EXPECT_TRUE(await(anna.meetings.bookmarkMessage(anna.pass, id, true)));
  // Anna sees ben's pin together with his name, while her bookmark shows up for her and not for
  // him.
  EXPECT_EQ(seenBy(anna).pinnedByName, "Ben Okafor");
  EXPECT_TRUE(seenBy(anna).bookmarked);
  EXPECT_FALSE(seenBy(ben).bookmarked);
  EXPECT_TRUE(await(ben.meetings.pinChatMessage(ben.pass, id, false)));
  EXPECT_TRUE(await(anna.meetings.bookmarkMessage(anna.pass, id, false)));
  EXPECT_EQ(seenBy(anna).pinnedAt, std::nullopt);
  EXPECT_FALSE(seenBy(anna).bookmarked);

  EXPECT_TRUE(await(ben.meetings.setChatPermission(ben.pass, "HOSTS_ONLY")));
  // Read by anna through the meeting itself, so the change has reached more than the one who made
  // it.
  EXPECT_EQ(await(anna.meetings.getMeetingById("stand-up"))->chatPermission, "HOSTS_ONLY");
}

TEST(Chat, StaysReadableWhenTheMeetingIsOver) {
  PracticeServer server;
  Member ben(server, "ben"), anna(server, "anna");
  server.act("member/say", {{"user", "ben"}, {"text", "For all"}});
  // Meant for mira alone, so it must be missing from everything anna reads below.
  server.act("member/say", {{"user", "ben"}, {"text", "For Mira"}, {"to", "Mira Holm"}});
  const auto texts = [](const std::vector<ChatMessageModel>& messages) {
    std::vector<std::string> texts;
    for (const auto& message : messages) texts.push_back(message.content);
    return texts;
  };
  const auto history = await(anna.chat.getHistory(anna.pass)).value();
  EXPECT_EQ(texts(history.messages), (std::vector<std::string>{"Meeting started", "For all"}));
  // With the id of a message, the history starts after it: given that of "Meeting started", just
  // "For all" is left.
  EXPECT_EQ(texts(await(anna.chat.getHistory(anna.pass, history.messages.front().id))->messages),
            std::vector<std::string>{"For all"});

  await(ben.meetings.stopMeeting("stand-up"));
  const auto sessions = await(anna.meetings.listSessions("stand-up")).value();
  ASSERT_EQ(sessions.size(), 1u);
  EXPECT_FALSE(sessions[0].isLive());
  // The finished session has gained its closing message, and the private one is still left out.
  EXPECT_EQ(texts(await(anna.meetings.sessionChat("stand-up", sessions[0].id)).value()),
            (std::vector<std::string>{"Meeting started", "For all", "Meeting ended"}));
  // The chat token is empty here, so once the meeting is over, the account alone has to be enough.
  EXPECT_EQ(texts(await(anna.chat.getHistory({"stand-up", ""}))->messages).back(), "Meeting ended");
  const auto transcript = await(anna.meetings.exportMeetingChat("stand-up")).value();
  // Both "For Mira" and "Meeting ended" came later, so this ending also shows that neither is in
  // the transcript.
  EXPECT_TRUE(transcript.ends_with("] Ben Okafor: For all")) << transcript;
  // There has been one session, so its export and that of the whole meeting must be the same.
  EXPECT_EQ(await(anna.meetings.exportSessionChat("stand-up", sessions[0].id)), transcript);

  const auto previous = await(anna.meetings.getPreviousSessions(10)).value();
  // The meeting's id alone would not tell its sessions apart, so the session's number is joined to
  // it: session 4 would give "stand-up#4".
  EXPECT_EQ(previous.front().rowKey(), "stand-up#" + std::to_string(sessions[0].id));
  EXPECT_EQ(previous.front().sessionHasChat, true);
}

TEST(CloudRecording, IsThereToSaveWhenItHasEnded) {
  PracticeServer server;
  Member ben(server, "ben"), anna(server, "anna");
  EXPECT_EQ(await(anna.meetings.startRecording(anna.pass)).error().status, 403);
  const auto recording = await(ben.meetings.startRecording(ben.pass)).value();
  EXPECT_TRUE(recording.isActive());
  EXPECT_EQ(await(ben.meetings.startRecording(ben.pass)).error().status, 409);
  const TempFolder folder;
  const std::string file = folder / "stand-up.mp4";
  // Counts whatever lies in the folder, so that leftovers of a download under any name are
  // noticed.
  const auto files = [&] { return std::ranges::distance(std::filesystem::directory_iterator(folder / "")); };
  const auto download = [&] { return await(anna.meetings.downloadRecording("stand-up", recording.id, file)); };
  // The recording is still running, so there is nothing to fetch, and the failed attempt must
  // leave no empty or partial file behind.
  EXPECT_EQ(download().error().status, 404);
  EXPECT_EQ(files(), 0);
  EXPECT_TRUE(await(ben.meetings.stopRecording(ben.pass)));
  EXPECT_TRUE(await(anna.meetings.listRecordings("stand-up"))->front().available);
  EXPECT_TRUE(download());
  std::ifstream film(file);
  // An MP4 file begins with a box: four bytes of length, then four letters of type, which are
  // "ftyp" for the first one.
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(film), {}).substr(4, 4), "ftyp");
  EXPECT_EQ(files(), 1);
  server.act("limit", {{"metricKey", "recording.storage.gb"}, {"limit", 0}});
  // Nothing is being recorded any more, so this is the limit speaking and not the 409 from above.
  EXPECT_EQ(await(ben.meetings.startRecording(ben.pass)).error().code, "plan_limit");
}

TEST(Whiteboard, KeepsWhatWasDrawn) {
  PracticeServer server;
  Member anna(server, "anna");
  WhiteboardRemoteDatasource boards(anna.client);
  // A board that nobody has stored yet is an empty map and not an error.
  EXPECT_TRUE(await(boards.fetchLiveBoard(anna.pass, "b1"))->as<ValueMap>()->empty());
  const Value drawn = ValueMap{{"v", 1}, {"epoch", 0}, {"ops", ValueList{ValueMap{{"t", "s"}}}}};
  ASSERT_TRUE(await(boards.uploadSnapshot(
      anna.pass, "b1", {.board = toJsonText(drawn), .opCount = 1, .title = "Skizze", .png = "PNG"})));
  // Stored again under the same id, this time without title and image. The checks below show that
  // the board is not listed twice and that what the first upload brought is kept.
  ASSERT_TRUE(await(boards.uploadSnapshot(anna.pass, "b1", {.board = toJsonText(drawn), .opCount = 1})));
  EXPECT_EQ(await(boards.fetchLiveBoard(anna.pass, "b1")), drawn);
  const auto kept = await(boards.listBoards("stand-up")).value();
  ASSERT_EQ(kept.size(), 1u);
  EXPECT_EQ(kept[0].title, "Skizze");
  EXPECT_TRUE(kept[0].hasImage);
  EXPECT_EQ(await(boards.downloadBoard("stand-up", kept[0].id, "png")), "PNG");

  // What a guest has spoiled is no reason never to store again.
  const std::string tooDeep = R"({"ops":)" + std::string(200, '[') + std::string(200, ']') + "}";
  // Valid JSON that is no object, texts that hold no board, nesting 200 levels deep, bare and
  // packed in a text, and a text of 33 MiB. Each has to count as an empty board.
  for (const std::string& spoiled : {std::string("[]"), std::string(R"("x")"), std::string(R"("<html>")"), tooDeep,
                                     toJsonText(tooDeep), '"' + std::string(33 << 20, 'x') + '"'}) {
    ASSERT_TRUE(await(boards.uploadSnapshot(anna.pass, "b1", {.board = spoiled})));
    // Shortened because the last of them would put 33 MiB into the message.
    EXPECT_EQ(await(boards.fetchLiveBoard(anna.pass, "b1")), Value(ValueMap())) << spoiled.substr(0, 20);
  }
  ASSERT_TRUE(await(boards.uploadSnapshot(anna.pass, "b1", {.board = toJsonText(toJsonText(drawn))})));
  EXPECT_EQ(await(boards.fetchLiveBoard(anna.pass, "b1")), drawn) << "packed in a text";

  // With the question mark, whatever path the client adds becomes a mere query, so the server
  // answers with its page. That has to be an error: taken for an empty board, it could lead to a
  // good one being overwritten.
  const Device behindAnotherPage(server.page() + "?");
  EXPECT_FALSE(await(WhiteboardRemoteDatasource(behindAnotherPage.client).fetchLiveBoard(anna.pass, "b1")));
}

TEST(SharedMedia, IsPlayedFromTheServer) {
  PracticeServer server;
  // Comes before the members, which sign in and fetch their tokens while they are being built.
  server.act("token-seconds", {{"seconds", 20}});
  Member ben(server, "ben"), anna(server, "anna");
  SharedMediaRemoteDatasource media(ben.client);
  const TempFolder folder;
  // Twelve million bytes, so that the upload is still under way when the server's refusal arrives.
  const std::string film(12'000'000, 'x');
  std::ofstream(folder / "film") << film;
  const auto upload = [&](Member& who, const char* type) {
    return await(SharedMediaRemoteDatasource(who.client)
                     .uploadVideo(who.pass, {.fileName = "film", .contentType = type, .file = folder / "film"},
                                  std::make_shared<Transfer>()));
  };
  EXPECT_EQ(upload(anna, "video/mp4").error().status, 403) << "she is no host";
  EXPECT_EQ(upload(ben, "text/plain").error().status, 422);
  // Without the chat token, the upload rests on ben's account, whose token expires in the next
  // line. To succeed, the client has to renew it and send the form again from its first byte.
  ben.pass.chatToken.clear();
  server.act("expire-tokens");  // which the client hears before the film has gone out
  const auto key = upload(ben, "video/mp4").value();
  const auto address = await(SharedMediaRemoteDatasource(anna.client).playbackUrl(anna.pass, key)).value();
  // A new client without any sign-in fetches the film, so the address alone must be enough for a
  // player. Comparing the content shows that the second sending left nothing out or doubled.
  EXPECT_EQ(await(HttpClient({.baseUrl = address, .log = false}).send({}))->data, film);
  EXPECT_FALSE(await(media.playbackUrl(ben.pass, "nothing")));
}

TEST(Reports, TellWhatTookPlace) {
  PracticeServer server;
  // Plain devices suffice, as reports need an account but no pass for a running meeting.
  Device ben(server.api()), anna(server.api());
  ben.signIn("ben");
  anna.signIn("anna");
  ReportRemoteDatasource reports(ben.client);
  const auto page = await(reports.getMeetingReport({})).value();  // there is one of last week
  ASSERT_EQ(page.rows.size(), 1u);
  const auto& row = page.rows[0];
  EXPECT_EQ(row.topic, "Weekly planning");
  EXPECT_EQ(row.durationMinutes, 30);
  EXPECT_EQ(page.lastShown(), 1);
  // The start has a time of day, which the filter does not take, so it is rounded down to its day.
  const std::chrono::year_month_day day(std::chrono::floor<std::chrono::days>(*row.startTime));
  // From and to are the same day, so the last day must count in full. The spaces around the id
  // must not matter.
  EXPECT_EQ(await(reports.getMeetingReport({.from = day, .to = day, .meetingId = " weekly "}))->totalElements, 1);
  // A year_month_day cannot have days added, so it goes through sys_days, which also carries over
  // the end of a month: 31 January becomes 1 February.
  EXPECT_EQ(await(reports.getMeetingReport({.from = std::chrono::sys_days(day) + std::chrono::days(1)}))->totalElements,
            0);

  const auto people =
      await(reports.getParticipantReport({.meetingUuid = "weekly", .sessionId = row.sessionId, .unique = true}))
          .value();
  ASSERT_EQ(people.size(), 2u);
  EXPECT_EQ(people[0].name, "Ben Okafor");
  EXPECT_TRUE(await(reports.exportMeetingCsv({}, "Europe/Berlin"))->contains("Weekly planning"));
  EXPECT_TRUE(await(reports.exportParticipantCsv({.meetingUuid = "weekly"}, "UTC"))->contains("anna@example.org"));
  // An unknown time zone is refused rather than quietly replaced by another.
  EXPECT_EQ(await(reports.exportMeetingCsv({}, "Nowhere")).error().status, 400);
  // Anna took part, as her address in the export above shows, but the list of participants is for
  // the host.
  EXPECT_EQ(await(ReportRemoteDatasource(anna.client).getParticipantReport({.meetingUuid = "weekly"})).error().status,
            403);
}

}  // namespace
}  // namespace app
