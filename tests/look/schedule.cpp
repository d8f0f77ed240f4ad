#include "look/schedule.h"

#include "look/meetings.h"
#include "look/sample_server.h"
#include "support/driver.h"

using namespace app;

namespace {

ui::El page() {
  sampleServer().answers["/public/config"] = R"({"dialInNumbers": ["+1 555 0100"]})";
  return fullHomePage();
}

void open(GtkWidget* window) {
  driver::settle();
  driver::click(driver::find(window, "schedule"));
  driver::settle();
}

void press(GtkWidget* window, const char* id) {
  driver::click(driver::find(window, id));
  driver::settle();
}

}  // namespace

std::vector<Screen> scheduleScreens() {
  return {
      {"schedule", page, open},
      {"schedule-faults", page,
       [](GtkWidget* window) {
         open(window);
         press(window, "save-meeting");
       }},
      {"schedule-discard", page,
       [](GtkWidget* window) {
         open(window);
         gtk_entry_set_text(GTK_ENTRY(driver::find(window, "field-title")), "Planning");
         driver::press(window, GDK_KEY_Escape);
       }},
  };
}
