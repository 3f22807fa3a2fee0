/*
 * Builds four landscapes as SVG text: dusk in the mountains, a coast, a pass and a valley in
 * spring. Each function first makes its ridges as points, because the same points serve for the
 * filled land and, where needed, for sunlit faces, trees and flowers. Then it hands `scene` the
 * definitions and the shapes, painted from far to near. The shared backdrop and the clouds use the
 * ids sky, sun and soft, so each picture has to define these three. Random shapes start from fixed
 * seeds.
 */
import {
  cloud,
  conifer,
  flowers,
  forest,
  glow,
  grass,
  HEIGHT,
  heightAt,
  landPath,
  linePath,
  type Point,
  randomFrom,
  ridge,
  scene,
  sunlitFaces,
  verticalGradient,
  WIDTH,
} from './landscape'

// Roads that one would like to take: the banner of the home pages, and the three featured routes.

const backdrop =
  '<rect width="1600" height="1080" fill="url(#sky)"/><rect width="1600" height="1080" fill="url(#sun)"/>'

/**
 * Blurs nine times as far sideways as up and down, which draws the clouds out into flat streaks.
 */
const blurred = '<filter id="soft"><feGaussianBlur stdDeviation="9 1"/></filter>'

/** A road that comes towards the viewer: it widens, and its middle line with it. */
function road(middle: [x: number, y: number, width: number][], surface: string): string {
  // Half the width goes to either side, measured level: [1060, 770, 120] gives edges at x = 1000
  // and x = 1120.
  const side = (sign: 1 | -1) => middle.map(([x, y, width]): Point => [x + (sign * width) / 2, y])
  const curve = (points: Point[]) =>
    points
      .slice(1)
      .map(([x, y], index) => {
        // slice(1) moves the index by one, so points[index] is the point before this one.
        const [fromX, fromY] = points[index] ?? [x, y]
        // Both control points lie at half height, straight below the start and straight above the
        // end. The curve thus passes each point vertically, and the pieces join without a kink.
        const bend = (fromY + y) / 2
        return `C${fromX} ${bend} ${x} ${bend} ${x} ${y}`
      })
      .join('')
  const left = side(-1)
  // Turned round, so that the outline goes down the left edge, across the near end and up the
  // right edge. Without it the outline would cross itself.
  const right = side(1).reverse()
  // One path for each stretch, as a stroke cannot change its width on the way. The nearer end sets
  // the measures: a width of 120 gives a line of 2.6 with dashes of 19 and gaps of 17.
  const dashes = middle.slice(1).map(([x, y, width], index) => {
    const [fromX, fromY] = middle[index] ?? [x, y]
    const bend = (fromY + y) / 2
    return `<path d="M${fromX} ${fromY}C${fromX} ${bend} ${x} ${bend} ${x} ${y}" fill="none" stroke="#F5E6C8" stroke-width="${(width * 0.022).toFixed(1)}" stroke-dasharray="${(width * 0.16).toFixed(0)} ${(width * 0.14).toFixed(0)}" opacity=".85"/>`
  })
  // The points must run from far to near, and there must be at least two; one alone has neither
  // area nor dashes.
  return `<path d="M${left[0]?.join(' ')}${curve(left)}L${right[0]?.join(' ')}${curve(right)}Z" fill="${surface}"/>${dashes.join('')}`
}

