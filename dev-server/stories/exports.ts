/*
 * Turns a stored story into the bytes of a download, built in memory on each call without changing
 * the story. One entry point picks a writer by format name, and the public page of a submission
 * uses the HTML writer directly. HTML carries its photos inside itself, Markdown becomes a zip of
 * one text and its photos, and PDF is put together object by object from pages drawn as images.
 * The PDF part depends on order, because object numbers and byte offsets are worked out while the
 * pieces are appended.
 */
import { deflateSync } from 'node:zlib'
import { Resvg } from '@resvg/resvg-js'
import type { StoredStory } from './stories'
import type { WireBlock } from './storyWriter'
import { zip } from './zip'

/**
 * The keys are the format names in the export address. Markdown ends in zip because the text
 * refers to photo files that have to travel with it.
 */
export const FORMATS = {
  pdf: { ending: 'pdf', type: 'application/pdf' },
  html: { ending: 'html', type: 'text/html; charset=utf-8' },
  markdown: { ending: 'zip', type: 'application/zip' },
}

/**
 * Numeric references are understood by HTML and by the SVG in drawPage alike: & becomes &#38;. It
 * is a single pass, so the & of a replacement isn't escaped again.
 */
const escaped = (text: unknown) => String(text).replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/**
 * The writers are function declarations, so they can be named here before they appear.
 */
const WRITERS = { pdf: toPdf, html: toHtml, markdown: toMarkdown }

export const exportStory = (story: StoredStory, format: keyof typeof FORMATS, author: string | null): Buffer =>
  WRITERS[format](story, author)

export function toHtml({ blocks, photos }: StoredStory, author: string | null): Buffer {
  const partOf = (block: WireBlock): string => {
    if (block.type === 'cover') {
      const by = author ? `<p class="by">${escaped(author)}</p>` : ''
      return `<h1>${escaped(block.title)}</h1>${by}<p class="lead">${escaped(block.lead)}</p>`
    }
    if (block.type === 'heading') return `<h2>${escaped(block.text)}</h2>`
    if (block.type === 'paragraph') return `<p>${escaped(block.text)}</p>`
    if (block.type === 'quote') return `<blockquote>${escaped(block.text)}</blockquote>`
    if (block.type === 'brand_end') return `<footer>${escaped(block.line)}<br>${escaped(block.ai_mark)}</footer>`
    // What is left here is a photo or a block without a photo_id, such as stats. Neither those nor
    // a photo since removed from the story find a match, and they add nothing to the page.
    const photo = photos.find(({ id }) => id === block.photo_id)
    if (!photo) return ''
    // Embedded as a data URL, because the photos' own addresses need a signed-in user and the page
    // must also work as a single saved file.
    const source = `data:image/jpeg;base64,${photo.file.bytes.toString('base64')}`
    return `<figure><img src="${source}" alt=""><figcaption>${escaped(block.caption)}</figcaption></figure>`
  }
  return Buffer.from(`<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escaped(blocks[0]?.title)}</title><style>body{max-width:40em;margin:2em auto;padding:0 1em;font:17px/1.9 sans-serif;color:#1a1714;background:#f6f3ec}img{width:100%}h1{line-height:1.3}blockquote{text-align:center;color:#c2410c}footer,.by{color:#6f675b}</style>
${blocks.map(partOf).join('\n')}</html>`)
}

function toMarkdown({ blocks, photos }: StoredStory, author: string | null): Buffer {
  const lines = blocks.map((block) => {
    // The filter drops a null author or an empty lead, so no blank paragraph remains.
    if (block.type === 'cover') return [`# ${block.title}`, author, block.lead].filter(Boolean).join('\n\n')
    if (block.type === 'heading') return `## ${block.text}`
    if (block.type === 'quote') return `> ${block.text}`
    // The link is the name that the photo gets in the zip below; both must be built from the same
    // id.
    if (block.type === 'photo') return `![${block.caption}](${block.photo_id}.jpg)`
    // A block with neither text nor line becomes an empty string, which is filtered out before
    // joining.
    return String(block.text ?? block.line ?? '')
  })
  return zip([
    { name: '旅程故事.md', content: Buffer.from(lines.filter(Boolean).join('\n\n')) },
    ...photos.map(({ id, file }) => ({ name: `${id}.jpg`, content: file.bytes })),
  ])
}

const PAGE = { width: 840, height: 1188, margin: 80, characters: 34, lines: 26 }

