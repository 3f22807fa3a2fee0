import { appAlert } from '@/ui/dialogs/dialogs'

interface TwoVersions {
  /** What was changed on two devices. */
  what: string
  /** What the other device did. */
  elsewhere: string
  keepMine: () => void
  takeTheirs: () => void
}

/** Of what two devices have changed one version stays. Nothing is lost before the user has chosen. */
export const askWhoseStays = ({ what, elsewhere, keepMine, takeTheirs }: TwoVersions) =>
  appAlert(`${what}在别处也改过`, `你编辑的时候，另一台设备${elsewhere}。只能留下一份。`, [
    { text: '留下我现在写的', onPress: keepMine },
    { text: '改用另一台设备的', style: 'destructive', onPress: takeTheirs },
    { text: '继续编辑', style: 'cancel' },
  ])
