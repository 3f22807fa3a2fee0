/*
 * Sends requests over Node's HTTP client and gathers each answer whole in memory. The caller gets
 * a promise and a cancel function at once, while the request is still under way. Whether the phone
 * is connected is looked up as each request starts, redirects included, since those go through the
 * same function again.
 */
import { type IncomingMessage, request } from 'node:http'
import { URL } from 'node:url'
import { phone } from './phone'

// The phone's way into the network.

export interface HttpAnswer {
  url: string
  status: number
  statusText: string
  headers: [string, string][]
  bytes: Uint8Array
  redirected: boolean
}

export interface Download {
  /** Null when it was cancelled. */
  answer: Promise<HttpAnswer | null>
  cancel(): void
}

interface Sent {
  method?: string
  headers?: object
  body?: Uint8Array | null
}

/**
 * Node lists names and values in turn, so six raw entries become three pairs, and a repeated
 * header keeps a pair for each time.
 */
const headersOf = ({ rawHeaders }: IncomingMessage): [string, string][] =>
  Array.from({ length: rawHeaders.length / 2 }, (_, index) => [
    rawHeaders[2 * index] as string,
    rawHeaders[2 * index + 1] as string,
  ])

export const download = (url: string, headers?: object): Download => send(url, { headers })

export function send(url: string, sent: Sent, redirected = false): Download {
  let cancel = () => {}
  const answer = new Promise<HttpAnswer | null>((resolve, reject) => {
    if (!phone.connected) return reject(new Error('Unable to resolve host: No address associated with hostname'))
    const { method = 'GET', headers, body } = sent
    const call = request(url, { method, headers: { ...headers }, agent: false }, (response) => {
      const parts: Uint8Array[] = []
      response.on('data', (part) => parts.push(part))
      response.on('error', reject)
      response.on('end', () => {
        const { statusCode: status = 0, statusMessage: statusText = '', headers } = response
        if (status >= 300 && status <= 399 && headers.location) {
          const next = send(new URL(headers.location, url).href, { headers: sent.headers }, true)
          // From here on the caller's cancel has to reach the new request, as the old one has
          // ended.
          cancel = next.cancel
          next.answer.then(resolve, reject)
          return
        }
        const bytes = new Uint8Array(Buffer.concat(parts))
        resolve({ url, status, statusText, headers: headersOf(response), bytes, redirected })
      })
    })
    cancel = () => {
      // Resolving first settles the answer as null, so an error from the destroyed call can no
      // longer reject it.
      resolve(null)
      call.destroy()
    }
    call.on('error', reject)
    call.end(body ?? undefined)
  })
  return { answer, cancel: () => cancel() }
}
