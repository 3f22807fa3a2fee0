/*
 * Shows the corrected time, where it comes from, and how far the phone's own clock is off from
 * satellites and network. The tool session says what is still missing before the sensors may run,
 * and its state also gates the network sync. Whatever changes with time alone sits inside Live,
 * which renders its child again at an interval; the rest follows the clock store. The time source
 * is computed in those renders by currentTimeSource(), not kept in the page.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { FullModal } from '@/ui/sheets/FullModal'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import {
  Banner,
  ButtonRow,
  HeaderButton,
  Live,
  MONO,
  Panel,
  SessionNotice,
  Tile,
  TileRow,
  ToolButton,
  ToolFigure,
  ToolPage,
  tp,
} from '../toolKit'
import { currentTimeSource, useClockStore } from './clockStore'
import { formatClock, formatDate, formatOffset } from './clockTexts'
import { SatellitePanel } from './SatellitePanel'
import { useSecondTicks } from './secondTicks'

/** The references of the time age without an event, so they are looked at again and again. */
const SOURCE_CHECK_MS = 500

/**
 * Only the two switches are state here. The running time is not, so the page with its header and
 * footer need not render again for each step of the clock.
 */
export function ClockScreen() {
  // The row of the table is passed as the options: its `location: true` makes the session wait for
  // a signed-in user and the permission.
  const session = useToolSession(TOOLS['/tools/clock'])
  // Selects a boolean, so the page renders again when a sync starts or ends and not on other
  // changes to the store.
  const syncing = useClockStore(({ ntpStatus }) => ntpStatus === 'syncing')
  const nativeAvailable = useClockStore((state) => state.nativeAvailable)
  const [ticks, setTicks] = useState(false)
  const [isLarge, setLarge] = useState(false)
  // Called in every render with the switch as its argument, since a hook may not be called
  // conditionally.
  useSecondTicks(ticks)
  return (
    <ToolPage
      title="GPS 对时"
      scroll
      right={<HeaderButton icon="expand-outline" label="全屏大字" onPress={() => setLarge(true)} />}
      footer={
        <>
          <Text style={styles.note}>安卓不允许 App 改系统时间，手机状态栏的时间不会变</Text>
          <ButtonRow>
            <ToolButton
              label={ticks ? '报秒中 · 点击关闭' : '整秒报时'}
              active={ticks}
              onPress={() => setTicks(!ticks)}
            />
            <ToolButton
              tone="primary"
              label={syncing ? '同步中…' : '同步网络时间'}
              disabled={!nativeAvailable || syncing || session !== 'ready'}
              onPress={useClockStore.getState().syncNtp}
            />
          </ButtonRow>
        </>
      }
      overlay={<LargeClock visible={isLarge} onClose={() => setLarge(false)} />}
    >
      <SessionNotice state={session} what="GPS 对时" />
      <Live everyMs={SOURCE_CHECK_MS}>{() => <SourceBanners />}</Live>
      <Panel style={styles.clock}>
        <Live>{(now) => <Clock now={now} />}</Live>
        <View style={styles.captions}>
          <Text style={styles.caption}>北京时间 UTC+8</Text>
          <Text style={styles.caption}>App 内时间都按此校准</Text>
        </View>
      </Panel>
      <Live everyMs={SOURCE_CHECK_MS}>{() => <References />}</Live>
      <SatellitePanel />
    </ToolPage>
  )
}

/**
 * The source is as current as the last render, which is why the page wraps this in Live. The
 * banner about disagreement comes on top of the one for the source, so two can show at once.
 */
function SourceBanners() {
  const used = useClockStore(({ satellites }) => satellites?.usedTotal ?? 0)
  const nativeAvailable = useClockStore((state) => state.nativeAvailable)
  const { kind, disagree } = currentTimeSource()
  // Comes after the hooks, which must run in every render, and replaces all the other banners.
  if (!nativeAvailable) return <Banner tone="bad" text="这个安装包不支持卫星对时，请更新 App" />
  return (
    <>
      {kind === 'gps' ? <Banner tone="ok" text={`时间来源：手机 GPS · 已锁定 ${used} 颗卫星`} /> : null}
      {kind === 'ntp' ? <Banner tone="warn" text="未锁星，当前是网络时间" /> : null}
      {kind === 'device' ? <Banner tone="bad" text="未校准，请同步网络时间或到露天处" /> : null}
      {disagree ? <Banner tone="warn" text="GPS 与网络时间相差超过 0.5 秒，GPS 时间可能还没稳定" /> : null}
    </>
  )
}

