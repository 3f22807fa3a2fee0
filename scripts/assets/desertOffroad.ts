/*
 * Builds the desert picture as SVG text: definitions with ids, and shapes that refer to them, both
 * handed to `scene`. The shapes are painted from the sky to the nearest slope, so each layer hides
 * the foot of the one behind. Dust, spray, ripples and shrubs are scattered by generators with
 * fixed seeds, so one more random() call, or another order of them, changes what is drawn after
 * it. Car, spray and dust are placed by separate numbers and have to be moved together.
 */
import { car } from './car'
import {
  cloud,
  glow,
  HEIGHT,
  landPath,
  type Point,
  randomFrom,
  ridge,
  scene,
  sunlitFaces,
  verticalGradient,
  WIDTH,
} from './landscape'

// Late afternoon between the dunes: the car crosses a crest, and the low sun lights the dust behind it.

const SUN: Point = [470, 356]

/** The near slope, as far as the sun reaches it. */
const SUNNY_SAND = 'M0 800C300 748 560 722 900 696C1160 676 1330 640 1600 650V1080H0Z'

/**
 * The shapes call these ids through url(#...), so a new name must be changed in both places. The
 * mask lets nothing through up to 2 percent of the width and everything from 30 percent on, so the
 * trail fades towards the left. The noise moves the dust's edges by up to 32 units either way,
 * half of its scale.
 */
const definitions = [
  '<filter id="soft"><feGaussianBlur stdDeviation="9 1"/></filter>',
  // Noise frays the edges of the round puffs that dust is made of.
  `<filter id="dust" x="-10%" y="-20%" width="120%" height="140%"><feTurbulence type="fractalNoise" baseFrequency=".009 .012" numOctaves="3" seed="7"/>
    <feDisplacementMap in="SourceGraphic" scale="64" xChannelSelector="R" yChannelSelector="G"/><feGaussianBlur stdDeviation="3.2"/></filter>`,
  '<linearGradient id="thinning"><stop offset=".02" stop-color="#000"/><stop offset=".3" stop-color="#FFF"/></linearGradient>',
  `<mask id="fading"><rect width="${WIDTH}" height="${HEIGHT}" fill="url(#thinning)"/></mask>`,
  `<clipPath id="sunny"><path d="${SUNNY_SAND}"/></clipPath>`,
  verticalGradient('sky', 0, 540, [
    [0, '#6E4258'],
    [0.3, '#B7624F'],
    [0.62, '#F0A35F'],
    [1, '#FFDC9B'],
  ]),
  verticalGradient('mountains', 380, 520, [
    [0, '#C07A62'],
    [1, '#EDB27A'],
  ]),
  verticalGradient('farShade', 430, 620, [
    [0, '#B5644A'],
    [1, '#D98F5C'],
  ]),
  verticalGradient('farLight', 430, 640, [
    [0, '#FFC982'],
    [1, '#E9A05F'],
  ]),
  verticalGradient('midShade', 500, 800, [
    [0, '#8C4438'],
    [1, '#B5603F'],
  ]),
  verticalGradient('midLight', 500, 800, [
    [0, '#F7B267'],
    [1, '#D47C45'],
  ]),
  verticalGradient('nearLight', 640, 1080, [
    [0, '#E08A4A'],
    [0.5, '#A84F33'],
    [1, '#5E2A2B'],
  ]),
  verticalGradient('nearShade', 660, 1080, [
    [0, '#7E3A35'],
    [0.5, '#57292C'],
    [1, '#381A20'],
  ]),
  glow('halo', ...SUN, 800, '#FFB368', 0.7),
  glow('sunshine', ...SUN, 330, '#FFF0C4', 0.95),
  glow('haze', SUN[0], 520, 760, '#FFD591', 0.5),
].join('')

