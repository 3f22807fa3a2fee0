import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { watchOtherTab } from '@/platform/otherTab'
import { EmptyState, palette } from '@/ui/screenKit'

/** In the browser the app runs in one tab at a time; a later one says so, and begins when the first is closed. */
export function OneTabOnly({ children }: { children: ReactNode }) {
  const [isOpenElsewhere, setOpenElsewhere] = useState<boolean | null>(null)
  useEffect(() => watchOtherTab(setOpenElsewhere), [])
  if (isOpenElsewhere === false) return children
  return (
    <View style={styles.page}>
      {isOpenElsewhere && (
        <EmptyState
          icon="copy-outline"
          title="App 已在另一个标签页打开"
          body="两个页面同时记录会丢失轨迹。请回到先打开的那一页；关掉它以后，这里会自动继续。"
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: 24, backgroundColor: palette.bg },
})
