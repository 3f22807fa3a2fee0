/*
 * Stands in for a map service: it finds places in a small fixed list and draws a made-up road
 * between chosen ones. The search works on the list alone. Planning turns coordinates into
 * kilometres around the first place, bends each leg, and lets the route helpers make the line and
 * measure it.
 */
import { lineThrough, metresOf, type Point } from '../events/route'
import { ROUTES } from '../explore/catalogue'
import { Refusal } from '../wire/answers'
import { type LngLat, lngLat } from './contributions'

interface FoundPlace {
  name: string
  address: string
  district: string
  lng: number
  lat: number
}

const TOWN: [name: string, address: string, district: string, lng: number, lat: number][] = [
  ['永宁门', '南大街南端', '西安', 108.9426, 34.2517],
  ['碑林博物馆', '三学街 15 号', '西安', 108.9483, 34.2553],
  ['书院门步行街', '南大街东侧', '西安', 108.9461, 34.2538],
  ['安定门', '西大街西端', '西安', 108.9203, 34.2609],
  ['大雁塔', '慈恩路', '西安', 108.9594, 34.2197],
]

const PLACES: FoundPlace[] = [
  ...TOWN.map(([name, address, district, lng, lat]) => ({ name, address, district, lng, lat })),
  ...ROUTES.flatMap(({ places }) => places).map(({ name, address = '', lng, lat }) => ({
    name,
    address,
    district: '敦煌',
    lng,
    lat,
  })),
]

const MOST_HITS = 8

/** Places whose name or address has one of the words; those of the city first. */
export function searchPlaces(query: string, city: string | null): FoundPlace[] {
  // A query of nothing but spaces leaves no words, and so no hits.
  const words = query.split(/\s+/).filter(Boolean)
  const hits = PLACES.filter((place) => words.some((word) => `${place.name}${place.address}`.includes(word)))
  // The cut to 8 comes after the ordering, so hits elsewhere can't push out those in the city.
  return [
    ...hits.filter(({ district }) => district === city),
    ...hits.filter(({ district }) => district !== city),
  ].slice(0, MOST_HITS)
}

const KPH: Record<string, number> = { walk: 4.5, cycling: 16, drive: 45, moto: 45, offroad: 30, mixed: 25 }

/** Joins places by something that looks like a road. */
export function planLine(mode: string, places: { lng: number; lat: number }[]) {
  const [start] = places
  if (!start) throw new Refusal(422, 'points: none')
  // Kilometres per degree of longitude, which shrink away from the equator: about 92 at latitude
  // 34.25.
  const east = 111.32 * Math.cos((start.lat * Math.PI) / 180)
  const bends = places.flatMap(({ lng, lat }, i): Point[] => {
    const at: Point = [(lng - start.lng) * east, (lat - start.lat) * 111.32]
    const next = places[i + 1]
    if (!next) return [at]
    const to: Point = [(next.lng - start.lng) * east, (next.lat - start.lat) * 111.32]
    // A detour to the side, as roads make them.
    return [at, [(at[0] + to[0]) / 2 - (to[1] - at[1]) * 0.12, (at[1] + to[1]) / 2 + (to[0] - at[0]) * 0.12]]
  })
  const line = lineThrough(start, bends)
  const metres = metresOf(line)
  // The duration follows from the mode's speed, or 25 km/h for an unknown mode: 9000 m on foot at
  // 4.5 km/h take 7200 s.
  return {
    line: line.map(lngLat) satisfies LngLat[],
    distance_m: metres,
    duration_s: Math.round((metres / 1000 / (KPH[mode] ?? 25)) * 3600),
  }
}
