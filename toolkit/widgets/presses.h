#pragma once

#include <gtk/gtk.h>

#include <functional>

namespace ui {

/// Keeps the presses that are `astray`, as they were meant for something else, from everything in the widget.
void guardPresses(GtkWidget* widget, std::function<bool(const GdkEvent& press)> astray);

/// The window goes along with the mouse until its button is let go.
void dragWindow(GtkWindow* window, GdkEvent* press);

/// Calls `handler` with what was pressed, once a press has ended that no control in the widget wanted. A finger that
/// has moved by more than `slack` pixels scrolls or swipes, and presses nothing.
GtkGesture* onPress(GtkWidget* widget, std::function<void(GtkWidget* pressed)> handler, int slack = 8);

/// The widget's tooltip would cover what a finger taps next, and take the tap.
void keepTooltipFromFingers(GtkWidget* widget);

}  // namespace ui
