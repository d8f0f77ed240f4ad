#include "media/capture/pipeline.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <mutex>
#include <stdexcept>
#include <utility>

using namespace std::chrono_literals;

namespace media {
namespace {

using Reason = DeviceError::Reason;

Reason reasonOf(const GError& error, GstObject* source) {
  // v4l2src says the same for several reasons; the system tells them apart.
  if (g_object_class_find_property(G_OBJECT_GET_CLASS(source), "device-fd")) {
    g_autofree char* path = nullptr;
    g_object_get(source, "device", &path, nullptr);
    const int fd = path ? open(path, O_RDWR | O_NONBLOCK | O_CLOEXEC) : -1;
    if (fd >= 0)
      close(fd);
    else if (errno == EACCES || errno == EPERM)
      return Reason::denied;
    else if (errno == EBUSY)
      return Reason::busy;
    else
      return Reason::gone;
  }
  if (error.domain != GST_RESOURCE_ERROR) return Reason::failed;
  switch (error.code) {
    case GST_RESOURCE_ERROR_NOT_FOUND:
      return Reason::gone;
    case GST_RESOURCE_ERROR_BUSY:
      return Reason::busy;
    case GST_RESOURCE_ERROR_NOT_AUTHORIZED:
      return Reason::denied;
    default:
      return Reason::failed;
  }
}

/// The speakers that an element is to play on once it is open.
constexpr char kSpeakers[] = "speakers";

}  // namespace

void startGStreamer() {
  static std::once_flag once;
  std::call_once(once, [] { gst_init(nullptr, nullptr); });
}

GstElement* parse(const std::string& description) {
  startGStreamer();
  GError* error = nullptr;
  GstElement* made = gst_parse_bin_from_description_full(description.c_str(), TRUE, nullptr,
                                                         GST_PARSE_FLAG_NO_SINGLE_ELEMENT_BINS, &error);
  if (!error) return made;
  const std::string text = error->message;
  g_error_free(error);
  if (made) gst_object_unref(gst_object_ref_sink(made));
  throw DeviceError(Reason::failed, text);
}

GstElement* openSoundDevice(const Device& device) {
  // In larger pieces a microphone's sound comes less evenly, and everybody who hears it keeps more
  // in hand. Speakers leave fewer gaps with small ones when the machine is busy.
  constexpr gint64 kPieceUs = 5'000;
  constexpr gint64 kSpeakerUs = 25'000;  // below 20 ms the delay grows at times
  // Empty as long as we keep up. On a busy machine nothing that was said is lost.
  constexpr gint64 kMicrophoneUs = 3'000'000;
  if (!device.device) return device.open();
  const bool hears = device.kind == Device::Kind::microphone;
  GstElement* element = hears ? device.open() : gst_element_factory_make("pulsesink", nullptr);
  if (!hears) g_object_set_data_full(G_OBJECT(element), kSpeakers, g_strdup(device.id.c_str()), g_free);
  g_object_set(element, "buffer-time", hears ? kMicrophoneUs : kSpeakerUs, "latency-time", kPieceUs, nullptr);
  return element;
}

struct Background::Fate {
  GstElement* const pipeline;
  std::mutex mutex;  // held while the state changes, which may take long
  bool over = false;
  Ended after;
  std::promise<void> ended;

  explicit Fate(GstElement* whole) : pipeline(GST_ELEMENT(gst_object_ref_sink(whole))) {}
  ~Fate() { gst_object_unref(pipeline); }

