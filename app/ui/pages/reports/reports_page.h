// Which meetings took place, how long they were and how many came.
#pragma once

#include "providers/reports/report_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/filter_button.h"
#include "ui/widgets/common/pager.h"

namespace app {

class ReportsPage : public ui::Component {
 public:
  ReportsPage();

 private:
  ui::El filters();
  void refresh();
  void search();
  Task<void> exportAll();

  const std::shared_ptr<MeetingReportNotifier> report_ = meetingReportProvider();
  ui::TextField* const id_;
  Pager* const pager_;
  DateRangeFilter* const range_;
  const ui::El rows_, table_, loading_, empty_, reason_, failure_;
};

}  // namespace app
