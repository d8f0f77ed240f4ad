// For what others can change at any moment. Nobody has seen a change that has only just come: whoever presses a button
// then means what it did before.
#pragma once

#include <gtk/gtk.h>

#include <chrono>
#include <optional>

namespace app {

/// True for a moment after a change.
class Unseen {
 public:
  void begin() { end_ = Clock::now() + std::chrono::milliseconds(700); }
  /// The same for a list that has moved. That is seen sooner than words are read, and whoever has moved it themselves,
  /// as by letting somebody in, is already on the way to the next row.
  void beginMove() { end_ = Clock::now() + std::chrono::milliseconds(400); }
  explicit operator bool() const { return pressed() < end_; }

 private:
  using Clock = std::chrono::steady_clock;
  /// When the press came that asks: a busy client gets to it late. Another computer's screen has a clock of its own.
  static Clock::time_point pressed() {
    const std::chrono::milliseconds late(guint32(g_get_monotonic_time() / 1000) - gtk_get_current_event_time());
    return Clock::now() - (late < std::chrono::seconds(10) ? late : std::chrono::milliseconds());
  }

  Clock::time_point end_;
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
