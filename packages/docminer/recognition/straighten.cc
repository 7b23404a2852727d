#include "docminer/recognition/straighten.h"

#include <cmath>
#include <numbers>

#include <leptonica/allheaders.h>

namespace docminer {
namespace {

constexpr int kEightNeighbours = 8;

/// Without drawings, whose lines may be askew beside level text. Nothing for the grain of a
/// photograph, of which this would take long.
Picture letters_of(const Picture& ink) {
  constexpr int kMostLetters = 100'000;
  int count = 0;
  pixCountConnComp(ink.get(), kEightNeighbours, &count);
  if (count > kMostLetters) return nullptr;
  const int largest = static_cast<int>(size_of(ink).longer() / 12);
  return Picture(pixSelectBySize(ink.get(), largest, largest, kEightNeighbours, L_SELECT_IF_BOTH,
                                 L_SELECT_IF_LTE, nullptr));
}

/// In degrees; 0 where it isn't sure. The page may also lie on a side.
float slope_of_lines(const Picture& letters) {
  constexpr float kSteepest = 15, kStep = 1, kPrecision = 0.01F, kLeastConfidence = 3;
  float slope = 0, confidence = 0;
  pixFindSkewOrthogonalRange(letters.get(), &slope, &confidence, 2, 1, kSteepest, kStep, kPrecision,
                             0);
  return confidence < kLeastConfidence ? 0 : std::remainder(slope, 90.0F);
}

}  // namespace

Picture straightened(const Picture& picture, const Picture& ink) {
  constexpr float kLittle = 1, kDegree = std::numbers::pi_v<float> / 180;
  const float slope = slope_of_lines(letters_of(ink));
  if (std::abs(slope) < kLittle) return nullptr;
  return Picture(pixRotate(picture.get(), slope * kDegree, L_ROTATE_AREA_MAP, L_BRING_IN_WHITE,
                           pixGetWidth(picture.get()), pixGetHeight(picture.get())));
}

}  // namespace docminer
