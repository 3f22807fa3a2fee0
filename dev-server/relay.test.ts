import { createServer, type IncomingHttpHeaders } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { startDevServer } from './server'

test('the bundler hears from which page a request comes, and can turn a foreign one away', async () => {
  let heard: IncomingHttpHeaders = {}
  const bundler = createServer(({ headers }, response) => {
    heard = headers
    response.writeHead(500).end()
  })
  await new Promise<void>((done) => void bundler.listen(0, '127.0.0.1', done))
  const host = `127.0.0.1:${(bundler.address() as AddressInfo).port}`
  const server = await startDevServer({ port: 0, bundler: `http://${host}` })
  onTestFinished(async () => {
    await server.close()
    bundler.close()
  })

  const answer = await fetch(`${server.url}/index.bundle`, { headers: { origin: 'https://elsewhere.example' } })
  // The 500 is the bundler's own answer, which proves that the request got there; an unreachable
  // bundler would give 503.
  expect(answer.status).toBe(500)
  expect(heard).toMatchObject({ host, origin: 'https://elsewhere.example' })
})
