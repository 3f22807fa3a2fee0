import { request as ask, type IncomingMessage, type ServerResponse } from 'node:http'
import type { Socket } from 'node:net'

/** Passes requests on to the bundler, so that the app and the desk share one address while the app is developed. */
export function relayTo(target: string) {
  const { hostname, port, host } = new URL(target)
  // The origin goes on as it came: by it the bundler turns foreign pages away.
  const forward = ({ url, method, headers }: IncomingMessage) =>
    ask({ hostname, port, path: url, method, headers: { ...headers, host } })

  return {
    answer(request: IncomingMessage, response: ServerResponse): void {
      const onward = forward(request)
      onward.on('response', (answer) => {
        response.writeHead(answer.statusCode ?? 502, answer.headers)
        answer.pipe(response)
      })
      onward.on('error', () => {
        response.writeHead(503, { 'content-type': 'text/html; charset=utf-8', 'retry-after': '1' })
        response.end('<!doctype html><meta http-equiv="refresh" content="1"><title>Ranvik</title>应用正在准备…')
      })
      request.pipe(onward)
    },

    /** The line over which the bundler tells of changes. */
    connect(request: IncomingMessage, socket: Socket, head: Buffer): void {
      const onward = forward(request)
      onward.on('upgrade', (answer, line: Socket, first) => {
        const headers = Object.entries(answer.headers).map(([name, value]) => `${name}: ${value}\r\n`)
        socket.write(`HTTP/1.1 101 Switching Protocols\r\n${headers.join('')}\r\n`)
        socket.write(first)
        line.write(head)
        line.pipe(socket).pipe(line)
        line.on('error', () => socket.destroy())
        socket.on('error', () => line.destroy())
      })
      onward.on('response', () => socket.destroy())
      onward.on('error', () => socket.destroy())
      onward.end()
    },
  }
}
