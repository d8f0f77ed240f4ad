#include "media/capture/sound_server.h"

#include <glib.h>
#include <pulse/glib-mainloop.h>
#include <pulse/pulseaudio.h>

#include <utility>

using namespace std::chrono_literals;

namespace media {

SoundServer::SoundServer(std::function<void()> changed)
    : changed_(std::move(changed)), loop_(pa_glib_mainloop_new(nullptr)) {
  connect();
}

SoundServer::~SoundServer() {
  disconnect();
  pa_glib_mainloop_free(loop_);
}

void SoundServer::connect() {
  disconnect();
  context_ = pa_context_new(pa_glib_mainloop_get_api(loop_), g_get_prgname());
  pa_context_set_state_callback(
      context_, [](pa_context*, void* self) { static_cast<SoundServer*>(self)->onState(); }, this);
  pa_context_set_subscribe_callback(
      context_,
      [](pa_context*, pa_subscription_event_type_t, uint32_t, void* data) {
        auto* const self = static_cast<SoundServer*>(data);
        self->settling_.start(100ms, self->changed_);
      },
      this);
  pa_context_connect(context_, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
}

void SoundServer::disconnect() {
  if (!context_) return;
  pa_context_set_state_callback(context_, nullptr, nullptr);
  pa_context_disconnect(context_);
  pa_context_unref(std::exchange(context_, nullptr));
}

void SoundServer::onState() {
  switch (pa_context_get_state(context_)) {
    case PA_CONTEXT_READY:
      if (pa_operation* asked = pa_context_subscribe(context_, PA_SUBSCRIPTION_MASK_SERVER, nullptr, nullptr))
        pa_operation_unref(asked);
      if (std::exchange(wasAway_, false)) settling_.start(100ms, changed_);
      break;
    case PA_CONTEXT_FAILED:
    case PA_CONTEXT_TERMINATED:
      wasAway_ = true;
      retrying_.start(1s, [this] { connect(); });
      break;
    default:
      break;
  }
}

}  // namespace media
