/*
 * Gives the label, colour and glyph that mark a vehicle by its service role.
 */
import type { GlyphName } from '@/ui/Glyph'

interface WorkVehicleStyle {
  label: string
  color: string
  glyph: GlyphName
}

const OTHER: WorkVehicleStyle = { label: '工作', color: '#5F6B7A', glyph: 'shield-checkmark' }

/**
 * The key type admits null so that `get` takes a missing role as it is; without an entry, it ends
 * at `OTHER` like an unknown one.
 */
const STYLES = new Map<string | null, WorkVehicleStyle>([
  ['rescue', { label: '救援', color: '#D98E04', glyph: 'construct' }],
  ['medical', { label: '医疗', color: '#D43D35', glyph: 'medkit' }],
  ['referee', { label: '裁判', color: '#2F6FDB', glyph: 'flag' }],
  ['sweep', { label: '清障', color: '#1F9D63', glyph: 'trail-sign' }],
  ['media', { label: '媒体', color: '#8754D6', glyph: 'camera' }],
])

/** How a crew member's vehicle is marked, wherever one is drawn. */
export const workVehicleStyle = (serviceRole: string | null): WorkVehicleStyle => STYLES.get(serviceRole) ?? OTHER
