/*
 * Lays out a loaded stage result from top to bottom: who and where, the score, the timing, the way
 * of ranking, the penalties, the waypoint passes and the notes. Each part reads from the same
 * `detail` object and loads nothing itself. Parts without content are mostly left out, while the
 * penalties have a line of their own for that case.
 */
import { StyleSheet, Text, View } from 'react-native'
import { ClockNote } from '@/ui/ClockNote'
import { timeOf } from '@/ui/texts/localTime'
import { palette } from '@/ui/theme'
import { Figures, Outcome, RankChip } from '../figures'
import { formatDateTimeMs, formatPenalty, formatResultTime, formatStageCode } from '../resultFormats'
import { MONO, PublishChip } from '../resultsKit'
import type { StageResultDetail } from '../stageResultDetail'
import { NodePasses } from './NodePasses'
import { Penalties } from './Penalties'
import { Fact, Section } from './sections'

/**
 * Takes the place of the note under the start or finish time when the result doesn't say what that
 * time is based on.
 */
const NO_BASIS = '口径未记录'

/**
 * The start and finish facts are shown even without a basis, but the start mode only when it has a
 * label; its detail is a note to that label and doesn't appear alone. The ranking rows are keyed
 * by label, so labels have to differ within one result.
 */
export function StageDetail({ detail }: { detail: StageResultDetail }) {
  return (
    <>
      <Hero detail={detail} />
      <Score detail={detail} />
      <Section title="计时信息">
        <ClockNote by="phone" at={timeOf(detail.startedAt)} />
        {detail.startModeLabel ? (
          <Fact label="发车方式" value={detail.startModeLabel} note={detail.startModeDetail} />
        ) : null}
        <Fact
          mono
          label="开始时间"
          value={formatDateTimeMs(detail.startedAt)}
          note={detail.startBasisLabel ?? NO_BASIS}
        />
        <Fact
          mono
          label="抵达时间"
          value={formatDateTimeMs(detail.finishedAt)}
          note={detail.finishBasisLabel ?? NO_BASIS}
        />
      </Section>
      <Section title="排名方式">
        {detail.rankingRows.map(({ label, value, note }) => (
          <Fact key={label} label={label} value={value} note={note} />
        ))}
      </Section>
      <Penalties detail={detail} />
      {detail.nodePasses.length > 0 ? <NodePasses passes={detail.nodePasses} /> : null}
      <Notes detail={detail} />
    </>
  )
}

/**
 * The group names are a fallback for a result without ranks: with two groups and no ranks they
 * read `A / B`, and as soon as there is one rank the chips take their place.
 */
function Hero({ detail }: { detail: StageResultDetail }) {
  const { eventName, stageName, displayName, bibNo, groupNames, groupRanks, result } = detail
  return (
    <View style={styles.hero}>
      <Text style={styles.event}>{`${eventName} · ${formatStageCode(detail)}`}</Text>
      <Text role="heading" aria-level={1} style={styles.title}>
        {stageName}
      </Text>
      <View style={styles.identity}>
        <Text style={styles.name}>{displayName}</Text>
        {bibNo ? <Text style={styles.bib}>#{bibNo}</Text> : null}
        {groupRanks.length === 0 && groupNames.length > 0 ? (
          <Text numberOfLines={1} style={styles.groups}>
            {groupNames.join(' / ')}
          </Text>
        ) : null}
        <PublishChip preliminary={result.preliminary} />
        {groupRanks.map((rank) => (
          <RankChip key={rank.groupId} rank={rank} />
        ))}
      </View>
    </View>
  )
}

/**
 * Colours follow the sign. A system penalty warns above 0 and is otherwise neutral. A manual
 * ruling can go both ways: 60000 warns, -60000 is good and 0 is neutral.
 */
function Score({ detail }: { detail: StageResultDetail }) {
  const { result, systemPenaltyMs: system, manualPenaltyMs: manual } = detail
  return (
    <Section title="最终成绩">
      <Outcome result={result} />
      <Figures
        figures={[
          { label: '实际用时', value: formatResultTime(result.elapsedMs) },
          { label: '系统罚时', value: formatPenalty(system), tone: system > 0 ? 'warn' : undefined },
          {
            label: '人工裁定',
            value: formatPenalty(manual),
            tone: manual > 0 ? 'warn' : manual < 0 ? 'good' : undefined,
          },
        ]}
      />
    </Section>
  )
}

/**
 * The publishing time belongs to the notes: without any note the whole block is gone, time
 * included. Notes are numbered from 1 and keyed by their text, so each text should occur once.
 */
function Notes({ detail: { notes, updatedAt } }: { detail: StageResultDetail }) {
  if (notes.length === 0) return null
  return (
    <View style={styles.notes}>
      {notes.map((note, index) => (
        <Text key={note} style={styles.note}>{`${index + 1}. ${note}`}</Text>
      ))}
      {updatedAt ? <Text style={styles.note}>{`成绩发布于 ${formatDateTimeMs(updatedAt)}`}</Text> : null}
    </View>
  )
}

/**
 * `groups` may shrink, which together with its single line lets long group names be cut off within
 * the row.
 */
const styles = StyleSheet.create({
  hero: { gap: 4 },
  event: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  title: { fontSize: 24, lineHeight: 32, fontWeight: '800', color: palette.text },
  identity: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 7, marginTop: 4 },
  name: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
  bib: { ...MONO, fontSize: 13, lineHeight: 19, color: palette.textMuted },
  groups: { flexShrink: 1, fontSize: 13, lineHeight: 19, color: palette.textSoft },
  notes: { gap: 4 },
  note: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
