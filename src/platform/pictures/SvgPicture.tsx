import { Suspense } from 'react'
import { Drawing } from './Drawing'

export interface SvgPictureProps {
  /** The whole document. */
  xml: string
  size: number
  onError?: () => void
}

/** A drawing that came as text. */
export const SvgPicture = ({ xml, size, onError }: SvgPictureProps) => (
  <Suspense>
    <Drawing xml={xml} width={size} height={size} onError={onError} />
  </Suspense>
)
