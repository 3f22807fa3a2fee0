import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type ApiRequest, errorText, fetchRecord } from './apiRequest'

const full = "Call to function 'ExponentFileSystem.writeAsStringAsync' has been rejected.\n→ Caused by: ENOSPC"

test.each([
  ['a refusal by the server', new Error('活动已满员。'), '活动已满员。'],
  ['a failure of the phone', Object.assign(new Error(full), { code: 'ERR_UNEXPECTED' }), '导出失败'],
  ['a download', Object.assign(new Error('Unable to resolve host'), { code: 'FileSystemLegacyModule' }), '导出失败'],
  ['something else', { message: 'lost' }, '导出失败'],
])('the words for %s', (_, error, words) => {
  expect(errorText(error, '导出失败')).toBe(words)
})

/** Answers with the status and the body that the address names. */
const server = createServer(({ url = '' }, response) => {
  const [, status, body = ''] = url.split('/').map(decodeURIComponent)
  response.writeHead(Number(status)).end(body)
})
beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)))
afterAll(() => server.close())

const LOGIN_PAGE = '<html>酒店 Wi-Fi</html>'

test.each<[string, string, ApiRequest, unknown]>([
  ['what was asked for', '200/{"days":3}', {}, { days: 3 }],
  ['nothing, where nothing is awaited', '204/', { answerMayBeEmpty: true }, null],
  ['nothing, where something is', '200/', {}, '标签加载失败'],
  ['nothing, with its own status', '204/', {}, '标签加载失败'],
  ['the null of JSON', '200/null', {}, null],
  ['a login page', `200/${LOGIN_PAGE}`, {}, '网络不通，联网后再试。'],
  ['a login page where nothing is awaited', `200/${LOGIN_PAGE}`, { answerMayBeEmpty: true }, '网络不通，联网后再试。'],
])('a success with %s', async (_, answer, request, expected) => {
  const base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const path = `/${answer.split('/').slice(0, 1)}/${encodeURIComponent(answer.slice(4))}`
  const read = (json: unknown) => ({ json })
  const asked = fetchRecord(path, { ...request, base, fallback: '标签加载失败', read }).then(
    ({ json }) => json,
    ({ message }: Error) => message,
  )
  expect(await asked).toEqual(expected)
})
