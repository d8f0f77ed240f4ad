#include "media/capture/desktop_stream.h"

#include <glib.h>
#include <libyuv.h>
#include <pipewire/pipewire.h>
#include <spa/param/video/format-utils.h>

#include <algorithm>
#include <array>
#include <utility>

namespace media {
namespace {

/// The same picture once more, later.
struct Again : Frame {
  explicit Again(FramePtr picture) : Frame(*picture), kept(std::move(picture)) { timeUs = g_get_monotonic_time(); }
  const FramePtr kept;
};

template <class... Values>
const spa_pod* build(spa_pod_builder& in, uint32_t type, uint32_t id, Values... values) {
  return static_cast<const spa_pod*>(spa_pod_builder_add_object(&in, type, id, values...));
}

template <class T>
const T* metaOf(const spa_buffer& buffer, uint32_t type) {
  return static_cast<const T*>(spa_buffer_find_meta_data(&buffer, type, sizeof(T)));
}

/// How many pixels lie before a window, seen from the edge of its picture: nothing, or its shadow, which is black, at
/// least a third transparent, and fades. Of three lines the middle one counts, as the pointer may hang over the
/// window's edge.
int before(const uint8_t* edge, int64_t inwards, int length, int64_t aside) {
  const auto isWindow = [&](int gap) {
    constexpr int kFades = 2, kGlass = 64;  // a black terminal that one can see through is even
    const uint8_t* const pixel = edge + inwards * gap;
    const uint8_t* const next = edge + inwards * std::min(gap + kFades, length - 1);
    return pixel[0] || pixel[1] || pixel[2] || pixel[3] > 170 || (pixel[3] >= kGlass && pixel[3] == next[3]);
  };
  std::array<int, 3> gaps{};
  for (int& gap : gaps) {
    edge += aside;
    while (gap < length && !isWindow(gap)) ++gap;
  }
  std::ranges::sort(gaps);
  return gaps[1];
}

}  // namespace

// All of it runs on PipeWire's thread.
struct DesktopStream::Flow {
  const std::shared_ptr<VideoTrack> track;
  const app::Completer<void> first, over;
  pw_thread_loop* loop = nullptr;
  pw_context* context = nullptr;
  pw_stream* stream = nullptr;
  spa_source *still = nullptr, *restart = nullptr;  // timers
  spa_hook listener{};
  spa_video_info_raw format{};
  FramePtr last;

