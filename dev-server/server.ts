import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { answerApi } from './api'
import { Moods } from './moods'
import { DevState } from './state'

export interface DevServer {
  /** Without a slash at the end. */
  url: string
  state: DevState
  moods: Moods
  close(): Promise<void>
}

interface Options {
  /** 0 takes any free one. */
  port: number
  /** The folder of a browser build, served at "/". */
  webRoot?: string
  /** Whether SMS codes are printed. */
  quiet?: boolean
}

/** Starts a server of one's own, reachable from this machine only. Rejects when the port is taken. */
export async function startDevServer({ port, quiet = true }: Options): Promise<DevServer> {
  const state = new DevState(quiet ? () => {} : (line) => console.log(line))
  const moods = new Moods()

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url ?? '/', 'http://localhost')
    // Each request has a connection of its own: browsers silently repeat a request whose reused connection broke,
    // which would hide a lost answer.
    response.shouldKeepAlive = false
    // The app may be served from another port while it is being developed.
    response.setHeader('access-control-allow-origin', '*')
    if (request.method === 'OPTIONS') {
      response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE')
      response.setHeader('access-control-allow-headers', 'authorization, content-type')
      response.writeHead(204).end()
    } else await answerApi(request, response, url, { state, moods })
  }

  const server = createServer((request, response) => {
    handle(request, response).catch((error: unknown) => {
      // A client that went away while it was sending is none of the server's faults.
      if (!request.destroyed) console.error(error)
      response.destroy()
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', resolve)
  })

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    state,
    moods,
    close: () =>
      new Promise((resolve, reject) => {
        server.close((error) => (error ? reject(error) : resolve()))
        server.closeAllConnections()
      }),
  }
}