export function desertOffroad(): string {
  // The points at x = 800 and x = 1330 are the summits whose sunlit faces are drawn below; if they
  // move, the list given to sunlitFaces must follow.
  const mountains = ridge(
    12,
    [
      [0, 452],
      [260, 430],
      [520, 470],
      [800, 424],
      [1060, 452],
      [1330, 396],
      [1600, 440],
    ],
    16,
  )
  // The car's ground line, 250, times .94 is taken off 698, so it stands at that height before the
  // tilt. With the tilt the rear wheel touches at about 843 698 and the front wheel at about 1102
  // 683, along the crest. The dust comes before the sand, which hides its lower edge; the spray
  // comes after the car and flies in front of it.
  return scene(
    definitions,
    `<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/>
    <g fill="#FFD2A0" opacity=".35" filter="url(#soft)">${cloud(3, 700, 170, 620, 22)}${cloud(8, 60, 120, 420, 16)}${cloud(5, 1080, 262, 460, 16)}</g>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#halo)"/>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sunshine)"/>
    <circle cx="${SUN[0]}" cy="${SUN[1]}" r="52" fill="#FFF8E0"/>
    <path d="${landPath(mountains)}" fill="url(#mountains)"/>
    ${sunlitFaces('rock', mountains, [800, 1330], { sun: SUN, reach: 90, colour: '#FFCF94' })}

    <path d="M0 520C200 470 330 500 480 512C640 524 760 450 930 452C1120 456 1240 520 1600 486V1080H0Z" fill="url(#farLight)"/>
    <path d="M930 452C900 486 990 500 960 540C940 570 1010 590 1060 640H1600V486C1240 520 1120 456 930 452Z" fill="url(#farShade)"/>
    <path d="M170 488C200 510 150 524 190 552C220 574 260 590 330 640H760C600 560 480 520 400 508C320 496 250 478 170 488Z" fill="url(#farShade)" opacity=".8"/>

    <path d="M0 640C240 560 380 552 560 588C760 628 1010 640 1200 560C1340 502 1480 520 1600 560V1080H0Z" fill="url(#midLight)"/>
    <path d="M1290 530C1250 570 1330 590 1290 630C1260 664 1330 690 1360 760H1600V560C1500 524 1380 500 1290 530Z" fill="url(#midShade)"/>
    <path d="M420 566C400 590 470 606 440 634C420 656 470 680 520 720H900C800 650 640 600 560 588C510 578 460 568 420 566Z" fill="url(#midShade)" opacity=".85"/>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#haze)"/>

    <g mask="url(#fading)">${dustTrail()}</g>
    <path d="${SUNNY_SAND}" fill="url(#nearLight)"/>
    <g clip-path="url(#sunny)" fill="none">${ripples()}
      <path d="M812 702C640 726 420 770 -20 812M800 716C620 746 380 806 -20 866" stroke="#6E3030" stroke-width="10" stroke-dasharray="5 4" opacity=".5"/>
    </g>
    <ellipse cx="985" cy="694" rx="250" ry="11" fill="#4A2226" opacity=".7" transform="rotate(-3 985 694)"/>
    <g transform="translate(742 ${698 - 250 * 0.94}) rotate(-3.4 108 250) scale(.94)">${car}</g>
    <g fill="#F3B878">${spray()}</g>
    <path d="M1600 704C1460 690 1300 706 1170 742C1060 774 1090 812 960 842C820 874 800 908 720 1000L650 1080H1600Z" fill="url(#nearShade)"/>
    <path d="M1600 704C1460 690 1300 706 1170 742C1060 774 1090 812 960 842C820 874 800 908 720 1000L650 1080" fill="none" stroke="#FFC98A" stroke-width="3" opacity=".8"/>
    <path d="${shrub(4, 1250, 730, 64)}${shrub(9, 1304, 722, 40)}${shrub(5, 905, 862, 84)}${shrub(6, 1480, 712, 46)}" fill="none" stroke="#351A20" stroke-width="2.4" stroke-linecap="round"/>`,
  )
}

