/*
 * Builds the filters for the list of meetings, once as a row and once as a sheet. Both use the
 * same controls, which are told through `which` what filter of the view they belong to. A control
 * writes a choice straight into the shared state and redraws itself by watching that state, so a
 * change made elsewhere shows in it too. Fetching the list is a separate step, done here only by
 * the search button.
 */
#include "ui/widgets/meetings/meeting_rooms_filters.h"

#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/anchored_menu.h"
#include "ui/widgets/common/app_modal.h"
#include "ui/widgets/common/filter_button.h"
#include "ui/widgets/meetings/meeting_list_parts.h"

using namespace ui;

namespace app {

namespace {

using Role = std::optional<MeetingRoleFilter>;

// `any` is what the caller wants to read when no role is chosen: "All" in a menu, the name of the
// filter on a button, nothing in a description.
const char* nameOf(Role role, const char* any) {
  return !role ? any : role == MeetingRoleFilter::host ? texts.meeting_host : texts.room_participants;
}

El chip(const char* name, WhichFilter which, bool MeetingsFilter::* part) {
  const auto rooms = meetingRoomsProvider();
  const El mark = icon("check_box_outline_blank", 16);
  // The two member pointers are followed from left to right: `which` picks the filter in the view,
  // `part` the flag in that filter.
  const El chip = pressable(row(6, {mark, text(name)}), name, "filter-button",
                            [=] { rooms->update([=](auto& view) { view.*which.*part = !(view.*which.*part); }); });
  // The press does not touch the mark. Symbol and checked state are both set here, so they cannot
  // drift apart.
  watch(chip, rooms, which, [=](const MeetingsFilter& filter) {
    const bool on = filter.*part;
    mark.icon(on ? "check_box-fill" : "check_box_outline_blank");
    setChecked(chip, on);
  });
  // Hiding the chip leaves its flag as it was, so the choice is still there on return to the
  // previous meetings.
  watch(chip, rooms, &MeetingRoomsView::isPrevious, [=](bool previous) { chip.visible(previous); });
  return chip;
}

/// Show only previous meetings that have a recording, or a transcript.
std::vector<El> chips(WhichFilter which) {
  return {chip(texts.room_recording, which, &MeetingsFilter::recording).id("only-recorded"),
          chip(texts.meetings_transcript, which, &MeetingsFilter::transcript).id("only-with-chat")};
}

// Shared by the menu and the sheet, so both offer the same roles in the same order. The empty one
// lifts the filter.
constexpr Role kRoles[] = {std::nullopt, MeetingRoleFilter::host, MeetingRoleFilter::participant};

void chooseRole(WhichFilter which, Role role) {
  meetingRoomsProvider()->update([=](auto& view) { (view.*which).role = role; });
}

El rangeButton(WhichFilter which) {
  const auto rooms = meetingRoomsProvider();
  const auto choose = [=](const auto& range) { rooms->update([&](auto& view) { (view.*which).range = range; }); };
  // A function and not a fixed value, so the tab is looked at when the options are asked for.
  // Previous meetings get a range up to today, the others also presets that lie ahead.
  const auto picker = [=] {
    using enum AppDatePreset;
    if (rooms->state().isPrevious()) return upToToday();
    return DateRangePickerOptions{.presets = {today, yesterday, last7, last30, next7, next30, allTime}};
  };
  auto* button = new DateRangeFilter({.name = texts.meetings_dateRange, .onChosen = choose, .picker = picker});
  watch(button->root(), rooms, which, [button](const MeetingsFilter& filter) { button->show(filter.range); });
  return button->root().id("date-range");
}

// The caption comes from the caller, who decides how it is laid out, and is filled in here
// whenever the filter changes.
El roleButton(WhichFilter which, El caption, Action onClick) {
  const El button = filterButton(nullptr, caption, texts.meetings_myRole, std::move(onClick));
  watch(button, meetingRoomsProvider(), which, [=](const MeetingsFilter& filter) {
    caption.text(nameOf(filter.role, texts.meetings_myRole));
    button.description(nameOf(filter.role, ""));
  });
  return button.id("my-role");
}

El roleMenu() {
  constexpr WhichFilter which = &MeetingRoomsView::filter;
  const auto items = [] {
    std::vector<MenuItem<Role>> roles;
    for (const Role role : kRoles) {
      // Names `filter` directly, which is the member `which` points to above; the two have to be
      // changed together.
      const bool chosen = meetingRoomsProvider()->state().filter.role == role;
      roles.push_back({role, nameOf(role, texts.adminFilterAll), "", {.selected = chosen}});
    }
    return roles;
  };
  const El button = roleButton(which, text(""), nullptr).tooltip(texts.meetings_myRole);
  return anchoredMenuButton(button, items, [](Role role) { chooseRole(which, role); });
}

void showRoleSheet(GtkWidget* context, WhichFilter which) {
  std::ignore = showAppModal<bool>(context, [which](const Close<bool>& close) {
    const El rows = column(0).label(texts.meetings_myRole);
    for (const Role role : kRoles) {
      const char* name = nameOf(role, texts.meetings_myRole);
      // Read once while the sheet is built. That is enough, because a choice closes the sheet.
      const bool chosen = (meetingRoomsProvider()->state().*which).role == role;
      const El content = row(12, {text(name).expand(), icon("check", 20).visible(chosen)});
      const El one = pressable(content, name, "filter-role", [=] {
        chooseRole(which, role);
        close(true);
      });
      // The chosen role takes the focus, so the keyboard starts from there.
      rows.add(setChecked(chosen ? one.focus() : one, chosen));
    }
    return rows.css("filter-roles");
  });
}

}  // namespace

El meetingRoomsFilters(Component& page) {
  constexpr WhichFilter which = &MeetingRoomsView::filter;
  // The other controls have already stored their choices, so this one has nothing to collect and
  // only loads the list again.
  const El search = button(texts.meetings_search, "filled filter-search", [&page] { return refreshMeetings(page); });
  return flow(8, {rangeButton(which), roleMenu()}).add(chips(which)).add(search.id("search"));
}

void showMeetingsFilterSheet(GtkWidget* context, WhichFilter which) {
  std::ignore = showAppModal<bool>(context, [=](const Close<bool>& close) {
    // Puts a fresh filter in place of the old one at once and leaves the sheet open, where the
    // controls follow by their watches.
    const El reset = pressable(text(texts.meetings_resetAll), texts.meetings_resetAll, "link",
                               [which] { meetingRoomsProvider()->update([=](auto& view) { view.*which = {}; }); });
    const El head = row(12);
    // As the center widget the title stays in the middle, although there is a button only at the
    // end.
    gtk_box_set_center_widget(head.as<GtkBox>(), text(texts.meetings_filterTitle, "title"));
    gtk_box_pack_end(head.as<GtkBox>(), reset.id("reset-filters"), FALSE, FALSE, 0);
    // The roles open from the same widget as this sheet, and the choice comes back through the
    // shared state, not as a result.
    const El role = roleButton(which, text("").expand(), [=] { showRoleSheet(context, which); });
    // Only closes: every change was stored when it was made, so closing in another way does not
    // undo it.
    const El apply = button(texts.meetings_applyFilters, "filled", [close] { close(true); }).id("apply-filters");
    return column(16, {row(0).css("filter-handle").align(kCenter), head, divider(),
                       column(12, {rangeButton(which), role}).add(chips(which)).focus(), apply})
        .css("filter-sheet")
        .label(texts.meetings_filterTitle);
  });
}

}  // namespace app
