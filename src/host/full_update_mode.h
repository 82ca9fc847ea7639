// A surface that keeps its picture after it was shown lets the player draw only what has changed.
// Others need all of the screen each time.

#pragma once

struct DeviceInfo;

// Chooses by the current surface.
void setFullupdateModeAuto(DeviceInfo& device);
// Has all drawn each time, and frees the surface from keeping its picture.
void setFullupdateModeForce(DeviceInfo& device);
