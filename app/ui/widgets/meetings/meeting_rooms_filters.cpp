#include "ui/widgets/meetings/meeting_rooms_filters.h"

#include "l10n/texts.h"
#include "providers/meetings/meeting_list_provider.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/anchored_menu.h"
#include "ui/widgets/common/app_modal.h"
#include "ui/widgets/common/filter_button.h"

using namespace ui;

namespace app {

namespace {

using Role = std::optional<MeetingRoleFilter>;

const char* nameOf(Role role, const char* any) {
  return !role ? any : role == MeetingRoleFilter::host ? texts.meeting_host : texts.room_participants;
}

/// Of previous meetings only those that have one.
El chip(const char* name, bool MeetingRoomsView::* part) {
  const auto rooms = meetingRoomsProvider();
  const El mark = icon("check_box_outline_blank", 16);
  const El chip = pressable(row(6, {mark, text(name)}), name, "filter-button",
                            [=] { rooms->update([=](auto& view) { view.*part = !(view.*part); }); });
  watch(chip, rooms, part, [=](bool on) {
    mark.icon(on ? "check_box-fill" : "check_box_outline_blank");
    setChecked(chip, on);
  });
  watch(chip, rooms, &MeetingRoomsView::isPrevious, [=](bool previous) { chip.visible(previous); });
  return chip;
}

}  // namespace

MeetingRoomsFilters::MeetingRoomsFilters(Form form) : form_(form) {
  const El recorded = chip(texts.room_recording, &MeetingRoomsView::recording).id("only-recorded");
  const El withChat = chip(texts.meetings_transcript, &MeetingRoomsView::transcript).id("only-with-chat");
  if (form == Form::sheet) {
    setRoot(column(12, {rangeButton(), roleButton(), flow(8, {recorded, withChat})}));
    return;
  }
  const El search =
      button(texts.meetings_search, "filled filter-search", [] { meetingListNotifierProvider()->refresh(); });
  setRoot(flow(8, {rangeButton(), roleButton(), recorded, withChat, search.id("search")}));
}

El MeetingRoomsFilters::rangeButton() {
  const auto rooms = meetingRoomsProvider();
  const auto choose = [rooms](const auto& range) { rooms->update([&](auto& view) { view.range = range; }); };
  const auto picker = [rooms] {
    using enum AppDatePreset;
    if (rooms->state().isPrevious()) return upToToday();
    return DateRangePickerOptions{.presets = {today, yesterday, last7, last30, next7, next30, allTime}};
  };
  auto* filter = new DateRangeFilter({.name = texts.meetings_dateRange, .onChosen = choose, .picker = picker});
  watch(filter->root(), rooms, &MeetingRoomsView::range, [filter](const auto& range) { filter->show(range); });
  return filter->root().id("date-range");
}

El MeetingRoomsFilters::roleButton() {
  const El caption = text("").expand(form_ == Form::sheet);
  const El button = filterButton(nullptr, caption, texts.meetings_myRole, nullptr).tooltip(texts.meetings_myRole);
  watch(button, meetingRoomsProvider(), &MeetingRoomsView::role, [=](Role role) {
    caption.text(nameOf(role, texts.meetings_myRole));
    button.description(role ? nameOf(role, "") : "");
  });
  const auto items = [] {
    std::vector<MenuItem<Role>> roles;
    for (const Role role : {Role(), Role(MeetingRoleFilter::host), Role(MeetingRoleFilter::participant)}) {
      const bool chosen = meetingRoomsProvider()->state().role == role;
      roles.push_back({role, nameOf(role, texts.adminFilterAll), "", {.selected = chosen}});
    }
    return roles;
  };
  return anchoredMenuButton(button.id("my-role"), items, [](Role role) {
    meetingRoomsProvider()->update([role](auto& view) { view.role = role; });
  });
}

Task<void> showMeetingRoomsFilters(Component& page) {
  co_await showAppModal<bool>(page.root(), [](const Close<bool>& close) {
    const El reset = pressable(text(texts.meetings_resetAll), texts.meetings_resetAll, "link",
                               [] { meetingRoomsProvider()->clearFilters(); });
    const El head = row(12, {text(texts.meetings_filterTitle, "title").expand(), reset.id("reset-filters")});
    const El apply = button(texts.meetings_applyFilters, "filled", [close] { close(true); }).id("apply-filters");
    return column(16, {head, divider(), make<MeetingRoomsFilters>(MeetingRoomsFilters::Form::sheet), apply})
        .css("filter-sheet")
        .label(texts.meetings_filterTitle);
  });
}

}  // namespace app
