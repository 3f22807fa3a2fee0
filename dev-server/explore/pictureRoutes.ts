/*
 * Paints a landscape PNG when it is first asked for and answers later requests for the same scene,
 * seed and size from memory.
 */
import { paint } from '../pictures/landscape'
import { picture, Refusal } from '../wire/answers'
import { open } from '../wire/routes'
import { SCENES } from './pictures'

const painted = new Map<string, Buffer>()

export const explorePictureRoutes = [
  open('GET /media/explore/{scene}-{seed}-{size}.png', {}, ({ params }) => {
    const { scene: name = '', seed = '', size } = params
    const scene = SCENES[name]
    // One to four digits, so Number(seed) below is a whole number from 0 to 9999.
    if (!scene || !/^\d{1,4}$/.test(seed)) throw new Refusal(404, 'no such picture')
    const key = `${name}-${seed}-${size}`
    const [width, height]: [number, number] = size === 'small' ? [240, 160] : [720, 480]
    const bytes = painted.get(key) ?? paint(scene, width, height, Number(seed))
    painted.set(key, bytes)
    return picture(bytes, 'image/png')
  }),
]
