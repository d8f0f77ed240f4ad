// For what others can change at any moment. Nobody has seen a change that has only just come: whoever presses a button
// then means what it did before.
#pragma once

#include <chrono>
#include <optional>

namespace app {

/// True for a moment after a change.
class Unseen {
 public:
  void begin() { since_ = Clock::now(); }
  explicit operator bool() const { return Clock::now() - since_ < std::chrono::milliseconds(700); }

 private:
  using Clock = std::chrono::steady_clock;
  Clock::time_point since_;
};

/// What a control says, as far as people have read it.
///
///   watch(root(), board_, [this](const WhiteboardState& board) { everybodyDraws_.show(board.allowsAll()); ... });
///   letEverybodyDraw(!everybodyDraws_.read());    when it is pressed: what will be, never "the other way round"
template <class T>
class AsRead {
 public:
  /// Shows the next value. Whether it is a new one.
  bool show(T next) {
    if (shown_ == next) return false;
    if (!change_) before_ = shown_;
    if (shown_) change_.begin();  // what was there from the start is read at once
    shown_ = std::move(next);
    return true;
  }
  /// To be called only after show().
  const T& read() const { return before_ && change_ ? *before_ : *shown_; }

 private:
  std::optional<T> before_, shown_;
  Unseen change_;
};

}  // namespace app
