// Two people who press, type and open whatever there is, in any order, while the server, the network
// and their devices give them trouble. Ten seconds of the same choices each time, so that no change has
// to answer for an old fault that luck finds; RANDOM_SECONDS goes on looking for as long as it says. A
// failure names the seed, and RANDOM_SEED repeats its choices. build/pictures/ keeps what they saw.
#include <random>

#include "support/person.h"

namespace {

class RandomUser {
 public:
  RandomUser(PracticeServer& server, std::string name, unsigned seed)
      : server_(server), name_(std::move(name)), random_(seed) {
    bringCamera();
  }

  void keepPicture(int number) { client_.keep("random-" + name_ + "-" + std::to_string(number)); }

  /// Whatever went before, nobody is stuck.
  void mustReachAMeeting() {
    const auto isThere = [&] {
      if (client_.window().contains(" fullscreen"))
        client_.ask({"key", "Escape"});  // as somebody's screen may be shown
      return client_.ask({"sees", "meeting-time"}) == app::Value(true);
    };
    const auto comes = [&] {
      if (isThere()) return true;
      if (client_.ask({"dialog"}) == app::Value(true)) client_.ask({"press any", "0"});  // closes it
      act("meeting/start", {{"meeting", lastingRoom_}});
      can("session-ended-ok");
      order({"open", "zunaro://join/" + lastingRoom_});
      letPass(std::chrono::seconds(1));
      can("confirm");  // what was only half typed may be lost
      goIn(std::chrono::seconds(5));
      return waitFor([&] { return can("Join here"), isThere(); },
                     std::chrono::seconds(10));  // and not on another device
    };
    if (waitFor(comes, std::chrono::seconds(90))) return;
    client_.keep("random-stuck");
    ADD_FAILURE() << name_ << " is at " << client_.location() << ": " << text(client_.ask({"read all"}));
  }

  void doSomething() {
    // Most of what there is to press is in meetings, and one soon leaves them by chance.
    const std::string place = client_.location();
    const bool isInMeeting = place.starts_with("/room/") && !place.contains("/preview");
    if (!isInMeeting && below(2)) return below(3) ? enterMeeting() : signIn();
    const auto chance = below(100);
    if (chance < 40) return tell("press " + text(client_.ask({"press any", std::to_string(random_())})));
    if (chance < 60) return followAHabit();
    if (chance < 72)
      return order({"press", one({"start", "share", "Quarterly results", "more", "camera", "microphone", "participants",
                                  "react"})});
    if (chance < 79) return order({"key", one({"Escape", "Return", "Tab", "space", "Down", "Left"})});
    if (chance < 83) return order({"type", one({"practice", "anna@example.org", "Zoë 😀\n", "\n", "246810\n"})});
    if (chance < 84) return order({"draw", ".2", ".3", ".7", ".6"});
    if (chance < 85) return order({"open", "zunaro://join/" + one({"stand-up", "budget", "interview", "nowhere"})});
    if (chance < 87) return below(2) ? order({"size", "900", "600"}) : order({"size", "1920", "1200"});
    if (chance < 90) return plug(one({"cameras", "microphones"}));
    if (chance < 93) return makeTrouble();
    if (chance < 94) return startAnew();
    if (chance < 98) return haveCompany();
    letPass(std::chrono::milliseconds(below(1500)));
  }

