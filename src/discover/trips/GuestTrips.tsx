/*
 * Shows a visitor without a session the brand strip, a list of what an account offers, and two
 * ways to sign in. The button in the top bar and the one below the list share one handler, which
 * opens the profile tab.
 */
import type { GlyphName } from '@/ui/Glyph'
import { openTab } from '@/ui/screen/openTab'
import { PrimaryButton, SectionTitle } from '@/ui/screenKit'
import { ListGroup, ListRow } from '@/ui/settingsKit'
import { HomeTopBar } from '../home/HomeHeader'
import { BrandStrip } from './BrandStrip'

/**
 * The label doubles as the React key, so no two reasons may have the same one.
 */
const REASONS: { icon: GlyphName; label: string; detail: string }[] = [
  { icon: 'book-outline', label: '跟着路书走', detail: '提前下载，没信号的地方也能用' },
  { icon: 'navigate-outline', label: '记下每一段路', detail: '轨迹自动记录，回到有网的地方再上传' },
  { icon: 'trophy-outline', label: '看成绩，写故事', detail: '跑完就能看名次，再把这一程写下来' },
]

/** The trips tab for who isn't signed in: what signing in is good for. */
export function GuestTrips() {
  const signIn = () => openTab('profile')
  return (
    <>
      <HomeTopBar onLogin={signIn} />
      <BrandStrip />
      <SectionTitle title="登录后，你可以" />
      <ListGroup>
        {REASONS.map((reason) => (
          <ListRow key={reason.label} {...reason} />
        ))}
      </ListGroup>
      <PrimaryButton label="登录 / 注册" onPress={signIn} />
    </>
  )
}
