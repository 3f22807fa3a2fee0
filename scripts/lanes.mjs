// Runs the steps of a test run side by side. One that passes is a line; what failed stands at the end, with all it said.
import { spawn } from 'node:child_process'
import { constants, setPriority } from 'node:os'
import { stripVTControlCharacters } from 'node:util'
import { root } from './setup.mjs'

/** A little less of the processors than the others get while these want them. */
const BACKGROUND = 4

/** How a runner says what it has run: "Tests  1234 passed (1234)". */
const COUNTS = /^\s*(Test Files|Test Suites|Tests)\b.*\d/

/** The steps at work, with their processes. */
const running = new Map()

/** Each step has a process group of its own, so that its workers and browsers end with it. */
function signalGroup({ pid }, signal) {
  try {
    process.kill(-pid, signal)
  } catch {
    // All of it has ended.
  }
}

async function end(steps) {
  const left = () => steps.filter((step) => running.has(step)).map((step) => running.get(step))
  for (const child of left()) signalGroup(child, 'SIGTERM')
  for (const limit = Date.now() + 5000; left().length > 0 && Date.now() < limit; ) {
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  for (const child of left()) signalGroup(child, 'SIGKILL')
}

/** Gives whether the step passed, and everything that it said. */
async function runStep(step) {
  const { command, args, env, inBackground = false } = step
  const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1', FORCE_COLOR: undefined }
  const child = spawn(command, args, {
    cwd: root,
    detached: true,
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { ...process.env, ...colours, ...env },
  })
  running.set(step, child)
  if (inBackground && child.pid) setPriority(child.pid, BACKGROUND)
  const output = []
  child.stdout.on('data', (part) => output.push(part))
  child.stderr.on('data', (part) => output.push(part))
  const code = await new Promise((resolve) => {
    child.on('error', (error) => {
      output.push(Buffer.from(String(error)))
      resolve(1)
    })
    child.on('close', resolve)
  })
  // A worker may outlast the process that began it.
  signalGroup(child, 'SIGKILL')
  running.delete(step)
  return { passed: code === 0, output: Buffer.concat(output).toString().trim() }
}

/**
 * The steps of a lane run one after the other, the lanes beside each other. Once a step has failed the command ends, but
 * not before the quick ones have had their say.
 */
export async function runLanes(...lanes) {
  const failed = []
  const cutShort = []
  const counts = []
  let isInterrupted = false
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, async () => {
      isInterrupted = true
      await end([...running.keys()])
      process.exit(128 + constants.signals[signal])
    })
  }

  async function take(step) {
    if (failed.length > 0 && !step.isQuick) return cutShort.push(step.title)
    const startedAt = Date.now()
    const { passed, output } = await runStep(step)
    if (isInterrupted) await new Promise(() => {})
    if (!passed && failed.length > 0 && !step.isQuick) return cutShort.push(step.title)

    console.log(`${passed ? '✓' : '✗'} ${step.title} (${Math.round((Date.now() - startedAt) / 1000)} s)`)
    const lines = stripVTControlCharacters(output).split('\n')
    const counted = lines.filter((line) => COUNTS.test(line))
    if (passed && counted.length > 0) counts.push('', step.title, ...counted)
    if (!passed) {
      failed.push({ title: step.title, output })
      await end([...running.keys()].filter((other) => !other.isQuick))
    }
  }
  await Promise.all(
    lanes.map(async (steps) => {
      for (const step of steps) await take(step)
    }),
  )

  for (const line of counts) console.log(line)
  if (failed.length === 0) return console.log('\nAll passed.')
  if (cutShort.length > 0) console.log(`\nNot run to the end: ${cutShort.join(', ')}.`)
  for (const { title, output } of failed) console.log(`\n— ${title}\n${output}`)
  console.log(`\nFailed: ${failed.map(({ title }) => title).join(', ')}.`)
  process.exitCode = 1
}