  void connect(pw_core* core, unsigned node, int fps);
  void onFormat(const spa_pod* param);
  void onPicture();
  FramePtr read(const spa_buffer& buffer) const;
};

void DesktopStream::Flow::connect(pw_core* core, unsigned node, int fps) {
  static const pw_stream_events events = {
      .version = PW_VERSION_STREAM_EVENTS,
      .state_changed =
          [](void* self, pw_stream_state, pw_stream_state now, const char*) {
            if (now == PW_STREAM_STATE_ERROR || now == PW_STREAM_STATE_UNCONNECTED)
              static_cast<Flow*>(self)->over.complete();
          },
      .param_changed =
          [](void* self, uint32_t id, const spa_pod* param) {
            if (param && id == SPA_PARAM_Format) static_cast<Flow*>(self)->onFormat(param);
          },
      .process = [](void* self) { static_cast<Flow*>(self)->onPicture(); },
  };
  stream = pw_stream_new(core, "screen", nullptr);
  pw_stream_add_listener(stream, &listener, &events, this);

  uint8_t memory[1024];
  spa_pod_builder builder = SPA_POD_BUILDER_INIT(memory, sizeof memory);
  const spa_rectangle usual{1920, 1080}, least{1, 1}, most{1 << 14, 1 << 14};
  const spa_fraction whenItMoves{0, 1}, slowest{1, 1}, fastest{uint32_t(fps), 1};
  const spa_pod* wanted =
      build(builder, SPA_TYPE_OBJECT_Format, SPA_PARAM_EnumFormat,  //
            SPA_FORMAT_mediaType, SPA_POD_Id(SPA_MEDIA_TYPE_video), SPA_FORMAT_mediaSubtype,
            SPA_POD_Id(SPA_MEDIA_SUBTYPE_raw), SPA_FORMAT_VIDEO_format,
            SPA_POD_CHOICE_ENUM_Id(5, SPA_VIDEO_FORMAT_BGRx, SPA_VIDEO_FORMAT_BGRx, SPA_VIDEO_FORMAT_BGRA,
                                   SPA_VIDEO_FORMAT_RGBx, SPA_VIDEO_FORMAT_RGBA),
            SPA_FORMAT_VIDEO_size, SPA_POD_CHOICE_RANGE_Rectangle(&usual, &least, &most), SPA_FORMAT_VIDEO_framerate,
            SPA_POD_Fraction(&whenItMoves), SPA_FORMAT_VIDEO_maxFramerate,
            SPA_POD_CHOICE_RANGE_Fraction(&fastest, &slowest, &fastest));
  constexpr int kFlags = PW_STREAM_FLAG_AUTOCONNECT | PW_STREAM_FLAG_DONT_RECONNECT | PW_STREAM_FLAG_MAP_BUFFERS;
  pw_stream_connect(stream, PW_DIRECTION_INPUT, node, pw_stream_flags(kFlags), &wanted, 1);
}

// At the start, and whenever the size changes.
void DesktopStream::Flow::onFormat(const spa_pod* param) {
  spa_format_video_raw_parse(param, &format);
  uint8_t memory[1024];
  spa_pod_builder builder = SPA_POD_BUILDER_INIT(memory, sizeof memory);
  const auto meta = [&](uint32_t type, int size) {
    return build(builder, SPA_TYPE_OBJECT_ParamMeta, SPA_PARAM_Meta, SPA_PARAM_META_type, SPA_POD_Id(type),
                 SPA_PARAM_META_size, SPA_POD_Int(size));
  };
  // Ordinary memory: a graphics card's can't just be read.
  const int memories = 1 << SPA_DATA_MemFd | 1 << SPA_DATA_MemPtr;
  const spa_pod* wanted[] = {
      build(builder, SPA_TYPE_OBJECT_ParamBuffers, SPA_PARAM_Buffers, SPA_PARAM_BUFFERS_dataType,
            SPA_POD_CHOICE_FLAGS_Int(memories)),
      meta(SPA_META_Header, sizeof(spa_meta_header)),
      meta(SPA_META_VideoCrop, sizeof(spa_meta_region)),
  };
  pw_stream_update_params(stream, wanted, std::size(wanted));
  // After a new size KDE sends nothing more until the stream has been paused. Sway soon does, if it isn't paused.
  timespec soon{0, 500'000'000};
  if (last) pw_loop_update_timer(pw_thread_loop_get_loop(loop), restart, &soon, nullptr, false);
}

void DesktopStream::Flow::onPicture() {
  while (pw_buffer* buffer = pw_stream_dequeue_buffer(stream)) {
    if (FramePtr picture = read(*buffer->buffer)) {
      last = std::move(picture);
      track->push(last);
      first.complete();
      timespec time{0, 200'000'000};
      pw_loop_update_timer(pw_thread_loop_get_loop(loop), still, &time, &time, false);
      pw_loop_update_timer(pw_thread_loop_get_loop(loop), restart, nullptr, nullptr, false);
    }
    pw_stream_queue_buffer(stream, buffer);
  }
}

// Null: GNOME also sends empty ones, when only the pointer moved.
FramePtr DesktopStream::Flow::read(const spa_buffer& buffer) const {
  const spa_data& data = buffer.datas[0];
  const auto* header = metaOf<spa_meta_header>(buffer, SPA_META_Header);
  if (!data.data || !data.chunk->size || data.chunk->flags & SPA_CHUNK_FLAG_CORRUPTED ||
      (header && header->flags & SPA_META_HEADER_FLAG_CORRUPTED))
    return nullptr;

  const int allWidth = int(format.size.width), allHeight = int(format.size.height);
  const int64_t stride = data.chunk->stride, end = data.chunk->offset + stride * (allHeight - 1) + 4 * allWidth;
  if (stride < 4 * allWidth || end > data.maxsize) return nullptr;
  const uint8_t* const pixels = static_cast<const uint8_t*>(data.data) + data.chunk->offset;

  // GNOME shows a window in a picture as large as the screen, and tells where.
  int x = 0, y = 0, width = allWidth, height = allHeight;
  const auto* part = metaOf<spa_meta_region>(buffer, SPA_META_VideoCrop);
  if (part && spa_meta_region_is_valid(part)) {
    x = std::clamp(part->region.position.x, 0, width - 1);
    y = std::clamp(part->region.position.y, 0, height - 1);
    width = std::min(width - x, int(part->region.size.width));
    height = std::min(height - y, int(part->region.size.height));
    // But that is with its shadow, and on a screen with a fractional scale less than it draws.
    const uint8_t *const row = pixels + stride * y, *const column = pixels + 4 * x;
    const int64_t rows = stride * (height / 4), columns = 4 * (width / 4);
    const int left = before(row, 4, allWidth, rows), top = before(column, stride, allHeight, columns);
    const int right = allWidth - before(row + 4 * (allWidth - 1), -4, allWidth, rows);
    const int bottom = allHeight - before(column + stride * (allHeight - 1), -stride, allHeight, columns);
    // Much less: a black window that one can see through looks like a shadow.
    if (right - left > width / 2 && bottom - top > height / 2)
      x = left, y = top, width = right - left, height = bottom - top;
  }

  const bool redFirst = format.format == SPA_VIDEO_FORMAT_RGBx || format.format == SPA_VIDEO_FORMAT_RGBA;
  const auto convert = redFirst ? libyuv::ABGRToI420 : libyuv::ARGBToI420;
  const auto to = std::make_shared<FrameBuffer>(width, height, g_get_monotonic_time());
  convert(pixels + stride * y + 4 * x, int(stride), to->data(0), to->stride[0], to->data(1), to->stride[1], to->data(2),
          to->stride[2], width, height);
  return to;
}

DesktopStream::DesktopStream(int fd, unsigned node, int fps, std::shared_ptr<VideoTrack> to, app::Completer<void> first,
                             app::Completer<void> over)
    : flow_(new Flow{std::move(to), std::move(first), std::move(over)}) {
  pw_init(nullptr, nullptr);
  flow_->loop = pw_thread_loop_new("screen", nullptr);
  pw_loop* const loop = pw_thread_loop_get_loop(flow_->loop);
  flow_->context = pw_context_new(loop, nullptr, 0);
  const auto again = [](void* self, uint64_t) {
    const auto& flow = *static_cast<Flow*>(self);
    flow.track->push(std::make_shared<Again>(flow.last));
  };
  flow_->still = pw_loop_add_timer(loop, again, flow_.get());
  const auto restart = [](void* self, uint64_t) {
    pw_stream* const stream = static_cast<Flow*>(self)->stream;
    pw_stream_set_active(stream, false);
    pw_stream_set_active(stream, true);
  };
  flow_->restart = pw_loop_add_timer(loop, restart, flow_.get());
  pw_core* const core = flow_->context ? pw_context_connect_fd(flow_->context, fd, nullptr, 0) : nullptr;
  if (core)
    flow_->connect(core, node, fps);
  else
    flow_->over.complete();
  pw_thread_loop_start(flow_->loop);
}

DesktopStream::~DesktopStream() {
  pw_thread_loop_stop(flow_->loop);
  if (flow_->stream) pw_stream_destroy(flow_->stream);
  if (flow_->context) pw_context_destroy(flow_->context);
  pw_thread_loop_destroy(flow_->loop);
}

}  // namespace media
