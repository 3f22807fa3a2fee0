import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePull } from '@/ui/loading/usePull'
import { AppScreen } from '@/ui/screenKit'
import type { StandingRow } from './resultRecords'
import { ResultsSegment, ResultsTopBar, ShareResultButton, type StandingsTab, StoryEntryButton } from './resultsKit'
import { GroupStandingsPanel } from './standings/GroupStandingsPanel'
import { OwnStanding, OwnStandingSpace } from './standings/OwnStanding'

interface ResultsPageProps {
  eventId: string
  /** Null for the results of the whole event. */
  stageId: string | null
  /** The user has a result that can be told and shared. */
  hasResult: boolean
  title?: ReactNode
  /** The user's own results. */
  children: ReactNode
}

/** A page with the user's own results on one tab, and the boards of their groups on the other. */
export function ResultsPage({ eventId, stageId, hasResult, title, children }: ResultsPageProps) {
  const [tab, setTab] = useState<StandingsTab>('personal')
  const [myRow, setMyRow] = useState<StandingRow | null>(null)
  const pull = usePull()
  const params = { eventId, ...(stageId && { stageId }) }
  const links = (
    <View style={styles.links}>
      <StoryEntryButton onPress={() => router.push({ pathname: '/stories', params })} />
      <ShareResultButton onPress={() => router.push({ pathname: '/share-card', params })} />
    </View>
  )
  return (
    <View style={styles.page}>
      <AppScreen compactTop hideAuthButton {...pull}>
        <ResultsTopBar trailing={hasResult ? links : null} />
        {title}
        <ResultsSegment value={tab} onChange={setTab} />
        {tab === 'personal' ? (
          children
        ) : (
          <>
            <GroupStandingsPanel eventId={eventId} stageId={stageId} onMyRow={setMyRow} />
            {myRow ? <OwnStandingSpace /> : null}
          </>
        )}
      </AppScreen>
      {tab === 'group' && myRow ? <OwnStanding row={myRow} /> : null}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  links: { flexDirection: 'row', gap: 8 },
})
