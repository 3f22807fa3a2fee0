import { EMPTY_PENDING_JOURNEY_QUEUE, type PendingJourneyQueueState } from '../parked/pendingJourney'
import type { GpsSource } from '../sources/gpsSource'
import type { FinishNote } from '../trackApi'
import type { NormalizedPoint } from '../trackPoint'

/**
 * What a restored track skips before it goes on: the server may have points whose numbers the queue file never saw.
 */
export const SEQUENCE_GAP = 1000

/**
 * The part of the live track that isn't observed. A new track gets a new record, so whoever holds one over a wait
 * can tell by it whether the track is still the live one.
 */
export const newLiveTrack = () => ({
  /** Not acknowledged by the server, oldest first; a batch stays in it until its answer has come. */
  queue: [] as NormalizedPoint[],
  nextSequenceNo: 1,
  /** `nextSequenceNo` as the queue file has it; null while the file doesn't know the track. */
  savedSequenceNo: null as number | null,
  /** Came back from the queue file and has not gone on yet. */
  restored: false,
  /** The stage that a restored track was driven on, until the context names one. */
  restoredStage: null as Omit<Selection, 'eventId'> | null,
  /** The track of another phone that this one goes on with. */
  continuesTrackId: null as string | null,
  /** The track of another phone beside which the driver begins the stage anew on this one. */
  apartFromTrackId: null as string | null,
  /** The points only show whether the phone is fit, and are not kept. */
  isTrial: false,
  /** A check before a stage has begun it, by this roadbook version, and the stage has not started on this phone. */
  awaitsStartOf: null as string | null,
  /** The server has taken points since the start of the run, and knew of no other phone that has it. */
  isConfirmed: false,
  /** Set while the track is being ended. */
  finishNote: null as FinishNote | null,
})

export type LiveTrack = ReturnType<typeof newLiveTrack>

/** What a track is recorded for. */
export interface Selection {
  eventId: string | null
  stageId: string | null
  roadbookVersionId: string | null
}

/** The track that is driven for a stage. */
export interface RunTrack {
  trackId: string
  eventId: string
  stageId: string
  roadbookVersionId: string
}

export interface StageRun extends RunTrack {
  /** False once the drive has ended and is being sent. */
  isDriven: boolean
}

export interface ClosedLog {
  trackId: string
  /** The track has got another id, under which it goes on. */
  isRenamed?: true
}

/** What the ingestion store keeps beside its observable state: changing it notifies nobody and copies nothing. */
export const ingestionRuntime = {
  track: newLiveTrack(),
  /** Whose data this is, also after that user signed out. */
  ownerId: null as string | null,
  /** The owner's journeys that are no longer live but not done either. */
  pendingJourneys: EMPTY_PENDING_JOURNEY_QUEUE as PendingJourneyQueueState,
  /** The active one; undefined until somebody knows whether there is one. */
  stageRun: undefined as StageRun | null | undefined,
  /** What was selected last: the context of the next track, when a stage run keeps the live one. */
  selection: null as Selection | null,
  currentSource: null as GpsSource | null,
  /** By the clock that nobody can set, like everything the watchdog compares. */
  lastPointAt: null as number | null,
  sourceStartedAt: null as number | null,
  appActive: true,
  /** Whether the files of earlier runs were read. Until then nothing is written over them. */
  filesRead: false,
  /** What the files don't have yet, see persistence.ts. */
  unsaved: {
    /** 'parked': the file lacks a journey; 'sent': it has more of one than is still to be sent. */
    pendingJourneys: null as 'parked' | 'sent' | null,
    queueFile: null as 'write' | 'delete' | null,
    /** Tracks that are live no more, whose logs are still open. */
    logsToClose: [] as ClosedLog[],
  },
}
