/*
 * Pins the names by which stored documents and pictures are found again.
 */
import { expect, test } from 'vitest'
import { pictureFileName, safeName, stableHash } from './roadbookPaths'

// As a path, `..` would lead to the parent folder; `...` is an ordinary name.
test.each([
  ['lin yuan/2', 'lin-yuan-2'],
  ['a  b', 'a-b'],
  ['x'.repeat(100), 'x'.repeat(96)],
  ['', '-'],
  ['..', '-'],
  ['...', '...'],
])('the id "%s" names "%s"', (id, name) => expect(safeName(id)).toBe(name))

// With another hash, `withPictures` would miss the folders of earlier downloads.
test.each([
  ['', '45h'],
  ['abc', '375fut'],
])('the hash of "%s" is the one that stored pictures are named by', (text, hash) => expect(stableHash(text)).toBe(hash))

// Three digits are the least: 7 becomes 007, 1234 stays whole.
test.each([
  [7, 'roadbooks/1/left.JPEG', /^007-tulip-[0-9a-z]+-left\.jpg$/],
  [1234, 'https://pictures.test/a/right.svg?size=2#x', /^1234-tulip-[0-9a-z]+-right\.svg$/],
  [12, 'roadbooks/1/plain', /^012-tulip-[0-9a-z]+-plain\.jpg$/],
])('box %d with %s', (seqNo, identity, name) => expect(pictureFileName(seqNo, 'tulip', identity)).toMatch(name))
