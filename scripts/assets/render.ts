/*
 * Draws each SVG on a page of its own, in one browser that closes even when a picture fails, and
 * returns the PNGs in the order given. reduceColours pipes such a PNG through pngquant.
 */
import { execFileSync } from 'node:child_process'
import { chromium } from 'playwright-core'
import { findBrowser } from '../setup.mjs'

export interface Picture {
  svg: string
  width: number
  height: number
}

/** Draws SVG pictures as PNG files' contents. */
export async function renderAll(pictures: Picture[]): Promise<Buffer[]> {
  const browser = await chromium.launch({ executablePath: findBrowser() })
  try {
    const files: Buffer[] = []
    for (const { svg, width, height } of pictures) {
      const page = await browser.newPage({ viewport: { width, height } })
      // Without these styles the body's margin would shift the picture.
      await page.setContent(`<style>body{margin:0}svg{display:block}</style>${svg}`)
      // Where the SVG paints nothing, the PNG stays transparent instead of white.
      files.push(await page.screenshot({ omitBackground: true }))
      await page.close()
    }
    return files
  } finally {
    await browser.close()
  }
}

/** The same picture in 256 well-chosen colours, a third of the size. */
export const reduceColours = (png: Buffer): Buffer =>
  execFileSync('pngquant', ['--speed', '1', '--strip', '-'], { input: png, maxBuffer: 64 * 1024 * 1024 })
