// A meeting with a passcode, from the view of somebody who was not told it.
#include "rooms/room_engine.h"

namespace app {
namespace {

using Passcode = RoomEngine;

TEST_F(Passcode, CannotBeGuessed) {
  join("budget");
  for (int tries = 0; tries < 5; ++tries) {
    EXPECT_EQ(refusal(), "passcode_required") << "after " << tries << " wrong ones";
    await(room->retryJoinWithPasscode("111111"));
  }
  EXPECT_EQ(refusal(), "passcode_locked_out");
  await(room->retryJoinWithPasscode("246810"));  // too late
  EXPECT_EQ(refusal(), "passcode_locked_out");
}

}  // namespace
}  // namespace app
