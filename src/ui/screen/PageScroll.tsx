import type { ReactElement, ReactNode } from 'react'
import {
  KeyboardAvoidingView,
  type RefreshControlProps,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type ViewStyle,
} from 'react-native'

interface PageScrollProps {
  contentStyle: StyleProp<ViewStyle>
  refreshControl?: ReactElement<RefreshControlProps>
  children: ReactNode
}

/** The vertical scroll of a whole page. An open keyboard shortens it, so that the last field can be reached. */
export function PageScroll({ contentStyle, refreshControl, children }: PageScrollProps) {
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.fill}>
      <ScrollView
        style={styles.fill}
        contentContainerStyle={contentStyle}
        refreshControl={refreshControl}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
      >
        {children}
      </ScrollView>
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
})
