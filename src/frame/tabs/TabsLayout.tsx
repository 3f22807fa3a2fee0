/*
 * Draws the tab bar with its badges, wraps each scene in an error boundary and floats the live bar
 * above the tabs. It is also where the app-wide hooks for start-up, desk control and the tab code
 * are mounted, so they live as long as this frame does. The bar's height is worked out once and
 * also places the live bar. A stage run takes precedence over an explore journey, so at most one
 * live bar is shown.
 */
import { useFocusEffect, useIsFocused } from 'expo-router'
import { Tabs } from 'expo-router/js-tabs'
import type { ReactNode } from 'react'
import { useWindowDimensions } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { requirePrivacyConsent } from '@/consent/privacyStore'
import { unreadLabel } from '@/messaging/chat/chatTexts'
import { InFront } from '@/platform/store'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { noteTabs } from '@/ui/screen/goBack'
import { AboveTabBar } from '@/ui/screen/insets'
import { palette } from '@/ui/theme'
import { ScreenBoundary } from '../ScreenBoundary'
import { LiveExploreBar, LiveRunBar, useLiveExplore, useLiveRun } from './LiveRunBar'
import { useStartUpEffects } from './startUp/useStartUpEffects'
import { useNewResult, useUnreadNotices } from './tabBadges'
import { HIDDEN_TABS, VISIBLE_TABS } from './tabRoutes'
import { useDeskControl } from './useDeskControl'
import { useTabCode } from './useTabCode'

/**
 * Room for icon and label at normal type size, without the foot and the phone's bottom inset,
 * which are added in `TabsLayout`.
 */
const TAB_BAR_HEIGHT = 54
const TAB_BAR_FOOT = 6
/**
 * Serves both as the label's line height and as the base for the extra room that large type needs,
 * so the two stay in step.
 */
const LABEL_HEIGHT = 14
/** Keeps the end of a scene clear of the bar that floats above it. */
const LIVE_BAR_ROOM = 68

/**
 * The radius is more than half of the 9 point side, which makes the badge a full circle.
 */
const DOT = { minWidth: 9, height: 9, borderRadius: 5, marginTop: 3, backgroundColor: palette.accent }
/** Small enough to stand in the middle of its circle, whatever the phone's typeface. */
const COUNT = { fontSize: 11, fontWeight: '700' } as const

/** @public */
export function TabBarIcon(props: { color: string; focused: boolean; name: GlyphName; nameOutline: GlyphName }) {
  return <Glyph name={props.focused ? props.name : props.nameOutline} size={22} color={props.color} />
}

/** Tabs stay as they are behind each other and behind the pages above them. */
const Scene = ({ children }: { children: ReactNode }) => <InFront value={useIsFocused()}>{children}</InFront>

/** The four-tab frame. It also brings up the signed-in user's data, see `useStartUpEffects`. */
export function TabsLayout() {
  const { bottom } = useSafeAreaInsets()
  useStartUpEffects()
  // `noteTabs` is a function of its module and so the same at each render. An inline function here
  // would make the focus effect run again with every render.
  useFocusEffect(noteTabs)
  useTabCode()
  useDeskControl()
  const hasNewResult = useNewResult()
  const unread = useUnreadNotices()
  // Both hooks are called on every render, as React requires; which bar wins is decided further
  // down in `layout`.
  const run = useLiveRun()
  const explore = useLiveExplore()
  const { fontScale } = useWindowDimensions()
  // The label grows with the phone's type size, and the bar has to grow by as much. At a scale of
  // 1.3 that is 0.3 × 14 = 4.2, rounded up to 5; a scale of 1 or less adds nothing, since the bar
  // must not shrink.
  const forLargeType = Math.ceil(Math.max(0, fontScale - 1) * LABEL_HEIGHT)
  // With a scale of 1.3 and a bottom inset of 34 this is 54 + 5 + 34 + 6 = 99, and the live bar
  // then sits at 107. The bar style's bottom padding takes the same inset and foot away again, so
  // a change to either belongs in both places.
  const height = TAB_BAR_HEIGHT + forLargeType + bottom + TAB_BAR_FOOT

  return (
    <Tabs
      backBehavior="history"
      screenOptions={{
        headerShown: false,
        tabBarActiveTintColor: palette.accent,
        tabBarInactiveTintColor: palette.textMuted,
        tabBarHideOnKeyboard: true,
        tabBarLabelPosition: 'below-icon',
        tabBarLabelStyle: { fontSize: 11, lineHeight: LABEL_HEIGHT, fontWeight: '700', marginTop: 2 },
        tabBarStyle: {
          height,
          paddingTop: 2,
          paddingBottom: bottom + TAB_BAR_FOOT,
          backgroundColor: palette.surfaceDeep,
          borderTopColor: palette.border,
        },
        sceneStyle: { backgroundColor: palette.bg, paddingBottom: run ? LIVE_BAR_ROOM : 0 },
      }}
      layout={({ children }) => (
        <>
          {children}
          {run && <LiveRunBar run={run} bottom={height + 8} />}
          {!run && explore && <LiveExploreBar live={explore} bottom={height + 8} />}
        </>
      )}
      screenLayout={({ children }) => (
        <AboveTabBar>
          <ScreenBoundary>
            <Scene>{children}</Scene>
          </ScreenBoundary>
        </AboveTabBar>
      )}
    >
      {VISIBLE_TABS.map(({ name, title, focusedGlyph, glyph, needsConsent }) => (
        <Tabs.Screen
          key={name}
          name={name}
          options={{
            title,
            ...(name === 'trips' &&
              hasNewResult && {
                tabBarBadge: '',
                tabBarBadgeStyle: DOT,
                tabBarAccessibilityLabel: `${title}，有新成绩`,
              }),
            ...(name === 'messages' &&
              unread > 0 && {
                tabBarBadge: unreadLabel(unread) ?? undefined,
                tabBarBadgeStyle: { ...COUNT, backgroundColor: palette.accent, color: palette.onAccent },
                tabBarAccessibilityLabel: `${title}，${unread} 条未读`,
              }),
            // The navigator's colour type is wider than a string, while the icon takes a string
            // only.
            tabBarIcon: ({ color, focused }) => (
              <TabBarIcon color={String(color)} focused={focused} name={focusedGlyph} nameOutline={glyph} />
            ),
          }}
          listeners={{
            tabPress: (event) => {
              // Preventing the default keeps the user on the present tab. Consent is asked for
              // only when the tab needs it, because `&&` stops before the call otherwise.
              if (needsConsent && !requirePrivacyConsent()) event.preventDefault()
            },
          }}
        />
      ))}
      {HIDDEN_TABS.map((name) => (
        <Tabs.Screen key={name} name={name} options={{ href: null }} />
      ))}
    </Tabs>
  )
}
