// One running GStreamer pipeline, from a device or to one. Only media/ itself uses this.
#pragma once

#include <gst/gst.h>

#include <functional>
#include <future>
#include <memory>
#include <string>

#include "media/devices.h"
#include "toolkit/async/task.h"

namespace media {

/// To be called before anything else of GStreamer; again does no harm.
void startGStreamer();

/// Elements as gst-launch-1.0 understands them. Throws DeviceError if a plug-in is missing.
GstElement* parse(const std::string& description);

/// A microphone or speakers with as little delay as works well.
GstElement* openSoundDevice(const Device& device);

/// A whole pipeline that never keeps the main thread waiting: its state changes elsewhere.
class Background {
 public:
  using Ended = std::shared_future<void>;
  using Change = std::function<void(GstElement* pipeline)>;

  /// `told` gets what its elements have to say, until this is gone.
  Background(GstElement* pipeline, std::function<void(GstMessage*)> told);
  /// Returns at once. Data may go on for a moment; end() tells when the device is free.
  ~Background();
  Background(const Background&) = delete;

  GstElement* pipeline() const;  // borrowed
  /// One change at a time, but a later one may go first. None once this is gone.
  void change(Change change, Ended after = {});
  Ended end() const { return ended_; }

 private:
  struct Fate;  // of the pipeline on other threads, which may outlive this object
  const std::shared_ptr<Fate> fate_;
  const Ended ended_;
  const std::function<void(GstMessage*)> told_;
  unsigned watch_;
};

/// Main thread. Devices are opened and closed elsewhere: a webcam takes half a second, and one that
/// has just been pulled out may take 30.
class Pipeline {
 public:
  using Ended = Background::Ended;

  /// Takes both halves, which start() links. An appsink or appsrc in them keeps what its callbacks need.
  Pipeline(GstElement* from, GstElement* to);

  GstElement* operator[](const char* name) const;  // borrowed

  /// `ready` is called 20 ms after the first data (PipeWire's streams begin with noise, and new
  /// outputs fill their buffer first), or else `failed`, which may come later, too. Both may
  /// destroy the pipeline. It starts after the end of another one that has the same device.
  void start(std::function<void()> ready, std::function<void(const DeviceError&)> failed, Ended after = {});
  Ended end() const { return background_.end(); }
  /// For a sink with async=false, which knows better when its first data has arrived. Any thread.
  static void tellReady(GstElement* element);

 private:
  void onMessage(GstMessage* message);
  void fail(const DeviceError& error);

  std::function<void()> ready_;
  std::function<void(const DeviceError&)> failed_;
  app::Timer timer_;
  GstElement *const from_, *const to_;  // borrowed
  Background background_;
};

}  // namespace media
