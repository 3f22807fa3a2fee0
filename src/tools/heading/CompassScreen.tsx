/*
 * Shows the heading, the way to a target course and the position, and lets the user copy or share
 * that position. The heading is the course of the car while it moves and the phone's compass
 * otherwise; the screen picks one and hands it to the dial and the target panel. The target lives
 * in the tools store, so the dial, the panel and the input sheet stay in step without passing it
 * around. How old a position is gets worked out while drawing, which is why the screen redraws on
 * a timer.
 */
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { copyText } from '@/platform/otherApps/clipboard'
import { shareText } from '@/platform/otherApps/sharing'
import { watchCompass } from '@/platform/sensors/location'
import { numberOrNull } from '@/server/readers'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph } from '@/ui/Glyph'
import { isTablet } from '@/ui/screen/isTablet'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import { correctedNow } from '../clock/clockStore'
import { formatClock } from '../clock/clockTexts'
import {
  Advice,
  Banner,
  ButtonRow,
  MONO,
  Panel,
  SessionNotice,
  ToolButton,
  ToolFigure,
  ToolPage,
  tp,
  useTicker,
} from '../toolKit'
import type { ToolLocation } from '../toolLocation'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'
import { CapSheet } from './CapSheet'
import { CompassCard } from './CompassCard'
import {
  capAdvice,
  capDelta,
  formatDecimal,
  formatDms,
  headingName,
  isAligned,
  normalizeDeg,
  positionText,
} from './compass'
import { stepCap } from './heading'

/** Faster than this the course of the car counts, which no iron in the car disturbs. */
const COURSE_FROM_MPS = 2
/** A position that stops coming grows old without an event. */
const REDRAW_MS = 500
/**
 * Step in degrees, the text on the key, and the words for a screen reader, which may not read a
 * bare sign well.
 */
const STEPS = [
  [-10, '−10', '目标航向减 10 度'],
  [-1, '−1', '目标航向减 1 度'],
  [1, '+1', '目标航向加 1 度'],
  [10, '+10', '目标航向加 10 度'],
] as const

/** Where the phone points; null without a compass. */
function useMagneticHeading(isOn: boolean): number | null {
  const [heading, setHeading] = useState<number | null>(null)
  useEffect(() => {
    if (!isOn) return
    // Readings can still arrive between the end of the effect and the moment the watch really
    // stops. Without this flag they would bring a heading back after it was cleared.
    let isOver = false
    // A compass that cannot be started resolves to null here, so the heading stays null and the
    // clean-up finds nothing to stop.
    const watching = watchCompass(({ trueHeading, magHeading }) => {
      // A negative true heading means that there is none: -1 with a magnetic 87 gives 87, while a
      // true 0 is north and counts.
      if (!isOver) setHeading(numberOrNull(trueHeading >= 0 ? trueHeading : magHeading))
    }).catch(() => null)
    return () => {
      isOver = true
      // Clears the last direction, so that a session that is no longer ready does not go on
      // showing it.
      setHeading(null)
      // The stop function exists only once the watch has started. Waiting for the promise ends the
      // watch even when the screen closes before that.
      void watching.then((stop) => stop?.())
    }
  }, [isOn])
  return heading
}

/**
 * The speed must be above 2 m/s, about 7 km/h; exactly 2 or an unknown speed gives null. The
 * freshness is judged by the corrected time, not by the phone's own. The course itself may also be
 * null, and then the compass takes over.
 */
const courseOf = (location: ToolLocation | null): number | null =>
  isToolFixFresh(location, correctedNow()) && (location.speedMps ?? 0) > COURSE_FROM_MPS ? location.headingDeg : null

/** When a position came that is old by now; null for a fresh one. */
function timeOfOld(location: ToolLocation): string | null {
  // The time of day in Beijing, as the old position is labelled with it.
  const { hms } = formatClock(location.at)
  return isToolFixFresh(location, correctedNow()) ? null : hms
}

