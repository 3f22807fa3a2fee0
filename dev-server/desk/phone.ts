import { byId, choice } from './controls'
import type { Words } from './words'

const SIZES: Record<'small' | 'phone' | 'tablet', { width: number; height: number; label: Words }> = {
  small: { width: 360, height: 640, label: ['小屏', 'Small'] },
  phone: { width: 390, height: 844, label: ['手机', 'Phone'] },
  tablet: { width: 820, height: 1180, label: ['平板', 'Tablet'] },
}
type Size = keyof typeof SIZES

const STATUS_BAR = 30
/** Room for the frame and for the buttons below it. */
const AROUND = { width: 24, height: 84 }

/** The app in its frame: how large the screen is, and whether the app runs. */
export function phone() {
  const frame = byId('phone')
  const app = byId<HTMLIFrameElement>('app')
  const home = byId<HTMLButtonElement>('open-app')
  let size: Size = 'phone'

  function resize(): void {
    const scene = frame.parentElement as HTMLElement
    const { width, height } = SIZES[size]
    const scale = Math.min(
      1,
      (scene.clientWidth - AROUND.width) / width,
      (scene.clientHeight - AROUND.height) / (height + STATUS_BAR),
    )
    frame.style.width = `${width}px`
    frame.style.height = `${height + STATUS_BAR}px`
    frame.style.transform = scale < 1 ? `scale(${scale})` : ''
    // A scaled element still takes its full room.
    frame.style.margin = `${((scale - 1) * (height + STATUS_BAR)) / 2}px ${((scale - 1) * width) / 2}px`
  }

  const showHome = (shown: boolean) => {
    home.hidden = !shown
    app.hidden = shown
  }

  const open = (path = '/') => {
    showHome(false)
    app.src = path
  }

  /** Takes the page away at once, as the system does with an app. */
  const kill = () => {
    showHome(true)
    app.src = 'about:blank'
  }

  // An app that ends itself leaves an empty page.
  app.addEventListener('load', () => showHome(app.contentWindow?.location.href === 'about:blank'))

  const reload = () => (app.hidden ? open() : app.contentWindow?.location.reload())

  const show = choice(
    'size',
    Object.entries(SIZES).map(([key, { label }]) => [key as Size, label]),
    (next) => {
      size = next
      resize()
    },
  )
  show(size)
  resize()
  addEventListener('resize', resize)
  home.addEventListener('click', () => open())
  byId('reload').addEventListener('click', reload)
  byId('kill').addEventListener('click', kill)
  return { open, kill, reload, isClosed: () => app.hidden === true }
}
