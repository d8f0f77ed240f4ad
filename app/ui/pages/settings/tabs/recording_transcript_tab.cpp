/*
 * Builds the tab for automatic recording, the place of recordings and how long they are kept. Two
 * gates, for the cloud and for this device, say what the plan allows: they decide which places can
 * be chosen, and hide the first two rows when both are closed. The row for the retention period
 * doesn't depend on them.
 */
#include "providers/plan_limits_provider.h"
#include "ui/pages/settings/settings_choices.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/settings/account_settings.h"

using namespace ui;

namespace app {

namespace {

/// Where meetings are recorded, as far as the plan allows.
class RecordingLocation : public AccountSetting {
 public:
  RecordingLocation() {
    setRoot(column(0));
    // The gates must be watched before the settings: watch() calls back at once, and offer() makes
    // the group_ that show() uses.
    for (const PlanGatePtr& gate : {cloud_, local_}) watch(root(), gate, [this](bool) { offer(); });
    watch(root(), settings_, [this](const auto&) { show(); });
  }

 private:
  using Group = SettingsRadioGroup<std::string>;

  // An option takes its gate's state when the group is made, so a changed gate needs a new group.
  // That one has no value yet, hence show() at the end.
  void offer() {
    const std::vector<Group::Option> options = {
        {"CLOUD", texts.settings_recordingCloud, cloud_->state(), texts.settings_recordingCloudUnavailable},
        {"LOCAL", texts.settings_recordingLocal, local_->state(), texts.settings_recordingLocalUnavailable}};
    const auto change = [this](const std::string& place) { spawn(save(settings_->setRecordingLocation(place))); };
    group_ = new Group(texts.settings_recordingLocation, options, std::nullopt, change, kEnd);
    root().clear().add(settingsRow(texts.settings_recordingLocation, group_->root(), 206));
    show();
  }
  /// What is stored, or the other place where only that is allowed.
  void show() {
    const auto& settings = settings_->state().value;
    // Settings that aren't there yet count as the cloud; the group is disabled until they come.
    const bool isLocal = settings && settings->recordingLocation == "LOCAL";
    // The stored place stays if it is allowed or if neither is. With "LOCAL" stored and only the
    // cloud allowed, isLocal is true and stays false, so "CLOUD" is shown; with both gates closed,
    // stays is true and "LOCAL" remains.
    const bool stays = isLocal ? local_->state() || !cloud_->state() : cloud_->state() || !local_->state();
    group_->setValue(isLocal == stays ? "LOCAL" : "CLOUD");
    group_->root().enabled(settings.has_value());
  }

  const PlanGatePtr cloud_ = canRecordProvider(), local_ = planAllowsLocalRecordingProvider();
  Group* group_;
};

}  // namespace

El recordingTranscriptTab() {
  const El automatic = make<AccountToggle>(texts.settings_autoRecord, texts.settings_autoRecordDesc,
                                           &UserSettings::autoRecord, &UserSettingsNotifier::setAutoRecord);
  const El where = make<RecordingLocation>();
  const El retention = make<AccountSelect<std::optional<std::int64_t>>>(
      texts.settings_retentionPeriod, 178, &UserSettings::retentionDays, &UserSettingsNotifier::setRetentionDays,
      retentionChoices);
  const El card = settingsCard(582, {automatic, where, retention});
  const auto cloud = canRecordProvider(), local = planAllowsLocalRecordingProvider();
  // Reads both gates and not the one value it is called with, as either of them is enough to keep
  // the rows.
  const auto show = [=](bool) {
    automatic.visible(cloud->state() || local->state());
    where.visible(cloud->state() || local->state());
  };
  watch(card, cloud, show);
  watch(card, local, show);
  return card;
}

}  // namespace app
