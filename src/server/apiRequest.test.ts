/*
 * Sends `apiRequest` and `fetchRecord` to a real HTTP server on this machine, so that the fetch,
 * the reading of the body and the sorting of answers run together. A case writes the response it
 * wants as status, slash and body; `addressOf` packs this into the path and the server unpacks it,
 * so nothing is kept between cases. The port is known only once the server listens, so `addressOf`
 * works inside a test but not while the tables are built.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type ApiRequest, apiRequest, errorText, fetchRecord, isNetworkRequestError } from './apiRequest'
import { meaningOf } from './meaning'

const full = "Call to function 'ExponentFileSystem.writeAsStringAsync' has been rejected.\n→ Caused by: ENOSPC"

// A string `code` on an Error leads to the fallback, whatever the code says; so does a thrown
// value that is no Error, even one with a message.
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
  // The path begins with a slash, so the first part is empty and skipped. Decoding comes after the
  // split: an encoded slash, as in "</html>", stays inside the body.
  const [, status, body = ''] = url.split('/').map(decodeURIComponent)
  response.writeHead(Number(status)).end(body)
})
beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)))
afterAll(() => server.close())

const LOGIN_PAGE = '<html>酒店 Wi-Fi</html>'
/** The address that is answered so. */
function addressOf(answer: string) {
  const base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return { base, path: `/${answer.slice(0, 3)}/${encodeURIComponent(answer.slice(4))}` }
}

test.each<[string, string, ApiRequest, unknown]>([
  ['what was asked for', '200/{"days":3}', {}, { days: 3 }],
  ['nothing, where nothing is awaited', '204/', { answerMayBeEmpty: true }, null],
  ['nothing, where something is', '200/', {}, '标签加载失败'],
  ['nothing, with its own status', '204/', {}, '标签加载失败'],
  ['nothing, where the phone gives up its copy', '200/', { answerMayBeEmpty: 'with 204' }, '网络不通，联网后再试。'],
  ['nothing and its own status there', '204/', { answerMayBeEmpty: 'with 204' }, null],
  ['the null of JSON', '200/null', {}, null],
  ['a login page', `200/${LOGIN_PAGE}`, {}, '网络不通，联网后再试。'],
  ['a login page where nothing is awaited', `200/${LOGIN_PAGE}`, { answerMayBeEmpty: true }, '网络不通，联网后再试。'],
])('a success with %s', async (_, answer, request, expected) => {
  const { base, path } = addressOf(answer)
  // `fetchRecord` takes null from `read` for a failure; wrapped in a record, the null of
  // "200/null" gets through as an answer.
  const read = (json: unknown) => ({ json })
  const asked = fetchRecord(path, { ...request, base, fallback: '标签加载失败', read }).then(
    ({ json }) => json,
    ({ message }: Error) => message,
  )
  expect(await asked).toEqual(expected)
})

test.each([
  ['done', ['200/{}', '201/null']],
  ['later', ['200/', '204/', '408/', '425/{}', '429/', '500/{"detail":"x"}', '502/<html>', '503/']],
  ['sign in', ['401/{"detail":"登录已过期"}', '401/']],
  ['faulty', ['400/', '413/<html>', '422/{"detail":[]}']],
  ['closed', ['409/{}', '410/']],
  ['refused', ['402/', '403/{"detail":"不行"}', '404/{}', '405/<html>']],
])('what means "%s"', async (meaning, answers) => {
  for (const answer of answers) {
    const { base, path } = addressOf(answer)
    // "502/<html>" resolves, since a page makes `apiRequest` reject only with 401, 403 or 404
    // among the failures. The answer stands on both sides so that a mismatch names its case.
    expect([answer, meaningOf(await apiRequest(path, { base }))]).toEqual([answer, meaning])
  }
})

test.each([401, 403, 404])('a page with a %i comes from somebody on the way', async (status) => {
  const { base, path } = addressOf(`${status}/${LOGIN_PAGE}`)
  const failure = await apiRequest(path, { base }).catch((error) => error)
  expect([isNetworkRequestError(failure), meaningOf(failure)]).toEqual([true, 'later'])
})

test('what fails on the phone itself is no answer that could come later', () => {
  expect(meaningOf(new Error('请先选择一个活动'))).toBe('refused')
})
