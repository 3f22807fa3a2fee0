/*
 * Gives the share card screen its page's parameters as props.
 */
import { ShareCardScreen } from '@/results/share/ShareCardScreen'
import { usePageParams } from '@/ui/screen/pageParams'

export default function ShareCardRoute() {
  return <ShareCardScreen {...usePageParams<'/share-card'>()} />
}
