// The app's sounds, computed sample by sample. Both stay above 700 Hz, where a phone's small speaker is loud and
// the noise of a car is not.

const RATE = 44_100

interface Note {
  /** When it starts and how long it sounds, in seconds. */
  at: number
  length: number
  frequency: number
  level: number
  /** Partials as [multiple of the frequency, level, seconds until it has faded to a third]. */
  partials: [number, number, number][]
}

/** A struck bar: its upper partials fade first, which is what makes it sound like a bell and not like a beep. */
const BELL: Note['partials'] = [
  [1, 1, 0.24],
  [2, 0.32, 0.16],
  [2.76, 0.22, 0.07],
  [5.4, 0.1, 0.03],
]

/** A reed: steady and rich in odd partials, so it cuts through without being loud. */
const REED: Note['partials'] = [
  [1, 1, 9],
  [2, 0.2, 9],
  [3, 0.42, 9],
  [5, 0.16, 9],
]

const ATTACK = 0.004
const RELEASE = 0.02

function play(notes: Note[], seconds: number): Float64Array {
  const samples = new Float64Array(Math.round(seconds * RATE))
  for (const note of notes) {
    const start = Math.round(note.at * RATE)
    const count = Math.min(Math.round(note.length * RATE), samples.length - start)
    for (let i = 0; i < count; i++) {
      const t = i / RATE
      const edge = Math.min(1, t / ATTACK, (note.length - t) / RELEASE)
      let value = 0
      for (const [multiple, level, fade] of note.partials) {
        value += level * Math.exp(-t / fade) * Math.sin(2 * Math.PI * note.frequency * multiple * t)
      }
      samples[start + i] = (samples[start + i] ?? 0) + value * note.level * edge
    }
  }
  return samples
}

/** 16-bit mono WAV with its loudest sample at `peak`. */
function wav(samples: Float64Array, peak: number): Buffer {
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  const file = Buffer.alloc(44 + samples.length * 2)
  file.write('RIFF', 0)
  file.writeUInt32LE(36 + samples.length * 2, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(RATE, 24)
  file.writeUInt32LE(RATE * 2, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(samples.length * 2, 40)
  samples.forEach((sample, i) => {
    file.writeInt16LE(Math.round((sample / loudest) * peak * 32_767), 44 + i * 2)
  })
  return file
}

/** Two rising notes, a fourth apart: "passed". */
export function waypointDing(): Buffer {
  const notes: Note[] = [
    { at: 0, length: 0.5, frequency: 1318.5, level: 0.8, partials: BELL },
    { at: 0.11, length: 0.72, frequency: 1760, level: 1, partials: BELL },
  ]
  return wav(play(notes, 0.84), 0.9)
}

/** Three quick pairs, high and low: urgent, and over before it annoys. */
export function overspeedAlert(): Buffer {
  const notes: Note[] = [0, 0.3, 0.6].flatMap((at) => [
    { at, length: 0.11, frequency: 1174.7, level: 1, partials: REED },
    { at: at + 0.12, length: 0.11, frequency: 880, level: 0.9, partials: REED },
  ])
  return wav(play(notes, 0.86), 0.75)
}

/** One stroke on a small bar: short enough to tell where the second begins. */
export function toolTick(): Buffer {
  return wav(play([{ at: 0, length: 0.07, frequency: 2093, level: 1, partials: BELL }], 0.07), 0.85)
}

/** A steady tone that begins with the minute. */
export function toolTickLong(): Buffer {
  return wav(play([{ at: 0, length: 0.62, frequency: 1568, level: 1, partials: REED }], 0.64), 0.8)
}
