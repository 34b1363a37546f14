#pragma once

#include "platform/bytes.h"
#include "stack/images/snapshots.h"

namespace ndl {

// False when the file is too short for a frame of the size that it claims. To be asked before room is made.
bool IsPlausible(const TanDICIMImageViewPixelData& frame);

// Fills `samples`, which has just the room for them, with a frame's stored values: little endian, top row
// first, colour as RGB, and that `in_planes` or in triples. False when the frame can't be read in full, is
// damaged, is encoded in a way that we don't decode, or its file has become another one.
bool ReadStoredSamples(const TanDICIMImageViewPixelData& frame, bool in_planes,
                       platform::MutableBytes samples);

}  // namespace ndl
