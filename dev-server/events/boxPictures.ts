/*
 * Draws the pictures of roadbook boxes and the waypoint symbols on request, with no picture files
 * behind them. A route takes the address apart, `layersOf` or `SYMBOLS` turns the name into layers
 * in a square of 100 by 100, and `draw` renders these as PNG or SVG. Layers are painted in order,
 * later ones over earlier ones. PNG bytes are kept in `drawn` by address, so whatever changes a
 * picture has to be part of its address.
 */
import { picture, Refusal } from '../wire/answers'
import { open } from '../wire/routes'
import { drawPng, drawSvg, type Layer, type Manner } from './drawing'

// A picture's name says what is on it, so that it needs nothing but its name to be drawn:
//
//   /media/roadbooks/{roadbook}/{version}/tulip-{box}-{turn}.png   the way through a box; some come as .svg
//   /media/roadbooks/{roadbook}/{version}/notes-{box}-{motif}.png     one in a while as .svg
//   /media/symbols/{code}.png

type Line = [number, number][]

const INK = '#1c1c1e'
const RED = '#d32f2f'

const layer = (width: number, lines: Line[], rings: Layer['rings'] = [], color = INK): Layer => ({
  width,
  lines,
  rings,
  color,
})

const CENTRE: [number, number] = [50, 52]

/**
 * Zero degrees points up and positive angles go clockwise; the cosine is subtracted because y
 * grows downwards. From `CENTRE`, 90 degrees and a length of 38 lead to [88, 52].
 */
const away = (from: [number, number], degrees: number, length: number): [number, number] => {
  const angle = (degrees * Math.PI) / 180
  const round = (value: number) => Math.round(value * 10) / 10
  return [round(from[0] + length * Math.sin(angle)), round(from[1] - length * Math.cos(angle))]
}

/** The way in from below, the way out with an arrow, and the tracks that are not taken: each version sees others. */
function tulip(box: number, turn: number, version: number): Layer[] {
  const tip = away(CENTRE, turn, 38)
  // Directions within 35 degrees of the turn drop out, or the side track would run into the way
  // out. A turn of 90 leaves -120, -60 and 0; box 6 in version 2 then takes index 8 % 3 = 2, which
  // is 0, straight on.
  const wrong = [-120, -60, 0, 60, 120].filter((angle) => Math.abs(angle - turn) > 35)
  // At least three directions remain for a numeric turn, so 150 is for an index that misses, as
  // when the version in the address is no number and the sum becomes NaN.
  const side = wrong[(box + version) % wrong.length] ?? 150
  // The thin side track comes first so that the thick way covers its root. The arrowhead is two
  // strokes that lean back 150 degrees from the direction of travel. The ring at the bottom is
  // narrower than its stroke, so it fills up to a dot that marks where the car comes from.
  return [
    layer(2.5, [[CENTRE, away(CENTRE, side, 26)]]),
    layer(6, [
      [[50, 92], CENTRE, tip],
      [away(tip, turn + 150, 14), tip, away(tip, turn - 150, 14)],
    ]),
    layer(6, [], [[50, 92, 2.5]]),
  ]
}

/**
 * The keys are the last part of a `notes-` name, so a renamed motif no longer answers to its old
 * address.
 */
const MOTIFS: Record<string, Layer[]> = {
  rocks: [
    layer(4, [
      [
        [8, 80],
        [16, 42],
        [34, 38],
        [42, 80],
      ],
      [
        [46, 80],
        [54, 24],
        [74, 20],
        [84, 80],
      ],
      [
        [4, 80],
        [96, 80],
      ],
    ]),
    layer(2, [
      [
        [16, 54],
        [36, 52],
      ],
      [
        [53, 40],
        [77, 37],
      ],
      [
        [50, 58],
        [80, 56],
      ],
    ]),
  ],
  dunes: [
    layer(4, [
      [
        [4, 78],
        [24, 50],
        [34, 44],
        [46, 56],
        [58, 78],
      ],
      [
        [44, 54],
        [64, 32],
        [74, 28],
        [84, 46],
        [96, 78],
      ],
    ]),
    layer(2, [
      [
        [34, 44],
        [38, 60],
        [34, 78],
      ],
      [
        [74, 28],
        [78, 52],
        [72, 78],
      ],
    ]),
  ],
  river: [
    layer(4, [
      [
        [20, 10],
        [30, 32],
        [18, 56],
        [30, 92],
      ],
      [
        [62, 10],
        [74, 32],
        [62, 56],
        [76, 92],
      ],
    ]),
    layer(2.5, [
      [
        [44, 20],
        [50, 36],
      ],
      [
        [40, 50],
        [42, 64],
      ],
      [
        [52, 74],
        [54, 86],
      ],
    ]),
  ],
  pole: [
    layer(5, [
      [
        [50, 14],
        [50, 84],
      ],
    ]),
    layer(
      4,
      [
        [
          [50, 16],
          [80, 26],
          [50, 38],
        ],
      ],
      [],
      RED,
    ),
    layer(3, [
      [
        [24, 84],
        [76, 84],
      ],
    ]),
  ],
}