/** One picture for each page: the fonts stay outside of the file. */
function toPdf({ blocks }: StoredStory, author: string | null): Buffer {
  // The author is taken along with a block that has a title, so the name follows the title
  // directly.
  const texts = blocks.flatMap((block) => [block.title, block.title && author, block.lead, block.text, block.line])
  // Cuts a text into rows and adds an empty one as spacing: 70 characters give rows of 34, 34 and
  // 2. The u flag counts whole code points, so a character outside the basic plane isn't split.
  const lines = texts.flatMap((text) =>
    typeof text === 'string' && text ? [...(text.match(new RegExp(`.{1,${PAGE.characters}}`, 'gu')) ?? []), ''] : [],
  )
  // 60 rows make three pages, of 26, 26 and 8 rows.
  const pages = Array.from({ length: Math.ceil(lines.length / PAGE.lines) }, (_, page) =>
    drawPage(lines.slice(page * PAGE.lines, (page + 1) * PAGE.lines)),
  )
  const objects: Buffer[] = []
  // An object's number is its place in the array, counted from 1, so the order of the calls
  // decides what the references below point to.
  const add = (head: string, stream?: Buffer) => {
    const length = stream ? ` /Length ${stream.length}` : ''
    const body = stream ? [Buffer.from('\nstream\n'), stream, Buffer.from('\nendstream')] : []
    objects.push(Buffer.concat([Buffer.from(`<<${head}${length}>>`), ...body]))
    return objects.length
  }
  add('/Type /Catalog /Pages 2 0 R')
  // Objects 1 and 2 are the catalogue and this page list, and each page then adds three objects.
  // The pages are therefore 3, 6, 9 and so on.
  add(`/Type /Pages /Count ${pages.length} /Kids [${pages.map((_, i) => `${3 + i * 3} 0 R`).join(' ')}]`)
  for (const pixels of pages) {
    // The number that the page object is about to get. Its drawing commands follow as own + 1 and
    // its image as own + 2, so the three calls must keep this order.
    const own = objects.length + 1
    const resources = `/Resources <</XObject <</P ${own + 2} 0 R>>>>`
    add(`/Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] ${resources} /Contents ${own + 1} 0 R`)
    // An image fills a unit square in PDF; the matrix stretches it to the page's 595 by 842
    // points.
    add('', Buffer.from('595 0 0 842 0 0 cm /P Do'))
    const size = `/Width ${PAGE.width} /Height ${PAGE.height}`
    add(
      `/Type /XObject /Subtype /Image ${size} /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /FlateDecode`,
      deflateSync(pixels),
    )
  }
  let file = Buffer.from('%PDF-1.4\n')
  // The offset is taken before the object is appended and counts bytes. The first object starts at
  // 9, right after the header. An entry has to be exactly 20 bytes long, hence the padding and the
  // space before the line break.
  const places = objects.map((object, i) => {
    const at = file.length
    file = Buffer.concat([file, Buffer.from(`${i + 1} 0 obj\n`), object, Buffer.from('\nendobj\n')])
    return `${String(at).padStart(10, '0')} 00000 n \n`
  })
  // The size counts the free entry 0 as well, and startxref is the length of the file so far
  // because the table begins right there.
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  const end = `trailer <</Size ${objects.length + 1} /Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF\n`
  return Buffer.concat([file, Buffer.from(table + end)])
}

function drawPage(lines: string[]): Buffer {
  const { width, height, margin } = PAGE
  const texts = lines.map((line, i) => `<text x="${margin}" y="${150 + i * 36}" font-size="20">${escaped(line)}</text>`)
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" font-family="Noto Sans CJK SC, PingFang SC, Microsoft YaHei, sans-serif" fill="#1a1714">
<rect width="${width}" height="${height}" fill="#fff"/><text x="${margin}" y="70" font-size="16" fill="#ff5a1f">RANVIK · 旅程故事</text>${texts.join('')}</svg>`
  // The letters come from the fonts installed on this machine, so the look of a page depends on
  // it.
  const { pixels } = new Resvg(svg, { font: { loadSystemFonts: true } }).render()
  const colors = Buffer.alloc(width * height * 3)
  // Four bytes for each pixel become three, as DeviceRGB expects. Dropping the alpha loses
  // nothing, since the white rectangle makes the whole page opaque.
  for (let i = 0; i < width * height; i += 1) pixels.copy(colors, i * 3, i * 4, i * 4 + 3)
  return colors
}
