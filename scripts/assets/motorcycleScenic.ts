import {
  conifer,
  forest,
  glow,
  HEIGHT,
  landPath,
  litFaces,
  type Point,
  randomFrom,
  ridge,
  scene,
  verticalGradient,
  WIDTH,
} from './landscape'
import { motorcycle } from './motorcycle'

// Early morning above a mountain lake: the rider comes out of the forest's shade and rides towards the sun.

const SUN: Point = [1130, 372]

const definitions = [
  verticalGradient('sky', 0, 560, [
    [0, '#275A73'],
    [0.34, '#6A9EA6'],
    [0.62, '#E9CDA2'],
    [0.8, '#FFDFA9'],
    [1, '#FFD79C'],
  ]),
  verticalGradient('farthest', 250, 540, [
    [0, '#8AAAB0'],
    [1, '#E7CFAB'],
  ]),
  verticalGradient('far', 330, 580, [
    [0, '#557F8E'],
    [0.55, '#8BA7A5'],
    [1, '#D5C7A6'],
  ]),
  verticalGradient('shore', 470, 620, [
    [0, '#2F5D6B'],
    [1, '#57828A'],
  ]),
  verticalGradient('lake', 548, 660, [
    [0, '#F6D5A0'],
    [0.35, '#B9BFAB'],
    [1, '#4E7F8B'],
  ]),
  verticalGradient('meadow', 600, 1000, [
    [0, '#2A4E4E'],
    [0.35, '#173439'],
    [1, '#0B1C22'],
  ]),
  verticalGradient('road', 640, 690, [
    [0, '#7D8A86'],
    [1, '#4A5C5F'],
  ]),
  glow('halo', ...SUN, 620, '#FFF0C8', 0.9),
  glow('haze', SUN[0], 560, 700, '#FFDDA4', 0.55),
].join('')

export function motorcycleScenic(): string {
  const farthest = ridge(
    21,
    [
      [0, 390],
      [210, 300],
      [420, 395],
      [640, 268],
      [860, 410],
      [1010, 420],
      [1240, 330],
      [1420, 268],
      [1600, 350],
    ],
    34,
  )
  const far = ridge(
    5,
    [
      [0, 400],
      [160, 356],
      [420, 470],
      [700, 420],
      [950, 520],
      [1150, 540],
      [1380, 430],
      [1600, 390],
    ],
    34,
  )
  const shore = ridge(
    8,
    [
      [0, 470],
      [260, 520],
      [520, 556],
      [760, 572],
      [1050, 574],
      [1300, 548],
      [1600, 486],
    ],
    10,
  )
  const meadow = ridge(
    3,
    [
      [0, 610],
      [400, 640],
      [900, 646],
      [1300, 640],
      [1600, 612],
    ],
    4,
    5,
  )
  const random = randomFrom(77)
  return scene(
    definitions,
    `<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#halo)"/>
    <circle cx="${SUN[0]}" cy="${SUN[1]}" r="46" fill="#FFF8E2"/>
    <path d="${landPath(farthest)}" fill="url(#farthest)"/>
    <path d="${litFaces(4, farthest, [205, 640, 1240, 1420], 130)}" fill="#FBE3BE" opacity=".8"/>
    <path d="${landPath(far)}" fill="url(#far)"/>
    <path d="${litFaces(6, far, [160, 700, 1380], 120)}" fill="#E8CDA0" opacity=".35"/>
    <path d="${landPath(shore)}${forest(12, shore, 9, 34, () => 0.9)}" fill="url(#shore)"/>
    <rect y="566" width="${WIDTH}" height="120" fill="url(#lake)"/>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#haze)"/>
    <path d="${landPath(meadow)}" fill="url(#meadow)"/>
    <rect y="652" width="${WIDTH}" height="44" fill="url(#road)"/>
    <g transform="translate(420 ${676 - 368 * 0.86}) scale(.86)">${motorcycle}</g>
    <path d="${conifer(random, 80, 800, 560)}${conifer(random, 190, 800, 400)}" fill="#0B1C22"/>`,
  )
}