/** Dusk over a chain of mountains, and the way through them as the app draws it. */
export function brandRoute(): string {
  // The summits at x = 300, 900 and 1380 are named again for sunlitFaces below; they must stay the
  // same.
  const far = ridge(
    31,
    [
      [0, 520],
      [300, 420],
      [620, 500],
      [900, 340],
      [1180, 430],
      [1380, 330],
      [1600, 420],
    ],
    34,
  )
  const near = ridge(
    17,
    [
      [0, 640],
      [360, 590],
      [700, 660],
      [1050, 560],
      [1320, 600],
      [1600, 520],
    ],
    30,
  )
  const front = ridge(
    9,
    [
      [0, 800],
      [500, 770],
      [900, 812],
      [1300, 742],
      [1600, 770],
    ],
    16,
  )
  // Each curve ends on a point that the map's stops can use; 930 850, 1150 590 and 1388 452 are
  // repeated in `stops`.
  const route = 'M520 1010C700 960 760 880 930 850S1210 800 1150 720S1010 640 1150 590S1400 540 1388 452'
  // The same line three times, from wide and faint to narrow and solid, which makes it glow. The
  // solid one must come last.
  const strokes = [
    [46, 0.14],
    [20, 0.32],
    [8, 1],
  ].map(
    ([width, opacity]) =>
      `<path d="${route}" fill="none" stroke="#FF6A2B" stroke-width="${width}" stroke-linecap="round" opacity="${opacity}"/>`,
  )
  // The radius shrinks from 15 to 10 as the route goes into the distance.
  const stops = [
    [930, 850, 15],
    [1150, 590, 12],
    [1388, 452, 10],
  ].map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}" fill="#FFF6EA" stroke="#FF6A2B" stroke-width="6"/>`)
  // The glow's centre, 1240 470, is also the sun that sunlitFaces gets; if they differ, the light
  // on the slopes no longer fits the sky.
  return scene(
    [
      blurred,
      verticalGradient('sky', 80, 620, [
        [0, '#14182B'],
        [0.5, '#4B2F4A'],
        [0.85, '#B4573F'],
        [1, '#F0A05B'],
      ]),
      verticalGradient('far', 330, 700, [
        [0, '#6B3A48'],
        [1, '#A65A48'],
      ]),
      verticalGradient('near', 520, 860, [
        [0, '#3B2637'],
        [1, '#5E3440'],
      ]),
      verticalGradient('front', 740, 1080, [
        [0, '#251B28'],
        [1, '#120E15'],
      ]),
      glow('sun', 1240, 470, 620, '#FFB46A', 0.75),
    ].join(''),
    `${backdrop}
    <g fill="#E99870" opacity=".4" filter="url(#soft)">${cloud(4, 820, 230, 620, 22)}${cloud(6, 120, 300, 520, 16)}</g>
    <path d="${landPath(far)}" fill="url(#far)"/>${sunlitFaces('far', far, [300, 900, 1380], { sun: [1240, 470], reach: 110, colour: '#F2A46F' })}
    <path d="${landPath(near)}" fill="url(#near)"/><path d="${landPath(front)}" fill="url(#front)"/>
    ${strokes.join('')}${stops.join('')}`,
  )
}

