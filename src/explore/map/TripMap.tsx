import { type ReactNode, useCallback, useMemo } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { MovedView, type Movement } from '@/platform/screen/MovedView'
import type { TripFix } from '../location/tripFix'
import type { MapLayer } from '../packs/tileFiles'
import type { ExploreTrip, Position, TripPoint } from '../trip/exploreTrip'
import { MapControls } from './MapControls'
import { drawnSize, type MapWindow, SHEET_SIDE, type Size, sheetOffset, windowAround } from './mapWindow'
import { OwnPosition } from './OwnPosition'
import { PointMarkers } from './PointMarkers'
import { RouteLines } from './RouteLines'
import { TileSheet } from './TileSheet'
import { MIN_ZOOM, project } from './tileMath'
import type { MapPlace } from './useMapPlace'
import { useMapView } from './useMapView'
import { type TileAccess, useTileAccess } from './useTileAccess'

interface TripMapProps {
  trip: Pick<ExploreTrip, 'line' | 'points'>
  checked?: ReadonlySet<string>
  here?: TripFix | null
  /** A small picture of the route that can't be moved. */
  thumbnail?: boolean
  /** Without it only the tiles on the phone are shown. */
  accessToken?: string | null
  /** On a thumbnail only for a trip that is over. */
  walkedAlongM?: number | null
  /** Gets a ring and its name. */
  focusPoint?: TripPoint | null
  onPressPoint?: (point: TripPoint) => void
  /** What has to be in view; as long as it is given the map doesn't follow. */
  fitTo?: readonly Position[] | null
  /** Another number is another flight. */
  flyTo?: { point: Position; nonce: number } | null
  guidePath?: readonly Position[] | null
  /** A straight line from here to there, where no path is known. */
  backToRoute?: Position | null
  /** So much of the map lies under what the page has at the top, and at the bottom. */
  coveredTop?: number
  coveredBottom?: number
  style?: StyleProp<ViewStyle>
}

const NONE: ReadonlySet<string> = new Set()
const BOTH_LAYERS: readonly MapLayer[] = ['vec', 'cva']
const GROUND: readonly MapLayer[] = ['vec']

/**
 * A few coarse tiles lie under everything, so that wherever the map is dragged or zoomed to there is ground at once.
 * They are the same for three zooms in a row.
 */
const groundsOf = (zoom: number): number[] => {
  const nearest = zoom - 2 - (zoom % 3)
  return [nearest - 3, nearest].filter((ground) => ground >= MIN_ZOOM - 2 && ground >= 1)
}

