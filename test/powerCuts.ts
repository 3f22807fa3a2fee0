import { existsSync, statSync, truncateSync } from 'node:fs'
import { at } from './platform/files'

/** What the system takes to bring a text to the disk. Names and deletions are there at once, which is the worst case. */
const WRITE_BACK_MS = 30_000

/** Remembers when which part of a file was written, and takes from the files what a power cut would. */
export class PowerCuts {
  /** `now` is a clock that nobody sets. */
  constructor(private readonly now = () => Date.now()) {}

  private readonly lengths = new Map<string, { time: number; length: number }[]>()

  written(path: string): void {
    if (!existsSync(at(path))) return
    this.lengths.set(path, [{ time: this.now(), length: statSync(at(path)).size }])
  }

  appended(path: string, text: string): void {
    const { size } = statSync(at(path))
    // What is not known here was there before the last cut.
    const known = this.lengths.get(path) ?? [{ time: 0, length: size - Buffer.byteLength(text) }]
    this.lengths.set(path, [...known, { time: this.now(), length: size }])
  }

  moved(from: string, to: string): void {
    const known = this.lengths.get(from)
    if (known) this.lengths.set(to, known)
    else this.lengths.delete(to)
    this.lengths.delete(from)
  }

  happen(): void {
    for (const [path, lengths] of this.lengths) {
      const settled = lengths.filter(({ time }) => time <= this.now() - WRITE_BACK_MS).at(-1)?.length ?? 0
      if (existsSync(at(path))) truncateSync(at(path), settled)
    }
    this.lengths.clear()
  }
}
