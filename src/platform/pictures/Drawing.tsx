import { lazy, useEffect, useEffectEvent } from 'react'
import { SvgXml } from 'react-native-svg'
import { drawableText } from './drawingText'

/** Understands style sheets, which is much code for the few drawings that have one. */
const SvgCss = lazy(async () => ({ default: (await import('react-native-svg/css')).SvgCss }))

interface DrawingProps {
  /** The whole document. */
  xml: string
  width: number | string
  height: number | string
  onError?: () => void
}

/** A drawing that came as text, fitted into its frame. To stand inside a Suspense. */
export function Drawing({ xml, width, height, onError }: DrawingProps) {
  const text = drawableText(xml)
  const fail = useEffectEvent(() => onError?.())
  useEffect(() => {
    if (text === null) fail()
  }, [text])
  if (text === null) return null
  const Svg = text.includes('<style') ? SvgCss : SvgXml
  // The package reports a text that is no drawing while it renders, when no state may be set.
  return <Svg xml={text} width={width} height={height} onError={() => setTimeout(() => onError?.(), 0)} />
}
