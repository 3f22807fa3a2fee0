/*
 * Plays vibrations through expo-haptics, for a touch of either strength or for an outcome, and
 * hands the library's promise on to the caller.
 */
import * as Haptics from 'expo-haptics'

// A device that can't vibrate does nothing.

export const impact = (strength: 'light' | 'heavy'): Promise<void> =>
  Haptics.impactAsync(strength === 'light' ? Haptics.ImpactFeedbackStyle.Light : Haptics.ImpactFeedbackStyle.Heavy)

export const notify = (kind: 'success' | 'warning'): Promise<void> =>
  Haptics.notificationAsync(
    kind === 'success' ? Haptics.NotificationFeedbackType.Success : Haptics.NotificationFeedbackType.Warning,
  )
