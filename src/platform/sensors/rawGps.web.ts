/*
 * Lets the desk's simulated receiver stand in for the native module, with the same calls for
 * listening, starting and asking the status.
 */
import { type Desk, desk } from '../desk'
import type { RawGpsModule } from './rawGps'

const LOST = '和接收机的连接断了，正在重新连接。'

const onDesk = <Point>({ receiver }: Desk): RawGpsModule<Point> => {
  // Listeners may be added before the start; points reach them only while this is true.
  let started = false
  return {
    addListener: (_event, listener) => ({ remove: receiver.watch((point) => started && listener(point as Point)) }),
    async start() {
      if (!receiver.isOn()) throw new Error('没有连上接收机。请确认它开着，就在手机旁边。')
      started = true
    },
    async stop() {
      started = false
    },
    async getStatus() {
      if (!started) return null
      // Started but switched off counts as reconnecting, not as stopped.
      return receiver.isOn() ? { lastError: null } : { state: 'starting', lastError: LOST }
    },
  }
}

/** A browser connects no receiver; the phone on the desk does. */
export const rawGpsBridge = <Point>(): RawGpsModule<Point> | null => desk && onDesk<Point>(desk)
