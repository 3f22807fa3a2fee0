/*
 * Asks in a bottom sheet how much of the coming journey is uploaded, and hands the choice to
 * `onContinue`. The selection lives here and is set afresh at each opening; nothing is stored,
 * that is left to the caller.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { ChoiceCard } from '@/ui/formKit'
import { PrimaryButton, palette } from '@/ui/screenKit'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { defaultScope, scopeAllowed, UPLOAD_SCOPES, type UploadScope } from '../trip/uploadScope'

/**
 * The Record type demands words for every scope, so one that is added can't be forgotten here.
 */
export const SCOPE_WORDS: Record<UploadScope, { title: string; body: string }> = {
  full: { title: '完整轨迹', body: '参与排名和探索值，组织方能复核路线，旅程故事带路线图。' },
  checkins: { title: '只传打卡点', body: '只在打卡时传一次位置，走过的路线不上传。有得分、名次和探索值。' },
  none: { title: '都不上传', body: '打卡和照片都只留在这台手机上。没有得分、名次和探索值。' },
}

interface UploadScopeSheetProps {
  visible: boolean
  last: UploadScope | null
  /**
   * Scopes that `scopeAllowed` rejects against this are still listed, but disabled and with a
   * sentence saying so.
   */
  minimum: UploadScope
  onCancel: () => void
  onContinue: (scope: UploadScope) => void
}

/** What of the coming journey may reach the server. */
export function UploadScopeSheet({ visible, last, minimum, onCancel, onContinue }: UploadScopeSheetProps) {
  const [selected, setSelected] = useState(() => defaultScope(last, minimum))
  // The sheet stays mounted while hidden, so the initial state alone would bring back a choice
  // that was cancelled last time. A changed `last` or `minimum` also resets it while it is open.
  useEffect(() => {
    if (visible) setSelected(defaultScope(last, minimum))
  }, [visible, last, minimum])

  // The badge is left out when the minimum is `none`, as nothing is required then.
  return (
    <BottomSheet
      name="这段旅程怎么记录？"
      visible={visible}
      onClose={onCancel}
      buttons={<PrimaryButton label="继续" onPress={() => onContinue(selected)} />}
    >
      <Text role="heading" style={styles.title}>
        这段旅程怎么记录？
      </Text>
      <Text style={styles.note}>只影响这一趟。随手拍的照片只有你自己能看。</Text>
      <View role="radiogroup" style={styles.options}>
        {UPLOAD_SCOPES.map((scope) => (
          <ChoiceCard
            key={scope}
            aria-label={SCOPE_WORDS[scope].title}
            title={SCOPE_WORDS[scope].title}
            badge={scope === minimum && minimum !== 'none' ? '这个活动的最低要求' : undefined}
            body={SCOPE_WORDS[scope].body + (scopeAllowed(scope, minimum) ? '' : '这个活动不支持。')}
            selected={scope === selected}
            disabled={!scopeAllowed(scope, minimum)}
            onPress={() => setSelected(scope)}
          />
        ))}
      </View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  title: { fontSize: 19, lineHeight: 26, fontWeight: '800', color: palette.text },
  note: { fontSize: 13, lineHeight: 19, color: palette.textMuted },
  options: { gap: 8, marginTop: 4 },
})
