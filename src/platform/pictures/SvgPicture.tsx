import { Suspense } from 'react'
import { Drawing } from './Drawing'

export interface SvgPictureProps {
  /** The whole document. */
  xml: string
  size: number
}

/** A drawing that came as text. */
export const SvgPicture = ({ xml, size }: SvgPictureProps) => (
  <Suspense>
    <Drawing xml={xml} width={size} height={size} />
  </Suspense>
)
