import type { Page } from 'playwright-core'

export interface PageWork {
  /** What the page's scripts took, in ms. */
  scriptMs: number
  /** The longest time for which the page couldn't answer a finger, in ms. */
  longestTaskMs: number
}

/** A stretch of work of the page's main thread, in ms. */
export interface Task {
  startMs: number
  /** Processor time. */
  workMs: number
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** In µs. */
  ts: number
  /** Processor time in µs. */
  tdur?: number
  args?: { name?: string }
}

/**
 * What the page's main thread does meanwhile, in processor time, which other programs on the machine hardly change. With
 * the moments at which the page called `performance.mark`.
 */
export async function tasksDuring(
  page: Page,
  act: () => Promise<void>,
): Promise<{ tasks: Task[]; marks: Record<string, number> }> {
  const browser = page.context().browser()
  await browser?.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] })
  await act()
  const trace = await browser?.stopTracing()
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(trace?.toString('utf8') ?? '{"traceEvents":[]}')
  const mains = new Set(
    traceEvents
      .filter(({ name, args }) => name === 'thread_name' && args?.name === 'CrRendererMain')
      .map(({ pid, tid }) => `${pid} ${tid}`),
  )
  const own = traceEvents.filter(({ pid, tid }) => mains.has(`${pid} ${tid}`))
  const tasks = own
    .filter(({ name, tdur }) => /RunTask$/.test(name) && tdur !== undefined)
    .map(({ ts, tdur = 0 }) => ({ startMs: ts / 1000, workMs: tdur / 1000 }))
  if (tasks.length === 0) throw new Error('The trace holds no tasks')
  return { tasks, marks: Object.fromEntries(own.map(({ name, ts }) => [name, ts / 1000])) }
}

export const longestOf = (tasks: readonly Task[]): number => Math.max(0, ...tasks.map(({ workMs }) => workMs))

export async function workDuring(page: Page, act: () => Promise<void>): Promise<PageWork> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const scriptMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? 0)
  }
  const before = await scriptMs()
  const { tasks } = await tasksDuring(page, act)
  const after = await scriptMs()
  await session.detach()
  return { scriptMs: after - before, longestTaskMs: longestOf(tasks) }
}
