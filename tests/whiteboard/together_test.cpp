// What people do on one board at a time, and that all boards become the same.
#include <random>

#include "whiteboard/sketcher.h"

namespace app {
namespace {

using namespace std::chrono_literals;

class TogetherOnTheWhiteboard : public testing::Test {
 protected:
  void SetUp() override {
    server.act("account", {{"username", "carla"}, {"firstName", "Carla"}, {"lastName", "Nunes"}});
    ben = std::make_unique<Sketcher>(server, "ben");
    anna = std::make_unique<Sketcher>(server, "anna");
  }
  ~TogetherOnTheWhiteboard() override {
    for (auto* each : {&anna, &ben, &carla}) {
      if (*each) await((*each)->room->disconnect());
      each->reset();
    }
    releaseKept();
  }
  void open() const {
    ASSERT_TRUE(ben->board->open());
    ASSERT_TRUE(waitFor([&] { return ben->board->state().isOpen() && anna->board->state().isOpen(); }, 5s));
  }
  void letCarlaJoin() { carla = std::make_unique<Sketcher>(server, "carla"); }
  bool allSeeTheSame(std::chrono::milliseconds limit) const {
    return waitFor([&] { return anna->marks() == ben->marks() && ben->marks() == carla->marks(); }, limit);
  }

  PracticeServer server;
  std::unique_ptr<Sketcher> anna, ben, carla;
};

TEST_F(TogetherOnTheWhiteboard, BoardsAreEqualInTheEndWhateverHappensOnTheWay) {
  letCarlaJoin();
  open();
  const unsigned seed = std::random_device()();
  SCOPED_TRACE("seed " + std::to_string(seed));
  std::mt19937 random(seed);
  const auto pick = [&](int count) { return int(random() % unsigned(count)); };
  const auto place = [&] { return WbPoint{pick(1000) / 1000., pick(1000) / 1000.}; };
  Sketcher* all[] = {anna.get(), ben.get(), carla.get()};
  const char* names[] = {"anna", "ben", "carla"};
  for (int step = 0; step < 300; ++step) {
    const int who = pick(3);
    Sketcher& person = *all[who];
    const int what = pick(100);
    if (what < 60) {
      person.draw(place(), place());
    } else if (what < 75) {
      person.erase(place(), place());
    } else if (what < 90) {
      person.hand->undo();
    } else if (what < 92) {
      person.board->clear();
    } else if (what < 95) {
      server.act("realtime/drop", {{"user", names[who]}, {"seconds", pick(10) / 10.}});
    } else if (what < 98) {
      server.act("member/drop", {{"user", names[who]}, {"seconds", pick(10) / 10.}, {"forget", pick(3) == 0}});
    }
    letPass(std::chrono::milliseconds(pick(40)));
  }
  const gint64 start = g_get_monotonic_time();
  const bool same = allSeeTheSame(20s);
  std::cerr << "after ms " << (g_get_monotonic_time() - start) / 1000 << " ";
  EXPECT_TRUE(same);
  std::cerr << anna->marks().size() << " " << ben->marks().size() << " " << carla->marks().size() << "\n";
}

}  // namespace
}  // namespace app
