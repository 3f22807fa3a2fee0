/*
 * Shows the level page to a signed-in user. `useQuestion` asks for the level, the question's
 * `load` puts the answer into the growth store, and the page draws what the store holds for this
 * user. A failed load therefore leaves the page as it was, and the error takes its place only when
 * there is nothing to show.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useQuestion } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, SectionTitle } from '@/ui/screenKit'
import { levelOf, useMyLevel } from '../growth/growthStore'
import { XpEvents, XpRules } from './ExperienceLists'
import { LevelHero } from './LevelHero'
import { LevelLadder } from './LevelLadder'

export const LevelScreen = () => (
  <SignedInOnly notice="登录后可以查看探索等级。">{(user) => <LevelPage user={user} />}</SignedInOnly>
)

const LOAD_FAILED = '探索等级加载失败，联网后再试。'

function LevelPage({ user }: { user: SignedInUser }) {
  const detail = useMyLevel(user.userId)
  // Used for the state of the load only; the data itself comes from the store above.
  const loaded = useQuestion(levelOf(user), LOAD_FAILED)
  // An empty list of events after a failed load gets the retry, since the hint that nothing was
  // earned yet might be out of date. Without any detail, `loaded.error && LOAD_FAILED` swaps an
  // error for the page's own text and stays empty while still loading.
  return (
    <AppScreen compactTop hideAuthButton>
      <PageTopBar title="探索等级" />
      {detail ? (
        <>
          <LevelHero detail={detail} />
          <Section title="等级之路">
            <LevelLadder steps={detail.steps} level={detail.level} />
          </Section>
          <Section title="怎么获得探索值">
            <XpRules rules={detail.rules} />
          </Section>
          <Section title="探索值明细" count={detail.events.length ? `最近 ${detail.events.length} 条` : undefined}>
            {detail.events.length === 0 && loaded.error ? (
              <LoadFailed {...loaded} error={LOAD_FAILED} />
            ) : (
              <XpEvents events={detail.events} />
            )}
          </Section>
        </>
      ) : (
        <NotLoaded {...loaded} error={loaded.error && LOAD_FAILED} waiting="正在加载探索等级…" />
      )}
    </AppScreen>
  )
}

/**
 * `count` is left undefined for an empty list, so the title never says 0.
 */
function Section({ title, count, children }: { title: string; count?: string; children: ReactNode }) {
  return (
    <View style={styles.section}>
      <SectionTitle title={title} note={count} />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: 10, marginTop: 10 },
})
