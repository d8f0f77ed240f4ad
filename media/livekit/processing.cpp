/*
 * Runs sound through one audio processing module of the core, which cancels echo, suppresses
 * noise, evens out the gain and filters low frequencies. What is played goes in as the reference,
 * what is recorded is changed in place, and the delay given with the former is kept for the
 * latter.
 */
#include "media/processing.h"

#include "media/livekit/core.h"

namespace media {

namespace pb = core::pb;

struct Processing::Module {
  std::shared_ptr<core::Core> core = core::Core::get();
  // Declared after the core, so it is destroyed first, while the core is still held.
  core::Handle handle;

  void describe(auto& stream, Piece& piece) const {
    stream.set_apm_handle(handle.id());
    stream.set_data_ptr(reinterpret_cast<uint64_t>(piece.data()));
    // In bytes, not samples.
    stream.set_size(sizeof piece);
    stream.set_sample_rate(kSampleRate);
    stream.set_num_channels(1);
  }
};

Processing::Processing() : module_(std::make_unique<Module>()) {
  pb::FfiRequest request;
  auto& wanted = *request.mutable_new_apm();
  wanted.set_echo_canceller_enabled(true);
  wanted.set_noise_suppression_enabled(true);
  wanted.set_gain_controller_enabled(true);
  wanted.set_high_pass_filter_enabled(true);
  auto response = module_->core->request(request);
  module_->handle = core::Handle(response.mutable_new_apm()->mutable_apm()->mutable_handle());
}

Processing::~Processing() = default;

void Processing::played(Piece& piece, int delayMs) {
  if (!enabled_) return;
  // Kept for the next clean(): 30 here makes it report 40.
  delayMs_ = delayMs;
  pb::FfiRequest request;
  module_->describe(*request.mutable_apm_process_reverse_stream(), piece);
  module_->core->request(request);
}

void Processing::clean(Piece& piece) {
  if (!enabled_) return;
  pb::FfiRequest request;
  auto& delay = *request.mutable_apm_set_stream_delay();  // it wants to be told for every piece
  delay.set_apm_handle(module_->handle.id());
  delay.set_delay_ms(delayMs_ + 10);
  module_->core->request(request);
  // Takes the place of the delay in the same request, as a request carries one message at a time.
  module_->describe(*request.mutable_apm_process_stream(), piece);
  module_->core->request(request);
}

}  // namespace media
