/*
 * Relays the native bridge's points to subscribers, with each time brought into the present
 * period, and keeps a status beside them. Every start registers a listener of its own and compares
 * it with the shared one after waiting, so a start that was stopped or overtaken no longer touches
 * its successor.
 */
import { createEmitter } from '@/platform/emitter'
import { rawGpsBridge } from '@/platform/sensors/rawGps'
import type { SourcePoint } from '../trackPoint'
import { inPresentPeriod } from './deviceTime'
import { buildStatus, type GpsSource, type SourceStatus } from './gpsSource'

const MODE = 'nmea_direct'

/** Ready-made points of an outside GPS receiver, relayed by the app's native module. */
export function createRawDirectGpsSource(): GpsSource {
  const bridge = rawGpsBridge<SourcePoint>()
  const { emit, subscribe } = createEmitter<SourcePoint>()
  let status: SourceStatus = buildStatus(MODE)
  let listener: { remove(): void } | null = null

  const setStatus = (changes: Partial<SourceStatus>) => {
    status = { ...status, ...changes }
  }
  const stopListening = () => {
    listener?.remove()
    listener = null
  }

  return {
    mode: MODE,
    async start() {
      if (!bridge?.start) {
        const lastError = '当前构建还没有接入原生直连 GPS 桥接模块。'
        setStatus({ state: 'unsupported', started: false, lastError })
        throw new Error(lastError)
      }
      setStatus({ state: 'starting', lastError: null })
      // With the listener of an earlier start still registered, each point would be emitted twice.
      stopListening()
      const own = bridge.addListener('RanvikRawDirectPoint', (sent) => {
        // Outside receivers are often old ones.
        const point = { ...sent, device_time: inPresentPeriod(sent.device_time) }
        setStatus({
          state: 'running',
          started: true,
          connectionHint: 'native-stream',
          lastPointTime: point.device_time,
          lastError: null,
        })
        emit(point)
      })
      listener = own
      try {
        // Finding the receiver may take a while, in which the source may be stopped or started anew.
        await bridge.start()
      } catch (error) {
        if (listener === own) stopListening()
        throw error
      }
      // After a stop `listener` is null, and after a newer start it is another one; a late success
      // then leaves the status alone.
      if (listener === own) setStatus({ state: 'running', started: true, connectionHint: 'native-stream' })
    },
    async stop() {
      stopListening()
      await bridge?.stop?.()
      setStatus({ state: 'stopped', started: false })
    },
    // The bridge's fields override the ones kept here, and an answer of null changes nothing.
    // `mode` comes last so that it can't be replaced.
    getStatus: async () => ({ ...status, ...(await bridge?.getStatus?.()), mode: MODE }),
    subscribe,
  }
}
