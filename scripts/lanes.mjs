// Runs the steps of a test run side by side. Each shows its output whole when it ends; the first that fails ends the run.
import { spawn } from 'node:child_process'
import { constants, setPriority } from 'node:os'
import { root } from './setup.mjs'

/** A little less of the processors than the others get while these want them. */
const BACKGROUND = 4

const running = new Set()

/** Each step has a process group of its own, so that its workers and browsers end with it. */
function signalGroup({ pid }, signal) {
  try {
    process.kill(-pid, signal)
  } catch {
    // All of it has ended.
  }
}

async function endAll() {
  for (const step of running) signalGroup(step, 'SIGTERM')
  for (const end = Date.now() + 5000; running.size > 0 && Date.now() < end; ) {
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  for (const step of running) signalGroup(step, 'SIGKILL')
}

let isOver = false

async function runStep({ title, command, args, env, inBackground = false, showsOutput = true }) {
  const startedAt = Date.now()
  const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : {}
  const child = spawn(command, args, { cwd: root, detached: true, env: { ...process.env, ...colours, ...env } })
  running.add(child)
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
  running.delete(child)
  if (isOver) return
  const seconds = Math.round((Date.now() - startedAt) / 1000)
  console.log(`\n— ${title} (${seconds} s)`)
  if (showsOutput || code !== 0) console.log(Buffer.concat(output).toString().trim())
  if (code === 0) return
  isOver = true
  await endAll()
  console.error(`\n${title}: failed.`)
  process.exit(1)
}

/** The steps of a lane run one after the other, the lanes beside each other. Ends the command when a step fails. */
export async function runLanes(...lanes) {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, async () => {
      isOver = true
      await endAll()
      process.exit(128 + constants.signals[signal])
    })
  }
  await Promise.all(
    lanes.map(async (steps) => {
      for (const step of steps) if (!isOver) await runStep(step)
    }),
  )
  // Where another lane has failed, the run ends as soon as everything is tidied up.
  if (isOver) await new Promise(() => {})
}
