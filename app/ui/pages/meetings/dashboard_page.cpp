#include "ui/pages/meetings/dashboard_page.h"

#include "providers/meetings/previous_meetings_provider.h"
#include "ui/pages/meetings/meeting_details_page.h"
#include "ui/pages/meetings/meeting_rooms_page.h"
#include "ui/widgets/meetings/mobile_meetings.h"

using namespace ui;

namespace app {

DashboardPage::DashboardPage() {
  const El opened = column(0);
  setRoot(column(0, {lists_, opened}).css("meeting-rooms-page"));
  followLayout(root(), [this](bool isWide) { showForm(isWide); });
  watch(root(), meetingRoomsProvider(), &MeetingRoomsView::opened, [=, this](const std::string& id) {
    const auto close = [] { meetingRoomsProvider()->showList(); };
    if (gtk_widget_get_mapped(lists_)) left_ = focusOf(lists_);
    opened.clear();
    if (!id.empty()) opened.add(make<MeetingDetailsPage>(id, MeetingDetailsPage::Mode::pane, close));
    lists_.visible(id.empty());
    // The keyboard comes back with the lists, unless a part of the window that stays has it, such as the menu.
    GtkWidget *const before = left_.get(), *const now = focusOf(root());
    const bool isFree = !now || now == root();
    if (id.empty() && isFree && before && gtk_widget_get_mapped(before)) giveKeyboardBack(before);
  });
  const auto followSight = [this, rooms = meetingRoomsProvider(), previous = previousMeetingsProvider()] {
    previous->setSeen(gtk_widget_get_mapped(lists_) && rooms->state().isPrevious());
  };
  for (const char* change : {"map", "unmap"}) on(lists_, change, followSight);
  watch(root(), meetingRoomsProvider(), &MeetingRoomsView::isPrevious, [=](bool) { followSight(); });
}

/// The other form of the page is only hidden, because a dialog that was opened from it would go with it.
void DashboardPage::showForm(bool isWide) {
  El& shown = isWide ? wide_ : narrow_;
  if (!shown) lists_.add(shown = (isWide ? make<MeetingRoomsPage>() : make<MobileMeetings>()).expand(true, true));
  shown.visible(true);
  if (const El other = isWide ? narrow_ : wide_) other.visible(false);
}

}  // namespace app
