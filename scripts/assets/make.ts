// Draws and computes every picture and sound under assets/:
//
//   npx tsx scripts/assets/make.ts [name …]
//
// With names (`make.ts icon home-desert-offroad`) only those. Needs Chromium and pngquant (`apt install chromium
// pngquant`); the app itself is built from the finished files.

import { writeFileSync } from 'node:fs'
import { desertOffroad } from './desertOffroad'
import { brandRoute, coastRoad, flowerRide, mountainDrive } from './homeRoutes'
import { adaptiveForeground, adaptiveMonochrome, appIcon, splashIcon } from './mark'
import { motorcycleScenic } from './motorcycleScenic'
import { reduceColours, renderAll } from './render'
import { overspeedAlert, toolTick, toolTickLong, waypointDing } from './sounds'

const ICON = { width: 1024, height: 1024 }
/**
 * Has to match the size scene() gives its svg, WIDTH by HEIGHT - CUT_ABOVE: 1600 by 1080 - 80 =
 * 1000.
 */
const COVER = { width: 1600, height: 1000 }
/** The same scene, cut lower. */
const BANNER = { width: 1600, height: 686 }

/**
 * `name` is both the argument that picks a picture and its file name without `.png`. `svg` holds a
 * function, so a picture nobody asked for is not drawn.
 */
const pictures = [
  { name: 'icon', svg: appIcon, ...ICON },
  { name: 'adaptive-icon', svg: adaptiveForeground, ...ICON },
  { name: 'adaptive-icon-monochrome', svg: adaptiveMonochrome, ...ICON },
  { name: 'splash-icon', svg: splashIcon, ...ICON },
  { name: 'home-motorcycle-scenic', svg: motorcycleScenic, ...COVER },
  { name: 'home-desert-offroad', svg: desertOffroad, ...COVER },
  { name: 'home-brand-route', svg: brandRoute, ...BANNER },
  { name: 'home-coast-road', svg: coastRoad, ...COVER },
  { name: 'home-mountain-drive', svg: mountainDrive, ...COVER },
  { name: 'home-flower-ride', svg: flowerRide, ...COVER },
]

const sounds = [
  { name: 'waypoint-ding', wav: waypointDing },
  { name: 'overspeed-alert', wav: overspeedAlert },
  { name: 'tool-tick', wav: toolTick },
  { name: 'tool-tick-long', wav: toolTickLong },
]

const asked = process.argv.slice(2)
/**
 * No arguments means everything. Names are compared whole, so `icon` does not pick
 * `adaptive-icon`, and a name found in neither list writes nothing.
 */
const wanted = ({ name }: { name: string }) => asked.length === 0 || asked.includes(name)

function write(file: string, content: Buffer): void {
  // Resolved from the script's own place, so the working directory does not matter; a file of that
  // name is overwritten.
  writeFileSync(new URL(`../../assets/${file}`, import.meta.url), content)
  console.log(`${file}  ${Math.ceil(content.length / 1024)} kB`)
}

async function make(): Promise<void> {
  for (const { name, wav } of sounds.filter(wanted)) write(`${name}.wav`, wav())

  const drawn = pictures.filter(wanted)
  // The result has to keep the order of `drawn`, because the next step finds the name of each png
  // by its position.
  const files = await renderAll(drawn.map(({ svg, width, height }) => ({ svg: svg(), width, height })))
  files.forEach((png, i) => {
    write(`${drawn[i]?.name}.png`, reduceColours(png))
  })
}

void make()
