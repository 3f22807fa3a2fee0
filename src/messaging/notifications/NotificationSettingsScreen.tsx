/*
 * Lets a signed-in user choose which groups of notices to get and set the quiet hours, and saves
 * both together. What the server holds is loaded first; edits are kept apart in the form and laid
 * over it, both for display and for saving. A successful save replaces the shown settings with the
 * server's answer. Above the form, a warning built from the push phase in the store and the loaded
 * settings appears when notices may not reach the phone.
 */
import { useState } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { openAppSettings } from '@/platform/otherApps/links'
import type { SignedInUser } from '@/session/authSession'
import { Locked } from '@/ui/form/Locked'
import { useForm } from '@/ui/form/useForm'
import { formStyles } from '@/ui/formKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useTold } from '@/ui/loading/useTold'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { SwitchRow } from '@/ui/SwitchRow'
import type { Outcome } from '@/ui/screen/PageOutcome'
import { AppScreen, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { ListGroup } from '@/ui/settingsKit'
import { SIGN_IN_FOR_NOTICES } from './NotificationsScreen'
import { TopBar } from './noticeKit'
import { DEFAULT_QUIET_HOURS, type NotificationSettings, type QuietHours } from './notices'
import { fetchSettings, saveSettings } from './notificationApi'
import { type PushPhase, useNotificationStore } from './notificationStore'

export const NotificationSettingsScreen = () => (
  <SignedInOnly notice={SIGN_IN_FOR_NOTICES} header={<TopBar title="通知设置" />}>
    {(user) => <Settings user={user} />}
  </SignedInOnly>
)

/**
 * Needs two digits on both sides, from 00:00 to 23:59: "07:00" passes, while "7:00" and "24:00"
 * don't.
 */
const CLOCK_TEXT = /^([01]\d|2[0-3]):[0-5]\d$/

/**
 * Hours are checked only while quiet hours are on. Their fields are hidden when the switch is off,
 * so a half-typed time must not block saving then.
 */
const isQuietHours = ({ enabled, start, end }: QuietHours): boolean =>
  !enabled || (CLOCK_TEXT.test(start) && CLOCK_TEXT.test(end))

function Settings({ user }: { user: SignedInUser }) {
  const loaded = useLoaded('notification-settings', () => fetchSettings(user.accessToken), '加载失败', {
    answer: 'own',
  })
  // Starts from the loaded settings, and showSaved puts the answer of a save in their place.
  const [settings, showSaved] = useTold(loaded.data)
  const [outcome, setOutcome] = useState<Outcome>({})
  // typed holds only what the user has changed: switched maps group codes to their new state, and
  // quiet is the whole set of quiet hours once one part of it is touched.
  const { typed, type, busy, error, run, fail } = useForm<{ switched: Record<string, boolean>; quiet: QuietHours }>(
    'notification settings',
    '保存失败',
  )
  const pushPhase = useNotificationStore((state) => state.pushPhase)

  // What the user has set here stands above what the server holds.
  const { switched = {}, quiet = settings?.quietHours ?? DEFAULT_QUIET_HOURS } = typed
  // Uses ?? and not ||, because a group switched off is stored as false and must win over an
  // enabled group from the server.
  const isOn = ({ code, enabled }: NotificationSettings['groups'][number]) => switched[code] ?? enabled

  function save() {
    // Without loaded settings there are no groups to send, so nothing is saved.
    if (!settings) return
    // Cleared before the check, so an earlier success isn't kept when this attempt is turned down.
    setOutcome({})
    if (!isQuietHours(quiet)) return fail('免打扰时间写成 22:00 这样')
    // Sends the state of every loaded group, not just the changed ones. With groups a on and b on,
    // and b switched off here, the result is { a: true, b: false }.
    const groups = Object.fromEntries(settings.groups.map((group) => [group.code, isOn(group)]))
    void run(
      () => saveSettings(user.accessToken, { groups, quietHours: quiet }),
      (stored) => {
        // Shows what the server stored rather than what was sent, in case the two differ.
        showSaved(stored)
        setOutcome({ done: '已保存' })
      },
    )
  }

  /** The outcome of the last save doesn't hold for what is set now. */
  function change(changes: typeof typed) {
    setOutcome({})
    type(changes)
  }
  // Spreads the current hours first, since the form keeps quiet as one object: changing only the
  // start must carry the end and the switch along.
  const changeQuiet = (changes: Partial<QuietHours>) => change({ quiet: { ...quiet, ...changes } })

  // An error from the form takes precedence over the kept outcome, so a failure and "已保存" don't
  // show together.
  return (
    <AppScreen compactTop compactBottom hideAuthButton outcome={error ? { error } : { ...outcome, told: outcome }}>
      <TopBar title="通知设置" />
      <DeliveryWarning pushPhase={pushPhase} settings={settings} />
      {settings ? (
        <Locked isLocked={busy}>
          <ListGroup title="活动">
            {settings.groups.map((group) => (
              <SwitchRow
                key={group.code}
                label={group.title}
                detail={group.detail}
                mark={group.locked ? '不能关' : undefined}
                disabled={group.locked}
                value={isOn(group)}
                onChange={(on) => change({ switched: { ...switched, [group.code]: on } })}
              />
            ))}
          </ListGroup>
          <ListGroup title="免打扰">
            <SwitchRow
              label="夜间免打扰"
              detail={`${quiet.start} – ${quiet.end} · 紧急通知不受限`}
              value={quiet.enabled}
              onChange={(enabled) => changeQuiet({ enabled })}
            />
            {quiet.enabled ? (
              <View style={styles.hours}>
                <Hour label="从" value={quiet.start} onChange={(start) => changeQuiet({ start })} />
                <Hour label="到" value={quiet.end} onChange={(end) => changeQuiet({ end })} />
              </View>
            ) : null}
          </ListGroup>
        </Locked>
      ) : (
        <NotLoaded {...loaded} waiting="正在加载…" />
      )}
      <PrimaryButton label={busy ? '保存中…' : '保存'} disabled={busy || !settings} onPress={save} />
    </AppScreen>
  )
}

/**
 * Passes the raw text on with every keystroke. The format is checked on saving, as any time is
 * incomplete while it is being typed.
 */
const Hour = ({ label, value, onChange }: { label: string; value: string; onChange: (text: string) => void }) => (
  <>
    <Text style={styles.hourLabel}>{label}</Text>
    <TextInput
      aria-label={`免打扰${label}`}
      value={value}
      onChangeText={onChange}
      keyboardType="numbers-and-punctuation"
      style={[formStyles.input, styles.hour]}
    />
  </>
)

interface DeliveryWarningProps {
  pushPhase: PushPhase
  settings: NotificationSettings | null
}

/** Shows when the phone may keep notices away from the user. */
function DeliveryWarning({ pushPhase, settings }: DeliveryWarningProps) {
  // A denied permission warns at once, without waiting for the settings, and decides which of the
  // two texts is shown.
  const isDenied = pushPhase === 'denied'
  // On a phone where push is unsupported or unconfigured, a missing registration says nothing
  // about background limits, so the second warning is held back.
  const hasChannel = pushPhase !== 'unsupported' && pushPhase !== 'unconfigured'
  // The comparison with false matters: while the settings are still null, the optional chain gives
  // undefined and no warning flashes up.
  if (!isDenied && !(hasChannel && settings?.deviceRegistered === false)) return null
  return (
    <View style={styles.warning}>
      <Text style={styles.warningTitle}>{isDenied ? '系统通知被关了' : '后台运行可能受限'}</Text>
      <Text style={styles.warningText}>
        {isDenied
          ? '收不到发车提醒和主办方通知。打开后，锁屏也能收到。'
          : '手机可能在锁屏后关掉Ranvik，收不到发车提醒。把Ranvik设为「允许后台运行 / 不限制」。'}
      </Text>
      <SecondaryButton size="compact" label="去设置" onPress={() => void openAppSettings()} />
    </View>
  )
}

const styles = StyleSheet.create({
  hours: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 14, paddingVertical: 10 },
  hourLabel: { fontSize: 14, color: palette.textSoft },
  hour: { flex: 1, minWidth: 0, textAlign: 'center' },
  warning: {
    gap: 8,
    padding: 16,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: palette.warning,
    backgroundColor: palette.surface,
  },
  warningTitle: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.warningText },
  warningText: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
})
