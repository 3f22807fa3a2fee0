import { Refusal } from './answers'
import { type Rule, refuse } from './rules'

// Requests with several parts. A route says which it takes:
//
//   signedIn('POST /api/v1/mobile/feedback', { form: record({ content: text, lat: optional(decimal(-90, 90)),
//     screenshots: repeated(file(['image/jpeg'], 5 * MB), 0, 3) }) }, ({ body }) => …)

export const MB = 1024 * 1024

export interface SentFile {
  /** The name that the client gave the file. */
  name: string
  type: string
  bytes: Buffer
}

/** The parts by their names: a text or a file each, a list where a name came several times. */
export type SentForm = Record<string, unknown>

export async function readForm(bytes: Buffer, contentType: string): Promise<SentForm> {
  const form = await new Response(new Uint8Array(bytes), { headers: { 'content-type': contentType } })
    .formData()
    .catch(() => {
      throw new Refusal(400, 'body: not a form with parts')
    })
  const parts: SentForm = {}
  for (const [name, part] of form as unknown as Iterable<[string, string | File]>) {
    const value =
      typeof part === 'string'
        ? part
        : { name: part.name, type: part.type, bytes: Buffer.from(await part.arrayBuffer()) }
    const earlier = parts[name]
    parts[name] = earlier === undefined ? value : [earlier, value].flat()
  }
  return parts
}

const isFile = (value: unknown): value is SentFile => Buffer.isBuffer((value as SentFile | null | undefined)?.bytes)

/** How the bytes of a type begin, for those that the app sends. */
const BEGINNINGS: Record<string, string> = {
  'image/jpeg': 'ffd8ff',
  'image/png': '89504e47',
  'application/pdf': '25504446',
}

/** A file of one of these types (any type without them), with a name, and with bytes that are what the type says. */
export const file =
  (types: string[] | null, largest: number): Rule<SentFile> =>
  (value, name) => {
    if (!isFile(value)) return refuse(name, 'a file', value)
    const { type, bytes } = value
    if (!value.name || value.name === 'blob') throw new Refusal(422, `${name}: the file has no name`)
    if (types && !types.includes(type)) throw new Refusal(415, `${name}: expected ${types.join(' or ')}, got ${type}`)
    if (bytes.length === 0) throw new Refusal(422, `${name}: the file is empty`)
    if (bytes.length > largest) throw new Refusal(413, `${name}: ${bytes.length} bytes, ${largest} are the most`)
    const beginning = BEGINNINGS[type] ?? ''
    if (!bytes.toString('hex', 0, 8).startsWith(beginning)) throw new Refusal(422, `${name}: the bytes are no ${type}`)
    return value
  }

/** Parts of one name, none included. */
export const repeated =
  <T>(rule: Rule<T>, min = 0, max = Number.MAX_SAFE_INTEGER): Rule<T[]> =>
  (value, name) => {
    const parts = value === undefined ? [] : Array.isArray(value) ? value : [value]
    if (parts.length < min || parts.length > max) {
      throw new Refusal(422, `${name}: expected ${min} to ${max} parts, got ${parts.length}`)
    }
    return parts.map((part, index) => rule(part, `${name}[${index}]`))
  }

/** A number in a form's text. */
export const decimal =
  (min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY): Rule<number> =>
  (value, name) => {
    const read = typeof value === 'string' && /^-?\d+(\.\d+)?$/.test(value) ? Number(value) : Number.NaN
    return read >= min && read <= max ? read : refuse(name, `a decimal number from ${min} to ${max}`, value)
  }

/** What is noted of a form: its texts, and of files what they are. */
export const summaryOf = (form: SentForm): SentForm =>
  JSON.parse(
    JSON.stringify(form, (_, part) =>
      isFile(part) ? { name: part.name, type: part.type, size: part.bytes.length } : part,
    ),
  )
