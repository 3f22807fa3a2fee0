import { encodeIndexedPng } from '../pictures/png'
import { picture, Refusal } from '../wire/answers'
import { signedIn } from '../wire/routes'
import { paintGround, paintLabels } from './tilePainter'

// Map tiles of a country that never was, with the demo routes in it: "vec" is the ground, "cva" the texts over it.

const LAYERS = { vec: paintGround, cva: paintLabels }
const MAX_ZOOM = 18

/** Some 12 KB each: a few screens full at every zoom. */
const TILES_KEPT = 4000
const painted = new Map<string, Buffer>()

export const tileRoutes = [
  signedIn('GET /api/explore/v1/map-tiles/{layer}/{z}/{x}/{y}', {}, ({ params }) => {
    const { layer = '' } = params
    const paint = LAYERS[layer as keyof typeof LAYERS]
    const [z, x, y] = [params.z, params.x, params.y].map(Number) as [number, number, number]
    const edge = 2 ** z
    const isTile = [z, x, y].every((value) => Number.isInteger(value) && value >= 0) && z <= MAX_ZOOM
    if (!paint || !isTile || x >= edge || y >= edge) throw new Refusal(404, 'no such tile')

    const key = `${layer}/${z}/${x}/${y}`
    const bytes = painted.get(key) ?? encodeIndexedPng(256, 256, paint(z, x, y))
    painted.delete(key)
    painted.set(key, bytes)
    const [oldest] = painted.keys()
    if (painted.size > TILES_KEPT && oldest) painted.delete(oldest)
    return picture(bytes, 'image/png')
  }),
]
