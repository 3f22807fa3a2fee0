/*
 * Pins down the rules that decide a photo's record, whether one may be taken, its size, and when
 * and how it is sent. The cases pass the clock, network and track state in as plain values, so the
 * boundaries can be hit exactly. Records come from one shared context and upload conditions from
 * one permissive baseline, and a case overrides only what it is about.
 */
import { expect, test } from 'vitest'
import { resizeForLongEdge } from '@/platform/pictures/smallerJpeg'
import { buildPhotoRecord, captureBlock, grantConsent, type JourneyPhoto, markCloudDeleted } from './journeyPhoto'
import {
  applyUploadOutcome,
  backoffMs,
  classifyUploadResponse,
  nextPhotoToUpload,
  type UploadConditions,
  uploadGate,
} from './photoUpload'

const NOW = Date.UTC(2026, 9, 4, 8)

/**
 * `CONTEXT` is declared further down, which works because this runs only inside tests, after the
 * whole module has loaded. `change` is spread last, so it can override even the status.
 */
const photo = (id: string, change: Partial<JourneyPhoto> = {}): JourneyPhoto => ({
  ...buildPhotoRecord(id, `journey-photos/t/${id}.jpg`, CONTEXT, null),
  status: 'ready',
  ...change,
})

const CONTEXT = {
  trackId: 't',
  eventId: 'e',
  stageId: 's',
  roadbookVersionId: 'v',
  nowMs: NOW,
  clockOffsetMs: -1500,
  lastPoint: { lat: 40.5, lng: 93.1, accuracyM: 4, speedMps: null, headingDeg: 0 },
  currentIndex: 0,
  odometerM: 1234.6,
}

test('a photo is kept at its place, on the clock of the server', () => {
  // The offset is added to the phone's time: 08:00:00.000 less 1500 ms gives 07:59:58.500. Index 0
  // becomes number 1, 1234.6 m rounds to 1235, and a heading of 0 must survive as a real value.
  expect(buildPhotoRecord('p1', 'file:///cache/a.jpg', CONTEXT, { width: 4000, height: 3000 })).toMatchObject({
    capturedAt: '2026-10-04T07:59:58.500Z',
    lat: 40.5,
    headingDeg: 0,
    roadbookSeqNo: 1,
    odometerM: 1235,
    rawWidth: 4000,
    status: 'captured',
  })
})

const GIB = 1024 ** 3

// The photo limit wins over storage when both apply. Exactly 1 GiB free is still enough, and an
// unknown amount doesn't block.
test.each([
  [99, GIB - 1, 'storage'],
  [100, 50 * GIB, 'limit'],
  [100, 0, 'limit'],
  [99, null, undefined],
  [99, GIB, undefined],
])('%i photos and %s free bytes: %s', (photos, free, reason) => {
  expect(captureBlock(photos, free)).toMatchObject(reason ? { blocked: true, reason } : { blocked: false })
})

// Only the longer side is named. A long edge of exactly 2048 stays as it is, while an unknown
// width is still set to 2048.
test.each([
  [4000, 3000, { width: 2048 }],
  [3000, 4000, { height: 2048 }],
  [2048, 1536, null],
  [null, 1536, { width: 2048 }],
])('%s × %s shrinks to %o', (width, height, resize) => {
  expect(resizeForLongEdge(width, height, 2048)).toEqual(resize)
})

const FREE: UploadConditions = {
  executingTrackId: null,
  network: 'wifi',
  wifiOnly: true,
  manual: false,
  tracksWithPendingData: [],
}

// A manual request gets past the Wi-Fi rule, but not past a missing network or a track being
// driven.
test.each<[Partial<UploadConditions>, string | true]>([
  [{}, true],
  [{ network: 'cellular' }, 'wifi_only'],
  [{ network: 'unknown', manual: true }, true],
  [{ network: 'none', manual: true }, 'offline'],
  [{ executingTrackId: 't', manual: true }, 'executing'],
])('the gate at %o: %s', (conditions, expected) => {
  const gate = uploadGate({ ...FREE, ...conditions })
  expect(gate.allowed || gate.reason).toBe(expected)
})

test('the earliest photo goes first, and none before its own track is complete', () => {
  const consentAt = '2026-10-04T09:00:00.000Z'
  const records = [
    photo('later', { consentAt, capturedAt: '2026-10-04T08:30:00.000Z' }),
    photo('first', { consentAt, capturedAt: '2026-10-04T08:10:00.000Z' }),
    photo('unasked', { capturedAt: '2026-10-04T08:00:00.000Z' }),
    photo('resting', { consentAt, capturedAt: '2026-10-04T08:01:00.000Z', nextAttemptAt: NOW + 1 }),
    photo('behind its points', { consentAt, capturedAt: '2026-10-04T08:02:00.000Z', trackId: 'busy' }),
  ]
  const next = (change: Partial<UploadConditions>, now = NOW) =>
    nextPhotoToUpload(records, { ...FREE, tracksWithPendingData: ['busy'], ...change }, now)?.id
  expect(next({})).toBe('first')
  // A rest ends at the very millisecond of `nextAttemptAt`; then 08:01 comes before 08:10.
  expect(next({}, NOW + 1)).toBe('resting')
  expect(next({ tracksWithPendingData: [] })).toBe('behind its points')
  // A driven track holds back every photo, even those of other tracks.
  expect(next({ executingTrackId: 'other' })).toBeUndefined()
})

// Success without an id counts as a retry, and a `detail` that isn't text gives way to the
// standard message.
test.each([
  [201, { id: 'c1' }, { kind: 'uploaded', serverId: 'c1' }],
  [200, {}, { kind: 'retry', message: '上传失败（200）' }],
  [410, null, { kind: 'gone' }],
  [409, { detail: '活动已归档' }, { kind: 'rejected', message: '活动已归档' }],
  [403, null, { kind: 'rejected', message: '服务端不收这张照片' }],
  [500, { detail: 7 }, { kind: 'retry', message: '上传失败（500）' }],
])('status %i with %o', (status, body, outcome) => {
  expect(classifyUploadResponse(status, body)).toEqual(outcome)
})

test('waits grow from half a minute to half an hour', () => {
  // The wait doubles from the second failure on: 6 gives 960 s, and 7 would give 1920 s but is
  // capped at 1800.
  expect([0, 1, 2, 6, 7, 5000].map(backoffMs)).toEqual([30, 30, 60, 960, 1800, 1800].map((seconds) => seconds * 1000))
  expect(applyUploadOutcome(photo('p', { attempts: 1 }), { kind: 'retry', message: '…' }, NOW)).toMatchObject({
    status: 'ready',
    attempts: 2,
    nextAttemptAt: NOW + 60_000,
  })
})

test('consent counts for the chosen photos that can still be chosen', () => {
  const records = [
    photo('yes', { attempts: 3, nextAttemptAt: NOW }),
    photo('not chosen'),
    photo('uploaded', { status: 'uploaded' }),
    markCloudDeleted(photo('taken back', { status: 'uploaded', serverId: 'c1', consentAt: 'before' })),
  ]
  const granted = grantConsent(records, new Set(['yes', 'uploaded', 'taken back']), 'now')
  expect(granted[0]).toMatchObject({ consentAt: 'now', consentVersion: '2026-10-04', attempts: 0, nextAttemptAt: 0 })
  // A photo taken back from the cloud stays untouched although it was chosen, so a new yes can't
  // send it again.
  expect(granted.slice(1)).toEqual(records.slice(1))
})
