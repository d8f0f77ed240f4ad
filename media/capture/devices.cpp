#include "media/devices.h"

#include <optional>
#include <string_view>
#include <thread>
#include <utility>

#include "media/capture/pipeline.h"
#include "media/capture/sound_server.h"

namespace media {
namespace {

constexpr char kSound[] = "pulsedeviceprovider";

std::string text(const GstStructure* properties, const char* name) {
  const char* value = properties ? gst_structure_get_string(properties, name) : nullptr;
  return value ? value : "";
}

// The parts of a headset, or the inputs and outputs of a sound card, have this in common.
std::string groupOf(const GstStructure* properties) {
  for (const char* name : {"device.bus_path", "device.id"})  // PulseAudio, PipeWire
    if (auto group = text(properties, name); !group.empty()) return group;
  return text(properties, "device.api") == "bluez" ? text(properties, "device.string") : "";
}

std::optional<Device> describe(GstDevice* device) {
  const std::string_view provider = G_OBJECT_TYPE_NAME(device);
  const std::unique_ptr<GstStructure, void (*)(GstStructure*)> properties(gst_device_get_properties(device),
                                                                          [](GstStructure* p) {
                                                                            if (p) gst_structure_free(p);
                                                                          });
  const bool video = gst_device_has_classes(device, "Video/Source");
  Device made{.kind = video                                          ? Device::Kind::camera
                      : gst_device_has_classes(device, "Audio/Sink") ? Device::Kind::speaker
                                                                     : Device::Kind::microphone};
  if (provider == "GstPulseDevice") {
    // What the speakers play: the meeting would hear the whole computer.
    if (text(properties.get(), "device.class") == "monitor") return {};
    g_autofree char* name = nullptr;
    g_object_get(device, "internal-name", &name, nullptr);
    made.id = name;
    made.group = groupOf(properties.get());
  } else if (provider == "GstPipeWireDevice") {
    // PipeWire's sound comes through its PulseAudio service too, its V4L2 cameras through V4L2.
    if (!video || text(properties.get(), "object.path").starts_with("v4l2:")) return {};
    made.id = text(properties.get(), "node.name");
  } else if (provider == "GstV4l2Device") {
    // /dev/video0 is whichever camera came first. What a camera is and where it is plugged in lasts.
    made.id = text(properties.get(), "device.serial") + "@" + text(properties.get(), "device.bus_path");
    if (made.id == "@") made.id = text(properties.get(), "device.path");
  } else {
    return {};
  }
  g_autofree char* name = gst_device_get_display_name(device);
  made.name = name;
  gboolean isDefault = FALSE;
  if (properties) gst_structure_get_boolean(properties.get(), "is-default", &isDefault);
  made.isDefault = isDefault;
  made.device.reset(GST_DEVICE(gst_object_ref(device)), gst_object_unref);
  return made;
}

app::Timer quiet;  // the first page and what it asks for go first
std::optional<app::Future<void>> preparing;

app::Task<void> endPreparing() {
  co_await *preparing;
  preparing.reset();
}

void beginPreparing() {
  const app::Completer<void> done;
  preparing = done.future();
  app::spawn(endPreparing());
  // Not inBackground(): pictures are decoded there, and would wait.
  std::thread([done] {
    startGStreamer();
    done.complete();
  }).detach();
}

}  // namespace

void prepareDevices() { quiet.start(std::chrono::seconds(1), beginPreparing); }

app::Task<void> devicesPrepared() {
  if (quiet.running()) {
    quiet.stop();
    beginPreparing();
  }
  if (preparing) co_await *preparing;
}

GstElement* Device::open() const {
  if (!device) return parse(elements);
  if (GstElement* element = gst_device_create_element(device.get(), nullptr)) return element;
  throw DeviceError(DeviceError::Reason::gone, name);
}

// Not a GstDeviceMonitor: there, PipeWire hides the other two as soon as it has a real device.
Devices::Devices(std::function<void()> changed, bool withTestDevices)
    : changed_(std::move(changed)), withTestDevices_(withTestDevices) {
  startGStreamer();
  for (const char* name : {kSound, "v4l2deviceprovider", "pipewiredeviceprovider"}) {
    GstDeviceProvider* provider = gst_device_provider_factory_get_by_name(name);
    if (!provider) continue;  // no such plug-in
    // A sound server may come later.
    if (!gst_device_provider_start(provider) && name != kSound) continue;
    providers_.push_back(provider);
    GstBus* bus = gst_device_provider_get_bus(provider);
    // What is there already is told as well.
    while (GstMessage* known = gst_bus_pop(bus)) gst_message_unref(known);
    gst_bus_add_signal_watch(bus);
    g_signal_connect_swapped(bus, "message", G_CALLBACK(+[](Devices* self) { self->changed_(); }), this);
    buses_.push_back(bus);
  }
  soundServer_ = std::make_unique<SoundServer>([this] { listSoundAnew(); });
}

void Devices::listSoundAnew() {
  GstDeviceProvider* const sound = gst_device_provider_factory_get_by_name(kSound);
  if (!sound) return;
  while (gst_device_provider_is_started(sound)) gst_device_provider_stop(sound);
  gst_device_provider_start(sound);
  gst_object_unref(sound);
  changed_();
}

// The providers go on: if PipeWire's stopped before the last of its cameras is closed, the closing
// would crash.
Devices::~Devices() {
  for (GstBus* bus : buses_) {
    g_signal_handlers_disconnect_by_data(bus, this);
    gst_bus_remove_signal_watch(bus);
    gst_object_unref(bus);
  }
}

std::vector<Device> Devices::list(Device::Kind kind) const {
  std::vector<Device> found;
  for (GstDeviceProvider* provider : providers_) {
    GList* devices = gst_device_provider_get_devices(provider);
    for (GList* item = devices; item; item = item->next)
      if (auto device = describe(GST_DEVICE(item->data)); device && device->kind == kind)
        found.insert(device->isDefault ? found.begin() : found.end(), std::move(*device));
    g_list_free_full(devices, gst_object_unref);
  }
  if (withTestDevices_ && kind == Device::Kind::camera)
    found.push_back({.kind = kind,
                     .id = "test-camera",
                     .name = "Test camera",
                     .elements = "videotestsrc is-live=true pattern=smpte horizontal-speed=2"});
  if (withTestDevices_ && kind == Device::Kind::microphone)
    found.push_back({.kind = kind,
                     .id = "test-microphone",
                     .name = "Test microphone",
                     .elements = "audiotestsrc is-live=true wave=ticks volume=0.05 samplesperbuffer=480"});
  return found;
}

}  // namespace media
