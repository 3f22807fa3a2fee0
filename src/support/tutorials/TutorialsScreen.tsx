/*
 * Lists the tutorials meant for this page in their groups and says how many are still unseen.
 * useTutorials supplies the list and the marks, and Groups filters and draws them. Opening the
 * page also dismisses the new-user banner, which has nothing more to offer then. Pulling down and
 * the button shown to browsing users both call reloadTutorials.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { usePrivacyStore } from '@/consent/privacyStore'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { usePull } from '@/ui/loading/usePull'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, CARD, EmptyState, Panel, palette, SecondaryButton, SectionTitle } from '@/ui/screenKit'
import { isFor, unseenCount } from './seenMarks'
import { TutorialRow } from './TutorialRow'
import type { TutorialList } from './tutorial'
import { useTutorialStore } from './tutorialStore'
import { reloadTutorials, tutorialHref, useTutorials } from './useTutorials'

/**
 * One filter for the count and for the groups, so an item that is kept off this page isn't counted
 * as unseen either.
 */
const isListed = isFor('tutorial_list')

export function TutorialsScreen() {
  const { list, seen, loaded } = useTutorials()
  const { status, offline, dismissBanner } = useTutorialStore()
  // Without a list the count is taken over no items; at 0 the sentence about unseen ones is left
  // out.
  const unseen = unseenCount(list?.items.filter(isListed) ?? [], seen)
  // Nothing loads by itself then, until the user asks.
  const isBrowsing = usePrivacyStore((state) => state.status === 'browse')
  const pull = usePull(reloadTutorials)
  useEffect(() => dismissBanner(), [dismissBanner])

  // The offline notice needs a list, since it speaks of the one on show. The button appears only
  // while status is 'idle': as soon as a load changes that, NotLoaded takes over.
  return (
    <AppScreen compactTop hideAuthButton {...pull}>
      <PageTopBar title="新手教程" home="discover" />
      <Panel title="第一次用Ranvik？">
        <Text style={styles.line}>
          {`从上往下看一遍，几分钟就会用。${unseen > 0 ? `还有 ${unseen} 个没看。` : ''}`}
        </Text>
      </Panel>
      {offline && list ? (
        <Text role="status" style={styles.offline}>
          没连上网，显示的是上次的列表；视频要联网才能播放。
        </Text>
      ) : null}
      {list ? (
        <Groups list={list} seen={seen} />
      ) : isBrowsing && status === 'idle' ? (
        <>
          <Text style={styles.waiting}>正在加载教程…</Text>
          <SecondaryButton label="重试" icon="refresh-outline" onPress={() => void reloadTutorials()} />
        </>
      ) : (
        <NotLoaded {...loaded} waiting="正在加载教程…" />
      )}
    </AppScreen>
  )
}

function Groups({ list, seen }: { list: TutorialList; seen: string[] | null }) {
  // Items are filtered first and empty groups dropped after, so a group whose items all belong
  // elsewhere leaves no bare heading.
  const groups = list.groups
    .map((group) => ({ ...group, items: group.items.filter(isListed) }))
    .filter(({ items }) => items.length > 0)
  if (groups.length === 0) {
    return <EmptyState icon="play-circle-outline" title="还没有教程" body="平台还在准备教程，过几天再来看看。" />
  }
  // The name serves as the key where a group has no id, so such groups need different names. The
  // dividing line starts at the second row, which keeps it off the panel's upper edge.
  return groups.map(({ id, name, items }) => (
    <View key={id ?? name} style={styles.group}>
      <SectionTitle title={name} />
      <View style={styles.panel}>
        {items.map((item, index) => (
          <View key={item.id} style={index > 0 && styles.below}>
            <TutorialRow item={item} seen={seen} onPress={() => router.push(tutorialHref(item.id))} />
          </View>
        ))}
      </View>
    </View>
  ))
}

const styles = StyleSheet.create({
  line: { fontSize: 13.5, lineHeight: 20, color: palette.textSoft },
  offline: { fontSize: 13, lineHeight: 19, color: palette.warningText },
  waiting: { textAlign: 'center', fontSize: 13.5, lineHeight: 20, color: palette.textMuted },
  group: { gap: 8 },
  panel: { paddingHorizontal: 12, borderRadius: 16, ...CARD },
  below: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: palette.border },
})
