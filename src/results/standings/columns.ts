import { StyleSheet } from 'react-native'

/** The head of a board and its lines stand in the same columns. */
export const columns = StyleSheet.create({
  rank: { width: 32 },
  name: { flex: 1, minWidth: 0 },
  value: { width: 86, textAlign: 'right' },
  gap: { width: 74, textAlign: 'right' },
})
