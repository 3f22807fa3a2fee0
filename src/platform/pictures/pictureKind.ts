/** How many bytes of a file show what kind it is. */
export const HEAD_BYTES = 2048

const PICTURES = [
  /^\xff\xd8\xff/, // JPEG
  /^\x89PNG\r\n/,
  /^GIF8/,
  /^BM/,
  /^RIFF.{4}WEBP/s,
  /^.{4}ftyp(avi|hei|hev|mif|msf)/s,
  // A comment ends at its first end: a page of comments could be divided in more ways than there is time to try.
  /^(\xef\xbb\xbf)?(\s|<\?xml[^>]*>|<!--(?:(?!-->).)*-->)*<(!DOCTYPE )?svg\b/is,
]

/**
 * Whether a file that begins like this is a picture; each character is one byte. The login page of a hotel's network
 * comes with status 200 as well.
 */
export const isPicture = (head: string): boolean => PICTURES.some((beginning) => beginning.test(head))
