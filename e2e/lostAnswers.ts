import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { beginSignedIn, newPhone, openApp, server } from './app'

// The worst that a weak network does to a change: the server has it, and the phone never hears of it.

interface Change {
  method?: 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** A part of the path of the request that makes the change. */
  path: string | RegExp
}

/** How the app speaks of a change that wasn't made. */
const FAILURE = /网络不通|网络不好|请求超时|没有成功|没有.{1,4}成功|没发出去|失败|稍后(再试|重试)/

/** Makes a change whose answer is lost, once. Then the page has to show what the server has, and nothing else. */
export async function loseAnswer(
  page: Page,
  { method = 'POST', path }: Change,
  act: () => Promise<unknown>,
  seeTruth: () => Promise<unknown>,
): Promise<void> {
  server.moods.loseAnswer({ method, path, times: 1 })
  await act()
  await expect.poll(() => server.moods.list()).toEqual([])
  await seeTruth()
  await expect.poll(() => page.getByText(FAILURE).allTextContents()).toEqual([])
}

export async function signedIn(phone: string): Promise<Page> {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, phone)
  return page
}

/** Not in the pages that lie below. */
export const text = (page: Page, words: string | RegExp): Promise<void> =>
  page.getByText(words).filter({ visible: true }).first().waitFor()

export const button = (page: Page, name: string | RegExp): Promise<void> =>
  page.getByRole('button', { name }).first().waitFor()

export const fill = (page: Page, name: string, words: string): Promise<void> =>
  page.getByRole('textbox', { name, exact: true }).fill(words)
