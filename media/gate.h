// The one switch between a device and everybody who would see or hear through it.
#pragma once

#include <atomic>

namespace media {

/// Each device has one gate; whatever comes from the device passes it, also what an effect made of
/// it later. It is closed until the user turns the device on. Any thread.
class Gate {
 public:
  void open() { open_ = true; }
  /// Once this returns, nothing passes, and nothing that did is still being handed on. Never call
  /// it from inside pass().
  void close() {
    open_ = false;
    while (const int passing = passing_) passing_.wait(passing);
  }
  bool isOpen() const { return open_; }

  /// Runs `handOn` if the gate is open, and tells whether it was.
  template <class HandOn>
  bool pass(HandOn&& handOn) {
    const Passing passing(passing_);
    if (!open_) return false;
    handOn();
    return true;
  }

 private:
  struct Passing {
    explicit Passing(std::atomic<int>& counter) : count(counter) { ++count; }
    ~Passing() {
      if (--count == 0) count.notify_all();
    }
    std::atomic<int>& count;
  };

  std::atomic<bool> open_ = false;
  std::atomic<int> passing_ = 0;
};

}  // namespace media
