/*
 * Writes PNG files straight from pixel bytes. Both encoders name their colour type and the width
 * of a pixel and hand over to one shared function, which lays out the rows, compresses them and
 * wraps header, extra chunks and data with length and checksum.
 */
import { deflateSync } from 'node:zlib'

/** Node has this only since 20.15. */
export function crc32(bytes: Buffer): number {
  let crc = -1
  for (const byte of bytes) {
    crc ^= byte
    for (let bit = 0; bit < 8; bit += 1) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0)
  }
  // The last flip of all bits belongs to the checksum; >>> 0 then makes the signed result
  // unsigned, as writeUInt32BE refuses negative numbers.
  return (crc ^ -1) >>> 0
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const check = Buffer.alloc(4)
  // The checksum covers the type and the data, but not the length before them.
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])

/** Puts a file together from pixels that are given row by row. */
function encode(
  [width, height]: [number, number],
  { colorType, bytesPerPixel, before = [] }: { colorType: number; bytesPerPixel: number; before?: Buffer[] },
  pixels: Uint8Array,
): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, colorType, 0, 0, 0], 8)
  const length = width * bytesPerPixel
  // Each row gets one byte in front that stays 0, which means unfiltered: 2 pixels of 3 bytes make
  // a row of 7.
  const rows = Buffer.alloc(height * (length + 1))
  for (let y = 0; y < height; y += 1) rows.set(pixels.subarray(y * length, (y + 1) * length), y * (length + 1) + 1)
  const data = chunk('IDAT', deflateSync(rows))
  return Buffer.concat([SIGNATURE, chunk('IHDR', header), ...before, data, chunk('IEND', Buffer.alloc(0))])
}

/** A PNG of pixels given row by row, three bytes each. */
export const encodePng = (width: number, height: number, rgb: Uint8Array): Buffer =>
  encode([width, height], { colorType: 2, bytesPerPixel: 3 }, rgb)

export interface IndexedPicture {
  /** "#rrggbb" or "#rrggbbaa". */
  palette: readonly string[]
  /** A place in the palette for each pixel. */
  pixels: Uint8Array
}

export function encodeIndexedPng(width: number, height: number, { palette, pixels }: IndexedPicture): Buffer {
  // Colours without an alpha are filled up to opaque: '#102030' becomes the bytes 10 20 30 ff.
  const colors = palette.map((color) => Buffer.from(color.slice(1).padEnd(8, 'f'), 'hex'))
  const rgb = Buffer.concat(colors.map((color) => color.subarray(0, 3)))
  const alpha = Buffer.concat(colors.map((color) => color.subarray(3)))
  // The palette has to stand before its transparency, and both before the image data.
  const before = [chunk('PLTE', rgb), chunk('tRNS', alpha)]
  return encode([width, height], { colorType: 3, bytesPerPixel: 1, before }, pixels)
}
