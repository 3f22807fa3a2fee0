/*
 * Tells the app about the phone's connection and carries out its fetches. A request object is
 * built around a response object; starting it sends the call and, once the whole answer is there,
 * puts it into that response, whose members read from it. Both halves depend on the same connected
 * flag of the phone.
 */
import { type Download, type HttpAnswer, send } from './http'
import { expo, nativeModule } from './nativeModules'
import { phone } from './phone'
import { answering } from './run'

/**
 * The default is worked out at each call. While connected, state(false) gives isConnected true but
 * isInternetReachable false.
 */
const state = (isInternetReachable = phone.connected) => ({
  type: phone.connected ? phone.network : 'NONE',
  isConnected: phone.connected,
  isInternetReachable,
})

const status = nativeModule('ExpoNetwork', { getNetworkStateAsync: async () => state() })

/** Without it every connection fails at once. */
export function setConnected(connected: boolean): void {
  // This comes before the events because state() reads it.
  phone.connected = connected
  // A new connection is told before the phone has tried it.
  if (connected) status.emit('onNetworkStateChanged', state(false))
  status.emit('onNetworkStateChanged', state())
}

const ANSWER = Symbol('answer')

interface RequestSettings {
  headers?: [string, string][]
  method?: string
}

class NativeResponse extends expo.SharedObject {
  /**
   * Null until start has finished; till then status is -1 and the texts are empty.
   */
  [ANSWER]: HttpAnswer | null = null
  get _rawHeaders() {
    return this[ANSWER]?.headers ?? []
  }
  get status() {
    return this[ANSWER]?.status ?? -1
  }
  get statusText() {
    return this[ANSWER]?.statusText ?? ''
  }
  get url() {
    return this[ANSWER]?.url ?? ''
  }
  get redirected() {
    return this[ANSWER]?.redirected ?? false
  }
  startStreaming = async () => this[ANSWER]?.bytes
  cancelStreaming() {}
  arrayBuffer = async () => this[ANSWER]?.bytes.buffer
  text = async () => Buffer.from(this[ANSWER]?.bytes ?? []).toString()
}

class NativeRequest extends expo.SharedObject {
  private sent: Download | null = null

  constructor(private response: NativeResponse) {
    super()
  }

  start = answering(async (url: string, { headers = [], method }: RequestSettings, body: Uint8Array | null) => {
    this.sent = send(url, { method, headers: Object.fromEntries(headers), body })
    const answer = await this.sent.answer
    // A cancelled download resolves to null, which becomes a rejection here, and the response
    // stays unfilled.
    if (!answer) throw new Error('The request was canceled')
    this.response[ANSWER] = answer
  })

  cancel = () => this.sent?.cancel()
}

nativeModule('ExpoFetchModule', { NativeRequest, NativeResponse })
