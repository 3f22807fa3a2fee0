/*
 * Draws a card that stands in for content, and a ready-made version of it that asks the user to
 * sign in. That version only fills in the general card's icon, title, text and button. Neither
 * looks at the session, so whoever shows the notice has to decide when it applies.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '../Glyph'
import { palette } from '../theme'
import { SIGN_IN_LABEL } from './AuthTopButton'
import { PrimaryButton } from './buttons'
import { useSignInFrom } from './signInFrom'

interface EmptyStateProps {
  icon: GlyphName
  title: string
  body: string
  action?: ReactNode
}

/** Stands where content will be, and says how it gets there. */
export function EmptyState({ icon, title, body, action }: EmptyStateProps) {
  return (
    <View style={styles.card}>
      <View style={styles.disc}>
        <Glyph name={icon} size={18} color={palette.accent} />
      </View>
      <Text role="heading" aria-level={2} style={styles.title}>
        {title}
      </Text>
      <Text style={styles.body}>{body}</Text>
      {action ? <View style={styles.action}>{action}</View> : null}
    </View>
  )
}

interface LoginRequiredNoticeProps {
  body?: string
  showAction?: boolean
}

/**
 * Quotes the words of `SIGN_IN_LABEL` by hand, so a change to that label has to be made here as
 * well.
 */
const WHERE_TO_SIGN_IN = '点击右上角“登录 / 注册”，登录后就可以加入活动、开始旅程并保存记录。'

export function LoginRequiredNotice({ body = WHERE_TO_SIGN_IN, showAction = false }: LoginRequiredNoticeProps) {
  const signInFrom = useSignInFrom()
  // Without `showAction` the action is `false`, which the card's test for truth drops together
  // with its wrapper and margin. The arrow function keeps the press event from reaching
  // `signInFrom` as an argument.
  return (
    <EmptyState
      icon="person-circle-outline"
      title="你还未登录，请先登录"
      body={body}
      action={
        showAction && <PrimaryButton label={SIGN_IN_LABEL} icon="person-circle-outline" onPress={() => signInFrom()} />
      }
    />
  )
}

/**
 * The card sets its children to the left at their own width; `action` stretches itself so that a
 * button in it spans the card.
 */
const styles = StyleSheet.create({
  card: {
    alignItems: 'flex-start',
    gap: 10,
    padding: 18,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.dialog,
  },
  disc: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 17,
    backgroundColor: palette.accentSoft,
  },
  title: { fontSize: 17, lineHeight: 24, fontWeight: '700', color: palette.text },
  body: { fontSize: 14, lineHeight: 22, color: palette.textSoft },
  action: { alignSelf: 'stretch', gap: 10, marginTop: 4 },
})
