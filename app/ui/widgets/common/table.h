// Lines of cells that stand below each other, as in a list of meetings or of people.
//
//   static const TableColumns kColumns = {{.share = 2}, {}, {.width = 140}};
//   column(0, {tableLine(kColumns, {text(texts.home_meetingRoomName, "table-head"), ...}), rows})
//   showItems(rows, meetings, &MeetingModel::meetingUuid, [](const MeetingModel& meeting) {
//     return tableLine(kColumns, {text(meeting.title, "strong"), ...});
//   });
#pragma once

#include <chrono>
#include <optional>

#include "toolkit/widgets/ui.h"

namespace app {

struct TableColumn {
  int share = 1;  // of the room that columns with a width of their own leave
  int width = 0;
};
using TableColumns = std::vector<TableColumn>;

/// One cell for each column. A cell that is narrower stands where its align() says; the highest makes the line's
/// height: a `paragraph` takes as many lines as it needs.
ui::El tableLine(const TableColumns& columns, const std::vector<ui::El>& cells, int gap = 24);

/// The day, and below it the time; a dash if there is none.
ui::El timeCell(std::optional<std::chrono::system_clock::time_point> time);
ui::El whenCell(const std::string& day, const std::string& time);

/// A table of many columns. Where there is too little room for them, only the first column and those with a width of
/// their own stay side by side. The other values of a line stand below them, with their titles.
struct WideTable {
  TableColumns columns;
  std::vector<const char*> titles;
  int from = 0;  // the width from which all columns fit, at the usual size of text

  ui::El head() const;
  ui::El line(const std::vector<ui::El>& cells) const;
};

}  // namespace app
