import { readFileSync } from 'node:fs'

// The app's own sounds one after the other, for the tutorial that tells them apart.

const HEADER_BYTES = 44
const PAUSE_S = 1.2
const TIMES = 3

const fileOf = (name: string) => readFileSync(`${import.meta.dirname ?? __dirname}/../../assets/${name}.wav`)

/** All of them are recorded alike, so that one header fits the whole. */
export function soundLesson(): Buffer {
  const sounds = ['waypoint-ding', 'overspeed-alert', 'tool-tick', 'tool-tick-long'].map(fileOf)
  const [first] = sounds
  if (!first) throw new Error('there are no sounds')
  const pause = Buffer.alloc(2 * Math.round((first.readUInt32LE(28) * PAUSE_S) / 2))
  const samples = Buffer.concat(
    sounds.flatMap((sound) => Array.from({ length: TIMES }, () => [sound.subarray(HEADER_BYTES), pause]).flat()),
  )
  const header = Buffer.from(first.subarray(0, HEADER_BYTES))
  header.writeUInt32LE(HEADER_BYTES - 8 + samples.length, 4)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}

export const lengthOf = (wav: Buffer): number => (wav.length - HEADER_BYTES) / wav.readUInt32LE(28)
