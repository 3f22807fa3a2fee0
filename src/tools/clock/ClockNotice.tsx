import { Banner, Live } from '../toolKit'
import { isClockCorrected } from './clockStore'

const CHECK_MS = 500

/** For pages that stamp times: by a clock that nothing corrects, these may be off by minutes. */
export const ClockNotice = () => (
  <Live everyMs={CHECK_MS}>
    {() => (isClockCorrected() ? null : <Banner tone="bad" text="未校准，请同步网络时间或到露天处" />)}
  </Live>
)
