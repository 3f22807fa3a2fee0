import type { XmlAST } from 'react-native-svg'
import { isDrawablePath } from './vectorPath'

// A drawing from outside as Android can read it. What it can't read it throws over while it draws the window, which ends the
// app, and a recording with it. Browsers pass over the same mistakes.

type Check = (value: unknown) => boolean

// The letter at the end is Java's own.
const NUMBER = '[+-]?(?:NaN|Infinity|(?:\\d+(?:\\.\\d*)?|\\.\\d+)(?:[eE][+-]?\\d+)?[dDfF]?)'
const SPACE = '[\\0- ]*'
const textOf = (pattern: string): Check => {
  const whole = new RegExp(`^${SPACE}${pattern}$`)
  return (value) => typeof value !== 'string' || whole.test(value)
}
const isNumber = textOf(`${NUMBER}${SPACE}`)
const lengthIn = (units: string) => textOf(`(?:(?:normal|${NUMBER}(?:${SPACE}(?:%|${units}))?)${SPACE})?`)

/** @public */
export const isLength = lengthIn('px|em|ex|pt|pc|mm|cm|in')
/** How a text is measured. @public */
export const isTextLength = lengthIn('px|em|pt|pc|mm|cm|in')
const areLengths: Check = (value) => typeof value !== 'string' || value.split(/[\s,]+/).every(isLength)

const BOX = ['x', 'y', 'width', 'height']
const ENDS = ['x1', 'y1', 'x2', 'y2']

/** Where and how large an element is: one that says this wrongly would be missing from the drawing. */
const MEASURES: Record<string, string[]> = {
  circle: ['cx', 'cy', 'r'],
  ellipse: ['cx', 'cy', 'rx', 'ry'],
  feOffset: [...BOX, 'dx', 'dy'],
  filter: BOX,
  foreignObject: BOX,
  image: BOX,
  line: ENDS,
  linearGradient: ENDS,
  marker: ['refX', 'refY', 'markerWidth', 'markerHeight'],
  mask: BOX,
  pattern: BOX,
  radialGradient: ['cx', 'cy', 'fx', 'fy', 'rx', 'ry', 'r'],
  rect: [...BOX, 'rx', 'ry'],
  svg: ['width', 'height'],
  textPath: ['startOffset'],
  use: BOX,
}

const TEXTS = ['text', 'tspan', 'textPath']
/** Where each letter of a text stands. */
const PLACES = ['x', 'y', 'dx', 'dy', 'rotate']

const oneOf =
  (...words: string[]): Check =>
  (value) =>
    words.includes(String(value))
const isText: Check = (value) => typeof value === 'string'
const never: Check = () => false

/** How something looks. What Android doesn't know of it is left out, as browsers do with what they don't know. @public */
export const LOOKS: Record<string, Check> = {
  alignmentBaseline: oneOf(
    ...['baseline', 'text-bottom', 'alphabetic', 'ideographic', 'middle', 'central', 'mathematical', 'text-top'],
    ...['bottom', 'center', 'top', 'text-before-edge', 'text-after-edge', 'before-edge', 'after-edge', 'hanging'],
  ),
  baselineShift: (value) => oneOf('sub', 'super', 'baseline')(value) || isTextLength(value),
  edgeMode: oneOf('duplicate', 'wrap', 'none'),
  filterUnits: oneOf('objectBoundingBox', 'userSpaceOnUse'),
  fontFamily: isText,
  fontFeatureSettings: isText,
  fontSize: isTextLength,
  fontStyle: oneOf('normal', 'italic', 'oblique'),
  fontVariantLigatures: oneOf('normal', 'none'),
  fontVariationSettings: isText,
  fontWeight: (value) => oneOf('normal', 'bold', 'bolder', 'lighter')(value) || isNumber(value),
  in: isText,
  in2: isText,
  inlineSize: isLength,
  kerning: isTextLength,
  letterSpacing: isTextLength,
  markerUnits: oneOf('strokeWidth', 'userSpaceOnUse'),
  method: oneOf('align', 'stretch'),
  mode: oneOf('normal', 'multiply', 'screen', 'darken', 'lighten'),
  operator: oneOf('over', 'in', 'out', 'atop', 'xor', 'arithmetic'),
  pointerEvents: never,
  primitiveUnits: oneOf('objectBoundingBox', 'userSpaceOnUse'),
  result: isText,
  side: oneOf('left', 'right'),
  spacing: oneOf('auto', 'exact'),
  strokeDasharray: (value) => value === 'none' || areLengths(value),
  strokeWidth: isLength,
  textAnchor: oneOf('start', 'middle', 'end'),
  textDecoration: oneOf('none', 'underline', 'overline', 'line-through', 'blink'),
  type: oneOf('matrix', 'saturate', 'hueRotate', 'luminanceToAlpha'),
  verticalAlign: never,
  wordSpacing: isTextLength,
}

