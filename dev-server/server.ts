import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { resolve } from 'node:path'
import { answerApi } from './api'
import { devApi } from './devApi'
import { answerLoginPage, LOGIN_PAGE_PATH } from './loginPage'
import { Moods } from './moods'
import { relayTo } from './relay'
import { site } from './site'
import { DevState } from './state'
import { WEB_PAGES } from './webPages'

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
  /** The address of a bundler that serves the app instead, while it is being developed. */
  bundler?: string
  /** Whether the SMS codes stay unprinted. */
  quiet?: boolean
}

/** Starts a server of one's own, reachable from this machine only. Rejects when the port is taken. */
export async function startDevServer({ port, webRoot, bundler, quiet = true }: Options): Promise<DevServer> {
  const state = new DevState(quiet ? () => {} : (line) => console.log(line))
  const moods = new Moods()
  const answerDev = devApi(state, moods)
  const answerApp = webRoot ? site(resolve(webRoot)) : null
  const relay = bundler ? relayTo(bundler) : null

  async function handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(`http://localhost${request.url}`)
    const { pathname } = url
    // Each request has a connection of its own: browsers silently repeat a request whose reused connection broke,
    // which would hide a lost answer.
    response.shouldKeepAlive = false
    if (/^\/(api|media|healthz)\b/.test(pathname)) {
      // The app may come from another port while it is being developed.
      response.setHeader('access-control-allow-origin', '*')
      if (request.method !== 'OPTIONS') return answerApi(request, response, url, { state, moods })
      response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE')
      response.setHeader('access-control-allow-headers', 'authorization, content-type')
      response.writeHead(204).end()
      return
    }
    if (pathname.startsWith('/dev/')) return answerDev(request, response, url)

    if (pathname === '/desk' || pathname.startsWith('/desk/')) {
      const { answerDesk } = await import('./deskPage')
      return answerDesk(request, response, pathname)
    }
    if (pathname === LOGIN_PAGE_PATH) return answerLoginPage(response)

    const html = { 'content-type': 'text/html; charset=utf-8' }
    const page = WEB_PAGES[pathname]
    if (page) response.writeHead(200, html).end(page)
    else if (relay) relay.answer(request, response)
    else if (request.method !== 'GET' && request.method !== 'HEAD') response.writeHead(405).end()
    else if (!answerApp)
      response.writeHead(404, html).end('<!doctype html>这里没有应用的浏览器版本，请用 npm start 启动。')
    else if (!(await answerApp(request, response, pathname))) response.writeHead(404).end()
  }

  const server = createServer((request, response) => {
    handle(request, response).catch((error: unknown) => {
      // A client that went away while it was sending is none of the server's faults.
      if (!request.destroyed) console.error(error)
      response.destroy()
    })
  })
  if (relay) server.on('upgrade', relay.connect)
  await new Promise<void>((done, failed) => {
    server.once('error', failed)
    server.listen(port, '127.0.0.1', done)
  })

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    state,
    moods,
    close: () =>
      new Promise((done, failed) => {
        server.close((error) => (error ? failed(error) : done()))
        server.closeAllConnections()
      }),
  }
}
