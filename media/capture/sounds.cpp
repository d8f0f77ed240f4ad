#include "media/capture/sounds.h"

#include <gst/app/gstappsink.h>

#include <algorithm>
#include <span>
#include <utility>

namespace media {
namespace {

/// Sound comes in any size; sound servers deliver some 5 ms at a time.
class Pieces {
 public:
  explicit Pieces(std::function<void(Piece&)> take) : take_(std::move(take)) {}

  void add(std::span<const int16_t> samples) {
    while (!samples.empty()) {
      const size_t some = std::min(samples.size(), piece_.size() - filled_);
      std::copy_n(samples.begin(), some, piece_.begin() + filled_);
      samples = samples.subspan(some);
      filled_ = (filled_ + some) % piece_.size();
      if (!filled_) take_(piece_);
    }
  }

 private:
  const std::function<void(Piece&)> take_;
  Piece piece_{};
  size_t filled_ = 0;
};

}  // namespace

void takeSound(GstElement* appsink, std::function<void(Piece&)> take) {
  GstAppSinkCallbacks callbacks{};
  callbacks.new_sample = [](GstAppSink* element, gpointer pieces) {
    if (GstSample* sample = gst_app_sink_pull_sample(element)) {
      GstBuffer* buffer = gst_sample_get_buffer(sample);
      GstMapInfo map;
      gst_buffer_map(buffer, &map, GST_MAP_READ);
      static_cast<Pieces*>(pieces)->add({reinterpret_cast<int16_t*>(map.data), map.size / 2});
      gst_buffer_unmap(buffer, &map);
      gst_sample_unref(sample);
    }
    return GST_FLOW_OK;
  };
  gst_app_sink_set_callbacks(GST_APP_SINK(appsink), &callbacks, new Pieces(std::move(take)),
                             [](gpointer pieces) { delete static_cast<Pieces*>(pieces); });
}

}  // namespace media
