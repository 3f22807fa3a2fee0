/*
 * Lists the signed-in user's stories, either all of them or those of one event, and leads to
 * reading, writing or the results archive. The server's list is loaded together with the edits
 * kept on this phone, and kept stories that the list lacks are shown above it as lost. Each story
 * becomes a card whose icon, title and badge follow from its status.
 */
import { router } from 'expo-router'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import type { SignedInUser } from '@/session/authSession'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { usePull } from '@/ui/loading/usePull'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, CardRow, EmptyState, PrimaryButton, palette, SecondaryButton, SmallTag } from '@/ui/screenKit'
import { localDate } from '@/ui/texts/localTime'
import { storiesWithKeptEdits } from './story/keptEdit'
import { fetchStories } from './story/storyApi'
import type { StorySummary } from './story/storyRecords'

interface StoriesScreenProps {
  /** Only the stories of this event, and the way to another one. */
  eventId?: string
  /** The stage that the next story is about. */
  stageId?: string
}

export const StoriesScreen = (params: StoriesScreenProps) => {
  const title = params.eventId ? '这场活动的旅程故事' : '我的旅程故事'
  // The key mounts the list anew for another event, so no state of the former one is carried over.
  return (
    <SignedInOnly notice="登录后可以查看和写你的旅程故事。" header={<PageTopBar title={title} />}>
      {(user) => <Stories key={params.eventId} user={user} title={title} {...params} />}
    </SignedInOnly>
  )
}

function Stories({ user, title, eventId, stageId }: StoriesScreenProps & { user: SignedInUser; title: string }) {
  // The event is part of the name, which keeps the list of one event apart from that of another
  // and from the full list.
  const loaded = useLoaded(
    `stories ${eventId}`,
    () => fetchStories(user.accessToken, eventId),
    '旅程故事加载失败，请稍后再试。',
  )
  const { data: stories, error } = loaded
  const pull = usePull()
  // Stories that were deleted elsewhere, while somebody was writing here.
  const kept = useLoaded('kept story edits', () => storiesWithKeptEdits(user.userId), '')
  // Empty until both lists are there: without the server's list every kept story would look
  // deleted. With an `eventId` the server's list holds that event's stories alone, so kept stories
  // of other events land in here too; the filter by event further down takes them out.
  const lost = (stories && kept.data?.filter(({ id }) => stories.every((story) => story.id !== id))) ?? []

  // An error doesn't hide stories that are already loaded, so the notice can stand above them. The
  // empty state needs a loaded list without an error, since a failed load says nothing about
  // whether there are stories.
  return (
    <AppScreen compactTop hideAuthButton {...pull}>
      <PageTopBar title={title} />
      {eventId ? (
        <PrimaryButton
          label="写一篇旅程故事"
          icon="sparkles-outline"
          onPress={() => router.push({ pathname: '/story-compose', params: { eventId, ...(stageId && { stageId }) } })}
        />
      ) : null}
      {error || !stories ? <NotLoaded {...loaded} /> : null}
      {lost
        .filter((story) => !eventId || story.eventId === eventId)
        .map((story) => (
          <StoryCard key={story.id} isLost story={story} />
        ))}
      {stories?.length === 0 && !error ? (
        <EmptyState
          icon="book-outline"
          title="还没有旅程故事"
          body={
            eventId
              ? '把这一程写成一篇带路线、成绩和照片的文章，导出后发给朋友。'
              : '在活动成绩页点「故事」，把走过的一程写成文章。'
          }
          action={
            eventId ? null : (
              <SecondaryButton
                label="去赛事档案"
                icon="trophy-outline"
                onPress={() => router.push('/results-archive')}
              />
            )
          }
        />
      ) : null}
      {stories?.map((story) => (
        <StoryCard key={story.id} story={story} />
      ))}
    </AppScreen>
  )
}

/**
 * Has no entry for `ready`, which the card handles before it looks here.
 */
const STATUS_BADGES = { queued: '排队中', generating: '正在写', failed: '没写成' }

/** Times without a zone are meant as UTC. @public */
export function day(createdAt: string | null): string {
  // `2026-07-05T08:00:00` gets a Z, while one that ends in Z or `+08:00` is parsed as it is. Null
  // turns into `nullZ`, which is no date and so gives an empty text.
  const time = Date.parse(/Z$|[+-]\d\d:?\d\d$/.test(createdAt ?? '') ? (createdAt ?? '') : `${createdAt}Z`)
  return Number.isNaN(time) ? '' : localDate(time, '.')
}

/**
 * A title wins whatever the status is. Without one, a ready story goes by its scope, and a queued
 * one reads the same as one being written.
 */
function titleOf({ title, status, scopeLabel }: StorySummary): string {
  if (title) return title
  if (status === 'failed') return '这次没写成'
  return status === 'ready' ? scopeLabel : '正在写你的旅程故事…'
}

interface StoryCardProps {
  story: StorySummary
  /** The story was deleted elsewhere, with changes left on this phone. */
  isLost?: boolean
}

function StoryCard({ story, isLost = false }: StoryCardProps) {
  const { id, status, edited, eventName, scopeLabel, style, createdAt } = story
  // A lost story takes the warning look even if its kept status is `ready`.
  const isFailed = isLost || status === 'failed'
  // Parts that are null or empty drop out, an unreadable date among them, so no separator is left
  // dangling.
  const facts = [eventName, scopeLabel, style, day(createdAt)].filter(Boolean).join(' · ')
  // A ready story has a badge only after an edit. For a lost story the badge is worked out but not
  // shown, as the text below its title explains the state.
  const badge = status === 'ready' ? (edited ? '已编辑' : null) : STATUS_BADGES[status]
  return (
    <CardRow onPress={() => router.push({ pathname: '/story', params: { id } })}>
      {status === 'queued' || status === 'generating' ? (
        <ActivityIndicator size="small" color={palette.accent} />
      ) : (
        <Glyph
          name={isFailed ? 'alert-circle-outline' : 'book-outline'}
          size={22}
          color={isFailed ? palette.warningText : palette.accentText}
        />
      )}
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.title}>
          {titleOf(story)}
        </Text>
        <Text style={styles.meta}>{isLost ? '已在别处删除，你没保存的文字还在这台手机上' : facts}</Text>
        {badge && !isLost ? <SmallTag isAlone tone={isFailed ? 'warning' : 'accent'} label={badge} /> : null}
      </View>
      <Glyph name="chevron-forward" size={18} color={palette.textMuted} />
    </CardRow>
  )
}

const styles = StyleSheet.create({
  texts: { flex: 1, gap: 4 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  meta: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
