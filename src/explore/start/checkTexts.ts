import type { PackResult } from '../packs/downloadPack'
import type { PackStatus } from '../packs/packStatus'
import type { TripPoint } from '../trip/exploreTrip'
import { closedToday } from '../trip/targets'
import type { CheckRowProps } from './CheckRow'
import type { MapPack } from './useTripPacks'

// What the checks before a start say.

type Row = Pick<CheckRowProps, 'tone' | 'value' | 'hint'>

const PHOTOS_COME_ALONG = '路线、打卡点和点位照片跟着存到手机，没信号也能看'
const NO_ROOM_FOR_PHOTOS = '手机存储空间不够了，点位照片没存全。腾出一些空间，再重新进入这一页'

interface Roadbook {
  photos: PackStatus | null
  /** Some photos had to come while the page was open. */
  lackedPhotos: boolean
  /** The phone had no room for the photos. */
  lacksRoom: boolean
  isOffline: boolean
  isStored: boolean
}

export function roadbookRow({ photos, lackedPhotos, lacksRoom, isOffline, isStored }: Roadbook): Row {
  if (!isStored) {
    return { tone: 'warn', value: '没能存到手机', hint: '没信号时会打不开。看看手机存储空间够不够，再重新进入这一页' }
  }
  const isMissing = photos !== null && photos.ready < photos.total
  const progress = isMissing ? ` · 照片 ${photos.ready} / ${photos.total}` : ''
  return {
    tone: 'ok',
    value: isOffline ? '用的是上次存的' : `已存到手机${progress}`,
    // The hint stays when the last photo has come: else the button below would move away from a finger.
    hint: isMissing && lacksRoom ? NO_ROOM_FOR_PHOTOS : lackedPhotos ? PHOTOS_COME_ALONG : null,
  }
}

const percent = ({ ready, total }: PackStatus) => Math.round((100 * ready) / Math.max(1, total))

export const isMapComplete = (map: MapPack): boolean => map !== null && map !== 'tooLong' && map.ready >= map.total

export function mapRow(map: MapPack, isDownloading: boolean, result: PackResult | null): Row {
  if (map === null) return { tone: 'muted', value: '—' }
  if (map === 'tooLong') {
    return { tone: 'muted', value: '没法下载', hint: '这条路线太长，离线地图装不下。走的时候有网会在线显示' }
  }
  if (isMapComplete(map)) return { tone: 'ok', value: `已下载 ${map.sizeMb} MB`, hint: hintAfter(result) }
  const hint = hintAfter(result) ?? '城里有网可以不下。去山里、信号差的地方建议连 Wi-Fi 下载'
  if (isDownloading) return { tone: 'warn', value: `下载中 ${percent(map)}%`, hint }
  const had = map.ready > 0 ? `下了 ${percent(map)}%` : '没下载'
  return { tone: 'muted', value: `${had} · 约 ${map.sizeMb} MB`, hint }
}

function hintAfter(result: PackResult | null): string | null {
  if (!result) return null
  if (result.diskFull) return '手机存储空间不够了。腾出一些空间再点下载，会接着下'
  if (result.offline) return '网络断了。联网后再点下载，会接着下'
  if (result.serviceDown) return '地图服务暂时不可用，离线地图先不下了。可以照常出发，路线和打卡点都能显示'
  return result.failed > 0 ? `${result.failed} 块地图没下好（服务暂时不可用），走的时候有网会在线补上` : null
}

/** So much has room in the two lines of a row also on the smallest phone with large type. */
const LONGEST_VALUE = 16

function rowOf(points: readonly TripPoint[], words: string): Row {
  const names = points.map(({ name }) => name).join('、')
  const value = `${names}${words}`
  if (value.length <= LONGEST_VALUE) return { tone: 'warn', value }
  return { tone: 'warn', value: `${points.length} 个点${words}`, hint: names }
}

export function openingRow(points: readonly TripPoint[], today: Date): Row {
  const closed = closedToday(points, today)
  if (closed.length > 0) return rowOf(closed, '今天关着')
  return { tone: 'ok', value: `${points.filter(({ kind }) => kind === 'point').length} 个点都开放` }
}

export function bookingRow(points: readonly TripPoint[]): Row {
  const booked = points.filter(({ kind, needsBooking }) => kind === 'point' && needsBooking)
  return booked.length > 0 ? rowOf(booked, '要提前预约') : { tone: 'ok', value: '不用预约' }
}

/** In hours, with a decimal only where it isn't 0. */
export const plannedDurationText = (minutes: number | null): string =>
  minutes ? `约 ${Math.round(minutes / 6) / 10} h` : '—'