export function TripMap(props: TripMapProps) {
  const { trip, checked = NONE, here = null, thumbnail = false, accessToken = null, style } = props
  const { walkedAlongM, focusPoint = null, onPressPoint, fitTo = null, flyTo = null } = props
  const { guidePath = null, backToRoute = null, coveredTop = 0, coveredBottom = 0 } = props
  const lowerBy = Math.max(0, coveredTop - coveredBottom) / 2
  const view = useMapView({ trip, here, thumbnail, fitTo, flyTo, lowerBy })
  const access = useTileAccess(accessToken)
  const { place, zoom, zoomBefore, whole, rotation } = view

  const drawn = drawnSize(whole, rotation !== 0 || (place !== null && place.rotation !== 0))
  const window = place && windowAround(place.centre, zoom, drawn)
  const before = zoomBefore && windowAround(zoomBefore.centre, zoomBefore.zoom, drawn)
  const straight = useMemo<[Position, Position] | null>(
    () => (here && backToRoute ? [here, backToRoute] : null),
    [here, backToRoute],
  )

  return (
    <View style={[styles.map, style]} onLayout={view.onLayout} {...view.dragProps}>
      {place && window ? (
        <MapSheet window={window} follow={view.followPlace} size={whole}>
          {(thumbnail ? [] : groundsOf(zoom)).map((ground) => {
            const scale = 2 ** (zoom - ground)
            const part = { width: drawn.width / scale, height: drawn.height / scale }
            const tiles = windowAround(place.centre, ground, part)
            return <ScaledTiles key={`ground-${ground}`} map={window} tiles={tiles} layers={GROUND} access={access} />
          })}
          {before ? (
            <ScaledTiles key={before.zoom} map={window} tiles={before} layers={BOTH_LAYERS} access={access} />
          ) : null}
          <ScaledTiles key={zoom} map={window} tiles={window} layers={BOTH_LAYERS} access={access} />
          <RouteLines
            {...window}
            line={trip.line}
            walkedAlongM={walkedAlongM ?? 0}
            isOver={thumbnail && walkedAlongM !== undefined}
            thumbnail={thumbnail}
            focusPoint={focusPoint}
            guidePath={guidePath}
            straight={straight}
          />
          {here && !thumbnail ? <OwnPosition {...onSheet(here, window)} headingDeg={here.headingDeg} /> : null}
          <PointMarkers
            {...window}
            points={trip.points}
            checked={checked}
            focusKey={focusPoint?.pointKey ?? null}
            thumbnail={thumbnail}
            rotation={rotation}
            onPress={onPressPoint}
          />
        </MapSheet>
      ) : null}
      {thumbnail ? null : (
        <>
          <Text style={styles.credit}>© 天地图</Text>
          <MapControls {...view} height={view.size.height - coveredTop} />
        </>
      )}
    </View>
  )
}

function onSheet(position: Position, { zoom, sheetX, sheetY }: MapWindow) {
  const { x, y } = project(position, zoom)
  return { x: x - sheetX, y: y - sheetY }
}

interface MapSheetProps {
  window: MapWindow
  follow: (follower: (place: MapPlace) => void) => () => void
  size: Size
  children: ReactNode
}

/** Lays the sheet of the map's zoom under the view. This is all that happens while the map is dragged. */
function MapSheet({ window: { zoom, sheetX, sheetY }, follow, size, children }: MapSheetProps) {
  const followMoves = useCallback(
    (move: (movement: Movement) => void) =>
      follow(({ centre, level, rotation }) =>
        move({ ...sheetOffset({ zoom, sheetX, sheetY }, centre), scale: 2 ** (level - zoom), rotation }),
      ),
    [follow, zoom, sheetX, sheetY],
  )
  return (
    <MovedView follow={followMoves} style={[styles.sheet, { left: size.width / 2, top: size.height / 2 }]}>
      {children}
    </MovedView>
  )
}

interface ScaledTilesProps {
  /** The map's own window, on whose sheet the tiles are laid. */
  map: MapWindow
  tiles: MapWindow
  layers: readonly MapLayer[]
  access: TileAccess
}

/** Tiles of any zoom, drawn larger or smaller to lie in their place on the map's own sheet. */
function ScaledTiles({ map, tiles, layers, access }: ScaledTilesProps) {
  const scale = 2 ** (map.zoom - tiles.zoom)
  const place = { left: tiles.sheetX * scale - map.sheetX, top: tiles.sheetY * scale - map.sheetY }
  return (
    <View style={[styles.sheet, place, { transform: [{ scale }] }]}>
      <TileSheet {...tiles} layers={layers} access={access} />
    </View>
  )
}

const styles = StyleSheet.create({
  map: { overflow: 'hidden', backgroundColor: '#EAE6DD', userSelect: 'none' },
  sheet: {
    position: 'absolute',
    width: SHEET_SIDE,
    height: SHEET_SIDE,
    transformOrigin: 'top left',
    pointerEvents: 'box-none',
  },
  credit: {
    position: 'absolute',
    left: 8,
    bottom: 6,
    paddingHorizontal: 5,
    borderRadius: 4,
    overflow: 'hidden',
    backgroundColor: 'rgba(255,255,255,0.7)',
    fontSize: 10,
    lineHeight: 15,
    color: '#4A443C',
  },
})
