// The X server's own mouse and keyboard. What is done with them lands where it would for a person, on whatever is
// there.
#pragma once

#include "support/driver.h"

namespace driver {

/// Where a person would press the widget: its middle, on the screen.
std::pair<int, int> placeOf(GtkWidget* widget);
bool covers(GtkWidget* widget, std::pair<int, int> place);
/// Nobody can press what has been scrolled away, or lies below the window's edge.
bool isInView(GtkWidget* widget);

void moveMouse(std::pair<int, int> place);
std::pair<int, int> placeOfMouse();
/// Presses its button, or lets it go.
void turnButton(bool down);
/// Where the mouse is, and waits until this program has dealt with it. False: another one got the press, or what it is
/// for had moved away when it came, by way of the window manager. Then nothing is pressed.
bool pressMouse(int times = 1, const std::function<bool()>& isThere = [] { return true; });
/// The widget that would get a press in this place. It isn't told of it.
GtkWidget* takerOfPress(std::pair<int, int> place);
/// From where the mouse is, so far to the right and down.
void dragMouse(int right, int down);

/// A key by its name.
void turnKey(const std::string& key, bool down);
/// All together: {"Alt_L", "F9"}.
void strike(const std::vector<std::string>& keys);

}  // namespace driver
