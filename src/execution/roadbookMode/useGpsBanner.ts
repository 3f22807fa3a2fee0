/*
 * Picks at most one banner about positioning for the drive screen, from the capture state, the GPS
 * watchdog and the pause reason in the readings. The checks run in a fixed order and the first
 * match wins: a source that did not start, a reconnect or a stuck receiver, silence, and last poor
 * accuracy. With a direct receiver as the source, the banners for a failed start and for silence
 * can also carry a key that switches to the phone's own location.
 */
import { useState } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { SourceStatus } from '@/capture/sources/gpsSource'
import { GPS_STUCK_AFTER_MS } from '@/capture/track/gpsWatchdog'
import { silenceMs } from '@/capture/track/sourceWatch'
import { monotonicNow } from '@/platform/monotonicClock'
import { isDriveOver } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { formatGap } from '../run/resumeRules'
import type { BannerProps } from './RoadBanner'
import { restartAppForGps } from './restartForGps'
import type { Readings } from './sampleLoop'

interface PhoneInstead {
  toPhone?: BannerProps['action']
  /** Why the phone's own location can't be had. */
  refused: string | null
}

/** For a stage whose outside receiver gives nothing: the key to the phone's own location. */
function usePhoneInstead(): PhoneInstead {
  const hasReceiver = useIngestionStore((state) => state.sourceMode === 'nmea_direct')
  const refused = useIngestionStore((state) => state.inputError)
  const [isBusy, setIsBusy] = useState(false)
  // While the switch is under way isBusy makes onPress null, so a second tap can't start another
  // one.
  const change = async () => {
    setIsBusy(true)
    await useIngestionStore.getState().setSourceMode('gps_connector_mock')
    setIsBusy(false)
  }
  // Without a direct receiver no key is offered, and an inputError in the store is kept out of the
  // banners.
  if (!hasReceiver) return { refused: null }
  return {
    toPhone: { label: '改用手机定位', onPress: isBusy ? null : () => void change() },
    refused: refused && `手机定位也用不上：${refused}`,
  }
}

/** A source that could not start, after a kill perhaps, or with the receiver off. */
function notRecording({ lastError, needsPermission }: SourceStatus, { toPhone, refused }: PhoneInstead): BannerProps {
  if (!needsPermission) {
    // A refusal of the phone's location takes the place of the source's own error. The closing
    // full stop is cut because the template adds one: "连接失败。" gives "连接失败。会一直自动重试。" and not two
    // stops in a row.
    const text = refused ?? `${lastError?.replace(/。$/, '')}。会一直自动重试。`
    return { tone: 'danger', title: '赛段没有在记录', text, action: toPhone }
  }
  const ask = () => void useIngestionStore.getState().restartSource()
  return {
    tone: 'danger',
    title: '赛段没有在记录：没有定位权限',
    text: '允许定位后，轨迹、里程和航点接着记。',
    action: { label: '允许定位', onPress: ask },
  }
}

/** What is wrong with the receiver; null while nothing is. */
export function useGpsBanner({ pause, point }: Readings): BannerProps | null {
  const source = useIngestionStore((state) => state.sourceStatus)
  const { status, attempts, lostSince } = useIngestionStore((state) => state.gpsWatchdog)
  const isOver = useExecutionStore((state) => isDriveOver(state.execution.status))
  const phone = usePhoneInstead()
  if (isOver) return null
  if (!source.started && source.lastError) return notRecording(source, phone)
  // Taken against the monotonic clock, so a change of the phone's wall clock doesn't stretch the
  // gap. An unknown start of the loss counts as 0.
  const gap = formatGap(lostSince === null ? 0 : monotonicNow() - lostSince)
  if (status === 'reconnecting') {
    const text = `第 ${attempts} 次重连，已中断 ${gap}。航点验证已暂停，恢复后轨迹接着记，不用操作。`
    return { tone: 'warn', title: 'GPS 中断 · 正在重连', text }
  }
  if (status === 'stuck') {
    const text = `已中断 ${gap}，还在自动重连。也可以重启 App：赛段不会丢，打开后自动接着采集。`
    return { tone: 'danger', title: 'GPS 60 秒没恢复', text, action: { label: '重启 App', onPress: restartAppForGps } }
  }
  // Silence is measured here only for a direct receiver, and the key comes with it. A stale pause
  // before that limit shows the same banner without a key.
  const isReceiverSilent = phone.toPhone !== undefined && silenceMs() >= GPS_STUCK_AFTER_MS
  if (pause === 'stale' || isReceiverSilent) {
    const text = '已超过 10 秒没有收到定位。路书不做坐标重挂；信号恢复后里程继续累计，必要时请双击路书格校准。'
    const action = isReceiverSilent ? phone.toPhone : undefined
    return { tone: 'warn', title: '定位信号中断，航点验证已暂停', text: phone.refused ?? text, action }
  }
  if (pause === null) return null
  const accuracy = point?.accuracy
  // The sentence must read on with or without a figure: an accuracy of 34.6 starts it with "当前精度
  // 35 m，", a missing one with the bare "定位精度".
  const state = typeof accuracy === 'number' ? `当前精度 ${Math.round(accuracy)} m，` : '定位精度'
  if (pause === 'start') {
    const text = `${state}还不够开始计里程。轨迹仍在记录，请到开阔处稍等。`
    return { tone: 'warn', title: '定位精度不足，里程还没有开始', text }
  }
  const text = `${state}超出可用范围。轨迹仍在记录，请留意路书自行确认位置。`
  return { tone: 'warn', title: '定位精度不足，航点验证已暂停', text }
}
