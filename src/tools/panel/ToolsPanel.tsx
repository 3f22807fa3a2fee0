/*
 * Draws the tools panel and decides whether a pressed tool may open. A press closes the panel
 * first and then goes to openTool, which wants privacy consent, then a session if the tool needs
 * one, and pushes the route after that. The locks on the entries come from the last drawing, while
 * openTool looks up the session at the press. Whether the panel is open belongs to the caller, so
 * each way out goes through onClose.
 */
import { router } from 'expo-router'
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { appAlert } from '@/ui/dialogs/dialogs'
import { Glyph } from '@/ui/Glyph'
import { useInsets } from '@/ui/screen/insets'
import { FullModal } from '@/ui/sheets/FullModal'
import { palette } from '@/ui/theme'
import { goLoginForTool } from '../access/goLoginForTool'
import { TOOL_PATHS, TOOLS, type ToolPath, toolNeedsLogin } from '../access/toolAccess'
import { usePanelClock } from '../access/useToolSession'
import { HelpEntries } from './HelpEntries'
import { PanelClock } from './PanelClock'
import { PanelEntry, PanelGroup } from './PanelGroup'

/**
 * A Set keeps the order in which values first come, so the titles follow TOOL_PATHS: paths of the
 * groups A, A, B, A give A, B.
 */
const GROUPS = [...new Set(TOOL_PATHS.map((path) => TOOLS[path].group))]

interface ToolsPanelProps {
  isOpen: boolean
  hasContributeNews: boolean
  onClose: () => void
}

/** A panel that hangs from the top of the screen, with the right time and all tools. */
export function ToolsPanel({ isOpen, hasContributeNews, onClose }: ToolsPanelProps) {
  const { top } = useInsets()
  // Closes before it opens, so the panel is gone as well when consent or login is missing and the
  // tool stays shut.
  const open = (path: ToolPath | '/route-contribute') => {
    onClose()
    openTool(path)
  }
  // Selects a boolean, so that a session replaced by another one doesn't draw the panel again.
  const isSignedIn = useAuthStore(({ session }) => session !== null)
  // Hooks have to run on each drawing, so this one is told whether the panel is open instead of
  // being left out.
  usePanelClock(isOpen)
  // The clock is mounted only while the panel is open; otherwise its ticker could go on behind a
  // closed one. The contribution entry uses the same open function as the tools and so passes the
  // same checks.
  return (
    <FullModal name="工具" visible={isOpen} onBack={onClose}>
      <Pressable role="button" aria-label="收起工具" style={styles.backdrop} onPress={onClose} />
      <View style={[styles.sheet, { paddingTop: top + 6 }]}>
        <View style={styles.head}>
          <Text role="heading" style={styles.title}>
            工具
          </Text>
          <Pressable role="button" aria-label="收起工具" onPress={onClose} style={styles.close}>
            <Glyph name="close" size={24} color={palette.textSoft} />
          </Pressable>
        </View>
        <ScrollView style={styles.body} contentContainerStyle={styles.content} alwaysBounceVertical={false}>
          {isOpen ? <PanelClock onPress={() => open('/tools/clock')} /> : null}
          {GROUPS.map((title) => (
            <PanelGroup key={title} title={title}>
              {TOOL_PATHS.filter((path) => TOOLS[path].group === title).map((path) => (
                <PanelEntry
                  key={path}
                  label={TOOLS[path].label}
                  icon={TOOLS[path].icon}
                  isLocked={!isSignedIn && toolNeedsLogin(path)}
                  onPress={() => open(path)}
                />
              ))}
            </PanelGroup>
          ))}
          <HelpEntries
            onClose={onClose}
            onContribute={() => open('/route-contribute')}
            hasContributeNews={hasContributeNews}
          />
        </ScrollView>
      </View>
    </FullModal>
  )
}

/** Opens a tool, or says what is missing for it. */
function openTool(path: ToolPath | '/route-contribute') {
  // Consent comes before the login question, and without it nothing more happens here.
  if (!requirePrivacyConsent()) return
  // Either a session or a tool that needs none is enough.
  if (useAuthStore.getState().session || !toolNeedsLogin(path)) return router.push(path)
  // The contribution route has no entry in TOOLS and therefore no label, so the title speaks of
  // "this tool" instead.
  appAlert(
    `登录后使用${path === '/route-contribute' ? '这个工具' : TOOLS[path].label}`,
    '要读卫星定位的工具需要先登录。登录过以后，没信号的地方也能照常用。',
    [
      { text: '取消', style: 'cancel' },
      { text: '去登录', onPress: () => goLoginForTool(path) },
    ],
  )
}

/**
 * The sheet ends at 94% of the height, which leaves a strip of backdrop to tap. The body may
 * shrink and then scrolls, but doesn't grow, so a short list leaves no empty space below it.
 */
const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.55)' },
  sheet: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 640,
    maxHeight: '94%',
    paddingBottom: 6,
    borderBottomLeftRadius: 24,
    borderBottomRightRadius: 24,
    backgroundColor: palette.bg,
  },
  head: { minHeight: 48, flexDirection: 'row', alignItems: 'center', paddingLeft: 16, paddingRight: 6 },
  title: { flex: 1, fontSize: 20, lineHeight: 28, fontWeight: '800', color: palette.text },
  close: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  body: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 14, paddingHorizontal: 16, paddingTop: 4, paddingBottom: 14 },
})
