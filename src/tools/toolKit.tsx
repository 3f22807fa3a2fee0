// What the pages of the tools are drawn with.

export { Advice } from './page/Advice'
export { ButtonRow, ToolButton } from './page/buttons'
export { Banner, Panel, Tile, TileRow } from './page/cards'
export { InputSheet } from './page/InputSheet'
export { placeOnScale, Scale } from './page/Scale'
export { SessionNotice } from './page/SessionNotice'
export { ToolFigure } from './page/ToolFigure'
export { HeaderButton, ToolPage, useIsLandscape } from './page/ToolPage'
export { Live, useTicker } from './page/ticker'
export { MONO, TONES, type ToolTone, tp } from './page/toolPalette'