/** The wind's pattern on the sand: broken crests, larger and further apart towards the viewer. */
function ripples(): string {
  const random = randomFrom(23)
  const rows = 50
  return Array.from({ length: rows }, (_, i) => {
    const near = i / rows
    // The power crowds the rows near the crest: half of them lie within the first 152 of 400
    // units.
    const y = 694 + near ** 1.4 * 400
    const crests: string[] = []
    // Starts up to 60 left of the picture, so that the rows don't line up at the edge. In the
    // first row the crests begin 40 to 170 apart, in the last about 148 to 278.
    for (let x = -60 * random(); x < WIDTH; x += 40 + near * 110 + random() * 130) {
      const length = (26 + near * 90) * (0.6 + random())
      // The rows climb to the right with the slope: 96 lower at x = 0, level with y at x = 960.
      // What leaves the sunny sand is cut off by the clip path around them.
      const top = y + 96 - x * 0.1 + (random() - 0.5) * (4 + near * 16)
      // Below zero in about one case of five, where the crest bends the other way.
      const bow = (2 + near * 7) * (random() - 0.2)
      // The q part covers 0.55 of the length and t the other 0.45. As t mirrors the control point,
      // the line swings on smoothly, like a flat S.
      crests.push(
        `M${x.toFixed(0)} ${top.toFixed(1)}q${(length * 0.3).toFixed(0)} ${(-bow).toFixed(1)} ${(length * 0.55).toFixed(0)} ${(-length * 0.05).toFixed(1)}t${(length * 0.45).toFixed(0)} ${(-length * 0.06).toFixed(1)}`,
      )
    }
    // Each row is drawn twice, dark and then light, the light one raised by the line's width: a
    // lit edge above its shadow. The width grows from 1 to about 3.9.
    const width = 1 + near * 3
    return `<path d="${crests.join('')}" stroke="#6B2C2C" stroke-width="${width.toFixed(1)}" opacity=".34"/>
      <path d="${crests.join('')}" stroke="#FFC184" stroke-width="${(width * 0.6).toFixed(1)}" opacity=".3" transform="translate(0 ${(-width).toFixed(1)})"/>`
  }).join('')
}

/** Dry tufts that hold on to a crest. */
function shrub(seed: number, x: number, y: number, height: number): string {
  const random = randomFrom(seed)
  return Array.from({ length: 26 }, () => {
    // Runs from about -0.88 to 1.22, so more blades lean to the right than to the left.
    const lean = (random() - 0.42) * 2.1
    // The further a blade leans, the shorter it gets; at the strongest lean about a third is lost.
    const tall = height * (0.5 + random() * 0.5) * (1 - Math.abs(lean) * 0.28)
    const foot = x + lean * height * 0.1
    return `M${foot.toFixed(1)} ${y}q${(lean * height * 0.12).toFixed(1)} ${(-tall * 0.7).toFixed(1)} ${(lean * height * 0.62).toFixed(1)} ${(-tall).toFixed(1)}`
  }).join('')
}

/** Sand that the rear wheel throws up. */
function spray(): string {
  const random = randomFrom(29)
  return Array.from({ length: 120 }, () => {
    // The power gathers the grains near the wheel: half of them get less than 0.33 of the way.
    const away = random() ** 1.6
    const x = 818 - away * 190
    // The arc is highest at 0.385 of the way, around x = 745, up to 74 above the ground. From 0.77
    // on the sine is zero, and the grains lie low.
    const y = 700 - Math.sin(Math.min(1, away * 1.3) * Math.PI) * 74 * random() - random() * 8 + away * 14
    return `<circle cx="${x.toFixed(0)}" cy="${y.toFixed(0)}" r="${(0.8 + random() * 2.6).toFixed(1)}"/>`
  }).join('')
}

/** Dust that rises behind the car, widens and thins out; it is bright where the sun meets it. */
function dustTrail(): string {
  const random = randomFrom(19)
  // The three layers share these puffs, so shade and light fall on the same cloud.
  const puffs = Array.from({ length: 170 }, (_, i) => {
    const away = (i / 170) ** 1.15
    // From 10 beside the car to at most about 90 at the far end, with a wide spread, so that the
    // trail doesn't look like a cone.
    const radius = 10 + away * 62 * (0.4 + random() * 0.9)
    return {
      x: 830 - away * 760 + (random() - 0.5) * 50,
      y: 712 + away * 40 - radius * 0.5 - random() ** 1.5 * (24 + away * 130),
      radius,
    }
  })
  // Shift and size are parts of a puff's radius. For radius 50 the last layer has circles of 30,
  // moved 33 up and 10 to the right; their tops stand 63 above the puff's centre, those of the
  // first layer 50.
  const layer = (colour: string, opacity: number, shift: number, size: number) =>
    `<g fill="${colour}" opacity="${opacity}" filter="url(#dust)">${puffs
      .map(
        ({ x, y, radius }) =>
          `<circle cx="${(x + radius * shift * 0.3).toFixed(0)}" cy="${(y - radius * shift).toFixed(0)}" r="${(radius * size).toFixed(0)}"/>`,
      )
      .join('')}</g>`
  // From dark to bright: the brightest layer has the smallest circles and must come last to be
  // seen.
  return layer('#CF8654', 0.62, 0, 1) + layer('#E9A869', 0.7, 0.3, 0.84) + layer('#FFE2B0', 0.62, 0.66, 0.6)
}
