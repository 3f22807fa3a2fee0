import { pathOf, type Strokes } from '../pictures/strokes'

export const VEHICLES: Record<string, Strokes> = {
  offroad: {
    lines: [
      [
        [25.5, 70],
        [18, 70],
        [18, 56],
        [35, 53],
        [43, 41],
        [70, 41],
        [76, 54],
        [83, 56],
        [83, 70],
        [76.5, 70],
      ],
      [
        [42.5, 70],
        [59.5, 70],
      ],
      [
        [46, 53],
        [50, 47],
        [57, 47],
        [57, 53],
        [46, 53],
      ],
      [
        [63, 47],
        [63, 53],
        [70, 53],
        [67, 47],
        [63, 47],
      ],
      [
        [47, 36],
        [67, 36],
      ],
    ],
    rings: [
      [34, 70, 8.5],
      [68, 70, 8.5],
    ],
  },
  moto: {
    lines: [
      [
        [27, 67],
        [40, 52],
        [60, 52],
        [73, 67],
      ],
      [
        [73, 67],
        [64, 45],
        [58, 42],
      ],
      [
        [30, 47],
        [46, 47],
        [52, 52],
      ],
      [
        [40, 52],
        [48, 67],
        [60, 52],
      ],
    ],
    rings: [
      [27, 67, 11],
      [73, 67, 11],
    ],
  },
  bike: {
    lines: [
      [
        [29, 66],
        [41, 46],
        [62, 46],
        [49, 66],
        [29, 66],
      ],
      [
        [49, 66],
        [39, 41],
      ],
      [
        [34, 41],
        [44, 41],
      ],
      [
        [71, 66],
        [60, 39],
        [67, 37],
      ],
    ],
    rings: [
      [29, 66, 12],
      [71, 66, 12],
    ],
  },
  camper: {
    lines: [
      [
        [24.5, 70],
        [16, 70],
        [16, 36],
        [70, 36],
        [70, 48],
        [84, 58],
        [84, 70],
        [77.5, 70],
      ],
      [
        [41.5, 70],
        [60.5, 70],
      ],
      [
        [25, 45],
        [42, 45],
        [42, 55],
        [25, 55],
        [25, 45],
      ],
      [
        [52, 70],
        [52, 45],
        [61, 45],
        [61, 62],
      ],
    ],
    rings: [
      [33, 70, 8.5],
      [69, 70, 8.5],
    ],
  },
  hiker: {
    lines: [
      [
        [50, 36],
        [47, 55],
        [56, 66],
        [58, 80],
      ],
      [
        [47, 55],
        [41, 67],
        [34, 79],
      ],
      [
        [50, 40],
        [58, 50],
        [66, 49],
      ],
      [
        [66, 43],
        [70, 80],
      ],
      [
        [47, 37],
        [39, 38],
        [37, 53],
        [45, 54],
      ],
    ],
    rings: [[52, 26, 6]],
  },
  truck: {
    lines: [
      [
        [21, 70],
        [14, 70],
        [14, 34],
        [60, 34],
        [60, 70],
        [37, 70],
      ],
      [
        [60, 44],
        [75, 44],
        [84, 57],
        [84, 70],
        [80, 70],
      ],
      [
        [64, 70],
        [60, 70],
      ],
      [
        [67, 57],
        [67, 50],
        [73, 50],
        [77, 57],
        [67, 57],
      ],
    ],
    rings: [
      [29, 70, 8],
      [72, 70, 8],
    ],
  },
}

const part = (code: string, title: string, payload: Record<string, string>, unlockText = '') => ({
  code,
  title,
  payload,
  unlock_text: unlockText,
})

const vehicle = (code: string, title: string, unlockText?: string) =>
  part(code, title, { path: pathOf(VEHICLES[code] ?? { lines: [], rings: [] }) }, unlockText)

const terrain = (code: string, title: string, crest: string, unlockText?: string) =>
  part(code, title, { path: `${crest} L100 100 L0 100 Z` }, unlockText)

const palette = (code: string, title: string, sky: string, sun: string, ground: string, unlockText?: string) =>
  part(code, title, { sky, sun, ground }, unlockText)

/** What an avatar is composed of. Parts with an unlocking text have to be earned. */
export const AVATAR_PARTS = {
  vehicle: [
    vehicle('offroad', '越野车'),
    vehicle('moto', '摩托车'),
    vehicle('bike', '山地车'),
    vehicle('camper', '房车'),
    vehicle('hiker', '徒步'),
    vehicle('truck', '拉力卡车', '完成一场拉力赛后解锁'),
  ],
  terrain: [
    terrain('dunes', '沙丘', 'M0 72 C16 60 30 58 46 68 C60 77 78 74 100 60'),
    terrain(
      'yadan',
      '雅丹',
      'M0 74 L8 74 L12 57 L29 57 L34 74 L47 74 L51 64 L61 64 L65 74 L74 74 L79 52 L93 52 L97 74 L100 74',
    ),
    terrain('peaks', '雪山', 'M0 74 L16 54 L26 64 L43 40 L56 60 L69 47 L86 67 L100 58'),
    terrain('grass', '草原', 'M0 70 C26 58 62 60 100 72'),
    terrain(
      'forest',
      '胡杨林',
      'M0 74 L5 60 L10 74 L16 54 L23 74 L29 62 L34 74 L66 74 L72 58 L78 74 L85 52 L92 74 L97 64 L100 72',
    ),
    terrain(
      'coast',
      '海岸',
      'M0 68 C10 64 16 72 26 68 C36 64 42 72 52 68 C62 64 68 72 78 68 C88 64 94 72 100 68',
      '到过一片海后解锁',
    ),
  ],
  palette: [
    palette('dusk', '落日', '#FF5A1F', '#FFE3D3', '#3A1405'),
    palette('dawn', '清晨', '#E9A178', '#FFF1D0', '#5A3446'),
    palette('noon', '晴空', '#3F8FC4', '#FFF4C2', '#24463A'),
    palette('storm', '沙暴', '#C08A4A', '#F6DDB0', '#563716'),
    palette('night', '星夜', '#232B5C', '#F2E8C6', '#0D1126'),
    palette('aurora', '极光', '#14545A', '#A9F0C8', '#08211F', '在高纬度过一夜后解锁'),
  ],
}
