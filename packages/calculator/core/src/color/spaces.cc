/*
 * Converts between sRGB and other colour spaces. The routes to and from Lab, OKLab and the named
 * spaces undo the transfer curve, apply matrices by way of XYZ and encode again; HSL, HSV and HWB
 * only rearrange sRGB channels and need none of that. Results from the wider spaces pass through
 * `fit_into_srgb`, which reduces chroma in OKLab until the colour can be shown. Helpers up to that
 * point may give channels outside 0 to 1.
 */
#include "color/spaces.h"

#include <algorithm>
#include <cmath>

namespace calculator {
namespace {

using Matrix = std::array<Channels, 3>;

// Each row yields one of X, Y and Z. The middle row is the luminance that `relative_luminance`
// reads.
constexpr Matrix kLinearSrgbToXyz = {{
    {0.41239079926595934, 0.357584339383878, 0.1804807884018343},
    {0.21263900587151027, 0.715168678767756, 0.07219231536073371},
    {0.01933081871559182, 0.11919477979462598, 0.9505321522496607},
}};
constexpr Matrix kXyzToLinearSrgb = {{
    {3.2409699419045226, -1.537383177570094, -0.4986107602930034},
    {-0.9692436362808796, 1.8759675015077202, 0.04155505740717559},
    {0.05563007969699366, -0.20397695888897652, 1.0569715142428786},
}};
constexpr Matrix kLinearP3ToXyz = {{
    {0.4865709486482162, 0.26566769316909306, 0.1982172852343625},
    {0.2289745640697488, 0.6917385218365064, 0.079286914093745},
    {0, 0.04511338185890264, 1.043944368900976},
}};
constexpr Matrix kLinearA98ToXyz = {{
    {0.5766690429101305, 0.1855582379065463, 0.1882286462349947},
    {0.29734497525053605, 0.6273635662554661, 0.07529145849399788},
    {0.02703136138641234, 0.07068885253582723, 0.9913375368376388},
}};
constexpr Matrix kLinearRec2020ToXyz = {{
    {0.6369580483012914, 0.14461690358620832, 0.1688809751641721},
    {0.2627002120112671, 0.6779980715188708, 0.05930171646986196},
    {0, 0.028072693049087428, 1.060985057710791},
}};
constexpr Matrix kLinearProPhotoToXyzD50 = {{
    {0.7977666449006423, 0.13518129740053308, 0.0313477341283922},
    {0.2880748288194013, 0.711835234241873, 0.00008993693872564},
    {0, 0, 0.8251046025104602},
}};
constexpr Matrix kD65ToD50 = {{
    {1.0479297925449969, 0.022946870601609652, -0.05019226628920524},
    {0.02962780877005599, 0.9904344267538799, -0.017073799063418826},
    {-0.009243040646204504, 0.015055191490298152, 0.7518742814281371},
}};
// The inverse of `kD65ToD50`. Values with white point D50 must pass through it before the matrices
// that expect D65.
constexpr Matrix kD50ToD65 = {{
    {0.955473421488075, -0.02309845494876471, 0.06325924320057072},
    {-0.0283697093338637, 1.0099953980813041, 0.021041441191917323},
    {0.012314014864481998, -0.020507649298898964, 1.330365926242124},
}};
constexpr Matrix kXyzToLms = {{
    {0.819022437996703, 0.3619062600528904, -0.1288737815209879},
    {0.0329836539323885, 0.9292868615863434, 0.0361446663506424},
    {0.0481771893596242, 0.2642395317527308, 0.6335478284694309},
}};
constexpr Matrix kLmsToOklab = {{
    {0.210454268309314, 0.7936177747023054, -0.0040720430116193},
    {1.9779985324311684, -2.4285922420485799, 0.450593709617411},
    {0.0259040424655478, 0.7827717124575296, -0.8086757549230774},
}};
// The inverse of `kXyzToLms`, as `kOklabToLms` is of `kLmsToOklab`. A change to one of a pair
// needs the other changed too, or colours drift on a round trip.
constexpr Matrix kLmsToXyz = {{
    {1.2268798758459243, -0.5578149944602171, 0.2813910456659647},
    {-0.0405757452148008, 1.112286803280317, -0.0717110580655164},
    {-0.0763729366746601, -0.4214933324022432, 1.5869240198367816},
}};
constexpr Matrix kOklabToLms = {{
    {1, 0.3963377773761749, 0.2158037573099136},
    {1, -0.1055613458156586, -0.0638541728258133},
    {1, -0.0894841775298119, -1.2914855480194092},
}};
// Lets spaces that need no step of their own run through the same products as the others.
constexpr Matrix kIdentity = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

constexpr Channels kD50White = {0.9642956764295677, 1, 0.8251046025104602};
// (6/29)³, where the cube root of the Lab curve gives way to a straight line. With `kLabKappa`
// both sides meet there: kappa times epsilon is 8, and (8 + 16) / 116 is 6/29, the cube root of
// epsilon.
constexpr double kLabEpsilon = 216.0 / 24389;
constexpr double kLabKappa = 24389.0 / 27;

// The vector stands on the right, so in a chain of products the rightmost matrix applies first.
// The parentheses in such chains are needed, as no product of two matrices is defined.
constexpr Channels operator*(const Matrix& matrix, const Channels& vector) {
  Channels product{};
  for (std::size_t i = 0; i < 3; ++i) {
    product[i] = matrix[i][0] * vector[0] + matrix[i][1] * vector[1] + matrix[i][2] * vector[2];
  }
  return product;
}

template <class Function>
Channels each(const Channels& channels, Function function) {
  return {function(channels[0]), function(channels[1]), function(channels[2])};
}

// What a channel as it is written makes of light, by the rule of its space.

double unchanged(double c) { return c; }
// The curve is mirrored for negative channels, which wide colours have: `pow` of a negative base
// with a fractional exponent would be NaN.
double srgb_light(double c) {
  const double size = std::abs(c);
  if (size <= 0.04045) return c / 12.92;
  return std::copysign(std::pow((size + 0.055) / 1.055, 2.4), c);
}
double a98_light(double c) { return std::copysign(std::pow(std::abs(c), 563.0 / 256), c); }
// Negative channels fall in the linear part and never reach `pow`; the same holds for
// `rec2020_light`.
double prophoto_light(double c) { return c < 0.03125 ? c / 16 : std::pow(c, 1.8); }
double rec2020_light(double c) {
  if (c < 0.08124285829863151) return c / 4.5;
  return std::pow((c + 0.09929682680944) / 1.09929682680944, 1 / 0.45);
}

// The inverse of `srgb_light`, mirrored in the same way.
Channels srgb_from_linear(const Channels& linear) {
  return each(linear, [](double c) {
    const double size = std::abs(c);
    if (size <= 0.0031308) return 12.92 * c;
    return std::copysign(1.055 * std::pow(size, 1 / 2.4) - 0.055, c);
  });
}

Channels oklab_from_xyz(const Channels& xyz) {
  // `cbrt` accepts the negative values that colours outside the gamut can produce, where `pow`
  // would give NaN.
  return kLmsToOklab * each(kXyzToLms * xyz, [](double c) { return std::cbrt(c); });
}

/// Channels may leave 0 to 1.
Channels unbounded_srgb_from_oklab(const Channels& oklab) {
  const Channels lms = each(kOklabToLms * oklab, [](double c) { return c * c * c; });
  return srgb_from_linear(kXyzToLinearSrgb * (kLmsToXyz * lms));
}

bool is_in_gamut(const Channels& srgb) {
  return std::ranges::all_of(srgb, [](double c) { return c >= 0 && c <= 1; });
}

Channels clipped(const Channels& srgb) {
  return each(srgb, [](double c) { return std::clamp(c, 0.0, 1.0); });
}

/// Lowers the chroma until clipping the channels makes no difference that anyone sees. `srgb` is
/// the colour before, as its channels.
Channels fit_into_srgb(Channels oklab, const Channels& srgb) {
  // The width at which the search stops, and also how close to the noticeable difference counts as
  // reaching it.
  constexpr double kPrecision = 0.0001;
  constexpr double kColorless = 0.0002;

  // A colour that fits is returned untouched, without the rounding errors of a trip through OKLab.
  if (is_in_gamut(srgb)) return srgb;
  auto& [lightness, a, b] = oklab;
  // At the ends of the lightness range only white and black are left, whatever the chroma.
  if (lightness >= 1) return {1, 1, 1};
  if (lightness <= 0) return {0, 0, 0};
  if (std::abs(a) < kColorless && std::abs(b) < kColorless) a = b = 0;

  // If plain clipping already changes the colour too little to notice, no chroma needs to be given
  // up.
  Channels result = clipped(unbounded_srgb_from_oklab(oklab));
  const double full_chroma = std::hypot(a, b);
  if (full_chroma <= kPrecision ||
      oklab_difference(srgb_to_oklab(result), oklab) < kNoticeableDifference) {
    return result;
  }
  // Bisects the chroma between gray and the full colour. The interval halves each time, so a
  // chroma of 0.3 takes at most 12 steps.
  double low = 0;
  double high = full_chroma;
  // True while each accepted chroma fitted without clipping. Once one was accepted with clipping,
  // later candidates are judged by their difference alone.
  bool low_is_in_gamut = true;
  while (high - low > kPrecision) {
    const double chroma = (low + high) / 2;
    const double share = chroma / full_chroma;
    // Scaling both axes by one share keeps the hue, and the lightness is left alone.
    const Channels reduced = {lightness, a * share, b * share};
    const Channels candidate = unbounded_srgb_from_oklab(reduced);
    if (low_is_in_gamut && is_in_gamut(candidate)) {
      low = chroma;
      continue;
    }
    result = clipped(candidate);
    // Compares with the reduced colour, not the original: what counts is the shift from clipping,
    // not the chroma given up on purpose.
    const double difference = oklab_difference(srgb_to_oklab(result), reduced);
    if (difference >= kNoticeableDifference) {
      high = chroma;
    } else {
      // Just under the noticeable difference is as much chroma as can be kept, so the search ends
      // early.
      if (kNoticeableDifference - difference < kPrecision) break;
      low_is_in_gamut = false;
      low = chroma;
    }
  }
  return result;
}

Channels srgb_from_xyz(const Channels& xyz) {
  // The same colour goes in twice: as OKLab to be reduced, and as channels to tell whether that is
  // needed.
  return fit_into_srgb(oklab_from_xyz(xyz), srgb_from_linear(kXyzToLinearSrgb * xyz));
}

// A row is applied from left to right: `to_light` on each channel, `to_xyz`, then `to_d65`, which
// matters only for spaces with white point D50. The references are to constants of static storage.
struct NamedSpace {
  std::string_view name;
  double (*to_light)(double);
  const Matrix& to_xyz;
  const Matrix& to_d65 = kIdentity;
};

constexpr NamedSpace kNamedSpaces[] = {
    {"srgb-linear", unchanged, kLinearSrgbToXyz},
    {"display-p3", srgb_light, kLinearP3ToXyz},
    {"a98-rgb", a98_light, kLinearA98ToXyz},
    {"prophoto-rgb", prophoto_light, kLinearProPhotoToXyzD50, kD50ToD65},
    {"rec2020", rec2020_light, kLinearRec2020ToXyz},
    {"xyz", unchanged, kIdentity},
    {"xyz-d65", unchanged, kIdentity},
    {"xyz-d50", unchanged, kIdentity, kD50ToD65},
};

double positive_degrees(double hue) {
  // `fmod` keeps the sign of the hue, so -30 stays -30 and needs a turn added to become 330.
  const double rest = std::fmod(hue, 360);
  return rest < 0 ? rest + 360 : rest;
}

}  // namespace

Channels srgb_to_linear(const Channels& srgb) { return each(srgb, srgb_light); }

Channels srgb_to_oklab(const Channels& srgb) {
  return oklab_from_xyz(kLinearSrgbToXyz * srgb_to_linear(srgb));
}

Channels srgb_to_lab(const Channels& srgb) {
  Channels xyz = kD65ToD50 * (kLinearSrgbToXyz * srgb_to_linear(srgb));
  // Dividing by the white point makes white (1, 1, 1), which gives lightness 116 - 16 = 100 and
  // both axes 0.
  for (std::size_t i = 0; i < 3; ++i) xyz[i] /= kD50White[i];
  const auto [x, y, z] = each(
      xyz, [](double t) { return t > kLabEpsilon ? std::cbrt(t) : (kLabKappa * t + 16) / 116; });
  return {116 * y - 16, 500 * (x - y), 200 * (y - z)};
}

double oklab_difference(const Channels& a, const Channels& b) {
  return std::hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
}

double relative_luminance(const Channels& srgb) {
  return (kLinearSrgbToXyz * srgb_to_linear(srgb))[1];
}

Hsl srgb_to_hsl(const Channels& srgb) {
  const auto [red, green, blue] = srgb;
  const auto [darkest, brightest] = std::ranges::minmax(srgb);
  const double lightness = (brightest + darkest) / 2;
  const double range = brightest - darkest;
  // Gray has no hue, and returning here also avoids dividing by a zero range or, for black and
  // white, by a zero in the saturation.
  if (range == 0) return {0, 0, lightness};
  double sixth = 0;
  if (red == brightest) {
    // Hue counts in sixths of the circle from the brightest channel. Between red and blue it would
    // be negative: (1, 0, 0.5) gives -0.5, lifted to 5.5, or 330 degrees.
    sixth = (green - blue) / range + (green < blue ? 6 : 0);
  } else if (green == brightest) {
    sixth = (blue - red) / range + 2;
  } else {
    sixth = (red - green) / range + 4;
  }
  // Rounding can lift a tiny negative sixth to exactly 6, and `fmod` turns the resulting 360 into
  // 0.
  return {std::fmod(sixth * 60, 360), (brightest - lightness) / std::min(lightness, 1 - lightness),
          lightness};
}

Channels srgb_from_hsl(const Hsl& hsl) {
  const double amplitude = hsl.saturation * std::min(hsl.lightness, 1 - hsl.lightness);
  // The phases shift one curve for red, green and blue. Hue 0 with saturation 1 and lightness 0.5
  // gives k = 0, 8 and 4; the inner terms are -1, 1 and 1, and the channels 1, 0 and 0.
  return each({0, 8, 4}, [&](double phase) {
    const double k = std::fmod(phase + positive_degrees(hsl.hue) / 30, 12);
    return hsl.lightness - amplitude * std::max(-1.0, std::min({k - 3, 9 - k, 1.0}));
  });
}

Channels srgb_from_hsv(double hue, double saturation, double value) {
  const double lightness = value * (1 - saturation / 2);
  // The room is 0 for black and white, where saturation means nothing and would divide by zero.
  // Full saturation and value give lightness 0.5, room 0.5 and HSL saturation 1.
  const double room = std::min(lightness, 1 - lightness);
  return srgb_from_hsl({hue, room == 0 ? 0 : (value - lightness) / room, lightness});
}

Channels srgb_from_hwb(double hue, double whiteness, double blackness) {
  const double gray = whiteness + blackness;
  // Shares that fill the whole leave no space for the hue and are scaled to a sum of 1: 0.6 white
  // and 0.9 black give a gray of 0.4.
  if (gray >= 1) {
    const double level = whiteness / gray;
    return {level, level, level};
  }
  // Squeezes the pure hue between the two shares. Red with 0.2 white and 0.3 black gives 1 * 0.5 +
  // 0.2 = 0.7 and twice 0.2.
  return each(srgb_from_hsl({hue, 1, 0.5}),
              [&](double channel) { return channel * (1 - gray) + whiteness; });
}

Channels srgb_from_oklab(const Channels& oklab) {
  return fit_into_srgb(oklab, unbounded_srgb_from_oklab(oklab));
}

Channels srgb_from_lab(const Channels& lab) {
  // Undoes `srgb_to_lab` step by step: axes to ratios, ratios to XYZ under D50, then on to D65.
  const double y = (lab[0] + 16) / 116;
  const auto ratio = [](double t) {
    const double cube = t * t * t;
    return cube > kLabEpsilon ? cube : (116 * t - 16) / kLabKappa;
  };
  Channels xyz = each({y + lab[1] / 500, y, y - lab[2] / 200}, ratio);
  for (std::size_t i = 0; i < 3; ++i) xyz[i] *= kD50White[i];
  return srgb_from_xyz(kD50ToD65 * xyz);
}

std::optional<Channels> srgb_from_named_space(std::string_view space, const Channels& channels) {
  // Even "srgb" is fitted, since its channels may be written outside 0 to 1.
  if (space == "srgb") return fit_into_srgb(srgb_to_oklab(channels), channels);
  const auto* row = std::ranges::find(kNamedSpaces, space, &NamedSpace::name);
  if (row == std::end(kNamedSpaces)) return std::nullopt;
  return srgb_from_xyz(row->to_d65 * (row->to_xyz * each(channels, row->to_light)));
}

}  // namespace calculator
