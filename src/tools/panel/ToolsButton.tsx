/*
 * Draws the button for the tools panel and keeps whether that panel is open. The dot lights up for
 * a panel not yet seen, for an answer to the user's own contribution or for unseen tutorials.
 * Opening the panel marks it as seen and so settles the first reason, but not the other two.
 */
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useSignedInUser } from '@/session/signedInUser'
import { hasContributeNews, useContributeStore } from '@/stories/contributions/contributeStore'
import { useUnseenTutorials } from '@/support/tutorials/useTutorials'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import { useToolsStore } from '../toolsStore'
import { NewsDot } from './PanelGroup'
import { ToolsPanel } from './ToolsPanel'

/** The way to all tools. A dot stands on it while there is something new behind it. */
export function ToolsButton() {
  const [isOpen, setOpen] = useState(false)
  // Until the stored state is loaded nothing is known about the panel, and a dot shown by then
  // could vanish again at once.
  const isUnseen = useToolsStore(({ hydrated, panelSeen }) => hydrated && !panelSeen)
  const user = useSignedInUser()
  // The store may still hold what was loaded for another user, whose news must not show here.
  const hasAnswer = useContributeStore((state) => state.userId === user?.userId && hasContributeNews(state))
  const unseen = useUnseenTutorials()
  useEffect(() => {
    void useToolsStore.getState().hydrate()
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each look at the panel is an occasion to ask.
  useEffect(() => {
    // Runs on mounting, on a change of user and whenever isOpen flips, which includes closing.
    if (user) void useContributeStore.getState().load(user)
  }, [user, isOpen])
  const open = () => {
    setOpen(true)
    useToolsStore.getState().markPanelSeen()
  }
  return (
    <>
      <Tappable
        aria-label={unseen > 0 ? `工具，有 ${unseen} 个新教程` : '工具'}
        onPress={open}
        style={styles.button}
        dim={0.6}
      >
        <Glyph name="grid-outline" size={22} color={palette.text} />
        {isUnseen || hasAnswer || unseen > 0 ? <NewsDot /> : null}
      </Tappable>
      <ToolsPanel isOpen={isOpen} hasContributeNews={hasAnswer} onClose={() => setOpen(false)} />
    </>
  )
}

const styles = StyleSheet.create({
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
})
