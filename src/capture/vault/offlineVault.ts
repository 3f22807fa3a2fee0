/*
 * Merges unsent data into a vault and checks a vault that is read back. New data goes through
 * `archiveIntoVault`, which finds the owner, then the track or run, and returns a new vault
 * without touching the old one; the caller has to store the result. `collectNodePassGroups` brings
 * a queue into the form that it takes. Stored data comes in through `readVault`, which checks it
 * from the owners down to each node pass.
 */
import { now } from '@/platform/clock'
import { isFields } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { type PendingJourney, storedJourney } from '../parked/pendingJourney'
import { mergePoints } from '../trackPoint'

// What the app doesn't send any more but must not lose, kept for each user: points that the server refused for
// good, and what a previous user of the phone left unsent. It is shown and exported, never uploaded or deleted.

const forms = recordForms(1)
/** @public */
export const OFFLINE_VAULT_VERSION = forms.latest

/** Data whose owner was not known. */
export const UNKNOWN_USER = 'unknown-user'

/** A validated waypoint that waits for its upload. */
export interface PendingNodePass {
  /**
   * Together with `seqNo` this identifies a pass within its run.
   */
  roadbookItemId: number
  seqNo: number
  waypointType: string | null
  passDeviceTime: number
  lat: number
  lng: number
  accuracyM: number | null
  distanceM: number | null
  matchSource: string
  clientCreatedAt: string
}

export interface VaultNodePassGroup {
  /**
   * Track and roadbook version together make a run; additions with the same two are merged.
   */
  trackId: string
  roadbookVersionId: string
  eventId: string | null
  stageId: string | null
  /**
   * The first reason that is known stays.
   */
  blockedReason: string | null
  pending: PendingNodePass[]
}

export interface VaultOwner {
  userId: string
  /** When something was last added. */
  archivedAt: number
  /**
   * Merging keeps one entry for each track.
   */
  journeys: PendingJourney[]
  nodePassGroups: VaultNodePassGroup[]
}

export interface OfflineVault {
  version: number
  owners: VaultOwner[]
}

/**
 * Shared, and handed back as it is when there is nothing to add, so it must not be changed in
 * place.
 */
export const EMPTY_OFFLINE_VAULT: OfflineVault = { version: OFFLINE_VAULT_VERSION, owners: [] }

export interface VaultAddition {
  userId: string
  journeys?: PendingJourney[]
  nodePassGroups?: VaultNodePassGroup[]
  now: number
}

/** The server has the points of the track, and was never told that it is over. */
const owesFinish = ({ finished, remoteTrackReady }: PendingJourney) => finished && remoteTrackReady

/** Adds data to its owner. Gives the same vault back when there is nothing to add. */
export function archiveIntoVault(
  vault: OfflineVault,
  data: Omit<VaultAddition, 'now'> & Partial<VaultAddition>,
): OfflineVault {
  const { userId } = data
  // A journey without points is still worth keeping while its finish is owed.
  const journeys = (data.journeys ?? []).filter((journey) => journey.points.length > 0 || owesFinish(journey))
  const nodePassGroups = (data.nodePassGroups ?? []).filter((group) => group.pending.length > 0)
  // Returning before the owner is touched keeps `archivedAt` as it was, and lets a caller see by
  // identity that nothing changed.
  if (journeys.length === 0 && nodePassGroups.length === 0) return vault

  const known = vault.owners.find((owner) => owner.userId === userId)
  // Items are merged one after another, starting from what the owner has or from nothing. So two
  // copies within one addition also come together, even for a new owner.
  const filled: VaultOwner = {
    userId,
    archivedAt: data.now ?? now(),
    journeys: journeys.reduce(mergeJourney, known?.journeys ?? []),
    nodePassGroups: nodePassGroups.reduce(mergeGroup, known?.nodePassGroups ?? []),
  }
  // A known owner keeps its position; a new one goes to the end.
  const owners = known ? vault.owners.map((owner) => (owner === known ? filled : owner)) : [...vault.owners, filled]
  return { ...vault, owners }
}

function mergeJourney(journeys: PendingJourney[], added: PendingJourney): PendingJourney[] {
  const stored = journeys.find((journey) => journey.trackId === added.trackId)
  if (!stored) return [...journeys, added]
  // Everything but the points comes from the copy with more of them. With three points each the
  // stored one stays; four against three lets the added one take over.
  const fuller = added.points.length > stored.points.length ? added : stored
  // The stored points go first, because `mergePoints` lets the first list hold where both have a
  // number.
  const merged = { ...fuller, points: mergePoints(stored.points, added.points) }
  return journeys.map((journey) => (journey === stored ? merged : journey))
}

