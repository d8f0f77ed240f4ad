// Which meetings took place, how long they were and how many came.
#pragma once

#include "core/utils/date_time_utils.h"
#include "providers/reports/report_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/pager.h"

namespace app {

class ReportsPage : public ui::Component {
 public:
  ReportsPage();

 private:
  ui::El filters();
  void refresh();
  void search();
  Task<void> chooseRange();
  Task<void> exportAll();

  const std::shared_ptr<MeetingReportNotifier> report_ = meetingReportProvider();
  std::optional<DateRange> range_;
  ui::TextField* const id_;
  Pager* const pager_;
  const ui::El rangeCaption_, rangeButton_, rows_, table_, loading_, empty_, reason_, failure_;
};

}  // namespace app
