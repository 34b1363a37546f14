// The six interfaces of the component that does the pixel work of drawing. It has a class for each layout:
// grey of 8 and of 16 bits, interleaved RGB and RGB in planes. An object is for one thread at a time.
//
// Only what is windowed or magnified can have 16 bits; all else has 8. Pictures have the bottom row first and
// no padding; rectangles have y down. Operations answer the bytes that they wrote, which is the size that was
// announced. 0 and false are failures, which leave a text.
#pragma once

#include <cstdint>

#include "include/components/identifiers.h"
#include "platform/com/com.h"
#include "platform/real_geometry.h"

namespace components {

// Spreads the values of a window over 0 to 255. The destination may be the source.
class IGreyLevels : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_IGreyLevels;

  // The source holds modality values already: a negative slope or intercept only says that words are signed.
  virtual bool Configure(std::int32_t samples, std::int32_t rows, std::int32_t columns, bool is_signed,
                         std::int32_t high_bit, float slope, float intercept) = 0;
  virtual std::int32_t ApplyWindow(const std::uint8_t* source, std::int32_t size, std::uint8_t* destination,
                                   double centre, double width) = 0;
  // Grey runs from the smallest value to the largest; colour stays as it is.
  virtual std::int32_t ApplyAutomaticWindow(const std::uint8_t* source, std::int32_t size,
                                            std::uint8_t* destination) = 0;
  virtual std::int32_t GetOutputSize() = 0;
  virtual double GetCentreUsed() = 0;
  virtual double GetWidthUsed() = 0;
  virtual const char* GetLastErrorText() = 0;

 protected:
  ~IGreyLevels() = default;
};

// Bilinear; in a smaller image each pixel is the mean of all that it covers. The view is the configured
// rectangle centred on the origin; the zoomed image is centred there too, and then moved as far as the
// rectangle was off. It is cut to the view in each direction in which it is the larger one. When nothing is
// left, the result is the one row or column nearest to the view.
class IZoom : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_IZoom;

  virtual bool Configure(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom,
                         std::int32_t rows, std::int32_t columns) = 0;
  // The source of the zooms to come is a copy of the image in another size. Comes after `Configure`.
  virtual bool SetSourceSize(std::int32_t rows, std::int32_t columns) = 0;
  virtual std::int32_t Zoom(const std::uint8_t* source, std::uint8_t* destination, double factor) = 0;
  virtual bool GetOutputRect(double factor, platform::Rect* out) = 0;
  virtual std::int32_t GetOutputSize(double factor) = 0;
  virtual const char* GetLastErrorText() = 0;
  virtual std::int32_t ZoomXY(const std::uint8_t* source, std::uint8_t* destination, double factor_x,
                              double factor_y) = 0;
  virtual bool GetOutputRectXY(double factor_x, double factor_y, platform::Rect* out) = 0;
  virtual std::int32_t GetOutputSizeXY(double factor_x, double factor_y) = 0;
  // The pixels that `IGreyLevels::ApplyWindow` and `ZoomXY` give. But the means are those of the samples.
  virtual std::int32_t WindowAndZoomXY(const std::uint8_t* source, bool is_signed, double centre,
                                       double width, std::uint8_t* destination, double factor_x,
                                       double factor_y) = 0;

 protected:
  ~IZoom() = default;
};

// Turns a picture counterclockwise, as it is seen, by 90 or 270 degrees. Any other angle copies it.
class IRotation : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_IRotation;

  // The picture has the size of the rectangle; rows and columns don't count.
  virtual bool Configure(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom,
                         std::int32_t rows, std::int32_t columns) = 0;
  virtual std::int32_t Rotate(const std::uint8_t* source, std::uint8_t* destination, double angle) = 0;
  // Turns `rect` about its centre.
  virtual bool GetOutputRect(double angle, platform::Rect* rect) = 0;
  virtual std::int32_t GetOutputSize(double angle) = 0;
  virtual const char* GetLastErrorText() = 0;

 protected:
  ~IRotation() = default;
};

// Windows and enlarges the part of an image that lies under a lens.
class IMagnifier : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_IMagnifier;

  // The image is on the screen at `scale`, its width divided by `aspect`, in this window.
  virtual bool Configure(std::int32_t samples, std::int32_t rows, std::int32_t columns, std::int32_t high_bit,
                         bool is_signed, double scale, double aspect, double centre, double width,
                         float slope, float intercept) = 0;
  // What is shown outside the image.
  virtual void SetBackground(std::int32_t value) = 0;
  // Also fixes the size of the lens, in pixels of the screen.
  virtual std::int32_t GetOutputSize(const platform::Rect* lens) = 0;
  virtual bool GetSourceRect(const platform::Rect* lens, platform::Rect* out) = 0;
  // The centre of the lens lies over `place`: image pixels, counted from the image's centre. At zoom 1 it
  // shows what it covers. These answer width | height << 16.
  virtual std::int32_t Magnify(const std::uint8_t* source, platform::RealPoint place,
                               std::uint8_t* destination, double zoom, double centre, double width) = 0;
  virtual std::int32_t MagnifyWithImageWindow(const std::uint8_t* source, platform::RealPoint place,
                                              std::uint8_t* destination, double zoom,
                                              std::int32_t reserved) = 0;
  virtual const char* GetLastErrorText() = 0;

 protected:
  ~IMagnifier() = default;
};

// Mirrors a picture in place.
class IFlip : public platform::IUnknown {
 public:
  virtual bool Configure(std::int32_t rows, std::int32_t columns) = 0;
  virtual std::int32_t Flip(std::uint8_t* picture, std::int32_t size) = 0;

 protected:
  ~IFlip() = default;
};

// Reverses the order of the rows.
class IVerticalFlip : public IFlip {
 public:
  static constexpr platform::Guid kId = IID_IVerticalFlip;

 protected:
  ~IVerticalFlip() = default;
};

// Reverses the pixels of each row.
class IHorizontalFlip : public IFlip {
 public:
  static constexpr platform::Guid kId = IID_IHorizontalFlip;

 protected:
  ~IHorizontalFlip() = default;
};

}  // namespace components
