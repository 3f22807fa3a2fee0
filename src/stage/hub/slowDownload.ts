import { useWorkbenchStore } from '@/events/workbenchStore'
import { appAlert } from '@/ui/dialogs/dialogs'

/** How long a driver in the start queue waits without a word. */
const PATIENCE_MS = 10_000

interface Versions {
  /** The number of the version on the phone, and of the one that comes. */
  held: number
  next: number
  isWaitedFor: () => boolean
}

/**
 * For a newer roadbook before a start, whose pictures can take minutes: resolves when the download is over, or when the
 * driver would rather start by the version that the phone has.
 */
export const untilThereOrLeft = (download: Promise<void>, { held, next, isWaitedFor }: Versions): Promise<void> =>
  new Promise((goOn) => {
    let timer: ReturnType<typeof setTimeout>
    let takeBack = () => {}
    const wait = () => {
      timer = setTimeout(() => (isWaitedFor() ? ask() : wait()), PATIENCE_MS)
    }
    const leave = () => {
      // The stage's card can be used again.
      useWorkbenchStore.setState({ downloadingStageId: null })
      goOn()
    }
    function ask() {
      takeBack = appAlert(
        '新版路书还没下载完',
        `网络比较慢，新版路书 V${next} 还在下载。可以接着等，也可以先用本机的 V${held} 出发。`,
        [
          { text: `用 V${held} 出发`, onPress: leave },
          { text: '接着等', style: 'cancel', onPress: wait },
        ],
      )
    }
    wait()
    void download.then(() => {
      clearTimeout(timer)
      takeBack()
      goOn()
    })
  })
