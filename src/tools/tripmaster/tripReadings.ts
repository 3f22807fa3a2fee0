/*
 * Turns the trip, location, heading and section into the texts of the cards. readTrip takes one
 * snapshot of the store and uses one `now` for speed, average, heading, section and clock, so the
 * figures of a drawing belong to the same moment. The text helpers work on such a reading. Nothing
 * here subscribes to the store, so a caller that wants current values has to call again.
 */
import { partialDistanceM, totalDistanceM } from '@/execution/odometer'
import { numberOrNull } from '@/server/readers'
import { kilometres } from '@/ui/texts/distance'
import { correctedNow, currentTimeSource } from '../clock/clockStore'
import { formatClock } from '../clock/clockTexts'
import { headingAt, headingDirection } from '../heading/heading'
import { seconds, WORDS } from '../regularity/readings'
import { readSection } from '../regularity/readSection'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'
import type { TripCard, TripCardId } from './tripLayouts'
import { averageSpeedKmh, speedKmh } from './tripmaster'

// What the cards show, read anew for each drawing.

export const oneDecimal = (value: number | null): string => numberOrNull(value)?.toFixed(1) ?? '--'

/** A distance in kilometres, without a minus before a zero. */
export const km = (metres: number): string => kilometres(metres, 2).replace(/^-(?=0\.00$)/, '')

/**
 * Looked up by the kind of the current time source, so a new kind needs its text here.
 */
const SOURCES = { gps: 'GPS', ntp: '网络', device: '未校准' }

/**
 * Defaults to the corrected clock; a caller that already has the time of its drawing can pass that
 * in.
 */
export function readTrip(now: number = correctedNow()) {
  const { trip, location, heading, regularity, capTargetDeg } = useToolsStore.getState()
  const isGpsFresh = isToolFixFresh(location, now)
  // An old fix gives no speed instead of its last one, and null shows as '--'. A paused trip
  // overrides this below and reads 0 with or without a fix.
  const speed = isGpsFresh ? speedKmh(location.speedMps) : null
  return {
    trip,
    regularity,
    capTargetDeg,
    total: km(totalDistanceM(trip.odometer)),
    partial: km(partialDistanceM(trip.odometer)),
    isBackwards: trip.direction === -1,
    speed: oneDecimal(trip.paused ? 0 : speed),
    average: oneDecimal(averageSpeedKmh(trip, now)),
    heading: headingAt(heading, now),
    section: readSection(now),
    clock: formatClock(now),
    timeSource: SOURCES[currentTimeSource().kind],
  }
}

export type TripReading = ReturnType<typeof readTrip>

/**
 * Tests for null and not for a falsy value, because 0 is a real heading. Pick asks for the heading
 * alone, so a whole reading isn't needed.
 */
export const headingText = ({ heading: { deg } }: Pick<TripReading, 'heading'>): string =>
  deg === null ? '--' : `${Math.round(deg)}°`

export function deviationText({ regularity, section }: TripReading, decimals: number): string {
  // Before the start there is no deviation to report, so the section isn't looked at.
  return regularity.startedAt === null
    ? '未出发'
    : `${WORDS[section.status]} ${seconds(section.deviationMs, decimals)} 秒`
}

/** The present value of a card in a few characters. */
export function layoutPreviewOf(id: TripCardId): string {
  const reading = readTrip()
  const { deg } = reading.heading
  // The entries are functions, so only the text asked for is built. Indexing by TripCardId makes
  // the type checker demand an entry for each card.
  return {
    total: () => `${reading.total} km`,
    partial: () => `${reading.partial} km`,
    heading: () => (deg === null ? '--' : `${Math.round(deg)}° ${headingDirection(deg).name}`),
    regularity: () => deviationText(reading, 2),
    speed: () => `${reading.speed} km/h`,
    average: () => `${reading.average} km/h`,
    time: () => `${reading.clock.hms}.${reading.clock.millis}`,
  }[id]()
}

/** The distance that is read most gets the largest figure. */
export const heroOf = (cards: readonly TripCard[]): TripCardId | null =>
  cards.find(({ id, size, hidden }) => !hidden && size === 'large' && (id === 'total' || id === 'partial'))?.id ?? null
