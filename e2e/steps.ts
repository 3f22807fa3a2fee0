import type { FrameLocator, Locator, Page } from 'playwright-core'

// What people do in the app again and again.

/** A page, or the app inside the desk. */
type Screen = Page | FrameLocator

export function press(screen: Screen, name: string): Promise<void> {
  const button = screen.getByRole('button', { name, exact: true })
  return 'goto' in screen ? button.click() : pressOnDesk(button)
}

/** A sheet that is still coming up has its buttons below the phone, where the desk has some of its own. */
export async function pressOnDesk(target: Locator): Promise<void> {
  await target.scrollIntoViewIfNeeded()
  for (let looks = 0; looks < 40 && !(await isInSight(target)); looks += 1)
    await new Promise((go) => setTimeout(go, 50))
  await target.click()
}

/** Holds it until that brings what it should, however late a busy machine counts the time. */
export async function hold(target: Locator, result: Locator): Promise<void> {
  const { mouse } = target.page()
  await target.hover()
  await mouse.down()
  await result.waitFor()
  await mouse.up()
}

/** Two taps in one place, a sixth of a second apart. What the first one uncovers lies under the second. */
export async function doubleTap(target: Locator): Promise<void> {
  await target.click({ trial: true })
  // By the page's own clock: on a busy machine the second tap of a mouse comes too late to be one.
  await target.evaluate(async (element) => {
    const { x, y, width, height } = element.getBoundingClientRect()
    const tap = () => {
      const hit = document.elementFromPoint(x + width / 2, y + height / 2)
      hit?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
    }
    tap()
    await new Promise((go) => setTimeout(go, 160))
    tap()
  })
}

export const openTab = (screen: Screen, name: string): Promise<void> => screen.getByRole('tab', { name }).click()

/** The demo accounts' shared password, see dev-server/accounts/accounts.ts. */
export const PASSWORD = 'ranvik-demo'

/** Answers the terms sheet. Until it has closed, the browser gives the focus back to what was focused before it. */
export async function agreeToTerms(screen: Screen): Promise<void> {
  await press(screen, '同意并继续')
  await screen.getByText('请阅读并同意以下条款').waitFor({ state: 'detached' })
}

/** From the profile tab's sign-in form to the signed-in profile. */
export async function signIn(screen: Screen, phone: string): Promise<void> {
  await screen.getByPlaceholder('邮箱或手机号').fill(phone)
  await screen.getByPlaceholder('密码', { exact: true }).fill(PASSWORD)
  await press(screen, '继续')
  await agreeToTerms(screen)
  await seeProfile(screen)
}

/** On a new phone: agrees to the privacy policy and signs in, which ends on the profile tab. */
export async function beginSignedIn(screen: Screen, phone = '13800000001'): Promise<void> {
  await press(screen, '同意')
  await openTab(screen, '我的')
  await signIn(screen, phone)
}

/** The rows of a signed-in user's profile tab have come. */
export const seeProfile = (screen: Screen): Promise<void> => screen.getByText('报名资料').waitFor()

/** From the profile tab; the sign-in form comes back. */
export async function signOut(screen: Screen): Promise<void> {
  await openSettings(screen)
  await press(screen, '退出登录')
}

export const openSettings = (screen: Screen): Promise<void> => screen.getByRole('button', { name: /^设置/ }).click()

/** Whether the screen shows it, from its top to its foot. */
export const isInSight = (target: Locator): Promise<boolean> =>
  target.evaluate((element) => {
    const { top, bottom } = element.getBoundingClientRect()
    return top >= 0 && bottom <= window.innerHeight
  })
