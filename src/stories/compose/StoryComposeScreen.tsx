/*
 * Lets a signed-in user order a story about an event or an explore journey. `Compose` loads the
 * options for the subject and shows either a notice or `ComposeForm`, which lays the user's
 * changes over computed first values and sends the order. The options are asked for afresh until
 * something can be written and are held from then on, so that the form doesn't shift while it is
 * being filled in. After a successful order the page is replaced by the story's own page.
 */
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { now } from '@/platform/clock'
import { mayBeOther } from '@/server/confirmed'
import { ofTable } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { FormError } from '@/ui/form/FormError'
import { Locked } from '@/ui/form/Locked'
import { formStyles, LabelledChoice } from '@/ui/formKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, PrimaryButton, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { useSaveAndLeave } from '@/ui/useSaveAndLeave'
import { createStory, fetchExploreStoryOptions, fetchStoryOptions } from '../story/storyApi'
import type { StoryOptions } from '../story/storyRecords'
import {
  DEFAULT_LENGTH,
  EXAMPLE_WISHES,
  FIRST_FACTS,
  factTiles,
  firstScope,
  firstStyle,
  newRequestId,
  STYLE_HINTS,
  scopeKey,
  toldFacts,
} from './composeForm'
import { FactTiles } from './FactTiles'
import { OptionRow } from './OptionRow'
import { StoryPhotoPicker } from './StoryPhotoPicker'

interface Subject {
  eventId?: string
  stageId?: string
  /** A journey along an explore route; goes before an event. */
  exploreJourneyId?: string
}

const TITLE = '写旅程故事'

/**
 * The key makes a new `Compose` for another subject, so that neither `canWrite` nor anything in
 * the form carries over from one journey to the next.
 */
export const StoryComposeScreen = (subject: Subject) => (
  <SignedInOnly notice="登录后可以查看和写你的旅程故事。" header={<PageTopBar title={TITLE} />}>
    {(user) => <Compose key={JSON.stringify(subject)} user={user} subject={subject} />}
  </SignedInOnly>
)

/**
 * Null means that no limit applies, so it never counts as used up; 0 does.
 */
const isUsedUp = ({ remainingToday }: StoryOptions) => remainingToday !== null && remainingToday <= 0
/**
 * Writing needs both a try left today and at least one available scope. Three scopes without
 * results are not open even with five tries left.
 */
const isOpen = (options: StoryOptions) => !isUsedUp(options) && options.scopes.some(({ available }) => available)

function Compose({ user, subject }: { user: SignedInUser; subject: Subject }) {
  const { eventId, exploreJourneyId } = subject
  // An empty string counts as missing. A `stageId` alone is not enough, since the options are
  // fetched by event or by explore journey.
  const isKnown = Boolean(eventId || exploreJourneyId)
  // Set by the loaded answer itself through `show` below, and it then decides how later answers
  // are treated.
  const [canWrite, setCanWrite] = useState(false)
  // The key names the event or the journey but not the stage, because one answer covers all
  // scopes. The explore journey wins here as it does in the fetch, so key and request match. The
  // `?? ''` only satisfies the type: without either id the key is null.
  const loaded = useLoaded(
    isKnown ? `story-options ${exploreJourneyId || eventId}` : null,
    () =>
      exploreJourneyId
        ? fetchExploreStoryOptions(user.accessToken, exploreJourneyId)
        : fetchStoryOptions(user.accessToken, eventId ?? ''),
    '加载失败，请稍后再试。',
    // While nothing can be written yet, the page follows the server: results come out, and tomorrow there are new tries.
    { answer: canWrite ? 'held' : 'own', show: (found) => setCanWrite(isOpen(found)) },
  )
  const { data: options } = loaded
  // Only options that are marked as available reach the form. Otherwise the three notices below
  // tell apart a feature that isn't open, a subject whose options aren't there, and a page opened
  // without a subject.
  if (options?.available) return <ComposeForm user={user} subject={subject} options={options} />
  return (
    <AppScreen compactTop hideAuthButton>
      <PageTopBar title={TITLE} />
      {options ? (
        <EmptyState icon="book-outline" title="暂未开放" body="平台还没有开放旅程故事，开放后这里就能用了。" />
      ) : isKnown ? (
        <NotLoaded {...loaded} title="暂时打不开" />
      ) : (
        <EmptyState icon="book-outline" title="还没选要写的旅程" body="到成绩页选一段，再点「故事」。" />
      )}
    </AppScreen>
  )
}

