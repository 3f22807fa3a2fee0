/*
 * Makes the short labels that tell what a tutorial is, how long it takes and how much data it
 * needs. Lengths come in seconds and sizes in bytes, and either may be null.
 */
import { durationText } from '@/ui/texts/localTime'
import type { TutorialItem } from './tutorial'

/** 185 is "3:05"; an unknown length is empty. */
export function formatDuration(seconds: number | null): string {
  if (seconds === null || !Number.isFinite(seconds) || seconds < 0) return ''
  return durationText(Math.round(seconds))
}

/** What kind of tutorial it is and how long it takes. */
export function badgeOf({ kind, durationS, imageCount, readingMinutes }: TutorialItem): string {
  switch (kind) {
    case 'video':
      // An unknown length gives an empty text, and the kind is shown in its place.
      return formatDuration(durationS) || '视频'
    case 'audio':
      return durationS === null ? '音频' : `音频 · ${formatDuration(durationS)}`
    case 'images':
      return `图片 · ${imageCount} 张`
    case 'article':
      return `图文 · ${readingMinutes ?? 1} 分钟`
  }
}

export function teaserOf({ kind, durationS, readingMinutes }: TutorialItem): string {
  const question = '不知道怎么开始？'
  if (kind === 'article') return `${question}${readingMinutes ?? 1} 分钟读完`
  if (kind === 'images') return `${question}看几张图就明白`
  // 185 seconds round to 3 minutes; 20 seconds and an unknown length would give 0 and are raised
  // to 1.
  const minutes = Math.max(1, Math.round((durationS ?? 0) / 60))
  return kind === 'video' ? `${question}看 ${minutes} 分钟视频` : `${question}听 ${minutes} 分钟音频`
}

const MB = 1024 * 1024

export function sizeLabel(bytes: number | null): string {
  if (bytes === null || bytes <= 0) return ''
  // The unit is chosen before rounding, so 1048575 bytes read as 1024 KB and one byte more as 1
  // MB.
  return bytes < MB ? `约 ${Math.max(1, Math.round(bytes / 1024))} KB` : `约 ${Math.round(bytes / MB)} MB`
}
