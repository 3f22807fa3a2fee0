import { SvgXml } from 'react-native-svg'

export interface SvgPictureProps {
  /** The whole document. */
  xml: string
  size: number
}

/** A drawing that came as text. */
export const SvgPicture = ({ xml, size }: SvgPictureProps) => <SvgXml xml={xml} width={size} height={size} />
