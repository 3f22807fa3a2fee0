/*
 * Joins the chosen stage, the progress of its execution and the state of recording into one object
 * for the journeys page. The stage and its roadbook come from the workbench store, the position in
 * it from the execution store, and the checks are worked out from the ingestion store. It stores
 * nothing: the object is built anew at each render.
 */
import { useIngestionStore } from '@/capture/ingestionStore'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { canEnterRoadbookMode } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { describeProgress } from '@/execution/roadbook/box/boxTexts'
import { useIsRecording, useShownMode } from '../captureTab/captureView'
import { journeyChecks } from './journeyChecks'

/**
 * Empty and missing parts are dropped before joining, so 'SS1' and '山路' give "SS1 · 山路", and a
 * name alone stands without a dot. With neither, `join` gives an empty string, which `||` replaces
 * and `??` would keep.
 */
export const stageLabel = (stage?: { stageCode?: string | null; stageName?: string | null } | null): string =>
  [stage?.stageCode, stage?.stageName].filter(Boolean).join(' · ') || '未选择赛段'

/** The chosen stage with its roadbook, and how the phone stands to a journey on it. */
export function useJourney() {
  const events = useWorkbenchStore((state) => state.events)
  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  // Undefined both without a chosen stage and for a stage whose roadbook isn't in the cache; the
  // page treats the two alike.
  const roadbook = useWorkbenchStore((state): RoadbookDocument | undefined =>
    state.selectedStageId ? state.stageRoadbookCache[state.selectedStageId] : undefined,
  )
  const { status, context, progress } = useExecutionStore((state) => state.execution)
  // Follows the whole store, so the page renders with each of its changes and the checks keep up
  // with them.
  const capture = useIngestionStore()
  const isRecording = useIsRecording()
  const isLog = useShownMode() === 'gps_log_file'

  // The boxes of another roadbook have other places.
  const isDriven = roadbook !== undefined && context?.roadbookVersionId === roadbook.currentVersion.id
  // For a roadbook that isn't being driven the summary is told from its first box, while
  // `currentItem` stays undefined so that no box is marked as the present one.
  const currentIndex = isDriven ? progress.currentIndex : 0
  // The roadbook's own event name goes first. The list of events helps when no roadbook is stored,
  // and the name may still be undefined, which `title` covers.
  const eventName = roadbook?.event.name ?? events.find((event) => event.eventId === eventId)?.name
  const version = roadbook?.currentVersion
  return {
    roadbook,
    currentItem: isDriven ? roadbook.items[currentIndex] : undefined,
    stageLabel: stageLabel(roadbook?.stage),
    title: roadbook?.stage?.stageName ?? eventName ?? '未选择活动',
    roadbookLabel: version ? `V${version.versionNo} · ${version.itemCount} 个节点` : '未准备',
    summary: roadbook
      ? describeProgress({ items: roadbook.items, progress: { currentIndex } })
      : '尚未选择赛段，请从「行程」进入活动并选择我的赛段。',
    canEnter: canEnterRoadbookMode(status),
    isRecording,
    isLog,
    checks: journeyChecks({ capture, itemCount: version?.itemCount ?? null, isLog }),
  }
}

/**
 * Derived from the hook, so a field added to its result reaches the panels' props without a second
 * declaration.
 */
export type Journey = ReturnType<typeof useJourney>
