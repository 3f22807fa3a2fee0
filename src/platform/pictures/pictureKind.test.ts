/*
 * Tries the picture check on beginnings of files, one character for each byte, among them web
 * pages that hold a drawing or comments.
 */
import { expect, test } from 'vitest'
import { isPicture } from './pictureKind'

// The 180 comments make 1440 characters, which fit into the 2048 of a head and must be refused
// without long backtracking.
test.each<[head: string, isOne: boolean]>([
  ['\xff\xd8\xff\xe0\x00\x10JFIF', true],
  ['\x89PNG\r\n\x1a\n', true],
  ['RIFF\x0a\x00\x00\x00WEBPVP8 ', true],
  ['\x00\x00\x00\x0aftypheic', true],
  ['<svg viewBox="0 0 1 1">', true],
  ['\xef\xbb\xbf<?xml version="1.0"?>\n<!-- by\nhand --><!DOCTYPE svg PUBLIC "" [<!ENTITY a "b">]>', true],
  ['', false],
  ['<!DOCTYPE html><html><body><svg viewBox="0 0 1 1">', false],
  ['<!-- <svg> --><html>', false],
  [`${'<!-- -->'.repeat(180)}<html>`, false],
  ['{"detail":"gone"}', false],
])('%j: %s', (head, isOne) => {
  expect(isPicture(head)).toBe(isOne)
})
