/*
 * Lists the vehicles, terrains and palettes an avatar is composed of. Small builders give the
 * parts of all three layers the same shape, so the options route can list them and the profiles
 * can check a choice without knowing the layer; only the payload differs, a path for the first two
 * and colours for palettes.
 */
import { pathOf } from '../pictures/strokes'
import { VEHICLES } from './vehicles'

/**
 * These objects go to the client nearly as they are, hence the underscore in unlock_text.
 */
const part = (code: string, title: string, payload: Record<string, string>, unlockText = '') => ({
  code,
  title,
  payload,
  unlock_text: unlockText,
})

/**
 * Uses the same strokes as the library's painted pictures. A code without strokes gives an empty
 * path rather than an error.
 */
const vehicle = (code: string, title: string, unlockText?: string) =>
  part(code, title, { path: pathOf(VEHICLES[code] ?? { lines: [], rings: [] }) }, unlockText)

/**
 * The crest has to run from x 0 to x 100: the path then goes down to both lower corners and
 * closes, which makes the line an area that can be filled.
 */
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
