// Containers whose form follows from the room they get.
#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// What needs this width for usual text needs this much for the user's, if that is larger.
int widthForText(int width);

/// The content at this width, or at less where there is less room, in the middle.
El limitWidth(int width, El content);
/// Another width for what limitWidth() has made.
void changeLimit(El limited, int width);

/// As wide as the content needs, but at most this.
El atMost(int width, El content);

/// Two things at the two ends of a line; below each other, in the middle, where they do not fit.
El ends(int gap, El first, El last);

/// Two buttons that share the width, of which the first has so many percent; where a caption would be cut, the last
/// stands above the first.
El halves(int gap, El first, El last, int percent = 50);

/// From this width on, two things side by side, the last as wide as that (0: each has half), else below each other.
El beside(int gap, int from, El first, El last, int lastWidth = 0);

/// Has so much space at both sides, which goes first where there is too little room.
El spaced(int space, El content);

/// The two ends of a line and what stands between them, in the middle if it can. That scrolls where not all has room.
El threeParts(int gap, El start, El middle, El end);

/// Where there is too little room for all of a row, the wheel and Tab bring every part into view.
El scrollSideways(El content);

/// What stands elsewhere, or nowhere yet, goes to the end of this place: for parts that both forms of a page have.
void moveTo(El place, const std::vector<El>& parts);

/// Only one of them is there: the first that is not too high, else the last.
El firstThatFits(const std::vector<El>& forms);

}  // namespace ui
