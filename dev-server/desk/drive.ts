// A car on the stage's route: it brakes before bends, pulls away after them and stops at the end.

export interface Place {
  latitude: number
  longitude: number
  /** Degrees, 0 is north. */
  heading: number
}

const TOP_SPEED = 22 // m/s
const SIDE_GRIP = 1.8 // m/s² across the direction of travel
const PULL = 2 // m/s²
const BRAKE = 3 // m/s²
const CRAWL = 1.5 // m/s, so that it gets over the line
const STEP_S = 0.05
/** So near to a place where it waits the car has come to it. */
const THERE_M = 1
/** Degrees to the right of the route. */
const WRONG_WAY = 70

const METRES_PER_DEGREE = 111_320

export class Drive {
  /** Metres from the start to each point of the route. */
  private readonly marks: number[] = [0]
  private readonly headings: number[] = []
  private readonly limits: number[]
  metres = 0
  /** m/s */
  speed = 0
  running = false
  /** Where the car waits until that place is gone from here, or it is told to drive on; in metres from the start. */
  stops: number[] = []
  private passedBy: number | null = null
  /** A way beside the route, out and back, and how much of it is driven. */
  private wrongTurn = { length: 0, driven: 0 }

  constructor(readonly route: [number, number][]) {
    for (let i = 1; i < route.length; i += 1) {
      const [lat0, lng0] = this.point(i - 1)
      const [lat1, lng1] = this.point(i)
      const north = (lat1 - lat0) * METRES_PER_DEGREE
      const east = (lng1 - lng0) * METRES_PER_DEGREE * Math.cos((lat0 * Math.PI) / 180)
      this.marks.push((this.marks[i - 1] ?? 0) + Math.hypot(north, east))
      this.headings.push((Math.atan2(east, north) * 180) / Math.PI)
    }
    this.headings.push(this.headings.at(-1) ?? 0)
    this.limits = this.route.map((_, i) => this.bendSpeed(i))
    this.limits[this.limits.length - 1] = 0
    // A limit ahead is felt as far back as the brakes need.
    for (let i = this.limits.length - 2; i >= 0; i -= 1) {
      const reach = Math.sqrt((this.limits[i + 1] ?? 0) ** 2 + 2 * BRAKE * this.lengthAfter(i))
      this.limits[i] = Math.min(this.limits[i] ?? 0, reach)
    }
  }

  get length(): number {
    return this.marks.at(-1) ?? 0
  }

  get finished(): boolean {
    return this.metres >= this.length
  }

  /** Lets so many seconds pass. */
  advance(seconds: number): void {
    for (let left = seconds; left > 0; left -= STEP_S) {
      const time = Math.min(left, STEP_S)
      const wanted = this.running && !this.finished && this.stop === null ? Math.max(CRAWL, this.limitHere()) : 0
      this.speed =
        this.speed < wanted
          ? Math.min(wanted, this.speed + PULL * time)
          : Math.max(wanted, this.speed - 1.5 * BRAKE * time)
      if (this.isAstray) this.wrongTurn.driven += this.speed * time
      else this.metres = Math.min(this.length, this.metres + this.speed * time)
    }
    if (this.finished) this.speed = 0
  }

  /** The car leaves the route here, turns round after so many metres, and comes back. */
  turnWrong(metres: number): void {
    this.wrongTurn = { length: metres, driven: 0 }
  }

  get isAstray(): boolean {
    return this.wrongTurn.driven < 2 * this.wrongTurn.length
  }

  /** Where the car waits. */
  get stop(): number | null {
    const ahead = this.stopAhead()
    return ahead - this.metres <= THERE_M ? ahead : null
  }

  /** Past the place where the car waits. */
  driveOn(): void {
    this.passedBy = this.stop
  }

  private stopAhead = (): number =>
    this.stops.find((stop) => stop > this.metres - THERE_M && stop !== this.passedBy) ?? Number.POSITIVE_INFINITY

  /** As the bend allows, and the brakes before the next place to wait at. */
  private limitHere = (): number =>
    Math.min(this.limitAt(this.metres), Math.sqrt(2 * BRAKE * (this.stopAhead() - this.metres)))

  /** Puts the car somewhere on the route, standing. */
  place(metres: number): void {
    this.passedBy = null
    this.wrongTurn = { length: 0, driven: 0 }
    this.metres = Math.min(this.length, Math.max(0, metres))
    this.speed = 0
  }

  /** Where the car is. */
  here(): Place {
    const place = this.at(this.metres)
    if (!this.isAstray) return place
    const { length, driven } = this.wrongTurn
    const away = place.heading + WRONG_WAY
    const metres = Math.min(driven, 2 * length - driven) / METRES_PER_DEGREE
    const angle = (away * Math.PI) / 180
    return {
      latitude: place.latitude + metres * Math.cos(angle),
      longitude: place.longitude + (metres * Math.sin(angle)) / Math.cos((place.latitude * Math.PI) / 180),
      heading: (driven < length ? away : away + 180) % 360,
    }
  }

  /** A place on the route. */
  at(metres: number): Place {
    const { index, part } = this.find(metres)
    const [lat0, lng0] = this.point(index)
    const [lat1, lng1] = this.point(index + 1)
    const from = this.headings[index] ?? 0
    const turn = turnBetween(from, this.headings[index + 1] ?? from)
    return {
      latitude: lat0 + (lat1 - lat0) * part,
      longitude: lng0 + (lng1 - lng0) * part,
      heading: (from + turn * part + 360) % 360,
    }
  }

  private point(index: number): [number, number] {
    return this.route[Math.min(index, this.route.length - 1)] ?? [0, 0]
  }

  private lengthAfter(index: number): number {
    return (this.marks[index + 1] ?? this.length) - (this.marks[index] ?? 0)
  }

  private bendSpeed(index: number): number {
    const turn = turnBetween(this.headings[index - 1] ?? this.headings[0] ?? 0, this.headings[index] ?? 0)
    const bend = (Math.abs(turn) * Math.PI) / 180 / (this.lengthAfter(index) || 1)
    return Math.min(TOP_SPEED, Math.sqrt(SIDE_GRIP / Math.max(bend, 1e-6)))
  }

  private limitAt(metres: number): number {
    const { index, part } = this.find(metres)
    const from = this.limits[index] ?? 0
    return from + ((this.limits[index + 1] ?? from) - from) * part
  }

  /** The stretch of the route that holds a place, and how far along it the place lies. */
  private find(metres: number): { index: number; part: number } {
    let low = 0
    let high = this.marks.length - 1
    while (high - low > 1) {
      const middle = (low + high) >> 1
      if ((this.marks[middle] ?? 0) <= metres) low = middle
      else high = middle
    }
    return { index: low, part: Math.min(1, (metres - (this.marks[low] ?? 0)) / (this.lengthAfter(low) || 1)) }
  }
}

/** The shorter way round from one heading to another. */
const turnBetween = (from: number, to: number) => ((((to - from + 180) % 360) + 360) % 360) - 180