interface ComposeFormProps {
  user: SignedInUser
  subject: Subject
  options: StoryOptions
}

/**
 * `typed` holds only what the user has changed, and everything else comes from `first`. All fields
 * are read from the merged result, never from `typed` directly, except the request id, which has
 * no first value.
 */
function ComposeForm({ user: { accessToken }, subject, options }: ComposeFormProps) {
  const { eventId, exploreJourneyId } = subject
  const { scopes, lengths, remainingToday, maxRequirementsChars } = options
  // Filled when the order succeeds and read by the callback that leaves the page. A ref serves for
  // this because nothing on the screen depends on it.
  const storyId = useRef('')
  // Computed at each render, so untouched fields follow new options. If the wanted stage has no
  // results and another scope is open, the other one is chosen, as long as the user hasn't picked
  // a scope.
  const first = {
    chosenScope: firstScope(scopes, scopeKey(subject.stageId)),
    style: firstStyle(options),
    length: DEFAULT_LENGTH,
    facts: FIRST_FACTS,
    requirements: '',
    /** Null before the first choice. */
    photoIds: null as string[] | null,
  }
  const { typed, type, saving, error, saveAndLeave } = useSaveAndLeave<typeof first & { clientRequestId: string }>(
    '提交失败，请稍后再试。',
    () => router.replace({ pathname: '/story', params: { id: storyId.current } }),
    `story order ${JSON.stringify(subject)}`,
  )
  // The later spread wins, even with a null. That is how choosing another scope, which types
  // `photoIds: null`, brings the photos back to the state before the first choice.
  const { chosenScope, style, length, facts, requirements, photoIds } = { ...first, ...typed }

  // This is undefined when the wanted stage isn't among the scopes. The tiles are then left out
  // and the button is disabled, just as for a scope that isn't available.
  const scope = scopes.find(({ stageId }) => scopeKey(stageId) === chosenScope)
  const tiles = scope?.available ? factTiles(scope, Boolean(exploreJourneyId)) : null

  function submit() {
    // The same for each try, so that one story comes of all of them.
    const { clientRequestId = newRequestId(now()) } = typed
    // The id is stored before the request goes out. If the first press fails, the second finds it
    // in `typed` and sends it again, even when the user has changed the wishes in between; a fresh
    // id each time could give two stories.
    type({ clientRequestId })
    return saveAndLeave(
      () =>
        createStory(accessToken, {
          ...(exploreJourneyId ? { exploreJourneyId } : { eventId }),
          stageId: scope?.stageId ?? null,
          style,
          length,
          options: toldFacts(tiles ?? [], facts),
          requirements,
          clientRequestId,
          journeyPhotoIds: exploreJourneyId ? [] : (photoIds ?? []),
        }),
      (story) => {
        // The id has to be in place before the page is left, since the route to the story is built
        // from it.
        storyId.current = story.id
        // An earlier try may have reached the server although its answer was lost. The story that
        // comes back can then stem from the first wishes, and the user is told so.
        if (mayBeOther(story)) appAlert('已经开始写了', '这篇故事可能是按第一次的要求写的。')
      },
    )
  }

  // The fields are locked while the order is under way, and the button in the footer is disabled
  // separately. A new scope drops the chosen photos, and the picker's `key` starts it anew so that
  // it can preselect from the new stage. An example wish replaces the text and is cut by hand,
  // because `maxLength` limits only what is typed. Of a length hint such as 'a · b' only 'a' is
  // shown.
  return (
    <AppScreen
      compactTop
      compactBottom
      hideAuthButton
      footer={
        <>
          <FormError text={error} />
          <PrimaryButton
            label={saving ? '正在提交…' : '开始写'}
            icon="sparkles-outline"
            disabled={saving || isUsedUp(options) || !scope?.available}
            onPress={() => void submit()}
          />
          <Text style={[formStyles.muted, styles.centred]}>{footNote(remainingToday)}</Text>
        </>
      }
    >
      <PageTopBar title={TITLE} />
      <Locked isLocked={saving}>
        <LabelledChoice label="写哪一段">
          <OptionRow
            options={scopes.map(({ stageId, label, available }) => ({
              key: scopeKey(stageId),
              label,
              disabled: !available,
            }))}
            chosen={chosenScope}
            onChoose={(scope) => type({ chosenScope: scope, photoIds: null })}
          />
          {scope && !scope.available ? <Text style={formStyles.warn}>{scope.reason ?? '这一段暂时写不了'}</Text> : null}
          {scopes.some(({ available }) => available) ? null : (
            <Text style={formStyles.warn}>成绩正式发布后才能写旅程故事。</Text>
          )}
        </LabelledChoice>
        <LabelledChoice label="风格" note={ofTable(STYLE_HINTS, style)}>
          <OptionRow
            options={options.styles.map((key) => ({ key, label: key }))}
            chosen={style}
            onChoose={(key) => type({ style: key })}
          />
        </LabelledChoice>
        <LabelledChoice label="篇幅">
          <OptionRow
            options={lengths.map(({ value, hint }) => ({
              key: value,
              label: value,
              hint: hint.split('·')[0]?.trim(),
            }))}
            chosen={length}
            onChoose={(key) => type({ length: key })}
          />
        </LabelledChoice>
        {tiles ? (
          <FactTiles
            tiles={tiles}
            wanted={facts}
            onToggle={(fact) => type({ facts: { ...facts, [fact]: !facts[fact] } })}
          />
        ) : null}
        {tiles && eventId && !exploreJourneyId ? (
          <StoryPhotoPicker
            key={chosenScope}
            accessToken={accessToken}
            eventId={eventId}
            stageId={scope?.stageId ?? null}
            selected={photoIds}
            onChange={(ids) => type({ photoIds: ids })}
          />
        ) : null}
        <LabelledChoice label="特别要求（可选）" note={`${requirements.length}/${maxRequirementsChars}`}>
          <TextInput
            aria-label="特别要求"
            multiline
            value={requirements}
            maxLength={maxRequirementsChars}
            onChangeText={(text) => type({ requirements: text })}
            placeholder="想重点写什么、想感谢谁。只影响写法，不改成绩数字"
            placeholderTextColor={palette.textMuted}
            style={[formStyles.input, styles.wishes]}
          />
          <View style={styles.examples}>
            {EXAMPLE_WISHES.map((wish) => (
              <Tappable
                key={wish}
                onPress={() => type({ requirements: wish.slice(0, maxRequirementsChars) })}
                style={styles.example}
              >
                <Text style={styles.exampleText}>{wish}</Text>
              </Tappable>
            ))}
          </View>
        </LabelledChoice>
      </Locked>
    </AppScreen>
  )
}

/**
 * The cases match `isUsedUp`: null gives no count, 0 says that today's tries are gone, and 3 gives
 * '今天还能写 3 次'. The line therefore also explains a button that is disabled for want of tries.
 */
function footNote(remainingToday: number | null): string {
  if (remainingToday === null) return '大约半分钟写好，写完还能改字、插照片'
  return remainingToday <= 0
    ? '今天的次数用完了，明天再来'
    : `今天还能写 ${remainingToday} 次 · 大约半分钟写好，写完还能改`
}

const styles = StyleSheet.create({
  wishes: { minHeight: 88, paddingVertical: 10, textAlignVertical: 'top' },
  examples: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  example: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: 12,
    backgroundColor: palette.surfaceRaised,
  },
  exampleText: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  centred: { textAlign: 'center' },
})
