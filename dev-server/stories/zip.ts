/*
 * Builds a ZIP archive in memory: each file's header and content go into one list and its
 * directory entry into another, and the end record closes both with their count, size and offset.
 */
import { crc32 } from '../pictures/png'

/** An archive of files as they are, without compression. */
export function zip(files: { name: string; content: Buffer }[]): Buffer {
  const parts: Buffer[] = []
  const directory: Buffer[] = []
  let at = 0
  for (const { name, content } of files) {
    const path = Buffer.from(name)
    // These 26 bytes are the same in the local header and in the directory entry, so both share
    // one buffer.
    const facts = Buffer.alloc(26)
    facts.writeUInt16LE(20, 0)
    // The names are UTF-8.
    facts.writeUInt16LE(0x800, 2)
    facts.writeUInt16LE(0x21, 8)
    facts.writeUInt32LE(crc32(content), 10)
    facts.writeUInt32LE(content.length, 14)
    facts.writeUInt32LE(content.length, 18)
    facts.writeUInt16LE(path.length, 22)
    const place = Buffer.alloc(14)
    place.writeUInt32LE(at, 10)
    directory.push(Buffer.from('PK\x01\x02\x14\x00', 'latin1'), facts, place, path)
    parts.push(Buffer.from('PK\x03\x04', 'latin1'), facts, path, content)
    // The 30 is the 4-byte signature plus the 26 bytes of facts.
    at += 30 + path.length + content.length
  }
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06', 'latin1')
  end.writeUInt16LE(files.length, 8)
  end.writeUInt16LE(files.length, 10)
  end.writeUInt32LE(Buffer.concat(directory).length, 12)
  end.writeUInt32LE(at, 16)
  return Buffer.concat([...parts, ...directory, end])
}