const danger = (level: number): Layer[] => {
  // Spreads the marks 24 apart around the middle: level 2 gives 38 and 62, level 3 gives 26, 50
  // and 74. The tiny stroke from 82 to 82.1 becomes the dot of the exclamation mark through its
  // round ends.
  const marks = Array.from({ length: level }, (_, index) => 50 + (index - (level - 1) / 2) * 24)
  return [
    layer(
      11,
      marks.flatMap((x): Line[] => [
        [
          [x, 16],
          [x, 58],
        ],
        [
          [x, 82],
          [x, 82.1],
        ],
      ]),
      [],
      RED,
    ),
  ]
}

const flag = (color: string): Layer[] => [
  layer(7, [
    [
      [28, 12],
      [28, 90],
    ],
  ]),
  layer(
    7,
    [
      [
        [28, 16],
        [78, 30],
        [28, 46],
      ],
    ],
    [],
    color,
  ),
]

/**
 * An end is a ring with a bar across it in the same colour. A start keeps the ring empty in the
 * first layer and adds two dark strokes in a second one.
 */
const zone = (color: string, ends: boolean): Layer[] => [
  layer(
    9,
    ends
      ? [
          [
            [24, 76],
            [76, 24],
          ],
        ]
      : [],
    [[50, 50, 37]],
    color,
  ),
  ...(ends
    ? []
    : [
        layer(7, [
          [
            [50, 54],
            [66, 34],
          ],
          [
            [32, 62],
            [68, 62],
          ],
        ]),
      ]),
]

/**
 * The inner ring has radius 5 and a stroke of 12, so it closes to a solid dot of radius 11.
 */
const point = (color: string): Layer[] => [layer(8, [], [[50, 50, 36]], color), layer(12, [], [[50, 50, 5]], color)]

/**
 * The waypoint codes set in `boxes.ts` are keys here, so a new code there needs an entry here too.
 * Symbols that close a zone share one grey.
 */
const SYMBOLS: Record<string, Layer[]> = {
  danger_1: danger(1),
  danger_2: danger(2),
  danger_3: danger(3),
  dss: flag('#2e7d32'),
  ass: flag(RED),
  dz: zone(RED, false),
  fz: zone('#6b7280', true),
  dn_speed: zone('#1565c0', false),
  fn: zone('#6b7280', true),
  da: zone('#ef6c00', false),
  fa: zone('#6b7280', true),
  average_speed_start_1: zone('#ef6c00', false),
  average_speed_finish_1: zone('#6b7280', true),
  checkpoint: [
    layer(8, [
      [
        [16, 16],
        [84, 16],
        [84, 84],
        [16, 84],
        [16, 16],
      ],
      [
        [30, 52],
        [45, 67],
        [71, 35],
      ],
    ]),
  ],
  wpv: point('#0097a7'),
  wpm: point('#4dd0e1'),
  wpc: point('#f9a825'),
  wps: point(RED),
  wpe: point('#5e35b1'),
  wpn: point('#c2185b'),
  wpp: point('#2e7d32'),
}

/**
 * The second number may be negative: `tulip-12--45` is box 12 with a turn of -45. Both parts are
 * still strings when tested, so a box or turn of `0` counts as present. A name that fits neither
 * pattern ends as undefined.
 */
function layersOf(name: string, version: number): Layer[] | undefined {
  const [, box, turn] = /^tulip-(\d+)-(-?\d+)$/.exec(name) ?? []
  if (box && turn) return tulip(Number(box), Number(turn), version)
  const [, motif = ''] = /^notes-\d+-(\w+)$/.exec(name) ?? []
  return MOTIFS[motif]
}

/** Each awkward kind stands at one box. */
const MANNERS: Record<string, Manner> = {
  'tulip-6': 'styled',
  'tulip-12': 'frameless',
  'tulip-18': 'broken',
  'notes-28': 'broken',
}

/**
 * Grows with each new PNG address and is not emptied while the server runs. Symbol addresses have
 * no folders, so they don't meet those of roadbooks.
 */
const drawn = new Map<string, Buffer>()

function draw(address: string, layers: Layer[] | undefined, side: number) {
  if (!layers) throw new Refusal(404, 'no such picture')
  if (address.endsWith('.svg')) {
    // Finds the key for `MANNERS`, such as `tulip-6` in `tulip-6-90.svg`. Boxes without an entry
    // get the plain manner by default. SVGs are written anew on each request.
    const [box = ''] = /(tulip|notes)-\d+/.exec(address) ?? []
    return picture(drawSvg(layers, MANNERS[box]), 'image/svg+xml')
  }
  const bytes = drawn.get(address) ?? drawPng(layers, side)
  drawn.set(address, bytes)
  return picture(bytes, 'image/png')
}

export const boxPictureRoutes = [
  open('GET /media/roadbooks/{roadbook}/{version}/{picture}', {}, ({ params }) => {
    const { roadbook = '', version = '', picture: file = '' } = params
    // A file name without one of the two endings passes undefined on, which `draw` answers with a
    // 404.
    const [, name = '', ending] = /^(.+)\.(png|svg)$/.exec(file) ?? []
    return draw(`${roadbook}/${version}/${file}`, ending ? layersOf(name, Number(version)) : undefined, 160)
  }),
  open('GET /media/symbols/{code}.png', {}, ({ params }) => {
    const { code = '' } = params
    return draw(`${code}.png`, SYMBOLS[code], 72)
  }),
]
