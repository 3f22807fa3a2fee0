/*
 * Lays a warning strip over the screens while any of three sources reports unsaved data: the
 * ingestion store, the live journey, or the storage layer's own flag. Each is subscribed to, so
 * the strip comes and goes without the screens doing anything. While it shows, it takes over the
 * top safe area from them.
 */
import { type ReactNode, useSyncExternalStore } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useLiveJourney } from '@/explore/liveJourney'
import { hasUnsaved, onUnsavedChange } from '@/platform/storage/unsaved'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'

/**
 * The screens, and above them a warning for as long as something can't be saved: nobody would find out before it is
 * too late.
 */
export function UnderStorageWarning({ children }: { children: ReactNode }) {
  const isTrackUnsaved = useIngestionStore((state) => state.isUnsaved)
  const isJourneyUnsaved = useLiveJourney((state) => state.isUnsaved)
  const isOtherUnsaved = useSyncExternalStore(onUnsavedChange, hasUnsaved)
  // Track data goes first: if both a track and some other change are unsaved, the strip names only
  // 轨迹.
  const what = isTrackUnsaved || isJourneyUnsaved ? '轨迹' : isOtherUnsaved ? '刚改的内容' : null
  const isShown = what !== null
  const insets = useSafeAreaInsets()
  // The strip's slot holds false when hidden and the provider is rendered either way, so the
  // screens keep their place in the tree and their state when the warning toggles. With a top
  // inset of 47 the strip pads 57 and the screens get 0; otherwise they would leave that room a
  // second time.
  return (
    <View style={styles.whole}>
      {isShown && (
        <View role="alert" style={[styles.strip, { paddingTop: insets.top + 10 }]}>
          <Glyph name="warning-outline" size={20} color={palette.dangerText} />
          <Text
            style={styles.text}
          >{`${what}存不进手机，多半是存储空间满了。请马上删些照片或视频，先别关掉 App。`}</Text>
        </View>
      )}
      <SafeAreaInsetsContext.Provider value={isShown ? { ...insets, top: 0 } : insets}>
        {children}
      </SafeAreaInsetsContext.Provider>
    </View>
  )
}

const styles = StyleSheet.create({
  whole: { flex: 1 },
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingBottom: 10,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderBottomColor: palette.danger,
    backgroundColor: palette.surface,
  },
  text: { flex: 1, color: palette.dangerText, fontSize: 14, lineHeight: 20, fontWeight: '600' },
})
