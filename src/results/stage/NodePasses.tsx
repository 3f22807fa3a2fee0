/*
 * Lists a car's waypoint passes, one row each with the symbol, the name and box number, the time
 * and the distance. A row is keyed by box number and pass time together, so a number that comes up
 * again at another time has a row of its own.
 */
import { StyleSheet, Text, View } from 'react-native'
import { SymbolImage } from '@/execution/roadbook/box/SymbolImage'
import { palette } from '@/ui/theme'
import { formatDateTimeMs, formatDistance } from '../resultFormats'
import { MONO } from '../resultsKit'
import type { NodePassItem } from '../stageResultDetail'
import { Section } from './sections'

/**
 * With the padding of 3 on each side, the white tile around the symbol is 34 wide.
 */
const SYMBOL_SIZE = 28

/**
 * Puts a pass into the shape that `SymbolImage` takes. For box 12 of type `WPM` the id is
 * `pass-12`, the icon code `wpm` and the abbreviation `WPM`. Without a type the icon code falls
 * back to `wp`, while the abbreviation stays empty.
 */
const symbolOf = ({ seqNo, waypointType, waypointName, iconUrl }: NodePassItem) => ({
  id: `pass-${seqNo}`,
  region: 'waypoint' as const,
  iconCode: waypointType?.toLowerCase() ?? 'wp',
  abbreviation: waypointType,
  name: waypointName,
  category: 'waypoint',
  iconUrl,
  ruleParams: {},
})

/** When and how close the car passed each waypoint. */
export const NodePasses = ({ passes }: { passes: NodePassItem[] }) => (
  <Section title="过点记录" count={`${passes.length} 处`}>
    <View>
      {passes.map((pass, index) => (
        <View key={`${pass.seqNo} ${pass.passTimeMs}`} style={[styles.pass, index > 0 && styles.divided]}>
          <View style={styles.symbol}>
            <SymbolImage placement={symbolOf(pass)} size={SYMBOL_SIZE} />
          </View>
          <View style={styles.texts}>
            <Text style={styles.name}>
              {pass.waypointName}
              <Text style={styles.box}>{`  第 ${pass.seqNo} 格`}</Text>
            </Text>
            <Text style={styles.time}>{formatDateTimeMs(pass.passTimeMs)}</Text>
          </View>
          <View>
            <Text style={styles.distance}>{formatDistance(pass.distanceM)}</Text>
            <Text style={styles.distanceLabel}>距目标</Text>
          </View>
        </View>
      ))}
    </View>
  </Section>
)

/**
 * `texts` takes the space left over and may shrink below its content, so a long name wraps instead
 * of pushing the distance out of the row. `divided` is used from the second row on: three rows
 * have two lines between them.
 */
const styles = StyleSheet.create({
  pass: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 9 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: palette.hairline },
  symbol: { padding: 3, borderRadius: 8, backgroundColor: '#FFFFFF' },
  texts: { flex: 1, minWidth: 0 },
  name: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.text },
  box: { fontSize: 12, fontWeight: '400', color: palette.textMuted },
  time: { ...MONO, fontSize: 12, lineHeight: 17, color: palette.textMuted },
  distance: { ...MONO, textAlign: 'right', fontSize: 13, lineHeight: 19, fontWeight: '600', color: palette.text },
  distanceLabel: { textAlign: 'right', fontSize: 11, lineHeight: 15, color: palette.textMuted },
})
