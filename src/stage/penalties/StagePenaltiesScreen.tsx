/*
 * Loads the penalty rules of one stage for the signed-in user and shows them under a common page
 * frame. The screen first checks that user and ids are there, then Sheet loads and picks one of
 * four views: the rules, a locked notice, a failure or a loading hint. Errors that the fetch
 * returns as values are thrown again inside the loader, so that useLoaded can report them. A
 * successful load also marks the stage's penalties as seen, as a side effect that the display
 * doesn't wait for.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { AnswerError, NetworkRequestError } from '@/server/apiRequest'
import { ofTable } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { useSignedInUser } from '@/session/signedInUser'
import { Glyph } from '@/ui/Glyph'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import { useLoaded } from '@/ui/loading/useLoaded'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, EmptyState, Panel, palette, StatusTag } from '@/ui/screenKit'
import {
  fetchStagePenalties,
  formatPenaltyDuration,
  markPenaltiesSeen,
  PENALTY_CATEGORY_ICONS,
  PENALTY_RULE_TYPE_LABELS,
  type StagePenalties,
} from './stagePenalties'

/**
 * Either id may be missing, and an empty string counts as missing too.
 */
interface StagePenaltiesProps {
  eventId?: string
  stageId?: string
}

/** How a stage is penalised. */
export function StagePenaltiesScreen({ eventId, stageId }: StagePenaltiesProps) {
  const user = useSignedInUser()
  // Sheet is mounted only with a user and both ids, so its loader can take them as given. The
  // check has to sit out here, because a hook inside Sheet can't be called conditionally.
  if (user && eventId && stageId) return <Sheet user={user} eventId={eventId} stageId={stageId} />
  return (
    <Page>
      <EmptyState icon="alert-circle-outline" title="罚规加载失败" body="缺少赛段信息。" />
    </Page>
  )
}

function Page({ penalties, children }: { penalties?: StagePenalties; children: ReactNode }) {
  // Before the rules are loaded penalties is undefined, and the defaults make all three null. The
  // tests below compare with null, so a stage number of 0 would still show as 'SS0'. Number 3,
  // name 'X' and version 2 give 'SS3 X · 路书 V2'.
  const { stageNo = null, stageName = null, roadbookVersionNo = null } = penalties ?? {}
  const stage = [stageNo === null ? null : `SS${stageNo}`, stageName].filter(Boolean).join(' ')
  const version = roadbookVersionNo === null ? '' : ` · 路书 V${roadbookVersionNo}`
  return (
    <AppScreen compactTop hideAuthButton compactBottom>
      <PageTopBar title="罚规" home="trips" />
      {penalties ? <Text style={styles.subtitle}>{stage + version}</Text> : null}
      {children}
    </AppScreen>
  )
}

function Sheet({ user, eventId, stageId }: { user: SignedInUser; eventId: string; stageId: string }) {
  // The first argument contains both ids, so another event or stage gives another key.
  const loaded = useLoaded(
    `penalties ${eventId} ${stageId}`,
    async () => {
      const answer = await fetchStagePenalties(user.accessToken, eventId, stageId)
      // fetchStagePenalties returns its failures instead of rejecting, and without this throw a
      // failed load would count as data. A null status means that no answer came and becomes a
      // NetworkRequestError; a status such as 500 is kept in an AnswerError.
      if (answer.kind === 'error') {
        const { message, status } = answer
        throw status === null ? new NetworkRequestError(message) : new AnswerError(message, status)
      }
      // A locked answer leaves the stage unmarked, since the driver has seen no rules yet. The
      // promise isn't awaited, so storing the mark can't delay the page.
      if (answer.kind === 'ok') void markPenaltiesSeen(stageId)
      return answer
    },
    '罚规加载失败，请稍后重试。',
  )
  const { data, error } = loaded
  // Data is looked at before the error, so rules that are already there stay on screen even if an
  // error is set beside them. Only this branch hands penalties to Page, which then adds the
  // subtitle.
  if (data?.kind === 'ok') {
    return (
      <Page penalties={data.penalties}>
        <Penalties {...data.penalties} />
      </Page>
    )
  }
  // The order matters here: locked comes first, then the error, and what remains, neither data nor
  // error, is taken as still loading.
  return (
    <Page>
      {data?.kind === 'locked' ? (
        <EmptyState icon="lock-closed-outline" title="罚规尚未开放" body={data.message} />
      ) : error ? (
        <LoadFailed {...loaded} title="罚规加载失败" />
      ) : (
        <EmptyState icon="hourglass-outline" title="加载中" body="正在读取本赛段的罚规…" />
      )}
    </Page>
  )
}

