/*
 * Shows the check before a stage: a button or a progress note at first, then a verdict, a row for
 * each finding and the means to put some of them right. The run is handed in, and its state picks
 * the block that is drawn; the panel itself remembers only whether exact location was asked for.
 * Whatever starts a check goes through onCheck, also once the permission request is over. An ended
 * session rewords the network issue, because signing in again is what helps there.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { RECORDS_IN_FRONT_ONLY } from '@/consent/permissions/permissionCopy'
import { requestExactLocation } from '@/consent/permissions/permissions'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { describeStandstill } from '@/execution/roadbook/boxAtDistance'
import { useSessionHasEnded } from '@/session/signedInUser'
import { SmallButton } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { SIGN_IN_TO_SEND, SignInAgainButton } from '@/ui/screen/SignInAgainButton'
import { Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { openBatterySettings } from '../precheck/batteryCheck'
import { buildPrecheckRows, NO_NETWORK_ISSUE, type PrecheckResult, type PrecheckRow } from '../precheck/precheck'
import type { StagePrecheck } from './usePrecheckRun'

const VERDICTS = {
  ok: { title: '检查通过，可以发车', color: palette.successText, backgroundColor: 'rgba(63, 191, 127, 0.14)' },
  warning: { title: '可以发车，但有以下提醒', color: palette.warningText, backgroundColor: 'rgba(242, 181, 68, 0.16)' },
  other: {
    title: '不建议发车，请先处理以下问题',
    color: palette.dangerText,
    backgroundColor: 'rgba(230, 83, 75, 0.14)',
  },
}

/**
 * Any result but 'ok' and 'warning' gets the red look, so 'blocked' and a value unknown here both
 * advise against starting.
 */
const lookOf = (result: string) => (result === 'ok' || result === 'warning' ? VERDICTS[result] : VERDICTS.other)

const ROW_COLORS: Record<PrecheckRow['tone'], string> = {
  ok: palette.success,
  warn: palette.warning,
  bad: palette.danger,
}

interface PrecheckPanelProps {
  /**
   * While its state is 'idle', the check button is left out if there is a candidate. 'done' draws
   * nothing until both result and report are there.
   */
  run: StagePrecheck
  /** The driver's last run of the stage has not ended, and the server can't be asked where it goes on. */
  mayRunElsewhere: boolean
  roadbook: RoadbookDocument
  onCheck: () => void
}

/** Whether the phone is fit for the stage, and what to do about the rest. */
export function PrecheckPanel({ run, roadbook, mayRunElsewhere, onCheck }: PrecheckPanelProps) {
  const standstill = describeStandstill(roadbook.items)
  const { state, result, report, error, candidate } = run
  /** The server is reached, and takes nothing until the driver signs in again. */
  const waitsForSignIn = useSessionHasEnded() && report?.networkReachable === true
  // Set before the request and not taken back while the panel is mounted. The first tap asks for
  // exact location; if the row still asks for it after the next check, its button opens the
  // settings, so the driver isn't stuck with a request that changes nothing.
  const [hasAskedForExact, setHasAskedForExact] = useState(false)
  const askForExact = async () => {
    setHasAskedForExact(true)
    await requestExactLocation()
    // The answer to the request isn't looked at; a new check has to find out what the phone now
    // allows.
    onCheck()
  }
  // The network issue is found by comparing whole strings, so the check has to put in
  // NO_NETWORK_ISSUE unchanged for the rewording to work.
  return (
    <Panel
      title="赛前检查"
      icon="shield-checkmark-outline"
      subtitle="将上报定位权限、定位精度、网络连通性与本地待补传数据"
    >
      {standstill ? <Row tone="warn" {...standstill} /> : null}
      {state === 'idle' && !candidate ? <PrimaryButton label="开始检查" onPress={onCheck} /> : null}
      {state === 'locating' ? <Text style={styles.note}>正在获取定位…</Text> : null}
      {state === 'running' ? <Text style={styles.note}>正在检查设备与网络…</Text> : null}
      {state === 'error' ? (
        <>
          <View role="alert" style={[styles.verdict, { backgroundColor: VERDICTS.other.backgroundColor }]}>
            <Text style={[styles.issue, { color: VERDICTS.other.color }]}>{error}</Text>
          </View>
          <SecondaryButton label="重新检查" icon="refresh-outline" onPress={onCheck} />
        </>
      ) : null}
      {state === 'done' && result && report ? (
        <>
          <Verdict
            {...result}
            issues={result.issues.map((issue) =>
              waitsForSignIn && issue === NO_NETWORK_ISSUE ? SIGN_IN_TO_SEND : issue,
            )}
          />
          {buildPrecheckRows(report).map(({ key, ...row }) => (
            <Row
              key={key}
              {...row}
              onAskForExact={row.asksExactLocation && !hasAskedForExact ? () => void askForExact() : undefined}
            />
          ))}
          {waitsForSignIn ? (
            <>
              <Row tone="warn" label="登录已过期" hint={SIGN_IN_TO_SEND} />
              <SignInAgainButton />
            </>
          ) : null}
          {mayRunElsewhere ? (
            <Row
              tone="warn"
              label="上次在这个赛段的旅程没有结束"
              hint="可能还在另一台设备上。联网后会问你要不要接着跑"
            />
          ) : null}
          <Text style={styles.hint}>{RECORDS_IN_FRONT_ONLY}</Text>
          <SecondaryButton label="重新检查" icon="refresh-outline" onPress={onCheck} />
        </>
      ) : null}
    </Panel>
  )
}

/**
 * Only 'blocked' lists its issues; under 'warning' the rows below have to say what is meant. Each
 * text is also the React key, so the issues of one result must differ from each other.
 */
function Verdict({ result, issues }: PrecheckResult) {
  const { title, color, backgroundColor } = lookOf(result)
  return (
    <View role="status" style={[styles.verdict, { backgroundColor }]}>
      <Text style={[styles.title, { color }]}>{title}</Text>
      {result === 'blocked'
        ? issues.map((issue) => (
            <Text key={issue} style={styles.issue}>
              {`· ${issue}`}
            </Text>
          ))
        : null}
    </View>
  )
}

/**
 * React keeps `key` to itself and doesn't pass it on as a prop, so a row is typed without it and
 * the panel takes it out before spreading the rest.
 */
interface RowProps extends Omit<PrecheckRow, 'key'> {
  onAskForExact?: () => void
}

/**
 * A button needs openSettings; onAskForExact alone shows none, it only changes the label and what
 * a tap does.
 */
const Row = ({ tone, label, hint, openSettings, onAskForExact }: RowProps) => (
  <View style={styles.row}>
    <Glyph name={tone === 'ok' ? 'checkmark-circle' : 'alert-circle'} size={20} color={ROW_COLORS[tone]} />
    <View style={styles.texts}>
      <Text style={styles.label}>{label}</Text>
      {hint ? <Text style={styles.hint}>{hint}</Text> : null}
    </View>
    {openSettings ? (
      <SmallButton
        label={onAskForExact ? '改为精确' : '去设置'}
        tone="accent"
        onPress={onAskForExact ?? (() => void openBatterySettings())}
      />
    ) : null}
  </View>
)

const styles = StyleSheet.create({
  note: { fontSize: 15, lineHeight: 22, color: palette.textSoft },
  verdict: { gap: 4, padding: 12, borderRadius: 12 },
  title: { fontSize: 16, lineHeight: 23, fontWeight: '800' },
  issue: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, gap: 1 },
  label: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.text },
  hint: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
})
