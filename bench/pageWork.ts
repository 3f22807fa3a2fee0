import type { Page } from 'playwright-core'

export interface PageWork {
  /** What the page's scripts took, in ms. */
  scriptMs: number
  /** The longest time for which the page couldn't answer a finger, in ms. */
  longestTaskMs: number
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Processor time in µs. */
  tdur?: number
  args?: { name?: string }
}

/** Measures the page's main thread in processor time, which other programs on the machine don't change. */
export async function workDuring(page: Page, act: () => Promise<void>): Promise<PageWork> {
  const browser = page.context().browser()
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const scriptMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? 0)
  }
  await browser?.startTracing(page, { categories: ['toplevel', 'disabled-by-default-devtools.timeline'] })
  const before = await scriptMs()
  await act()
  const after = await scriptMs()
  const trace = await browser?.stopTracing()
  await session.detach()
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(trace?.toString('utf8') ?? '{"traceEvents":[]}')
  const mains = new Set(
    traceEvents
      .filter(({ name, args }) => name === 'thread_name' && args?.name === 'CrRendererMain')
      .map(({ pid, tid }) => `${pid} ${tid}`),
  )
  const tasks = traceEvents.filter(({ name, pid, tid }) => /RunTask$/.test(name) && mains.has(`${pid} ${tid}`))
  if (tasks.length === 0) throw new Error('The trace holds no tasks')
  return {
    scriptMs: after - before,
    longestTaskMs: tasks.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur / 1000), 0),
  }
}
