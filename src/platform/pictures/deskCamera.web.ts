import { phoneNow } from '../clock'
import type { Desk } from '../desk'

const FRAMES_PER_SECOND = 10
/** Sky, three ranges of dunes from far to near, with their height in the picture. */
const SKY = ['#7fb2d9', '#f6dcb4']
const DUNES: [color: string, height: number][] = [
  ['#d9a566', 0.5],
  ['#c98a47', 0.62],
  ['#a96a2f', 0.78],
]

/** What a camera would see from the simulated car: dunes that turn with it, and the time, so that no photo is like another. */
export function deskCamera(desk: Desk, facing: 'back' | 'front'): MediaStream {
  const canvas = document.createElement('canvas')
  const [width, height] = [1600, 1200]
  Object.assign(canvas, { width, height })
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D

  function draw(): void {
    const heading = desk.sensors().headingDeg + (facing === 'front' ? 180 : 0)
    const sky = pen.createLinearGradient(0, 0, 0, height)
    for (const [at, color] of SKY.entries()) sky.addColorStop(at * 0.6, color)
    pen.fillStyle = sky
    pen.fillRect(0, 0, width, height)
    for (const [color, top] of DUNES) {
      pen.fillStyle = color
      pen.beginPath()
      pen.moveTo(0, height)
      for (let x = 0; x <= width; x += 20) {
        const angle = ((heading + (x / width) * 60) * Math.PI) / 180
        pen.lineTo(x, height * (top + 0.05 * Math.sin(angle * 9 + top * 40) + 0.03 * Math.sin(angle * 16)))
      }
      pen.lineTo(width, height)
      pen.fill()
    }
    pen.fillStyle = '#fff'
    pen.font = '48px sans-serif'
    pen.fillText(new Date(phoneNow()).toLocaleTimeString('zh-CN'), 60, height - 60)
  }

  draw()
  const stream = canvas.captureStream(FRAMES_PER_SECOND)
  const timer = setInterval(() => {
    draw()
    if (stream.getTracks().every((track) => track.readyState === 'ended')) clearInterval(timer)
  }, 1000 / FRAMES_PER_SECOND)
  return stream
}
