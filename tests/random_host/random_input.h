// Input that is mostly plausible, so that it leads deep into the viewer, and now and then extreme.
//
// Two things are left out: the pointer that a barrier carries, and what is merely a lot of honest work,
// such as a picture of a hundred million pixels or a thousand copies on paper.
#pragma once

#include "tests/random_host/dice.h"
#include "tests/random_host/script.h"

namespace random_host {

// The size of a viewer's window at first.
inline constexpr platform::Size kViewSize{160, 130};

Parameter AnyNumber(Dice& dice);
Parameter AnyPlace(Dice& dice);
platform::Point AnyPoint(Dice& dice);
platform::Size AnySize(Dice& dice);

// With parameters that mostly suit that number.
Post RandomCommand(Dice& dice, Command command);
// With content that mostly suits that kind.
Hand RandomRecord(Dice& dice, Record kind);
// Cut, lengthened, or with extreme numbers in it; or as it was.
std::string Spoilt(Dice& dice, std::string bytes);

// Episodes of measuring, MPR, coupling and so on, with anything at all in between.
Script RandomScript(std::uint32_t seed);

}  // namespace random_host
