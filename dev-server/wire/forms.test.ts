/*
 * Checks how a multipart form gets through dispatch and the rules for its parts, without a server
 * or a socket. A sample route takes a text, an optional number and one or two JPEG files, and
 * answers with what it received. The tests build a form through FormData or write its bytes by
 * hand, and both ways end in sendBytes, which calls dispatch directly.
 */
import { expect, test } from 'vitest'
import { dispatch } from './dispatch'
import { decimal, file, MB, repeated, type SentFile } from './forms'
import { open } from './routes'
import { optional, record, text } from './rules'

/**
 * Files come back as name and length, such as "b.jpg 6", so that a test can compare them as text.
 */
const upload = open(
  'POST /upload',
  {
    form: record({
      note: text,
      lat: optional(decimal(-90, 90)),
      photos: repeated(file(['image/jpeg'], MB), 1, 2),
    }),
  },
  ({ body }) => ({ ...body, photos: body.photos.map(({ name, bytes }: SentFile) => `${name} ${bytes.length}`) }),
)

const jpeg = new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 0])], { type: 'image/jpeg' })
/**
 * Carries the type of a JPEG but begins with "<", so the type check lets it pass and the check of
 * the first bytes refuses it.
 */
const html = new Blob(['<html>'], { type: 'image/jpeg' })

type Parts = [name: string, value: string | Blob, fileName?: string][]

/** As it arrives: the bytes that a client makes of the form, and their type. */
async function send(parts: Parts) {
  const form = new FormData()
  // Spread so that a part without a file name calls append with two arguments. The platform then
  // names the blob "blob", which the file rule treats as no name.
  for (const part of parts) (form.append as (...part: unknown[]) => void)(...part)
  // Request writes the form out and picks the boundary, so bytes and content type have to come
  // from the same object.
  const sent = new Request('http://here/upload', { method: 'POST', body: form })
  return sendBytes(Buffer.from(await sent.arrayBuffer()), sent.headers.get('content-type') ?? '')
}

async function sendBytes(bytes: Buffer, contentType: string) {
  const request = { method: 'POST', headers: { 'content-type': contentType } }
  // The route is open, so no account is looked up, and a list for the mistakes is all the state
  // that dispatch touches here.
  const { status, body } = await dispatch([upload], { mistakes: [] } as never, {
    request: request as never,
    url: new URL('http://here/upload'),
    bytes,
  })
  return { status, body }
}

test('a form arrives with its texts, numbers and files', async () => {
  const note: Parts[number] = ['note', '第 7 格']
  expect(await send([note, ['lat', '-40.125'], ['photos', jpeg, '沙丘.jpg'], ['photos', jpeg, 'b.jpg']])).toEqual({
    status: 200,
    body: { note: '第 7 格', lat: -40.125, photos: ['沙丘.jpg 6', 'b.jpg 6'] },
  })
})

test('a form as the phone writes it is one too', async () => {
  // Written by hand with lower-case header names and a boundary of its own. The file is just the
  // three bytes that the JPEG check looks at.
  const head = '--edge\r\ncontent-disposition: form-data; name="'
  const body = Buffer.concat([
    Buffer.from(`${head}note"\r\n\r\n沙\r\n${head}photos"; filename="a.jpg"\r\ncontent-type: image/jpeg\r\n\r\n`),
    Buffer.from([0xff, 0xd8, 0xff]),
    Buffer.from('\r\n--edge--\r\n'),
  ])
  expect(await sendBytes(body, 'multipart/form-data; boundary=edge')).toEqual({
    status: 200,
    body: { note: '沙', photos: ['a.jpg 3'] },
  })
})

const photo: Parts[number] = ['photos', jpeg, 'a.jpg']
const note: Parts[number] = ['note', 'x']

// The file that is too large has 1048576 + 6 bytes: above the route's limit of 1 MB, yet far below
// the limit for a whole body, so the refusal comes from the file rule.
test.each<[mistake: string, parts: Parts, status: number, detail: string]>([
  ['a missing part', [photo], 422, 'form.note'],
  ['an unknown part', [note, photo, ['Note', 'x']], 422, 'unknown field Note'],
  ['no file', [note], 422, 'expected 1 to 2 parts, got 0'],
  ['a text for a file', [note, ['photos', 'file:///a.jpg']], 422, 'expected a file'],
  ['a file without a name', [note, ['photos', jpeg]], 422, 'has no name'],
  ['another type', [note, ['photos', new Blob(['x'], { type: 'image/png' }), 'a.png']], 415, 'got image/png'],
  ['a page that calls itself a picture', [note, ['photos', html, 'a.jpg']], 422, 'the bytes are no image/jpeg'],
  [
    'a file that is too large',
    [note, ['photos', new Blob([jpeg, new Uint8Array(MB)], jpeg), 'a.jpg']],
    413,
    'the most',
  ],
  ['null for a number', [note, photo, ['lat', 'null']], 422, 'a decimal number'],
  ['a number out of range', [note, photo, ['lat', '91']], 422, 'from -90 to 90'],
])('refuses %s', async (_, parts, status, detail) => {
  expect(await send(parts)).toEqual({ status, body: { detail: expect.stringContaining(detail) } })
})

// The route has a rule for a form and none for JSON, so the type is refused before the bytes are
// parsed.
test('JSON in place of a form is refused', async () => {
  expect((await sendBytes(Buffer.from('{}'), 'application/json')).status).toBe(415)
})
