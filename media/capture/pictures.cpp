#include "media/capture/pictures.h"

#include <gst/app/gstappsink.h>
#include <gst/video/video.h>
#include <libyuv.h>

#include <algorithm>
#include <utility>

namespace media {
namespace {

/// GStreamer's own memory, perhaps even the camera's, so that nothing is copied.
struct MappedFrame : Frame {
  GstVideoFrame mapped;

  MappedFrame(GstBuffer* buffer, const GstVideoInfo& info) {
    if (!gst_video_frame_map(&mapped, &info, buffer, GST_MAP_READ)) return;  // keeps the buffer
    width = info.width;
    height = info.height;
    timeUs = g_get_monotonic_time();
    for (int i = 0; i < int(GST_VIDEO_FRAME_N_PLANES(&mapped)); ++i) {
      plane[i] = static_cast<const uint8_t*>(GST_VIDEO_FRAME_PLANE_DATA(&mapped, i));
      stride[i] = GST_VIDEO_FRAME_PLANE_STRIDE(&mapped, i);
    }
  }
  MappedFrame(const MappedFrame&) = delete;
  ~MappedFrame() {
    if (width) gst_video_frame_unmap(&mapped);
  }
};

// What `toPlanar` understands. GStreamer turns anything else into one of these, at its leisure.
constexpr char kFormats[] = "{I420,YUY2,UYVY,NV12,BGRx,BGRA}";

FramePtr toPlanar(const std::shared_ptr<const MappedFrame>& from) {
  const auto format = GST_VIDEO_FRAME_FORMAT(&from->mapped);
  if (format == GST_VIDEO_FORMAT_I420) return from;
  const auto to = std::make_shared<FrameBuffer>(from->width, from->height, from->timeUs);
  const auto convert = [&](auto function) {  // from one plane
    function(from->plane[0], from->stride[0], to->data(0), to->stride[0], to->data(1), to->stride[1], to->data(2),
             to->stride[2], from->width, from->height);
  };
  switch (format) {
    case GST_VIDEO_FORMAT_YUY2:
      convert(libyuv::YUY2ToI420);
      break;
    case GST_VIDEO_FORMAT_UYVY:
      convert(libyuv::UYVYToI420);
      break;
    case GST_VIDEO_FORMAT_NV12:
      libyuv::NV12ToI420(from->plane[0], from->stride[0], from->plane[1], from->stride[1], to->data(0), to->stride[0],
                         to->data(1), to->stride[1], to->data(2), to->stride[2], from->width, from->height);
      break;
    default:
      convert(libyuv::ARGBToI420);
      break;
  }
  return to;
}

FramePtr atMost(FramePtr frame, const Limits& most) {
  const double zoom = std::min(double(most.width) / frame->width, double(most.height) / frame->height);
  if (zoom >= 1) return frame;
  const auto even = [&](int length) { return std::max(2, int(length * zoom + 0.5) & ~1); };
  const auto small = std::make_shared<FrameBuffer>(even(frame->width), even(frame->height), frame->timeUs);
  libyuv::I420Scale(frame->plane[0], frame->stride[0], frame->plane[1], frame->stride[1], frame->plane[2],
                    frame->stride[2], frame->width, frame->height, small->data(0), small->stride[0], small->data(1),
                    small->stride[1], small->data(2), small->stride[2], small->width, small->height,
                    libyuv::kFilterBox);
  return small;
}

class Sink {
 public:
  Sink(std::shared_ptr<VideoTrack> track, Limits limits) : track_(std::move(track)), limits_(limits) {}

  void take(GstElement* element, GstSample* sample) {
    GstVideoInfo info;
    if (tooEarly() || !gst_video_info_from_caps(&info, gst_sample_get_caps(sample))) return;
    const auto frame = std::make_shared<const MappedFrame>(gst_sample_get_buffer(sample), info);
    if (!frame->width) return;
    track_->push(atMost(toPlanar(frame), limits_));
    if (!std::exchange(hasBegun_, true)) Pipeline::tellReady(element);
  }

 private:
  // A picture may come a little early as long as there aren't too many in all. (By the clock,
  // because not every camera gives its pictures a time.)
  bool tooEarly() {
    const auto now = g_get_monotonic_time();
    allowed_ = std::min(2.0, allowed_ + 1.05 * limits_.fps * (now - last_) / G_USEC_PER_SEC);
    last_ = now;
    if (allowed_ < 1) return true;
    --allowed_;
    return false;
  }

  const std::shared_ptr<VideoTrack> track_;
  const Limits limits_;
  double allowed_ = 0;
  gint64 last_ = 0;
  bool hasBegun_ = false;
};

}  // namespace

void takePictures(GstElement* appsink, Limits limits, std::shared_ptr<VideoTrack> to) {
  static constexpr auto take = [](GstAppSink* from, GstSample* sample, gpointer sink) {
    if (sample) {
      static_cast<Sink*>(sink)->take(GST_ELEMENT(from), sample);
      gst_sample_unref(sample);
    }
    return GST_FLOW_OK;
  };
  GstAppSinkCallbacks callbacks{};
  callbacks.new_preroll = [](GstAppSink* from, gpointer sink) {
    return take(from, gst_app_sink_pull_preroll(from), sink);
  };
  callbacks.new_sample = [](GstAppSink* from, gpointer sink) {
    return take(from, gst_app_sink_pull_sample(from), sink);
  };
  gst_app_sink_set_callbacks(GST_APP_SINK(appsink), &callbacks, new Sink(std::move(to), limits),
                             [](gpointer sink) { delete static_cast<Sink*>(sink); });
}

std::unique_ptr<Pipeline> takePictures(GstElement* source, const std::string& decode, Limits limits,
                                       std::shared_ptr<VideoTrack> to) {
  auto pipeline = std::make_unique<Pipeline>(
      source, parse(decode + "videoconvert ! capsfilter caps=\"video/x-raw,format=" + kFormats +
                    "\" ! appsink name=sink sync=false async=false max-buffers=1 drop=true"));
  takePictures((*pipeline)["sink"], limits, std::move(to));
  return pipeline;
}

}  // namespace media