export function CompassScreen() {
  const session = useToolSession(TOOLS['/tools/compass'])
  // The sheet is opened without `mayClear`, so a blank field is refused there; the target is
  // removed with its own key in the panel.
  const [isAsking, setAsking] = useState(false)
  const location = useToolsStore((state) => state.location)
  // The compass keeps running while the course is in use, so its heading is there as soon as the
  // car slows down.
  const magnetic = useMagneticHeading(session === 'ready')
  // `courseOf` and `timeOfOld` read the clock during the drawing, so they change their answer only
  // when something draws again.
  useTicker(REDRAW_MS)
  const course = courseOf(location)
  // A course of 0 is due north and must win, so this tests for null and not for a falsy value.
  const heading = course ?? magnetic
  const source = course === null ? '磁罗盘' : 'GPS 航向'
  return (
    <ToolPage
      title="罗盘 CAP 与坐标"
      scroll
      right={heading === null ? null : <Text style={styles.source}>{source}</Text>}
      footer={<PositionKeys location={location} />}
      overlay={
        <CapSheet
          visible={isAsking}
          onClose={() => setAsking(false)}
          hint="按路书上的 CAP 填，0 = 正北，90 = 正东。"
          placeholder="例如 245"
        />
      }
    >
      <SessionNotice state={session} what="罗盘与坐标" />
      {heading !== null && course === null ? (
        <Banner tone="warn" text="停车时为磁罗盘，可能受车身影响；行驶中自动改用 GPS 航向" />
      ) : null}
      <Dial heading={heading} />
      <Target heading={heading} onPress={() => setAsking(true)} />
      <Coordinates location={location} />
    </ToolPage>
  )
}

function Dial({ heading }: { heading: number | null }) {
  const { width, height } = useWindowDimensions()
  const target = useToolsStore(({ capTargetDeg }) => capTargetDeg)
  // Both a heading and a target are needed; otherwise the advice is left out.
  const turn = heading === null || target === null ? null : capDelta(heading, target)
  const isLandscape = width > height
  // In landscape the card must fit the height: 360 leaves 230, and from 366 on it stays at 236.
  // Just an upright tablet gets 340.
  const size = isLandscape ? Math.min(236, height - 130) : isTablet({ width, height }) ? 340 : 236
  return (
    <Panel style={isLandscape ? styles.beside : styles.dial}>
      <View style={isLandscape ? styles.side : styles.above}>
        <ToolFigure
          size={60}
          style={styles.centred}
          small={heading === null ? '' : ` ${headingName(heading)}`}
          smallStyle={styles.name}
        >
          {heading === null ? '--' : `${Math.round(normalizeDeg(heading))}°`}
        </ToolFigure>
        {turn === null ? null : (
          <Advice style={[styles.advice, isAligned(turn) && styles.aligned]}>
            {`目标 CAP ${target}° · ${capAdvice(turn)}`}
          </Advice>
        )}
      </View>
      <CompassCard heading={heading} target={target} size={size} />
    </Panel>
  )
}

function Target({ heading, onPress }: { heading: number | null; onPress: () => void }) {
  const target = useToolsStore(({ capTargetDeg }) => capTargetDeg)
  // The step keys read the target from the store when pressed, so a second quick press starts from
  // what the first one stored, even before a redraw. Clearing is offered only with a target,
  // taking over the heading only without one.
  const { setCapTarget } = useToolsStore.getState()
  return (
    <Panel style={styles.target}>
      <Pressable role="button" accessibilityHint="点按直接输入度数" onPress={onPress} style={styles.targetHead}>
        <Text style={styles.label}>目标航向 CAP</Text>
        <Text style={styles.targetDeg}>{target === null ? '未设' : `${target}°`}</Text>
        <Glyph name="create-outline" size={20} color={tp.textMuted} />
      </Pressable>
      <ButtonRow>
        {STEPS.map(([step, label, accessibilityLabel]) => (
          <ToolButton
            key={step}
            label={label}
            accessibilityLabel={accessibilityLabel}
            onPress={() => setCapTarget(stepCap(useToolsStore.getState().capTargetDeg, heading, step))}
          />
        ))}
      </ButtonRow>
      {target !== null ? <ToolButton compact flex={0} label="清除目标 CAP" onPress={() => setCapTarget(null)} /> : null}
      {target === null && heading !== null ? (
        <ToolButton
          compact
          flex={0}
          label="把当前航向设为目标"
          onPress={() => setCapTarget(Math.round(normalizeDeg(heading)))}
        />
      ) : null}
    </Panel>
  )
}

