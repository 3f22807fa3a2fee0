import { SmallTag } from '@/ui/screenKit'

/** Beside the name of a point that the route isn't complete without. */
export const RequiredTag = () => <SmallTag tone="filled" label="必打卡" />
