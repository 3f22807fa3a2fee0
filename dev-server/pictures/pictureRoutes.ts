/*
 * Serves the demo pictures as PNG files, painting each on its first request and answering later
 * ones from memory. The route looks into the map first; on a miss the first half of the name picks
 * a cover or an avatar's scene, and the painter turns that into bytes.
 */
import { COVERS, LIBRARY } from '../profile/avatarLibrary'
import { picture, Refusal } from '../wire/answers'
import { open } from '../wire/routes'
import { paint } from './landscape'

/**
 * Kept by the whole name, so 'land-sand.small' and 'land-sand.large' are two entries.
 */
const painted = new Map<string, Buffer>()

/** The same name always gives the same picture, painted when it is first asked for. */
function paintByName(name: string): Buffer {
  const [id = '', size] = name.split('.')
  const avatar = LIBRARY.findIndex((item) => item.id === id)
  const cover = COVERS[id]
  if (cover) return paint(cover, 840, 472, 4)
  const scene = LIBRARY[avatar]?.scene
  if (!scene) throw new Refusal(404, 'no such picture')
  // 'small' gives 180 pixels a side; another size, or none, gives 420.
  const side = size === 'small' ? 180 : 420
  return paint(scene, side, side, avatar)
}

export const pictureRoutes = [
  open('GET /media/{name}.png', {}, ({ params }) => {
    const name = params.name ?? ''
    const bytes = painted.get(name) ?? paintByName(name)
    painted.set(name, bytes)
    return picture(bytes, 'image/png')
  }),
]
