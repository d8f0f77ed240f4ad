// The pictures of one window. Only media/ itself uses this.
#pragma once

#include <gst/gst.h>

namespace media {

/// With the pointer. X refuses ximagesrc a window that reaches past the screen's edge, so this takes the pixmap that
/// the window is drawn into: it must be redirected. While it isn't drawn, as when it is minimised, it stays as it was.
/// Ends with an error when the window has gone.
GstElement* windowSource(unsigned long window, int fps);

}  // namespace media
