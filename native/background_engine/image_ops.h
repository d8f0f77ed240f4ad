// Small operations on pictures. Rows are packed and the top one comes first; colour pictures have
// the bytes B, G, R, A, grey ones (masks, brightness) one byte per pixel. Callers size every
// buffer. Any thread, with buffers of its own.
#pragma once

#include <cstdint>

namespace bg_engine {

/// For functions that go over every pixel of every frame: they exist twice, and the processor
/// decides.
#define FOR_EVERY_PIXEL [[gnu::target_clones("avx2", "default")]]

/// (B + 5 G + 2 R) / 8 of every pixel.
void brightnessOfBGRA(const uint8_t* picture, int pixels, uint8_t* out);

/// Puts `back` into the frame where `mask` is 0, and a mixture where it lies between 0 and 255.
void blendWithBackground(uint8_t* frame, const uint8_t* back, const uint8_t* mask, int pixels);

/// The frame without what `mask` covers: transparent there, colours multiplied by their alpha.
void cutOutBGRA(const uint8_t* frame, const uint8_t* mask, int pixels, uint8_t* out);

void resizeBilinearBGRA(const uint8_t* src, int sw, int sh, uint8_t* dst, int dw, int dh);
void resizeBilinearGray(const uint8_t* src, int sw, int sh, uint8_t* dst, int dw, int dh);

/// Cuts the middle out of the source so that it fills the destination undistorted.
void coverResizeBGRA(const uint8_t* src, int sw, int sh, uint8_t* dst, int dw, int dh);

/// In place; pictures smaller than 3 x 3 stay as they are. `scratch` is as large as the picture.
void boxBlur3x3BGRA(uint8_t* picture, uint8_t* scratch, int width, int height);
void boxBlur3x3Gray(uint8_t* picture, uint8_t* scratch, int width, int height);

/// The size to which SmoothBlurBGRA reduces a side.
int reducedSide(int side, int factor);

/// Reduces the picture by `factor`, blurs it `passes` times and enlarges it again. What is
/// transparent leaves no colour behind; colours come in multiplied by their alpha. Both small
/// buffers hold reducedSide(width) x reducedSide(height) pixels.
void smoothBlurBGRA(uint8_t* picture, int width, int height, int factor, int passes, uint8_t* small,
                    uint8_t* smallScratch);

/// Every pixel becomes the least of its 3 x 3 neighbourhood.
void erodeGray3x3(uint8_t* picture, uint8_t* scratch, int width, int height);

}  // namespace bg_engine