  // Runs `change` on a thread of GStreamer's.
  template <class Change>
  static void later(std::shared_ptr<Fate> fate, Change change) {
    struct Job {
      std::shared_ptr<Fate> fate;
      Change change;
    };
    GstElement* const pipeline = fate->pipeline;
    gst_element_call_async(
        pipeline,
        [](GstElement*, gpointer data) {
          auto& job = *static_cast<Job*>(data);
          job.change(*job.fate);
        },
        new Job{std::move(fate), std::move(change)}, [](gpointer data) { delete static_cast<Job*>(data); });
  }
};

Background::Background(GstElement* pipeline, std::function<void(GstMessage*)> told)
    : fate_(std::make_shared<Fate>(pipeline)), ended_(fate_->ended.get_future()), told_(std::move(told)) {
  GstBus* bus = gst_element_get_bus(pipeline);
  watch_ = gst_bus_add_watch(
      bus,
      [](GstBus*, GstMessage* message, gpointer self) -> gboolean {
        static_cast<Background*>(self)->told_(message);
        return G_SOURCE_CONTINUE;
      },
      this);
  gst_object_unref(bus);
}

Background::~Background() {
  g_source_remove(watch_);
  Fate::later(fate_, [](Fate& fate) {
    {
      const std::lock_guard lock(fate.mutex);
      fate.over = true;
      gst_element_set_state(fate.pipeline, GST_STATE_NULL);
    }
    // A pipeline that was stopped before its turn came never had the device, which another one may still use.
    if (fate.after.valid()) fate.after.wait();
    fate.ended.set_value();
  });
}

GstElement* Background::pipeline() const { return fate_->pipeline; }

void Background::change(Change change, Ended after) {
  if (after.valid()) fate_->after = after;
  Fate::later(fate_, [change = std::move(change), after = std::move(after)](Fate& fate) {
    if (after.valid()) after.wait();
    const std::lock_guard lock(fate.mutex);
    if (!fate.over) change(fate.pipeline);
  });
}

Pipeline::Pipeline(GstElement* from, GstElement* to)
    : from_(from),
      to_(to),
      background_(gst_pipeline_new(nullptr), [this](GstMessage* message) { onMessage(message); }) {
  gst_bin_add_many(GST_BIN(background_.pipeline()), from, to, nullptr);
}

GstElement* Pipeline::operator[](const char* name) const {
  GstElement* found = gst_bin_get_by_name(GST_BIN(background_.pipeline()), name);
  if (found) gst_object_unref(found);  // the pipeline holds it
  return found;
}

void Pipeline::start(std::function<void()> ready, std::function<void(const DeviceError&)> failed, Ended after) {
  ready_ = std::move(ready);
  failed_ = std::move(failed);
  timer_.start(5s, [this] { fail({Reason::silent, "nothing arrived in time"}); });
  // A failure comes over the bus. Some sources open their device as soon as they are linked.
  background_.change(
      [from = from_, to = to_](GstElement* pipeline) {
        gst_element_link(from, to);
        // All pulsesinks share one connection, which goes with the last of them. If a pulsesink is told its device
        // before it has joined the connection, it uses what another thread may just be freeing.
        if (const auto* speakers = static_cast<const char*>(g_object_get_data(G_OBJECT(to), kSpeakers)))
          if (gst_element_set_state(to, GST_STATE_READY) == GST_STATE_CHANGE_SUCCESS)
            g_object_set(to, "device", speakers, nullptr);
        gst_element_set_state(pipeline, GST_STATE_PLAYING);
      },
      std::move(after));
}

void Pipeline::fail(const DeviceError& error) {
  timer_.stop();
  // A broken element may send several errors; the first names the cause.
  if (const auto failed = std::exchange(failed_, nullptr)) failed(error);
}

void Pipeline::tellReady(GstElement* element) {
  gst_element_post_message(element, gst_message_new_application(GST_OBJECT(element), gst_structure_new_empty("ready")));
}

void Pipeline::onMessage(GstMessage* message) {
  const auto tell = [this] {
    if (const auto ready = std::exchange(ready_, nullptr)) ready();
  };
  switch (GST_MESSAGE_TYPE(message)) {
    case GST_MESSAGE_ASYNC_DONE:  // the sink has its first data
      timer_.start(20ms, tell);
      break;
    case GST_MESSAGE_APPLICATION:
      timer_.stop();
      tell();
      break;
    case GST_MESSAGE_EOS:
      fail({Reason::gone, "ended"});
      break;
    case GST_MESSAGE_ERROR: {
      g_autoptr(GError) error = nullptr;
      gst_message_parse_error(message, &error, nullptr);
      fail({reasonOf(*error, GST_MESSAGE_SRC(message)), error->message});
      break;
    }
    default:
      break;
  }
}

}  // namespace media
