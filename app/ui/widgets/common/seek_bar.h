// Shows how far a film or a sound has played. Dragging it plays on from elsewhere.
#pragma once

#include "toolkit/widgets/component.h"

namespace app {

class SeekBar : public ui::Component {
 public:
  explicit SeekBar(std::function<void(std::chrono::milliseconds)> seek);
  /// While it is dragged, it stays with the pointer.
  void show(std::chrono::milliseconds position, std::chrono::milliseconds length);

 private:
  GtkRange* range_;
  bool isHeld_ = false;
};

}  // namespace app
