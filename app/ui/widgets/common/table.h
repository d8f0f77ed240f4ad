// Lines of cells that stand below each other, as in a list of meetings or of people.
//
//   static const TableColumns kColumns = {{.share = 2}, {}, {.width = 140}};
//   column(0, {tableLine(kColumns, {text(texts.home_meetingRoomName, "table-head"), ...}), rows})
//   showItems(rows, meetings, &MeetingModel::meetingUuid, [](const MeetingModel& meeting) {
//     return tableLine(kColumns, {text(meeting.title, "strong"), ...});
//   });
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

struct TableColumn {
  int share = 1;  // of what the columns with a width of their own leave
  int width = 0;
};
using TableColumns = std::vector<TableColumn>;

/// One cell for each column. A cell that is narrower stands where its align() says.
ui::El tableLine(const TableColumns& columns, const std::vector<ui::El>& cells);

}  // namespace app
