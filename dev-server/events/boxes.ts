/*
 * Turns the bends of a route into roadbook boxes with a title, an instruction, a picture or danger
 * level, and a waypoint. `boxesAt` does the work for both kinds of stage: the Yadan route takes
 * its places and waypoints from tables by index, while open country is generated from a seed and
 * goes round its tables again and again. `yadanBoxes` is a function that cuts out a stretch;
 * `countryBoxes` gives the boxes of a whole route.
 */
import { COUNTRY_PLACES, type Place, YADAN_PLACES } from './places'
import { type Bend, bendsOf } from './route'
import { openCountry, STAGE_ROUTE } from './stageRoute'

/** A waypoint as the organiser set it up. */
interface Waypoint {
  code: string
  name: string
  rules: Record<string, number | string>
}

/**
 * A place has one extra at most, a string for the picture or a number for the danger, so at least
 * one of these two is null.
 */
export interface Box extends Bend {
  title: string
  instruction: string
  picture: string | null
  danger: number | null
  waypoint: Waypoint | null
}

/**
 * The rules are spread last, so a radius among them would win over the argument.
 */
const waypoint = (code: string, name: string, radius: number, rules: Waypoint['rules'] = {}): Waypoint => ({
  code,
  name,
  rules: { validation_radius_meters: radius, ...rules },
})

const START = waypoint('dss', '赛段起点', 60, { opening_radius_mode: 'always' })
const FINISH = waypoint('ass', '赛段终点', 90)

/**
 * The keys count boxes along the whole route, not within a stretch. Zones need both of their ends,
 * such as 9 and 13, inside a stretch to show complete.
 */
const YADAN_WAYPOINTS: Record<number, Waypoint> = {
  4: waypoint('wpv', '可见航点', 90),
  7: waypoint('wpc', '控制航点', 50, { opening_radius_meters: 300 }),
  9: waypoint('dz', '限速区开始', 90, { speed_limit_kph: 50 }),
  13: waypoint('fz', '限速区结束', 90),
  16: waypoint('wps', '安全航点', 90, { opening_radius_meters: 1000 }),
  18: waypoint('checkpoint', '通过检查点', 60),
  20: waypoint('wpm', '隐藏航点', 90, { opening_radius_mode: 'previous_waypoint' }),
  22: waypoint('dn_speed', '中立区开始', 90, { speed_limit_kph: 30 }),
  24: waypoint('fn', '中立区结束', 90),
  27: waypoint('wpe', '遮蔽航点', 90),
  29: waypoint('da', '均速区开始', 90, { average_speed_kph: 45 }),
  33: waypoint('fa', '均速区结束', 90),
  35: waypoint('wpn', '导航航点', 60, { opening_radius_mode: 'never' }),
  38: waypoint('wpp', '精确航点', 30),
}

/** On long ways a round of waypoints comes again every forty boxes. */
const COUNTRY_WAYPOINTS: Record<number, Waypoint> = {
  5: waypoint('wpc', '控制航点', 50),
  12: waypoint('dz', '限速区开始', 90, { speed_limit_kph: 60 }),
  16: waypoint('fz', '限速区结束', 90),
  22: waypoint('wps', '安全航点', 90),
  29: waypoint('wpm', '隐藏航点', 90),
  35: waypoint('checkpoint', '通过检查点', 60),
}

/**
 * Negative turns go left. The limits belong to the larger class: 15 is a slight turn, 40 a full
 * one and 100 a sharp one.
 */
function turnText(turn: number): string {
  const side = turn > 0 ? '右' : '左'
  const size = Math.abs(turn)
  if (size < 15) return '直行'
  if (size < 40) return `稍向${side}转`
  return size < 100 ? `${side}转` : `向${side}急转`
}

/** Boxes of a stretch of bends; the first and the last of them are its start and finish. */
function boxesAt(bends: Bend[], placeAt: (index: number) => Place, waypointAt: (index: number) => Waypoint | null) {
  return (from = 0, to = bends.length - 1): Box[] => {
    // Distances start again at zero: if the stretch begins at 4200 metres, a bend at 5000 gets
    // 800.
    const offset = bends[from]?.metres ?? 0
    return bends.slice(from, to + 1).map((bend, index) => {
      const [title, hint, extra] = placeAt(from + index)
      // `to` has to be an index of a bend, or no box becomes the finish.
      const last = from + index === to
      return {
        ...bend,
        metres: bend.metres - offset,
        turn: index === 0 || last ? 0 : bend.turn,
        title,
        instruction: last
          ? '通过终点后慢行到停车区。'
          : index === 0
            ? `发车。${hint}`
            : `${turnText(bend.turn)}。${hint}`,
        picture: typeof extra === 'string' ? extra : null,
        danger: typeof extra === 'number' ? extra : null,
        waypoint: index === 0 ? START : last ? FINISH : waypointAt(from + index),
      }
    })
  }
}

const nowhere: Place = ['路口', '按航向行驶。']

export const yadanBoxes = boxesAt(
  bendsOf(STAGE_ROUTE),
  (index) => YADAN_PLACES[index] ?? nowhere,
  (index) => YADAN_WAYPOINTS[index] ?? null,
)

/**
 * Steps of 7 keep neighbouring boxes from taking neighbouring places, and the seed shifts the
 * start. Box 45 gets the waypoint of box 5.
 */
export const countryBoxes = (start: { lat: number; lng: number }, count: number, seed: number): Box[] =>
  boxesAt(
    bendsOf(openCountry(start, count, seed)),
    (index) => COUNTRY_PLACES[(index * 7 + seed) % COUNTRY_PLACES.length] ?? nowhere,
    (index) => COUNTRY_WAYPOINTS[index % 40] ?? null,
  )()
