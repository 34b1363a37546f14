// The four views of a volume, and how they lie in it.
#pragma once

#include <array>
#include <cstdint>

namespace NUV_image {

// Named for what they show of an axial stack: the first is the plane of the images themselves, whatever that
// is in the patient. The oblique view is one of the other three, turned.
enum MprView : std::uint8_t { kAxialView, kCoronalView, kSagittalView, kObliqueView };

inline constexpr std::array kOrthogonalViews{kAxialView, kCoronalView, kSagittalView};
inline constexpr std::array kAllViews{kAxialView, kCoronalView, kSagittalView, kObliqueView};

template <typename T>
using ByOrthogonalView = std::array<T, kOrthogonalViews.size()>;
template <typename T>
using ByView = std::array<T, kAllViews.size()>;

// x runs along a row and y down an image; z runs through the stack, and upward in the views.
enum VolumeAxis : std::uint8_t { kAxisX, kAxisY, kAxisZ };

struct ViewAxes {
  VolumeAxis horizontal;
  VolumeAxis vertical;
  VolumeAxis normal;
};

inline constexpr ByOrthogonalView<ViewAxes> kViewAxes{{
    {kAxisX, kAxisY, kAxisZ},
    {kAxisX, kAxisZ, kAxisY},
    {kAxisY, kAxisZ, kAxisX},
}};

}  // namespace NUV_image
