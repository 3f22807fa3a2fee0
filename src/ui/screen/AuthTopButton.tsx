/*
 * Draws a floating pill that leads to the sign-in forms. The auth store and the current path
 * decide whether it shows at all, and the screen's insets decide where it stands. It keeps no
 * state of its own, so it goes away by itself as soon as the store holds a session.
 */
import { usePathname } from 'expo-router'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { useAuthStore } from '@/session/authStore'
import { Glyph } from '../Glyph'
import { palette } from '../theme'
import { useInsets } from './insets'
import { useSignInFrom } from './signInFrom'

export const SIGN_IN_LABEL = '登录 / 注册'

/** The pill is low, and a finger isn't. */
const AROUND = 5

/** The way to the sign-in forms, for as long as nobody is signed in. */
export function AuthTopButton() {
  // Before the store is hydrated a missing session proves nothing, so this stays false and the
  // pill doesn't flash up for a user who is signed in.
  const signedOut = useAuthStore((state) => state.isHydrated && !state.session)
  const pathname = usePathname()
  const signInFrom = useSignInFrom()
  const { top, right } = useInsets()

  // This return has to stay below the hooks, which must run in the same order on each render.
  if (!signedOut || pathname.includes('/profile')) return null
  // `AROUND` is taken off the top here and given back as padding, so the pill itself doesn't move:
  // with a top inset of 59 the touch area starts at 62 and the pill at 67; with an inset of 0 they
  // start at 37 and 42.
  return (
    <Pressable
      role="button"
      onPress={() => signInFrom()}
      style={({ pressed }) => [
        styles.touch,
        { top: Math.max(42, top + 8) - AROUND, right: right + 16 },
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.button}>
        <Glyph name="person-circle-outline" size={15} color={palette.text} />
        <Text style={styles.label}>{SIGN_IN_LABEL}</Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  touch: { position: 'absolute', zIndex: 10, paddingVertical: AROUND },
  button: {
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