function Clock({ now }: { now: number }) {
  // `millis` is text and also drives the bar: '250' gives Number('250') / 10, a width of 25%, so
  // the bar fills once a second and starts over.
  const { hms, millis } = formatClock(now)
  return (
    <>
      <Text style={styles.date}>{formatDate(now)}</Text>
      <ToolFigure size={62} small={`.${millis}`} smallStyle={styles.millis}>
        {hms}
      </ToolFigure>
      <View style={styles.bar}>
        <View style={[styles.second, { width: `${Number(millis) / 10}%` }]} />
      </View>
    </>
  )
}

/**
 * The order decides: a sync under way or a failed one is reported even if `ntp` still holds an
 * earlier reading, whose offset the tile goes on showing.
 */
function networkNote({ ntp, ntpStatus, ntpError }: ReturnType<typeof useClockStore.getState>): string {
  if (ntpStatus === 'syncing') return '同步中…'
  if (ntpStatus === 'error') return ntpError ?? '同步失败'
  if (!ntp) return '还没同步'
  // The offset is phone minus network, so subtracting it corrects the phone's time: a sync at
  // 12:00:05 on a phone 5000 ms fast is shown as 12:00:00.
  return `${formatClock(ntp.at - ntp.offsetMs).hms} 同步 · 往返 ${Math.round(ntp.roundTripMs)} ms`
}

/**
 * Reads the whole store, so it also renders on each change there, between the rounds of Live.
 * Accuracy is shown only while GPS is the source; the altitude appears whenever it is known, even
 * beside an accuracy of '--'.
 */
function References() {
  const clock = useClockStore()
  const { kind, offsetMs } = currentTimeSource()
  // `offsetMs` belongs to whichever source is in use, so it may stand under the GPS label only
  // while that source is 'gps'.
  const isLocked = kind === 'gps'
  // A positive offset means the phone is ahead: 320 reads as fast, -320 as slow, and exactly 0 as
  // fast.
  const side = offsetMs >= 0 ? '手机比卫星快' : '手机比卫星慢'
  return (
    <>
      <TileRow>
        <Tile
          label="手机 − GPS"
          value={isLocked ? formatOffset(offsetMs) : '--'}
          sub={isLocked ? side : '未锁星'}
          valueColor={isLocked ? tp.warningText : undefined}
        />
        <Tile label="手机 − NTP" value={clock.ntp ? formatOffset(clock.ntp.offsetMs) : '--'} sub={networkNote(clock)} />
      </TileRow>
      <TileRow>
        <Tile
          small
          label="定位来源"
          value={clock.gnssRunning ? '手机 GNSS' : '未开启'}
          sub={clock.gnssRunning ? '卫星定位' : undefined}
        />
        <Tile
          small
          label="水平精度"
          {...(isLocked && clock.accuracyM !== null
            ? { value: clock.accuracyM.toFixed(1), unit: 'm' }
            : { value: '--' })}
          sub={clock.altitudeM === null ? undefined : `海拔 ${Math.round(clock.altitudeM)} m`}
        />
      </TileRow>
    </>
  )
}

/** A clock for a phone that hangs in the car, or is held up at a start. */
const LargeClock = ({ visible, onClose }: { visible: boolean; onClose: () => void }) => (
  <FullModal name="时钟" visible={visible} onBack={onClose}>
    <Pressable role="button" aria-label="退出全屏" onPress={onClose} style={styles.large}>
      <Live>
        {(now) => (
          <ToolFigure size={300} small={`.${formatClock(now).millis}`} smallStyle={styles.millis}>
            {formatClock(now).hms}
          </ToolFigure>
        )}
      </Live>
      <Text style={styles.caption}>点任意处退出</Text>
    </Pressable>
  </FullModal>
)

/**
 * `bar` clips its child, which gives the filled part its rounded end although `second` has no
 * radius. `caption` may shrink, so that two of them fit side by side on a narrow screen.
 */
const styles = StyleSheet.create({
  note: { fontSize: 13, lineHeight: 18, textAlign: 'center', color: tp.textMuted },
  clock: { gap: 6 },
  date: { ...MONO, fontSize: 16, lineHeight: 22, color: tp.textSoft },
  millis: { color: tp.accentText },
  bar: { height: 5, borderRadius: 3, overflow: 'hidden', backgroundColor: tp.hairline },
  second: { height: 5, backgroundColor: tp.accent },
  captions: { flexDirection: 'row', justifyContent: 'space-between', gap: 8 },
  caption: { flexShrink: 1, fontSize: 13, lineHeight: 18, color: tp.textMuted },
  large: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 16,
    paddingHorizontal: 12,
    backgroundColor: tp.gauge,
  },
})
