/*
 * Checks how an installed version is judged against an update policy, and how the gate acts on the
 * result. A policy set on the provider makes the gate show its dialog; a dismissal is stored with
 * version and day and silences later offers. Stored dismissal and provider outlast a test, so the
 * fixture clears both before it builds the gate.
 */
#include "core/utils/date_time_utils.h"
#include "support/driver.h"
#include "ui/widgets/common/app_update_gate.h"

namespace app {
namespace {

using driver::click;
using Action = AppUpdateStatus::Action;

// 1.4.0+12 is not below the minimum 1.4.0 but behind 1.5, so the update is optional; 1.3.9 is
// below the minimum, so it is required even when no latest version is named.
TEST(AppUpdateStatus, ComparesTheInstalledVersion) {
  const struct {
    const char* installed;
    AppUpdatePolicy policy;
    AppUpdateStatus status;
  } cases[] = {
      {"1.4.0+12", {"1.5", "1.4.0", "https://x"}, {Action::optional, "1.5", "https://x"}},
      {"1.3.9", {"1.6.2", "1.4.0", ""}, {Action::required, "1.6.2", ""}},
      {"1.3.9", {"", "1.4.0", ""}, {Action::required, "", ""}},
      {"1.4.0", {"1.4.0", "1.4.0", "https://x"}, {}},
      {"1.4.0", {}, {}},
  };
  for (const auto& [installed, policy, status] : cases) {
    EXPECT_EQ(AppUpdateStatus::of(installed, policy), status) << installed;
  }
}

class UpdateGate : public driver::UiTest {
 protected:
  UpdateGate() {
    releaseKept();  // another test may have asked for an update
    storageServiceProvider()->remove("app_update_dismissed_version");
    show(ui::column(0));
    gate.emplace(ui::Layers::of(window).root());
  }
  ~UpdateGate() override {
    // The gate is taken down before the provider it listens to is released.
    gate.reset();
    releaseKept();
  }
  std::optional<AppUpdateGate> gate;
};

TEST_F(UpdateGate, OffersAnUpdateOnceAndNotAgainOnTheSameDay) {
  appUpdateProvider()->setPolicy({.latestVersion = "99"});
  ASSERT_TRUE(sees("update-now"));
  click(find("update-later"));
  EXPECT_TRUE(gone("update-now"));
  EXPECT_EQ(storageServiceProvider()->getString("app_update_dismissed_version"), "99|" + DateTimeUtils::today());
  EXPECT_FALSE(appUpdateProvider()->offer());

  // A dismissal holds for its version only, so 99.1 is offered although 99 was refused today.
  appUpdateProvider()->setPolicy({.latestVersion = "99.1"});
  ASSERT_TRUE(sees("update-now"));
  driver::press(window, GDK_KEY_Escape);
  EXPECT_TRUE(gone("update-now"));
  EXPECT_FALSE(appUpdateProvider()->offer());

  appUpdateProvider()->startAnew();  // the user asks for it
  appUpdateProvider()->setPolicy({.latestVersion = "99"});
  EXPECT_TRUE(sees("update-now"));
}

TEST_F(UpdateGate, InsistsOnARequiredUpdate) {
  appUpdateProvider()->setPolicy({.latestVersion = "99", .minSupportedVersion = "98"});
  ASSERT_TRUE(sees("update-now"));
  EXPECT_FALSE(find("update-later"));
  // Escape dismisses an optional update, but must do nothing here.
  driver::press(window, GDK_KEY_Escape);
  click(find("update-now"));  // names no address
  driver::settle();
  EXPECT_TRUE(sees("update-now"));
}

}  // namespace
}  // namespace app
