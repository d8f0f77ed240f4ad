// What a control says where others may change it at any moment. Who presses it right after a change has not read it
// yet, and means what stood there before.
//
//   watch(root(), board_, [this](const WhiteboardState& board) { everybodyDraws_.show(board.allowsAll()); ... });
//   letEverybodyDraw(!everybodyDraws_.read());    when it is pressed: what will be, never "the other way round"
#pragma once

#include <chrono>
#include <optional>

namespace app {

template <class T>
class AsRead {
 public:
  /// Whether that is new.
  bool show(T next) {
    if (shown_ == next) return false;
    const auto now = Clock::now();
    if (now >= read_) before_ = shown_;
    if (shown_) read_ = now + std::chrono::milliseconds(500);  // what was there from the start is read at once
    shown_ = std::move(next);
    return true;
  }
  /// Once something was shown.
  const T& read() const { return before_ && Clock::now() < read_ ? *before_ : *shown_; }

 private:
  using Clock = std::chrono::steady_clock;
  std::optional<T> before_, shown_;
  Clock::time_point read_;  // when people have read what is shown
};

}  // namespace app
