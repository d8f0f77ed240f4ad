// From a GStreamer element to pieces of sound. Only media/ itself uses this.
#pragma once

#include <gst/gst.h>

#include <functional>

#include "media/tracks.h"

namespace media {

/// The form that all sound has, for elements in text.
constexpr char kSoundForm[] = "audio/x-raw,format=S16LE,rate=48000,channels=1,layout=interleaved";

/// `take` gets what arrives at this appsink, on GStreamer's thread, and may change it.
void takeSound(GstElement* appsink, std::function<void(Piece&)> take);

}  // namespace media