/** Morning above a bay: the road follows the cliffs. */
export function coastRoad(): string {
  // Ends at x = 900 and y = 484, the height where the sea begins, so the far coast runs out at the
  // horizon.
  const far = ridge(
    41,
    [
      [0, 430],
      [260, 396],
      [520, 440],
      [760, 476],
      [900, 484],
    ],
    16,
  )
  const cliff = ridge(
    44,
    [
      [760, 640],
      [930, 540],
      [1120, 470],
      [1330, 410],
      [1600, 330],
    ],
    18,
  )
  // Runs from the bottom up and ends at 760 640, the first point of the cliff. The two must meet
  // there, as the cliff's outline is closed along this line.
  const shore = 'M690 1080C720 960 850 900 810 800C780 720 800 680 760 640'
  const random = randomFrom(12)
  // The power puts more waves near the horizon: a draw of 0.5 lands at y = 655, though the range
  // is 492 to 952. They grow from 24 to 116 in length towards the viewer. Those that fall on land
  // are covered by the cliff.
  const waves = Array.from({ length: 130 }, () => {
    const near = random()
    const x = random() * 1250 - 40
    return `M${x.toFixed(0)} ${(492 + near ** 1.5 * 460).toFixed(0)}q${(12 + near * 46).toFixed(0)} ${(-2 - near * 5).toFixed(0)} ${(24 + near * 92).toFixed(0)} 0`
  })
  // The shore is stroked 64 wide as foam and then 44 wide as sand, which leaves 10 of foam on
  // either side; the cliff then covers the landward part. For the cliff's outline the shore loses
  // its opening "M690 1080", because a new M would start a separate shape; H690 has already
  // brought the line to that point.
  return scene(
    [
      blurred,
      verticalGradient('sky', 80, 490, [
        [0, '#4E9BC4'],
        [0.6, '#A9D6E0'],
        [1, '#FCE9C9'],
      ]),
      verticalGradient('sea', 484, 1080, [
        [0, '#8CCBD0'],
        [0.25, '#3E98AE'],
        [1, '#14546F'],
      ]),
      verticalGradient('cliff', 330, 1080, [
        [0, '#8C9A62'],
        [0.4, '#5F7A4E'],
        [1, '#2F4A3A'],
      ]),
      glow('sun', 380, 440, 520, '#FFF2CE', 0.9),
    ].join(''),
    `${backdrop}
    <g fill="#FFFFFF" opacity=".65" filter="url(#soft)">${cloud(7, 560, 220, 600, 26)}${cloud(2, 80, 170, 380, 18)}</g>
    <path d="${landPath(far)}" fill="#7FA9B4"/><rect y="484" width="1600" height="600" fill="url(#sea)"/>
    <path d="${waves.join('')}" fill="none" stroke="#E8FBF6" stroke-width="3" opacity=".35"/>
    <path d="${shore}" fill="none" stroke="#F4FFFB" stroke-width="64" stroke-linecap="round" opacity=".5"/>
    <path d="${shore}" fill="none" stroke="#DDBE88" stroke-width="44" stroke-linecap="round"/>
    <path d="${linePath(cliff)}V1080H690${shore.replace(/^M[^C]*/, '')}Z" fill="url(#cliff)"/>
    ${road(
      [
        [1310, 446, 10],
        [1130, 520, 26],
        [1200, 620, 58],
        [1060, 770, 120],
        [1260, 1090, 330],
      ],
      '#57575C',
    )}
    <path d="${forest(15, cliff, 26, 54, (x) => (x > 1000 ? 0.5 : 0))}" fill="#37553F"/>`,
  )
}

/** A pass: switchbacks under bare summits. */
export function mountainDrive(): string {
  // The lowest y values are the highest summits. Those at x = 210, 660 and 1130 are given to
  // sunlitFaces again.
  const far = ridge(
    61,
    [
      [0, 420],
      [210, 270],
      [400, 390],
      [660, 200],
      [880, 370],
      [1130, 250],
      [1360, 400],
      [1600, 300],
    ],
    44,
  )
  const near = ridge(
    63,
    [
      [0, 600],
      [300, 520],
      [620, 610],
      [1000, 540],
      [1300, 600],
      [1600, 500],
    ],
    26,
  )
  const front = ridge(
    65,
    [
      [0, 800],
      [420, 760],
      [1000, 790],
      [1600, 730],
    ],
    12,
  )
  // The road is drawn in two parts, with the front hill between them. The upper part ends at 1060
  // 780, 52 wide, and the hill covers its end; the lower one starts on the hill at 1060 786, 54
  // wide, so it looks like one road. The forests get a chance of 0 around the middle, from 700 to
  // 1250 on the near ridge and from 480 to 1240 on the front one, where the road runs.
  return scene(
    [
      blurred,
      verticalGradient('sky', 80, 520, [
        [0, '#2F5E8C'],
        [0.7, '#9FC3D6'],
        [1, '#F6DFC0'],
      ]),
      verticalGradient('far', 200, 620, [
        [0, '#7D7F93'],
        [1, '#A7A6AE'],
      ]),
      verticalGradient('near', 500, 820, [
        [0, '#7C7458'],
        [1, '#57604A'],
      ]),
      verticalGradient('front', 730, 1080, [
        [0, '#6D6B45'],
        [1, '#2F3D2C'],
      ]),
      glow('sun', 250, 380, 560, '#FFE9BF', 0.8),
    ].join(''),
    `${backdrop}
    <g fill="#FFFFFF" opacity=".6" filter="url(#soft)">${cloud(9, 800, 200, 620, 24)}${cloud(3, 200, 240, 380, 18)}</g>
    <path d="${landPath(far)}" fill="url(#far)"/>${sunlitFaces('far', far, [210, 660, 1130], { sun: [250, 380], reach: 150, colour: '#FFF3E0' })}
    <path d="${landPath(near)}" fill="url(#near)"/>
    ${road(
      [
        [1020, 548, 7],
        [820, 590, 12],
        [1120, 632, 18],
        [760, 690, 28],
        [1060, 780, 52],
      ],
      '#C9AF86',
    )}
    <path d="${landPath(front)}" fill="url(#front)"/>
    ${road(
      [
        [1060, 786, 54],
        [700, 880, 120],
        [980, 1090, 330],
      ],
      '#C4A67A',
    )}
    <path d="${forest(21, near, 20, 46, (x) => (x < 700 || x > 1250 ? 0.75 : 0))}${forest(22, front, 44, 120, (x) => (x < 480 || x > 1240 ? 0.7 : 0))}" fill="#26382B"/>`,
  )
}

