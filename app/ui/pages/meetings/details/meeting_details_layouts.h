// How a meeting's details look: as a dialog or page, in the place of a list, and in a narrow window.
#pragma once

#include "ui/pages/meetings/meeting_details_page.h"

namespace app {

using MeetingShown = MeetingDetailsPage::Shown;

ui::El detailsButton(const char* symbol, const char* name, const char* look, ui::Action onClick);

ui::El wideDetails(MeetingDetailsPage& page, const MeetingShown& shown);
ui::El shareButtons(MeetingDetailsPage& page, const MeetingShown& shown);
ui::El paneDetails(MeetingDetailsPage& page, const MeetingShown& shown);
ui::El narrowDetails(MeetingDetailsPage& page, const MeetingShown& shown);

}  // namespace app
