/*
 * Writes a published roadbook as the JSON that the app downloads: the roadbook itself, its current
 * version, and one item for each box. Each item is worked out from its box, its place in the list
 * and the roadbook's version, so the same version gives the same record every time. Ids and
 * picture paths carry the version with them and change with each publication. Placements hold the
 * symbols that stand on a box, and an item without symbols leaves them out.
 */
import type { Box } from './boxes'
import type { Roadbook } from './roadbooks'

const iso = (time: number) => new Date(time).toISOString()
/**
 * One decimal: 250.06 becomes 250.1.
 */
const tenth = (value: number) => Math.round(value * 10) / 10

/** Every so many pictures one is a vector picture, as organisers mix them. */
const ending = (seqNo: number, every: number) => (seqNo % every === 0 ? 'svg' : 'png')
/**
 * The rounded turn is part of the name, with its sign: box 12 with a turn of -32.4 gives
 * tulip-12--32.svg, an SVG because 12 divides by 6.
 */
const tulipName = (seqNo: number, turn: number) => `tulip-${seqNo}-${Math.round(turn)}.${ending(seqNo, 6)}`
const notesName = (seqNo: number, motif: string) => `notes-${seqNo}-${motif}.${ending(seqNo, 28)}`

/** The box whose picture of the notes has a name and no address. */
const NAME_ONLY = 34

/**
 * Only these two waypoint codes bring a second symbol with them, the one for average speed.
 */
const AVERAGE_SPEED_SYMBOLS: Record<string, string> = { da: 'average_speed_start_1', fa: 'average_speed_finish_1' }

/**
 * The symbols of one box, at most three. A part that the box lacks leaves a falsy entry in the
 * list, and the filter at the end drops it.
 */
function placements(box: Box, seqNo: number, origin: string) {
  const { waypoint, danger } = box
  const averageSpeed = AVERAGE_SPEED_SYMBOLS[waypoint?.code ?? '']
  return [
    waypoint && {
      id: `${seqNo}-${waypoint.code}`,
      icon_code: waypoint.code,
      region: 'waypoint',
      abbreviation: waypoint.code.toUpperCase(),
      name: waypoint.name,
      category: 'waypoint',
      icon_url: `${origin}/media/symbols/${waypoint.code}.png`,
      rule_params: waypoint.rules,
    },
    // Given out when the field is known, so it stands beside a picture of the notes.
    averageSpeed && {
      id: `${seqNo}-average`,
      icon_code: averageSpeed,
      region: 'notes',
      name: '均速区 1',
      category: 'speed',
      icon_url: `${origin}/media/symbols/${averageSpeed}.png`,
    },
    danger && {
      id: `${seqNo}-danger`,
      icon_code: `danger_${danger}`,
      region: 'notes',
      name: `危险 ${danger} 级`,
      category: 'danger',
      icon_url: `${origin}/media/symbols/danger_${danger}.png`,
    },
  ].filter((one) => !!one)
}

/** Each version has its own ids. */
export const itemIdOf = ({ checksum }: Roadbook, seqNo: number): number =>
  Number.parseInt(checksum.slice(0, 6), 16) * 1000 + seqNo

/**
 * Numbers start at 1 while the index starts at 0. An item's id leaves room for three digits of the
 * number, so ids stay unique within a version as long as it has fewer than 1000 boxes.
 */
function itemRecord(roadbook: Roadbook, index: number, origin: string) {
  const box = roadbook.boxes[index] as Box
  const seqNo = index + 1
  // The version number is in the folder, so a new version gives every picture a new path, even
  // where the box is the same.
  const folder = `roadbooks/${roadbook.id}/${roadbook.versionNo}`
  const tulip = `${folder}/${tulipName(seqNo, box.turn)}`
  const notes = box.picture && `${folder}/${notesName(seqNo, box.picture)}`
  const symbols = placements(box, seqNo, origin)
  const { waypoint } = box
  // Undefined for the first box, whose segment is then 0.
  const before = roadbook.boxes[index - 1]
  // Both distances are rounded before they are subtracted, so that the segments add up to the
  // distances shown: 100.04 and 250.06 go out as 100 and 250.1 with a segment of 150.1, where the
  // bare difference would round to 150. The heading is rounded before the remainder is taken, so
  // 359.97 becomes 0 and not 360. A turn of less than 15 degrees either way counts as straight.
  return {
    id: itemIdOf(roadbook, seqNo),
    seq_no: seqNo,
    source_wpt_name: `WPT${String(seqNo).padStart(3, '0')}`,
    title: box.title,
    instruction: box.instruction,
    distance_m: tenth(box.metres),
    segment_distance_m: before ? tenth(tenth(box.metres) - tenth(before.metres)) : 0,
    lat: box.point[0],
    lng: box.point[1],
    elevation_m: Math.round(1050 + 40 * Math.sin(box.metres / 2300)),
    heading_deg: tenth(box.heading) % 360,
    turn_type: Math.abs(box.turn) < 15 ? 'straight' : box.turn > 0 ? 'right' : 'left',
    turn_angle_deg: tenth(box.turn),
    match_radius_m: 50,
    show_coordinates: waypoint?.code === 'dss' || waypoint?.code === 'ass',
    // Some boxes were never drawn; the app then draws the turn by itself.
    ...(seqNo % 11 !== 0 && { tulip_image_key: tulip, tulip_image_url: `/media/${tulip}` }),
    ...(notes && {
      notes_image_key: notes,
      ...(seqNo !== NAME_ONLY && { notes_image_url: `${origin}/media/${notes}` }),
    }),
    ...(waypoint && {
      openrally_type: waypoint.code,
      openrally_clear_m: waypoint.rules.validation_radius_meters,
      openrally_open_m: waypoint.rules.opening_radius_meters,
      speed_limit_kph: waypoint.rules.speed_limit_kph,
      roadbook_symbol_id: `symbol-${waypoint.code}`,
      roadbook_symbol_code: waypoint.code,
      roadbook_symbol_name: waypoint.name,
      roadbook_symbol_category: 'waypoint',
      roadbook_symbol_icon_url: `/media/symbols/${waypoint.code}.png`,
    }),
    ...(symbols.length > 0 && { design_meta_json: { symbol_placements: symbols } }),
  }
}

/**
 * The roadbook keeps its creation time through all versions, while every time in the version's own
 * part is that of its publication.
 */
export const roadbookRecord = (roadbook: Roadbook, origin: string) => ({
  roadbook: {
    id: roadbook.id,
    event_id: roadbook.eventId,
    stage_id: roadbook.stageId,
    current_version_id: roadbook.versionId,
    status: 'published',
    created_at: iso(roadbook.createdAt),
    updated_at: iso(roadbook.publishedAt),
  },
  current_version: {
    id: roadbook.versionId,
    roadbook_id: roadbook.id,
    source_parsed_route_id: `route-${roadbook.id}`,
    version_no: roadbook.versionNo,
    status: 'published',
    checksum: roadbook.checksum,
    published_at: iso(roadbook.publishedAt),
    published_by: 'user-admin',
    created_at: iso(roadbook.publishedAt),
    updated_at: iso(roadbook.publishedAt),
    item_count: roadbook.boxes.length,
  },
  items: roadbook.boxes.map((_, index) => itemRecord(roadbook, index, origin)),
})
