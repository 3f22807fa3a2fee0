import { usePathname, useRouter } from 'expo-router'
import { Pressable, StyleSheet, Text } from 'react-native'
import { useAuthStore } from '@/accounts/session/authStore'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/theme'
import { useInsets } from './insets'

const SIGN_IN_ROUTE = '/(tabs)/profile'
export const SIGN_IN_LABEL = '登录 / 注册'

/**
 * Opens the sign-in forms on the profile tab. A screen above the tabs makes way for it: pushed on top, the tab would
 * come with a second frame of tabs, and everything would start twice.
 */
export function useSignIn(): () => void {
  const router = useRouter()
  return () => (router.canDismiss() ? router.dismissTo(SIGN_IN_ROUTE) : router.push(SIGN_IN_ROUTE))
}

/** The way to the sign-in forms, for as long as nobody is signed in. */
export function AuthTopButton() {
  const signedOut = useAuthStore((state) => state.isHydrated && !state.session)
  const pathname = usePathname()
  const signIn = useSignIn()
  const { top, right } = useInsets()

  if (!signedOut || pathname.includes('/profile')) return null
  return (
    <Pressable
      role="button"
      hitSlop={7}
      onPress={signIn}
      style={({ pressed }) => [
        styles.button,
        { top: Math.max(42, top + 8), right: right + 16 },
        pressed && styles.pressed,
      ]}
    >
      <Glyph name="person-circle-outline" size={15} color={palette.text} />
      <Text style={styles.label}>{SIGN_IN_LABEL}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    position: 'absolute',
    zIndex: 10,
    minHeight: 34,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 999,
    borderWidth: 1,
    borderColor: 'rgba(255, 90, 31, 0.42)',
    backgroundColor: palette.surface,
  },
  pressed: { transform: [{ scale: 0.985 }] },
  label: { fontSize: 12, fontWeight: '700', color: palette.text },
})