/** A valley in spring, for those who aren't in a hurry. */
export function flowerRide(): string {
  const far = ridge(
    81,
    [
      [0, 470],
      [340, 380],
      [700, 440],
      [1060, 370],
      [1600, 460],
    ],
    20,
  )
  const hill = ridge(
    83,
    [
      [0, 560],
      [420, 600],
      [860, 560],
      [1250, 610],
      [1600, 550],
    ],
    10,
  )
  // Carries the trees and all four sorts of flowers, so a change here moves them along.
  const meadow = ridge(
    85,
    [
      [0, 680],
      [600, 700],
      [1100, 680],
      [1600, 660],
    ],
    6,
  )
  const random = randomFrom(33)
  // The feet stand 8 below the meadow's edge, so that no gap shows on the slope; the heights run
  // from 210 to 280. Two trees on either side leave the middle open for the road. They share one
  // generator, so a tree added in front can change those after it.
  const trees = [120, 210, 1380, 1490].map((x) => conifer(random, x, heightAt(meadow, x) + 8, 210 + random() * 70))
  // The sine gathers the far trees in groups: it is above 0.3 from about x = 40 to 369 and from
  // 856 to 1186, and elsewhere the chance is 0. Each colour of flowers has its own seed, or the
  // colours would follow one pattern. The grass grows from the lower edge of the picture and comes
  // last, in front of everything.
  return scene(
    [
      blurred,
      verticalGradient('sky', 80, 520, [
        [0, '#7FB7DA'],
        [0.7, '#D3E8EC'],
        [1, '#FFF0D6'],
      ]),
      verticalGradient('hill', 540, 760, [
        [0, '#A9C07A'],
        [1, '#7FA65F'],
      ]),
      verticalGradient('meadow', 660, 1080, [
        [0, '#8DB562'],
        [1, '#3F7044'],
      ]),
      glow('sun', 1180, 400, 560, '#FFF6D8', 0.9),
    ].join(''),
    `${backdrop}
    <g fill="#FFFFFF" opacity=".75" filter="url(#soft)">${cloud(11, 220, 190, 560, 28)}${cloud(5, 980, 250, 460, 20)}</g>
    <path d="${landPath(far)}" fill="#9DB7B4"/><path d="${landPath(hill)}" fill="url(#hill)"/>
    <path d="${forest(25, hill, 18, 34, (x) => (Math.sin(x / 130) > 0.3 ? 0.8 : 0))}" fill="#4F7A4B"/>
    <path d="${landPath(meadow)}" fill="url(#meadow)"/>
    ${road(
      [
        [900, 690, 12],
        [760, 740, 34],
        [930, 840, 84],
        [720, 1090, 230],
      ],
      '#E2CDA2',
    )}
    <path d="${trees.join('')}" fill="#2F5638"/>
    <g fill="#F2729A">${flowers(3, meadow, 120, 330)}</g><g fill="#FFD45E">${flowers(7, meadow, 100, 330)}</g>
    <g fill="#FFFFFF">${flowers(9, meadow, 80, 330)}</g><g fill="#B48BE0">${flowers(13, meadow, 70, 330)}</g>
    <path d="${grass(
      5,
      [
        [0, HEIGHT],
        [WIDTH, HEIGHT],
      ],
      5,
      70,
    )}" fill="#28502F"/>`,
  )
}
