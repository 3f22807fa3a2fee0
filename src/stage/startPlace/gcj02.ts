/*
 * Shifts a WGS-84 position onto the GCJ-02 grid. A position outside the box comes back unchanged;
 * inside it, two sums of polynomial and sine terms give an offset in metres, which is turned into
 * degrees and added.
 */
import type { GeoPoint } from '@/execution/geodesy'

// Some Chinese map apps take positions in GCJ-02, which is shifted by some hundred metres against WGS-84.

const AXIS_M = 6_378_245
const ECCENTRICITY = 0.006693421622965943

const { PI, sin, cos, sqrt, abs } = Math

/** GCJ-02 is used inside this box alone. */
export const isOutOfChina = (lat: number, lng: number): boolean =>
  lng < 72.004 || lng > 137.8347 || lat < 0.8293 || lat > 55.8271

const waves = (x: number) => ((20 * sin(6 * x * PI) + 20 * sin(2 * x * PI)) * 2) / 3

function latShift(x: number, y: number): number {
  const base = -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * sqrt(abs(x))
  const short = ((20 * sin(y * PI) + 40 * sin((y / 3) * PI)) * 2) / 3
  const long = ((160 * sin((y / 12) * PI) + 320 * sin((y * PI) / 30)) * 2) / 3
  return base + waves(x) + short + long
}

function lngShift(x: number, y: number): number {
  const base = 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * sqrt(abs(x))
  const short = ((20 * sin(x * PI) + 40 * sin((x / 3) * PI)) * 2) / 3
  const long = ((150 * sin((x / 12) * PI) + 300 * sin((x / 30) * PI)) * 2) / 3
  return base + waves(x) + short + long
}

export function wgs84ToGcj02(lat: number, lng: number): GeoPoint {
  if (isOutOfChina(lat, lng)) return { lat, lng }
  const radians = (lat / 180) * PI
  const magic = 1 - ECCENTRICITY * sin(radians) ** 2
  // Radii in metres: north to south along the meridian here, and of the circle of latitude on the
  // next line. The second shrinks with the cosine, but the box ends below 56 degrees north, so it
  // stays far from zero.
  const meridian = (AXIS_M * (1 - ECCENTRICITY)) / (magic * sqrt(magic))
  const parallel = (AXIS_M / sqrt(magic)) * cos(radians)
  // Metres divided by a radius are radians, and 180 / PI makes them degrees. Both sums count from
  // 105 east and 35 north.
  return {
    lat: lat + (latShift(lng - 105, lat - 35) * 180) / (meridian * PI),
    lng: lng + (lngShift(lng - 105, lat - 35) * 180) / (parallel * PI),
  }
}
