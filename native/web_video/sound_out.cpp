// Runs in the web view's own process. WebKit plays into the audio output that GStreamer ranks
// highest; this one outranks the sound server's and hands everything to the client.
#include <gst/base/gstbasesink.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>
#include <webkit2/webkit-web-extension.h>

namespace {

sockaddr_un client{.sun_family = AF_UNIX, .sun_path = {}};

struct SoundOut {
  GstBaseSink base;
  int socket;
};
struct SoundOutClass {
  GstBaseSinkClass base;
};
G_DEFINE_TYPE(SoundOut, sound_out, GST_TYPE_BASE_SINK)

gboolean start(GstBaseSink* sink) {
  int& to = reinterpret_cast<SoundOut*>(sink)->socket;
  to = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
  if (connect(to, reinterpret_cast<sockaddr*>(&client), sizeof client) == 0) return TRUE;
  close(to);
  return FALSE;  // then the next output is taken: the sound server's
}

gboolean stop(GstBaseSink* sink) {
  close(reinterpret_cast<SoundOut*>(sink)->socket);
  return TRUE;
}

// Called when the sound is due.
GstFlowReturn render(GstBaseSink* sink, GstBuffer* buffer) {
  GstMapInfo map;
  if (!gst_buffer_map(buffer, &map, GST_MAP_READ)) return GST_FLOW_ERROR;
  for (gsize sent = 0; sent < map.size;) {
    const ssize_t now = send(reinterpret_cast<SoundOut*>(sink)->socket, map.data + sent, map.size - sent, MSG_NOSIGNAL);
    if (now <= 0) break;  // the client is gone, and this process soon
    sent += now;
  }
  gst_buffer_unmap(buffer, &map);
  return GST_FLOW_OK;
}

void sound_out_init(SoundOut*) {}

void sound_out_class_init(SoundOutClass* type) {
  auto* const element = GST_ELEMENT_CLASS(type);
  gst_element_class_set_static_metadata(element, "Client", "Sink/Audio", "Plays in the client", "-");
  gst_element_class_add_pad_template(
      element,
      gst_pad_template_new("sink", GST_PAD_SINK, GST_PAD_ALWAYS,
                           gst_caps_from_string("audio/x-raw,format=S16LE,rate=48000,channels=1,layout=interleaved")));
  type->base.start = start;
  type->base.stop = stop;
  type->base.render = render;
}

}  // namespace

extern "C" G_MODULE_EXPORT void webkit_web_extension_initialize_with_user_data(WebKitWebExtension*,
                                                                               const GVariant* path) {
  g_strlcpy(client.sun_path, g_variant_get_string(const_cast<GVariant*>(path), nullptr), sizeof client.sun_path);
  gst_init(nullptr, nullptr);
  gst_element_register(nullptr, "clientsound", GST_RANK_PRIMARY + 100, sound_out_get_type());
}
