// Containers that arrange their content by the space that they get.
#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// The width that something needs at the user's text size if it needs `width` at the usual size. Never less than
/// `width`.
int widthForText(int width);

/// The user's text size as textFactor() has it, for what has to be shown anew when that changes.
std::shared_ptr<app::ValueNotifier<double>> textSize();

/// The content in the middle, at this width, or narrower where there is less room.
El limitWidth(int width, El content);
/// Changes the width of something that limitWidth() has made.
void changeLimit(El limited, int width);

/// As wide as the content needs, but at most this.
El atMost(int width, El content);

/// Places two things at the two ends of a line, or one below the other, in the middle, where they don't fit.
El ends(int gap, El first, El last);

/// Two buttons that share the width, of which the first gets `percent`. Where a caption would be cut, they stand one
/// above the other, with the last one on top; fields keep their order there, without `lastOnTop`.
El halves(int gap, El first, El last, int percent = 50, bool lastOnTop = true);

/// Places two things side by side if there is room for the width `from`, else one below the other. Side by side, the
/// last is `lastWidth` wide (0: each gets half).
El beside(int gap, int from, El first, El last, int lastWidth = 0);

/// Adds this much space on both sides. Where there is too little room, this space shrinks first.
El spaced(int space, El content);

/// Two ends of a line, and something between them, in the middle if possible. That part scrolls where there isn't room
/// for everything.
El threeParts(int gap, El start, El middle, El end);

/// Lets a row scroll sideways where it doesn't fit: the wheel and Tab bring every part into view.
El scrollSideways(El content);

/// Moves the parts to the end of `place`, wherever they are now. For parts that both forms of a page share.
void moveTo(El place, const std::vector<El>& parts);

/// Shows only one of the forms: the first that is not too high, else the last.
El firstThatFits(const std::vector<El>& forms);

}  // namespace ui
