/*
 * Loads the signed-in user's results of one event and sets them in the page shared with the
 * boards. The load happens here and not in the panel, because the title and hasResult need the
 * same record. The key on the event id starts afresh when the id changes.
 */
import { router } from 'expo-router'
import { ScreenHeader } from '@/ui/covers'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { NothingChosen } from '../NothingChosen'
import { ResultsPage } from '../ResultsPage'
import { EventPersonalPanel } from './EventPersonalPanel'
import { useMyEventResults } from './useMyEventResults'

/** The user's results of one event, and the boards of its total. */
export const ResultEventScreen = ({ eventId }: { eventId?: string }) => (
  <SignedInOnly notice="登录后查看你的成绩与组内排名。">
    {() => (eventId ? <EventResults key={eventId} eventId={eventId} /> : <NothingChosen what="活动" />)}
  </SignedInOnly>
)

function EventResults({ eventId }: { eventId: string }) {
  const loaded = useMyEventResults(eventId)
  const { results } = loaded
  // False while loading. As results is a const, this check also tells TypeScript that it isn't
  // null, which lets hasResult read its fields directly.
  const isOut = results?.eventState === 'published'
  return (
    <ResultsPage
      eventId={eventId}
      stageId={null}
      title={<ScreenHeader title={results ? results.eventName : '活动成绩'} />}
      hasResult={isOut && results.eventResult !== null && !results.isServiceVehicle}
    >
      <EventPersonalPanel
        {...loaded}
        onOpenStage={(stageId) => router.push({ pathname: '/result-stage', params: { eventId, stageId } })}
      />
    </ResultsPage>
  )
}
