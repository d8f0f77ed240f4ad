// Paints whiteboards with cairo, on any thread. `size` is the canvas's, in pixels.
#pragma once

#include "data/models/whiteboard_wire.h"
#include "services/whiteboard/ink.h"

namespace app {

/// What lies below all marks.
void paintPaper(cairo_t* cr);
/// One mark, on a board that is seen whole. Highlighters darken what is already there, so that it stays readable.
void paintOp(cairo_t* cr, const WbOp& mark, ui::Size size);
/// All marks, as they are seen in this view. Costs little where the context is clipped to something small.
void paintMarks(cairo_t* cr, const std::vector<WbMark>& marks, ui::Size size, const WbViewport& view);
/// Whether painting them takes no longer than this, by an estimate.
bool isPaintableIn(double milliseconds, const std::vector<WbMark>& marks, ui::Size size);
/// Leaves out the slowest marks, until the rest takes no more than these milliseconds: one scribble can take minutes.
std::vector<WbMark> paintableIn(double milliseconds, std::vector<WbMark> marks, ui::Size size);
/// The limit for a whole board, on another thread. People would need some 50,000 strokes for it.
constexpr double kLongestPainting = 10'000;

/// A ring where somebody else points, and their name.
void paintCursor(cairo_t* cr, const WbRemoteCursor& cursor, ui::Size size, const WbViewport& view);

/// The picture that is stored: 1600 × 900, all marks in view. Empty if it fails. Takes its time: call it inBackground.
std::string renderBoardPng(const std::vector<WbMark>& marks);

}  // namespace app
