import { Component, lazy, type ReactNode, useEffect, useEffectEvent, useMemo } from 'react'
import { type JsxAST, type Middleware, parse, SvgAst } from 'react-native-svg'
import { drawableTree } from './drawableTree'
import { drawableText } from './drawingText'

interface DrawingProps {
  /** The whole document. */
  xml: string
  width: number | string
  height: number | string
  onError?: () => void
}

function read(xml: string, style: Middleware): JsxAST | null {
  const text = drawableText(xml)
  try {
    return text === null ? null : parse(text, (tree) => drawableTree(style(tree)))
  } catch {
    return null
  }
}

interface PictureProps extends DrawingProps {
  style?: Middleware
}

const asItIs: Middleware = (tree) => tree

function Picture({ xml, width, height, onError, style = asItIs }: PictureProps) {
  const drawing = useMemo(() => read(xml, style), [xml, style])
  const fail = useEffectEvent(() => onError?.())
  useEffect(() => {
    if (!drawing) fail()
  }, [drawing])
  return drawing && <SvgAst ast={drawing} override={{ width, height }} />
}

/** Understands style sheets, which is much code for the few drawings that have one. */
const StyledPicture = lazy(async () => {
  const { inlineStyles } = await import('react-native-svg/css')
  return { default: (props: DrawingProps) => <Picture {...props} style={inlineStyles} /> }
})

/** Some mistakes show only as the package draws. They would take the whole page with them. */
class Frame extends Component<{ onError?: () => void; children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch() {
    this.props.onError?.()
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children
  }
}

/** A drawing that came as text, fitted into its frame. To stand inside a Suspense. */
export const Drawing = (props: DrawingProps) => (
  <Frame key={props.xml} onError={props.onError}>
    {props.xml.includes('<style') ? <StyledPicture {...props} /> : <Picture {...props} />}
  </Frame>
)
