import { memo, useLayoutEffect, useMemo, useReducer, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { isOnline } from '@/platform/network'
import { TileImage } from '@/platform/pictures/TileImage'
import {
  ANCESTOR_LEVELS,
  dropTile,
  hasLocalTile,
  isColumnKnown,
  localAncestor,
  localTileUri,
  lookUpColumns,
  type MapLayer,
  tileSource,
} from '../packs/tileFiles'
import { type MapWindow, tilesIn } from './mapWindow'
import { TILE_SIZE, type TilePlace } from './tileMath'
import type { TileAccess } from './useTileAccess'

interface TileSheetProps extends MapWindow {
  layers: readonly MapLayer[]
  access: TileAccess
}

/** The columns that decide what tiles show: their own, and those of the coarser tiles that may stand in. */
function columnsOf(tiles: readonly { tile: TilePlace }[]) {
  const z = tiles[0]?.tile.z ?? 0
  return Array.from({ length: Math.min(ANCESTOR_LEVELS, z) + 1 }, (_, up) => {
    const columns = new Set(tiles.map(({ tile }) => Math.floor(tile.x / 2 ** up)))
    return [...columns].map((x) => ({ z: z - up, x }))
  }).flat()
}

/** The tiles of one zoom. All properties are plain values, so that nothing is drawn anew while the map is moved. */
export const TileSheet = memo(function TileSheet({ layers, access, ...window }: TileSheetProps) {
  const { zoom, sheetX, sheetY, left, top, right, bottom } = window
  const tiles = useMemo(
    () => tilesIn({ zoom, sheetX, sheetY, left, top, right, bottom }),
    [zoom, sheetX, sheetY, left, top, right, bottom],
  )
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  // Not later: what another sheet looks up meanwhile would be no news here.
  useLayoutEffect(() => {
    void lookUpColumns(columnsOf(tiles)).then((isNew) => isNew && redraw())
  }, [tiles])

  return layers.map((layer) =>
    tiles.map(({ key, tile, x, y }) => (
      <MapTile
        key={`${layer}/${key}`}
        layer={layer}
        z={tile.z}
        x={tile.x}
        y={tile.y}
        left={x}
        top={y}
        access={access}
        isKnown={isColumnKnown(layer, tile)}
      />
    )),
  )
})

interface MapTileProps extends TilePlace {
  layer: MapLayer
  left: number
  top: number
  access: TileAccess
  /** Whether it has been looked up if the phone has this tile. */
  isKnown: boolean
}

/** So many failures in a row mean that a tile is damaged. A single one may be a phone that is short of memory. */
const FAILURES_OF_DAMAGED = 2

const MapTile = memo(function MapTile({ layer, z, x, y, left, top, access, isKnown }: MapTileProps) {
  const failures = useRef(0)
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  if (!isKnown) return null
  const tile = { z, x, y }
  const source = tileSource(layer, tile, access.token)
  const isLocal = source !== null && 'place' in source
  const onSettled = (isThere: boolean) => {
    failures.current = isThere || !isLocal ? 0 : failures.current + 1
    // Without network a damaged tile can't be replaced, and it may be whole after all.
    if (failures.current < FAILURES_OF_DAMAGED || !isOnline()) return access.onSettled(isThere)
    failures.current = 0
    dropTile(layer, tile)
    redraw()
  }
  const ancestor = hasLocalTile(layer, tile) ? null : localAncestor(layer, tile)
  return (
    <>
      {ancestor ? (
        <View style={[styles.clip, { left, top }]}>
          <TileImage
            key={localTileUri(layer, ancestor.tile)}
            source={{ place: localTileUri(layer, ancestor.tile) }}
            attempt={0}
            left={-ancestor.col * TILE_SIZE}
            top={-ancestor.row * TILE_SIZE}
            size={TILE_SIZE * ancestor.scale}
          />
        </View>
      ) : null}
      {source ? (
        <TileImage
          key={String(isLocal)}
          source={source}
          attempt={access.attempt}
          left={left}
          top={top}
          size={TILE_SIZE}
          onSettled={onSettled}
        />
      ) : null}
    </>
  )
})

const styles = StyleSheet.create({
  clip: { position: 'absolute', width: TILE_SIZE, height: TILE_SIZE, overflow: 'hidden' },
})
