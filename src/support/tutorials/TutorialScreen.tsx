/*
 * Shows one tutorial by its id, with the content that fits its kind, and marks it as seen.
 * TutorialScreen loads the detail and hands it to Tutorial, which picks the player, gallery or
 * article. Articles and picture series count as seen once they are open and the marks are read;
 * video and audio report through onWatched instead. The link to the full list stays below, whether
 * or not a tutorial could be loaded.
 */
import { router } from 'expo-router'
import { useEffect } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { useSignedInUser } from '@/session/signedInUser'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, CARD, EmptyState, palette, SectionTitle } from '@/ui/screenKit'
import { TutorialArticle } from './content/TutorialArticle'
import { TutorialAudio } from './content/TutorialAudio'
import { TutorialGallery } from './content/TutorialGallery'
import { TutorialVideo } from './content/TutorialVideo'
import { TutorialRow } from './TutorialRow'
import type { TutorialDetail } from './tutorial'
import { fetchTutorial } from './tutorialApi'
import { useTutorialStore } from './tutorialStore'
import { badgeOf } from './tutorialTexts'
import { tutorialHref, useTutorials } from './useTutorials'

export function TutorialScreen({ id }: { id?: string }) {
  const user = useSignedInUser()
  // The id is part of the key, so two tutorials aren't loaded under the same one. A visitor
  // without a session asks with a null token.
  const loaded = useLoaded(
    id ? `tutorial ${id}` : null,
    () => fetchTutorial(id ?? '', user?.accessToken ?? null),
    '教程加载失败，请稍后再试。',
  )
  const { data } = loaded
  // The key on Tutorial gives another id a fresh component, so a player doesn't carry its position
  // over from the tutorial before.
  return (
    <AppScreen compactTop hideAuthButton>
      <PageTopBar title="新手教程" home="discover" />
      {data ? (
        <Tutorial key={data.id} tutorial={data} />
      ) : id ? (
        <NotLoaded title="打不开这条教程" {...loaded} waiting="正在加载…" />
      ) : (
        <EmptyState icon="school-outline" title="没有指定教程" body="下面是全部新手教程。" />
      )}
      <Pressable role="link" onPress={() => router.push('/tutorials')} style={styles.all}>
        <Text style={styles.allText}>全部新手教程</Text>
        <Glyph name="chevron-forward" size={16} color={palette.accentText} />
      </Pressable>
    </AppScreen>
  )
}

function Tutorial({ tutorial }: { tutorial: TutorialDetail }) {
  const { kind, title, groupName, summary, videoUrl, audioUrl, bodyMd, images, related } = tutorial
  const { seen } = useTutorials()
  const { markSeen } = useTutorialStore.getState()
  // False while the marks are unread, so nothing is marked before they are there; the effect below
  // runs again when they arrive.
  const isRead = seen !== null && (kind === 'article' || kind === 'images')
  const watched = () => markSeen(tutorial)

  // A new tutorial object with the same id runs this again, so markSeen can be called more than
  // once for one tutorial.
  useEffect(() => {
    if (isRead) markSeen(tutorial)
  }, [isRead, tutorial, markSeen])

  // A kind without its content, such as a video whose videoUrl is null, still shows title, summary
  // and related tutorials. Those open with replace, so going back leaves the tutorials instead of
  // stepping through each related one.
  return (
    <>
      {kind === 'video' && videoUrl ? <TutorialVideo {...tutorial} url={videoUrl} onWatched={watched} /> : null}
      {kind === 'images' && images.length > 0 ? <TutorialGallery images={images} /> : null}
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        <Text style={styles.muted}>{[groupName, badgeOf(tutorial)].filter(Boolean).join(' · ')}</Text>
        {summary ? <Text style={styles.summary}>{summary}</Text> : null}
      </View>
      {kind === 'audio' && audioUrl ? <TutorialAudio {...tutorial} url={audioUrl} onWatched={watched} /> : null}
      {kind === 'article' && bodyMd ? <TutorialArticle body={bodyMd} /> : null}
      {related.length > 0 ? (
        <View style={styles.related}>
          <SectionTitle title="相关教程" />
          <View style={styles.panel}>
            {related.map((item) => (
              <TutorialRow
                key={item.id}
                item={item}
                seen={seen}
                onPress={() => router.replace(tutorialHref(item.id))}
              />
            ))}
          </View>
        </View>
      ) : null}
    </>
  )
}

const styles = StyleSheet.create({
  head: { gap: 6 },
  title: { fontSize: 22, lineHeight: 30, fontWeight: '800', color: palette.text },
  muted: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  summary: { fontSize: 14.5, lineHeight: 22, color: palette.textSoft },
  related: { gap: 8 },
  panel: { paddingHorizontal: 12, borderRadius: 16, ...CARD },
  all: { minHeight: 44, alignSelf: 'center', flexDirection: 'row', alignItems: 'center', gap: 4 },
  allText: { fontSize: 14, fontWeight: '700', color: palette.accentText },
})