function leaveOutUnknown(looks: Record<string, unknown>): void {
  for (const name of Object.keys(looks)) if (LOOKS[name]?.(looks[name]) === false) delete looks[name]
}

/** The path that the package makes of a polygon's corners. */
const pathOf = (points: string) =>
  `M${points
    .replace(/[^eE]-/, ' -')
    .split(/\s+|\s*,\s*/)
    .join(' ')}`

const isPathOr = (value: unknown, path: (text: string) => string): boolean =>
  value === undefined || (typeof value === 'string' && (value === '' || isDrawablePath(path(value))))

function isDrawable({ tag, props }: XmlAST): boolean {
  if (tag === 'path') return isPathOr(props.d, (path) => path)
  if (tag === 'polygon' || tag === 'polyline') return isPathOr(props.points, pathOf)
  if (tag === 'marker' && props.orient !== 'auto' && !isNumber(props.orient)) return false
  if (tag === 'text' || tag === 'tspan') return PLACES.every((name) => areLengths(props[name]))
  const measures = MEASURES[tag] ?? (tag.startsWith('fe') ? BOX : [])
  return measures.every((name) => isLength(props[name]))
}

function* elementsIn(element: XmlAST): Generator<XmlAST> {
  yield element
  for (const child of element.children) if (typeof child !== 'string') yield* elementsIn(child)
}

const looksOf = ({ props }: XmlAST): Record<string, unknown> => ({ ...Object(props.style), ...props })

/** The names in texts such as `url(#tip)`. */
const namesIn = (...texts: unknown[]) => texts.flatMap((text) => /url\([^#)]*#([^)]+)/.exec(`${text}`)?.[1] ?? [])

const copiedBy = ({ tag, props }: XmlAST) => (tag === 'use' ? namesIn(`url(${props.href ?? props.xlinkHref})`) : [])

/** What is drawn together with an element. A clip path isn't. */
function drawnWith(element: XmlAST): string[] {
  const { fill, stroke, mask, marker, markerStart, markerMid, markerEnd } = looksOf(element)
  return [...copiedBy(element), ...namesIn(fill, stroke, mask, marker, markerStart, markerMid, markerEnd)]
}

/** Android draws a part of itself within itself, and so on until its memory ends. */
function isEndless(drawing: XmlAST, named: Map<unknown, XmlAST>): boolean {
  /** Those whose drawing has begun: true until it ends. */
  const isUnderWay = new Map<XmlAST, boolean>()
  function leadsBack(element: XmlAST | string | undefined): boolean {
    if (typeof element !== 'object') return false
    const known = isUnderWay.get(element)
    if (known !== undefined) return known
    isUnderWay.set(element, true)
    const isFound = [...element.children, ...drawnWith(element).map((name) => named.get(name))].some(leadsBack)
    isUnderWay.set(element, false)
    return isFound
  }
  return leadsBack(drawing)
}

/** An arrow that turns round at the start of its line; for one at the end that is the same as `auto`. */
const TURNING = 'auto-start-reverse'

/** The drawing without what Android can't read. Throws when a part of what it tells would be missing. */
export function drawableTree(drawing: XmlAST): XmlAST {
  const all = [...elementsIn(drawing)]
  const named = new Map(all.map((element) => [element.props.id, element]))
  if (isEndless(drawing, named)) throw new Error('A part of this drawing holds itself.')
  const startMarkers = all.map(looksOf).flatMap(({ markerStart, marker }) => namesIn(markerStart, marker))
  for (const element of all) {
    const { tag, props, children } = element
    leaveOutUnknown(props)
    leaveOutUnknown(Object(props.style))
    if (props.orient === TURNING && !startMarkers.includes(`${props.id}`)) props.orient = 'auto'
    // Without characters between the elements, such as a bracket too many, and copies of what isn't there.
    element.children = children.filter((child) =>
      typeof child === 'string'
        ? TEXTS.includes(tag)
        : child.tag !== 'use' || copiedBy(child).some((name) => named.has(name)),
    )
    if (element !== drawing && !isDrawable(element)) throw new Error(`Android can't draw this <${tag}>.`)
  }
  return drawing
}
