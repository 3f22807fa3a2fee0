// @vitest-environment happy-dom

import { writeFileSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { render, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { documentFolder } from '../../../test/platform/files'
import { RoadbookPicture } from './RoadbookPicture'

const SIZE = { width: 40, height: 40 }
const DRAWING = '<svg viewBox="0 0 10 10"><path d="M1 1L9 9"/></svg>'

test('a picture that fails gives way to the next best one, and at last says so', async () => {
  const tried: string[] = []
  vi.stubGlobal(
    'Image',
    class {
      onerror = () => {}
      set src(address: string) {
        tried.push(address)
        // Fails in a later task and looks up `onerror` only then, so it doesn't matter whether the
        // handler is set before or after `src`.
        setTimeout(() => this.onerror(), 0)
      }
    },
  )
  const onError = vi.fn()
  const url = 'https://pictures.test/a.png'
  render(
    <RoadbookPicture
      svgXml="<svg><path"
      localUri="ranvik-roadbooks/lost.png"
      url={url}
      style={SIZE}
      onError={onError}
    />,
  )
  // Called once, not three times: the first two failures only move on to the next source.
  await waitFor(() => expect(onError).toHaveBeenCalledOnce())
  // The cut-off drawing was the first source, but it fails as text and asks for no image. That
  // leaves two addresses, the stored one as a file below the document folder.
  expect(tried).toEqual([`file://${documentFolder}/ranvik-roadbooks/lost.png`, url])
})

test('a stored drawing is drawn from its file', async () => {
  await mkdir(join(documentFolder, 'ranvik-roadbooks'))
  writeFileSync(join(documentFolder, 'ranvik-roadbooks/a.svg'), DRAWING)
  const { container } = render(<RoadbookPicture localUri="ranvik-roadbooks/a.svg" style={SIZE} />)
  // Both the drawing component and the file's text arrive asynchronously.
  await waitFor(() => expect(container.querySelector('path')?.getAttribute('d')).toBe('M1 1L9 9'))
})
