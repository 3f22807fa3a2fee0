/*
 * Shows the appearance options as a radio group and changes the preference after a confirmation. A
 * choice passes through `choose`, which drops it, refuses it during a drive or asks in a dialog;
 * only the dialog's confirming button applies it. The colours in use change through a reload of
 * the app, so the screen keeps just one piece of state: the switch that is under way.
 */
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { isDriveRecorded } from '@/capture/recordedDrive'
import { isStageRunActive } from '@/execution/executionStore'
import { lostByReload } from '@/platform/withoutReload'
import { appAlert } from '@/ui/dialogs/dialogs'
import { APPEARANCE_OPTIONS, type AppearancePreference } from '@/ui/palettes'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { AppScreen, CARD, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { appearancePreference, applyAppearancePreference } from '@/ui/theme'
import { AppearancePreview } from './AppearancePreview'

export function AppearanceScreen() {
  // Holds the value being switched to, so that its option can show the progress text. Null means
  // that no switch is under way and choices are taken.
  const [switching, setSwitching] = useState<AppearancePreference | null>(null)

  function choose({ value, label }: { value: AppearancePreference; label: string }) {
    // The preference in force needs no reload, and a second choice during a switch would start
    // another one.
    if (value === appearancePreference || switching) return
    // Checked before the question is put, since a reload would cut off the recording or the run.
    if (isDriveRecorded() || isStageRunActive()) {
      appAlert('赛段进行中，先不换外观', '换外观要把界面刷新一下，会打断正在跑的路书。跑完这一段再来换。')
      return
    }
    const message = `界面会刷新一下，大约一秒。登录状态和没传完的数据都不受影响。${lostByReload()}`
    appAlert(`换成「${label}」？`, message, [
      { text: '取消', style: 'cancel' },
      {
        text: '换',
        onPress: () => {
          // Set before the work starts, so the label changes and further choices are dropped at
          // once. Success clears nothing here, because the reload takes the screen away; a failure
          // sets null and makes the options usable again.
          setSwitching(value)
          // Saved all the same: without the reload it applies at the next start.
          applyAppearancePreference(value).catch(() => setSwitching(null))
        },
      },
    ])
  }

  return (
    <AppScreen compactTop hideAuthButton>
      <PageTopBar title="外观" />
      <View role="radiogroup" aria-label="外观" style={styles.options}>
        {APPEARANCE_OPTIONS.map((option) => {
          // Compared with the preference in force, not with `switching`: the mark stays on the old
          // option while the new one shows its progress text.
          const selected = option.value === appearancePreference
          return (
            <Tappable
              key={option.value}
              role="radio"
              aria-checked={selected}
              aria-disabled={switching !== null}
              onPress={() => choose(option)}
              style={[styles.option, selected && styles.selected]}
              dim={0.72}
            >
              <AppearancePreview preference={option.value} />
              <Text style={[styles.label, selected && styles.selectedLabel]}>
                {switching === option.value ? '正在切换…' : option.label}
              </Text>
            </Tappable>
          )
        })}
      </View>

      <View style={styles.notes}>
        <Text style={styles.note}>选「跟随系统」时，App 跟着手机的深浅色走。</Text>
        <Text style={styles.note}>路书执行页一直是白底。</Text>
      </View>
    </AppScreen>
  )
}

const styles = StyleSheet.create({
  options: { flexDirection: 'row', gap: 10 },
  option: {
    flex: 1,
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 8,
    paddingTop: 8,
    paddingBottom: 12,
    borderRadius: 18,
    ...CARD,
  },
  selected: { borderColor: palette.accent },
  label: { textAlign: 'center', fontSize: 14, color: palette.textSoft },
  selectedLabel: { fontWeight: '800', color: palette.text },
  notes: { gap: 4 },
  note: { fontSize: 12.5, lineHeight: 19, color: palette.textMuted },
})