function Coordinates({ location }: { location: ToolLocation | null }) {
  if (!location) {
    return (
      <Panel>
        <Text style={styles.label}>等待定位…</Text>
      </Panel>
    )
  }
  const { lat, lng, accuracyM, altitudeM } = location
  const place = formatDms(lat, lng)
  const old = timeOfOld(location)
  // An unknown accuracy leaves its place empty, a known one has one decimal: 4 becomes 4.0.
  const accuracy = accuracyM === null ? '' : `精度 ${accuracyM.toFixed(1)} m`
  // Brings its own dot to part it from the accuracy, so nothing is left dangling when the altitude
  // is unknown.
  const altitude = altitudeM === null ? '' : ` · 海拔 ${Math.round(altitudeM)} m`
  return (
    <Panel style={styles.coordinates}>
      <View style={styles.row}>
        <Text style={[styles.label, old !== null && styles.old]}>{old ? `上次坐标 ${old}` : '当前坐标'}</Text>
        <Text style={styles.label}>
          {accuracy}
          {altitude}
        </Text>
      </View>
      <Text selectable style={styles.dms}>
        {place.lat}
      </Text>
      <Text selectable style={styles.dms}>
        {place.lng}
      </Text>
      <Text selectable style={styles.decimal}>
        {formatDecimal(lat, lng)}（WGS-84）
      </Text>
    </Panel>
  )
}

function PositionKeys({ location }: { location: ToolLocation | null }) {
  const old = location && timeOfOld(location)
  // An old position carries its time in the text itself, so whoever receives it can tell that the
  // phone may have moved on. While there is no position the text is empty and both keys are
  // disabled.
  const text = location ? positionText(location) + (old ? `（${old} 的位置）` : '') : ''
  // Both messages keep the text of the drawing in which the key was pressed, so they show exactly
  // what was handed over, even if a newer position has come since.
  const sayCopied = () => appAlert('已复制坐标', text)
  // The position can still be read out.
  const sayFailed = () => appAlert('没有复制成功', text)
  // Sharing speaks up only when it ended in a copy or failed; other outcomes stay silent.
  return (
    <ButtonRow>
      <ToolButton
        label="复制坐标"
        disabled={!location}
        onPress={() => void copyText(text).then(sayCopied, sayFailed)}
      />
      <ToolButton
        label="分享位置"
        tone="primary"
        flex={1.4}
        disabled={!location}
        onPress={() => void shareText(text).then((outcome) => outcome === 'copied' && sayCopied(), sayFailed)}
      />
    </ButtonRow>
  )
}

/**
 * `above` stretches because `dial` centres its children, and `side` takes the width that the card
 * leaves in landscape. The `flex` of `targetDeg` pushes the number and the pencil to the right
 * edge.
 */
const styles = StyleSheet.create({
  source: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: tp.textMuted, paddingRight: 8 },
  dial: { alignItems: 'center', gap: 8 },
  beside: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  above: { alignSelf: 'stretch' },
  side: { flex: 1 },
  centred: { textAlign: 'center' },
  name: { color: tp.textSoft },
  advice: { textAlign: 'center', color: tp.warningText },
  aligned: { color: tp.successText },
  target: { gap: 10 },
  targetHead: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 10 },
  targetDeg: { ...MONO, flex: 1, fontSize: 28, lineHeight: 36, textAlign: 'right', color: tp.ink },
  label: { fontSize: 15, lineHeight: 21, color: tp.textMuted },
  old: { fontWeight: '700', color: tp.warningText },
  coordinates: { gap: 4 },
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  dms: { ...MONO, fontSize: 22, lineHeight: 30, color: tp.ink },
  decimal: { ...MONO, fontSize: 14, lineHeight: 21, fontWeight: '400', color: tp.textSoft },
})
