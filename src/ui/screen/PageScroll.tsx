import { type ReactElement, type ReactNode, useRef } from 'react'
import {
  KeyboardAvoidingView,
  type RefreshControlProps,
  ScrollView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { type Outcome, PageOutcome } from './PageOutcome'

interface PageScrollProps {
  contentStyle: StyleProp<ViewStyle>
  refreshControl?: ReactElement<RefreshControlProps>
  /** What came of the last thing that was done on the page. */
  outcome?: Outcome
  /** The page has something below the scroll. */
  hasFoot?: boolean
  children: ReactNode
}

/** The vertical scroll of a whole page. An open keyboard shortens it, so that the last field can be reached. */
export function PageScroll({ contentStyle, refreshControl, outcome, hasFoot, children }: PageScrollProps) {
  const scroll = useRef<ScrollView>(null)
  /** In dp: how far the page is scrolled, how much of it there is, and the room for it and its outcome. */
  const sizes = useRef({ top: 0, whole: 0, room: 0 })

  /** At the end of a page the button there stays in sight when an outcome takes some of the room. */
  function makeRoomFor(height: number): void {
    const { top, whole, room } = sizes.current
    if (height > 0 && whole - top - room < height) scroll.current?.scrollToEnd({ animated: false })
  }

  return (
    <KeyboardAvoidingView behavior="padding" style={styles.fill}>
      <View
        style={styles.fill}
        onLayout={({ nativeEvent }) => {
          sizes.current.room = nativeEvent.layout.height
        }}
      >
        <ScrollView
          ref={scroll}
          style={styles.fill}
          contentContainerStyle={contentStyle}
          refreshControl={refreshControl}
          showsVerticalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          scrollEventThrottle={100}
          onScroll={({ nativeEvent }) => {
            sizes.current.top = nativeEvent.contentOffset.y
          }}
          onContentSizeChange={(_, whole) => {
            sizes.current.whole = whole
          }}
        >
          {children}
        </ScrollView>
        <View onLayout={({ nativeEvent }) => makeRoomFor(nativeEvent.layout.height)}>
          <PageOutcome {...outcome} hasFoot={hasFoot} />
        </View>
      </View>
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
})
