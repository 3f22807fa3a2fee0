/*
 * Draws the stage once as SVG and then only moves the car over it. Route points, kilometre marks,
 * the finish and the car pass through one projection, so they agree with each other. The returned
 * function reads the drive on each call, while a press takes the opposite way, from the screen to
 * metres along the route, and is handed to the caller.
 */
import type { Drive, Place } from './drive'

const WIDTH = 640
const HEIGHT = 300
const MARGIN = 36

const CONTOURS = [-1.1, -0.7, -0.35, 0, 0.35, 0.7, 1.1]
const CELL = 10

/** The map's ground goes on beyond the picture, for a frame of another shape. */
const BEYOND = { x: 600, y: 250 }

/** Hills that never were. */
const ground = (x: number, y: number) =>
  Math.sin(x / 71 + 1) * Math.cos(y / 52) + 0.6 * Math.sin((x + y) / 47) + 0.35 * Math.cos((x - 2 * y) / 63)

/** The line where the ground has one height, as a path of short pieces. */
function contour(level: number): string {
  const pieces: string[] = []
  for (let x = -BEYOND.x; x < WIDTH + BEYOND.x; x += CELL) {
    for (let y = -BEYOND.y; y < HEIGHT + BEYOND.y; y += CELL) {
      const corners = [
        [x, y],
        [x + CELL, y],
        [x + CELL, y + CELL],
        [x, y + CELL],
      ] as [number, number][]
      // Walks round the square's four sides and keeps the point where the height passes the level,
      // if there is one.
      const crossings = corners.flatMap(([ax, ay], i) => {
        const [bx, by] = corners[(i + 1) % 4] ?? [ax, ay]
        const a = ground(ax, ay) - level
        const b = ground(bx, by) - level
        if (a < 0 === b < 0) return []
        // The height is taken as straight along the side: −0.2 and 0.6 cross at 0.25 of it. The
        // signs differ here, so the divisor is never zero.
        const part = a / (a - b)
        return [`${(ax + (bx - ax) * part).toFixed(1)} ${(ay + (by - ay) * part).toFixed(1)}`]
      })
      // Round a closed square the sign changes an even number of times, so the crossings pair up:
      // none, two or four.
      for (let i = 0; i + 1 < crossings.length; i += 2) pieces.push(`M${crossings[i]}L${crossings[i + 1]}`)
    }
  }
  return pieces.join('')
}

/** Draws the route into an SVG element; gives the function that moves the car. A press on the route puts it there. */
export function drawMap(svg: SVGSVGElement, drive: Drive, onPlace: (metres: number) => void): () => void {
  const lats = drive.route.map(([lat]) => lat)
  const lngs = drive.route.map(([, lng]) => lng)
  const [south, north, west, east] = [Math.min(...lats), Math.max(...lats), Math.min(...lngs), Math.max(...lngs)]
  // A degree of longitude is shorter than one of latitude by this cosine; without it the route
  // would look stretched from west to east.
  const narrowing = Math.cos((south * Math.PI) / 180)
  // The tighter direction decides, so the whole route stays inside the margins.
  const scale = Math.min((WIDTH - 2 * MARGIN) / ((east - west) * narrowing), (HEIGHT - 2 * MARGIN) / (north - south))
  const onMap = (lat: number, lng: number): [number, number] => [
    WIDTH / 2 + (lng - (west + east) / 2) * narrowing * scale,
    HEIGHT / 2 - (lat - (south + north) / 2) * scale,
  ]
  const spotOf = ({ latitude, longitude }: Place) => onMap(latitude, longitude)
  const at = (metres: number) => ({ spot: spotOf(drive.at(metres)) })
  const line = drive.route
    .map(([lat, lng]) =>
      onMap(lat, lng)
        .map((value) => value.toFixed(1))
        .join(' '),
    )
    .join('L')
  // A mark every 2 km: 12.5 km of route gives six, from 2 to 12.
  const kilometres = Array.from({ length: Math.floor(drive.length / 2000) }, (_, i) => (i + 1) * 2)
  const [endX, endY] = at(drive.length).spot

  svg.setAttribute('viewBox', `0 0 ${WIDTH} ${HEIGHT}`)
  svg.innerHTML = `
    <path class="ground" d="${CONTOURS.map(contour).join('')}"/>
    <path class="road-edge" d="M${line}"/><path class="road" d="M${line}"/>
    <path class="driven" d="M${line}" pathLength="1"/>
    ${kilometres
      .map((km) => {
        const [x, y] = at(km * 1000).spot
        return `<circle class="mark" cx="${x}" cy="${y}" r="2.2"/><text class="mark-text" x="${x}" y="${y - 9}">${km}</text>`
      })
      .join('')}
    <g class="finish" transform="translate(${endX} ${endY})"><path d="M0 0V-20L13 -15L0 -10"/></g>
    <g class="car"><circle r="11"/><path d="M0 -7L5 5.5L0 2.8L-5 5.5Z"/></g>
    <path class="reach" d="M${line}"/>`

  const driven = svg.querySelector('.driven') as SVGPathElement
  const car = svg.querySelector('.car') as SVGGElement
  const reach = svg.querySelector('.reach') as SVGPathElement
  // This path is drawn last and so lies above the road and the car, which would otherwise take the
  // press.
  reach.addEventListener('click', (event) => {
    const matrix = svg.getScreenCTM()?.inverse()
    const { x, y } = new DOMPoint(event.clientX, event.clientY).matrixTransform(matrix)
    const away = (metres: number) => Math.hypot(at(metres).spot[0] - x, at(metres).spot[1] - y)
    // Both ends are among the 400 places, so start and finish can be hit exactly; on 20 km they
    // lie about 50 m apart.
    const places = Array.from({ length: 400 }, (_, i) => (i / 399) * drive.length)
    onPlace(places.reduce((best, place) => (away(place) < away(best) ? place : best)))
  })

  return () => {
    const place = drive.here()
    // Rounding to half a unit keeps the transform the same over small moves, so that most draws
    // can end early.
    const [x, y] = spotOf(place).map((value) => Math.round(value * 2) / 2)
    const transform = `translate(${x} ${y}) rotate(${Math.round(place.heading)})`
    // The whole map is painted anew for each change.
    if (car.getAttribute('transform') === transform) return
    car.setAttribute('transform', transform)
    // With pathLength 1 the dash is a share of the route: 5 of 20 km is 0.25. The gap of 2
    // outlasts the rest, so no second dash shows.
    driven.style.strokeDasharray = `${drive.metres / drive.length} 2`
  }
}