/**
 * The colon keeps item 1 with number 12 apart from item 11 with number 2.
 */
const passKey = (pass: PendingNodePass) => `${pass.roadbookItemId}:${pass.seqNo}`

function mergeGroup(groups: VaultNodePassGroup[], added: VaultNodePassGroup): VaultNodePassGroup[] {
  const stored = groups.find(
    (group) => group.trackId === added.trackId && group.roadbookVersionId === added.roadbookVersionId,
  )
  if (!stored) return [...groups, { ...added }]
  // A copy, because the loop appends and the old vault must stay as it was.
  const pending = [...stored.pending]
  for (const pass of added.pending) {
    // Looks through the growing list, so a pass that comes twice in `added` is also taken once.
    // The copy that is already held stays.
    if (!pending.some((held) => passKey(held) === passKey(pass))) pending.push(pass)
  }
  // Stored values win, and only null is filled in: a stage learnt later is added, but never
  // replaces one that is known.
  const merged = {
    ...stored,
    eventId: stored.eventId ?? added.eventId,
    stageId: stored.stageId ?? added.stageId,
    blockedReason: stored.blockedReason ?? added.blockedReason,
    pending,
  }
  return groups.map((group) => (group === stored ? merged : group))
}

/**
 * The run and its passes are required; what else is absent becomes null in `normalizeParkedGroup`.
 */
type ParkedGroup = Pick<VaultNodePassGroup, 'trackId' | 'roadbookVersionId' | 'pending'> & Partial<VaultNodePassGroup>

/** @public */
export const normalizeParkedGroup = (group: ParkedGroup): VaultNodePassGroup => ({
  trackId: group.trackId,
  roadbookVersionId: group.roadbookVersionId,
  eventId: group.eventId ?? null,
  stageId: group.stageId ?? null,
  blockedReason: group.blockedReason ?? null,
  pending: group.pending,
})

/** The groups of a node-pass queue: its current run first, then the parked ones. */
export function collectNodePassGroups(queue: {
  trackId: string | null
  roadbookVersionId: string | null
  blockedReason: string | null
  pending: PendingNodePass[]
  parked: ParkedGroup[]
}): VaultNodePassGroup[] {
  const { trackId, roadbookVersionId, blockedReason, pending } = queue
  // The current run counts only when both its track and its version are known. It carries no event
  // or stage, which a later merge may fill in.
  const current = trackId && roadbookVersionId ? [{ trackId, roadbookVersionId, blockedReason, pending }] : []
  return [...current, ...queue.parked].map(normalizeParkedGroup).filter((group) => group.pending.length > 0)
}

/**
 * The numbers without which a pass is not accepted; its other fields are not checked.
 */
const PASS_NUMBERS = ['roadbookItemId', 'seqNo', 'passDeviceTime', 'lat', 'lng']

const isPass = (value: unknown) => isFields(value) && PASS_NUMBERS.every((name) => typeof value[name] === 'number')

/**
 * Looks only at the id and at whether there is a list; `readVault` passes each journey on to
 * `storedJourney`.
 */
const isJourney = (value: unknown) =>
  isFields(value) && typeof value.trackId === 'string' && Array.isArray(value.points)

const isGroup = (value: unknown) =>
  isFields(value) &&
  typeof value.trackId === 'string' &&
  typeof value.roadbookVersionId === 'string' &&
  Array.isArray(value.pending) &&
  value.pending.every(isPass)

/**
 * One group or pass of the wrong shape makes its owner fail, and with it the whole vault:
 * `readVault` then gives null instead of a part.
 */
const isOwner = (value: unknown) =>
  isFields(value) &&
  typeof value.userId === 'string' &&
  Array.isArray(value.journeys) &&
  value.journeys.every(isJourney) &&
  Array.isArray(value.nodePassGroups) &&
  value.nodePassGroups.every(isGroup)

/** @public */
export const isOfflineVault = (value: unknown): value is OfflineVault =>
  isFields(value) &&
  value.version === OFFLINE_VAULT_VERSION &&
  Array.isArray(value.owners) &&
  value.owners.every(isOwner)

/** Null for what is no vault. */
export function readVault(value: unknown): OfflineVault | null {
  // The shape is checked on what `forms.read` returns, not on the raw value, and journeys are
  // converted only after that check has shown that the lists are there.
  const stored = forms.read(value)
  if (!isOfflineVault(stored)) return null
  const owners = stored.owners.map((owner) => ({ ...owner, journeys: owner.journeys.map(storedJourney) }))
  return { ...stored, owners }
}
