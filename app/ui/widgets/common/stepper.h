// A whole number to type in, or to change by one: with its buttons, or with the arrows up and down.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

struct StepperOptions {
  const char* id = "";
  std::string label;  // what a screen reader says
  int value = 0;
  int min = 0, max = 0;
  bool wraps = false;  // the first number follows the last
  int digits = 1;      // at least so many: "05"
  /// For a number that counts in a way of its own, as hours do: the number after so many steps.
  std::function<int(int number, int steps)> count = nullptr;
};

class Stepper : public ui::Component {
 public:
  explicit Stepper(const StepperOptions& options);
  /// Always within its limits, also while one types.
  int value() const;
  void setValue(int value);
  void onSubmit(ui::Action action) { ui::on(entry_, "activate", std::move(action)); }

 private:
  void step(int by);
  void refresh();
  static void filter(GtkEditable* entry, const char* text, int length, int* position, gpointer);

  const StepperOptions options_;
  int last_;  // counts while the field is empty
  ui::El less_, entry_, more_;
};

}  // namespace app