/**
 * Used by two panels, since notes and rules are separate lists and either can be empty alone.
 */
const NO_RULES = '本赛段没有生效的罚规。'

function Penalties(penalties: StagePenalties) {
  // generatedAt is cut to its first 16 characters, date, hour and minute, and its 'T' becomes a
  // space. The time isn't converted to the phone's zone. An empty text ends as a dash.
  const { maxSpeedKph, roadbookDistanceM, notes, rules, roadbookVersionNo, generatedAt } = penalties
  // Metres become kilometres with two decimals: 12345 m is 1234.5 tens, rounded to 1235, shown as
  // '12.35'. toFixed keeps trailing zeros, so 12000 m reads '12.00'.
  const km = roadbookDistanceM === null ? '—' : (Math.round(roadbookDistanceM / 10) / 100).toFixed(2)
  return (
    <>
      <Panel title="赛段基准">
        <View style={styles.cells}>
          <Cell label="最高限速" value={String(maxSpeedKph ?? '—')} unit="km/h" />
          <Cell label="最大允许时间" value={formatPenaltyDuration(penalties.maxAllowedTimeSeconds)} unit="时:分:秒" />
          <Cell label="标准时间" value={formatPenaltyDuration(penalties.targetSeconds)} unit="时:分:秒" />
          <Cell label="路书里程" value={km} unit="km" />
        </View>
      </Panel>
      <Panel title="会被罚的情况">
        {notes.length === 0 ? <Text style={styles.text}>{NO_RULES}</Text> : null}
        {notes.map(({ category, label, text }) => (
          <View key={`${category}:${label}:${text}`} style={styles.note}>
            <Glyph
              name={ofTable(PENALTY_CATEGORY_ICONS, category) ?? 'alert-circle-outline'}
              size={22}
              color={palette.accentText}
            />
            <View style={styles.texts}>
              <Text style={styles.label}>{label}</Text>
              <Text style={styles.text}>{text}</Text>
            </View>
          </View>
        ))}
      </Panel>
      <Panel title="罚规明细">
        {rules.length === 0 ? <Text style={styles.text}>{NO_RULES}</Text> : null}
        {rules.map(({ ruleType, name, rangeLabel, penaltySummary }, index) => (
          <View key={`${ruleType}:${rangeLabel}:${name}`} style={[styles.rule, index > 0 && styles.divided]}>
            <View style={styles.ruleHead}>
              <Text style={[styles.text, styles.fills]}>
                <Text style={styles.range}>{rangeLabel}</Text>
                {`  ${name}`}
              </Text>
              <StatusTag label={ofTable(PENALTY_RULE_TYPE_LABELS, ruleType) ?? ruleType} tone="muted" />
            </View>
            {penaltySummary ? <Text style={styles.text}>{penaltySummary}</Text> : null}
          </View>
        ))}
      </Panel>
      <Text style={styles.foot}>
        {`依据路书 V${roadbookVersionNo ?? '—'}，规则生成于 ${generatedAt.slice(0, 16).replace('T', ' ') || '—'}`}
      </Text>
    </>
  )
}

/**
 * Takes finished text: the caller has already put a dash for an unknown value, and the unit is
 * shown beside it all the same.
 */
const Cell = ({ label, value, unit }: { label: string; value: string; unit: string }) => (
  <View style={styles.cell}>
    <Text style={styles.foot}>{label}</Text>
    <Text style={styles.value}>{value}</Text>
    <Text style={styles.foot}>{unit}</Text>
  </View>
)

/**
 * A basis of 45% lets two cells share a row while a third wraps, and flexGrow fills what is left.
 * Digits of equal width keep the values aligned.
 */
const styles = StyleSheet.create({
  subtitle: { fontSize: 15, lineHeight: 22, fontWeight: '600', color: palette.textSoft },
  cells: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  cell: {
    flexGrow: 1,
    flexBasis: '45%',
    gap: 1,
    padding: 12,
    borderRadius: 12,
    backgroundColor: palette.surfaceRaised,
  },
  value: { fontSize: 22, lineHeight: 30, fontWeight: '800', fontVariant: ['tabular-nums'], color: palette.text },
  note: { flexDirection: 'row', gap: 12 },
  texts: { flex: 1, gap: 2 },
  fills: { flex: 1 },
  label: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.accentText },
  text: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  rule: { gap: 4, paddingTop: 2 },
  divided: { paddingTop: 12, borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: palette.border },
  ruleHead: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  range: { fontWeight: '800', color: palette.text },
  foot: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
