// Some navigation apps expect coordinates in GCJ-02, which shifts every place in China by some hundred metres.

interface Place {
  lat: number
  lng: number
}

const SEMI_MAJOR_AXIS_M = 6_378_245
/**
 * Already the squared value: the radius formulas below use it as it is, so it must not be squared
 * again.
 */
const ECCENTRICITY = 0.006693421622965943

/** @public */
export const isOutOfChina = (lat: number, lng: number): boolean =>
  lng < 72.004 || lng > 137.8347 || lat < 0.8293 || lat > 55.8271

const { PI, sin, sqrt, abs, cos } = Math
/**
 * Both offsets add this same term, and both take it from the longitude difference x, not from y.
 */
const ripples = (x: number) => ((20 * sin(6 * PI * x) + 20 * sin(2 * PI * x)) * 2) / 3

/**
 * Points outside the box come back unchanged; its borders count as inside. For 39.9, 116.4 the
 * result is about 39.901404, 116.406243, roughly 156 m north and 534 m east.
 */
export function wgs84ToGcj02(lat: number, lng: number): Place {
  if (isOutOfChina(lat, lng)) return { lat, lng }
  const x = lng - 105
  const y = lat - 35
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * sqrt(abs(x)) +
    ripples(x) +
    ((20 * sin(PI * y) + 40 * sin((PI * y) / 3)) * 2) / 3 +
    ((160 * sin((PI * y) / 12) + 320 * sin((PI * y) / 30)) * 2) / 3
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * sqrt(abs(x)) +
    ripples(x) +
    ((20 * sin(PI * x) + 40 * sin((PI * x) / 3)) * 2) / 3 +
    ((150 * sin((PI * x) / 12) + 300 * sin((PI * x) / 30)) * 2) / 3
  const angle = (lat * PI) / 180
  const curve = 1 - ECCENTRICITY * sin(angle) ** 2
  const meridian = (SEMI_MAJOR_AXIS_M * (1 - ECCENTRICITY)) / (curve * sqrt(curve))
  const parallel = (SEMI_MAJOR_AXIS_M / sqrt(curve)) * cos(angle)
  // The offsets are metres, so each is divided by the radius in its own direction and turned from
  // radians into degrees.
  return { lat: lat + (north * 180) / (meridian * PI), lng: lng + (east * 180) / (parallel * PI) }
}
