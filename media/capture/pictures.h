// From a GStreamer element to a track. Only media/ itself uses this.
#pragma once

#include <memory>
#include <string>

#include "media/capture/pipeline.h"
#include "media/tracks.h"

namespace media {

struct Limits {
  int width = 1 << 15, height = 1 << 15;  // larger pictures are made smaller, in their own shape
  int fps = 60;
};

/// Hands the pictures that arrive at this appsink to the track, also the one that a paused film shows.
void takePictures(GstElement* appsink, Limits limits, std::shared_ptr<VideoTrack> to);

/// `decode` may hold elements to put behind the source, each followed by " ! ". The pipeline is yet
/// to be started.
std::unique_ptr<Pipeline> takePictures(GstElement* source, const std::string& decode, Limits limits,
                                       std::shared_ptr<VideoTrack> to);

}  // namespace media