 private:
  std::size_t below(std::size_t limit) { return random_() % limit; }
  bool can(const std::string& press) { return client_.ask({"press", press}) == app::Value(true); }
  std::string one(std::vector<std::string> choices) { return choices[below(choices.size())]; }
  static std::string text(const app::Value& value) { return value.as<std::string>() ? *value.as<std::string>() : ""; }
  void tell(const std::string& what) { g_printerr("%s: %s\n", name_.c_str(), what.c_str()); }
  void order(const std::vector<std::string>& words) {
    tell(words.at(0) + " " + words.at(1));
    client_.ask(words);
  }
  void startAnew() {
    tell("start anew");
    EXPECT_TRUE(client_.startAnew());
    bringCamera();
  }
  void bringCamera() {
    waitFor([&] { return client_.ask({"cameras", "Laptop"}) == app::Value(true); });
  }
  void signIn() {
    tell("sign in");
    if (!can("name")) return;
    client_.ask({"type", name_});
    client_.ask({"press", "password"});
    client_.ask({"type", "practice\n"});
  }
  /// What takes several presses, which chance alone hardly ever finds. What is open already isn't pressed again: it
  /// would close.
  void followAHabit() {
    static const std::vector<std::vector<std::string>> kHabits = {
        {"chat", "chat-more", "Bookmark"},  {"chat", "chat-menu", "Bookmarked"},
        {"chat", "chat-more", "Quote"},     {"chat", "chat-reply"},
        {"participant-menu", "Chat"},       {"camera"},
        {"participant-menu", "Stop video"}, {"participants", "people-menu", "Hide non-video participants"},
        {"more", "Open Whiteboard"},        {"more", "Play Video", "video-link"}};
    const auto& habit = kHabits[below(kHabits.size())];
    const auto sees = [&](const std::string& what) { return client_.ask({"sees", what}) == app::Value(true); };
    for (auto step = habit.begin(); step != habit.end(); ++step)
      if (step + 1 == habit.end() || !sees(step[1])) order({"press", *step});
  }
  void enterMeeting() {
    below(2) ? order({"press", "start"}) : order({"open", "zunaro://join/" + one({"stand-up", "budget"})});
    goIn(std::chrono::seconds(2));
  }
  /// Through the lobby.
  void goIn(std::chrono::seconds patience) {
    if (can("name")) client_.ask({"type", name_});  // guests are asked for it
    can("submit");
    waitFor([&] { return can("join"); }, patience);
  }
  void plug(const std::string& kind) {
    std::vector<std::string> words{kind};
    for (const char* device : {"Laptop", "Humming headset", "Slow one", "Broken one"})
      if (below(2)) words.push_back(device);
    tell(kind);
    // Meanwhile they may speak, and think better of it: one press is enough, whatever the microphones are doing.
    const bool speaks = kind == "microphones" && below(2);
    if (speaks) order({"press", "microphone"});
    client_.ask(words);
    if (!speaks) return;
    EXPECT_NE(client_.ask({"mute"}), app::Value(false)) << name_ << " pressed Mute in vain";
  }
  void makeTrouble() {
    static const std::vector<std::pair<std::string, app::ValueMap>> kTroubles = {
        {"off", {{"seconds", 3}}},
        {"rest/silence", {{"seconds", 3}}},
        {"realtime/drop", {}},
        {"realtime/silence", {{"seconds", 5}}},
        {"media/silence", {{"seconds", 5}}},
        {"media/restart", {{"seconds", 2}}},
        {"revoke", {}},
        {"member/drop", {}},
        {"member/drop", {{"forget", true}}},
        {"member/remove", {}},
        {"member/rights", {{"sources", "microphone"}}},
        {"member/rights", {{"sources", "microphone,camera,screen_share"}}},
        {"member/mute", {}},
        {"member/co-host", {}},
        {"member/may-record", {}},
        {"meeting/mute-all", {}},
        {"meeting/people", {{"count", 5}}},
        {"meeting/end", {}},
        {"meeting/start", {}},
        {"waiting-room", {{"seconds", 1}}},
        {"waiting-room/knock", {{"name", "Noor Aziz"}}}};
    auto [call, parameters] = kTroubles[below(kTroubles.size())];
    happens(call, parameters);
  }
  /// Others do something, too.
  void haveCompany() {
    constexpr const char* kOther = "Mira Holm";  // is in every meeting
    static const std::vector<std::pair<std::string, app::ValueMap>> kDeeds = {
        {"fill", {{"messages", 3}}},
        {"member/say", {{"user", kOther}, {"to", "anna"}}},
        {"member/say", {{"user", kOther}, {"to", "ben"}}},
        {"member/say", {{"user", kOther}, {"file", "photo"}}},
        {"member/say", {{"user", kOther}, {"file", "sound"}}},
        {"member/share", {{"user", kOther}}},
        {"member/share", {{"user", kOther}, {"on", false}}},
        {"member/draw", {{"user", kOther}}},
        {"whiteboard", {}},
        {"whiteboard", {{"on", false}}},
        {"video", {{"video", "film"}}},
        {"video", {{"video", "none"}}},
        {"ring", {}}};
    auto [call, parameters] = kDeeds[below(kDeeds.size())];
    happens(call, parameters);
  }
  void happens(const std::string& call, app::ValueMap parameters) {
    const std::string place = client_.location();
    parameters.emplace("user", name_);
    if (place.starts_with("/room/")) parameters["meeting"] = place.substr(place.rfind('/') + 1);
    tell("happens: " + call);
    act(call, parameters);
  }
  void act(const std::string& call, const app::ValueMap& parameters) {
    try {
      server_.act(call, parameters);
    } catch (const std::exception&) {  // not in this meeting, or the server is away
    }
  }

  PracticeServer& server_;
  /// Of somebody who never signs in, so that nobody can delete it.
  const std::string lastingRoom_ =
      *server_.look("accounts").get<app::ValueList>("accounts")->back().get<std::string>("personalMeetingId");
  const std::string name_;
  std::mt19937 random_;
  Person client_{server_};
};

class RandomUsers : public testing::Test {
 protected:
  RandomUsers() { g_setenv("G_DEBUG", "fatal-criticals", TRUE); }  // in the clients
  ~RandomUsers() override { g_unsetenv("G_DEBUG"); }
};

TEST_F(RandomUsers, FindNothingThatBreaks) {
  const auto setting = [](const char* name, unsigned otherwise) {
    const char* value = g_getenv(name);
    return value ? static_cast<unsigned>(std::stoul(value)) : otherwise;
  };
  const unsigned seed = setting("RANDOM_SEED", g_getenv("RANDOM_SECONDS") ? std::random_device()() : 1);
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(setting("RANDOM_SECONDS", 10));
  g_printerr("RANDOM_SEED=%u\n", seed);
  PracticeServer server;
  server.act("token-seconds", {{"seconds", 20}});
  RandomUser anna(server, "anna", seed), ben(server, "ben", seed + 1);
  for (int step = 1; std::chrono::steady_clock::now() < end && !testing::Test::HasFailure(); ++step) {
    anna.doSomething(), ben.doSomething();
    if (step % 100 != 0) continue;
    for (RandomUser* user : {&anna, &ben}) {
      user->keepPicture(step / 100);
      user->mustReachAMeeting();
    }
  }
}

}  // namespace
