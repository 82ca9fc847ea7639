// The pictures of the home screen.

#pragma once

#include "canvas.h"

// Wider than the screen, since it drifts a little with the pages.
Canvas paint_wallpaper();

// A pane of tinted glass.
Canvas paint_glass(int width, int height, Colour tint);
Canvas paint_dot();

// Hands point upwards and turn about their middle.
Canvas paint_clock_face();
Canvas paint_hand(double length, double width);
Canvas paint_second_hand();

// What the host has for its applications, by their numbers in apps.xml.
std::vector<Canvas> paint_icons();
