import { router } from 'expo-router'
import type { ContactTab } from '@/support/contact/contactForms'
import { openContact } from '@/support/contact/contactStore'
import { useUnseenTutorials } from '@/support/tutorials/useTutorials'
import { PanelEntry, PanelGroup } from './PanelGroup'

/** Until the panel has faded out: two modals at once are one too many for some phones. */
const AFTER_PANEL_MS = 350

interface HelpEntriesProps {
  onClose: () => void
  onContribute: () => void
  /** Somebody has decided on a route that the user has offered. */
  hasContributeNews: boolean
}

/** The way to the tutorials, to one's own routes and to the operator. */
export function HelpEntries({ onClose, onContribute, hasContributeNews }: HelpEntriesProps) {
  const unseen = useUnseenTutorials()
  const contact = (tab: ContactTab) => () => {
    onClose()
    setTimeout(() => openContact(tab, 'app-tools'), AFTER_PANEL_MS)
  }
  return (
    <PanelGroup title="帮助与共建">
      <PanelEntry
        label="新手教程"
        icon="play-circle-outline"
        hasNews={unseen > 0}
        onPress={() => {
          onClose()
          router.push('/tutorials')
        }}
      />
      <PanelEntry label="贡献路线" icon="trail-sign-outline" hasNews={hasContributeNews} onPress={onContribute} />
      <PanelEntry label="合作咨询" icon="people-outline" onPress={contact('lead')} />
      <PanelEntry label="反馈问题" icon="create-outline" onPress={contact('feedback')} />
    </PanelGroup>
  )
}
