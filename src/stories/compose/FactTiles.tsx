/*
 * Draws one checkbox tile for each fact it is given and reports a tap to its owner, without any
 * state of its own. Wishes and values come in separately: `wanted` says what the user ticked, and
 * a null value says that the scope has nothing to tell. The owner answers a tap by passing down
 * new wishes, and the tiles are then drawn anew from them.
 */
import { StyleSheet, Text, View } from 'react-native'
import { LabelledChoice } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { CARD, palette } from '@/ui/theme'
import type { StoryRequest } from '../story/storyApi'
import type { factTiles, StoryFact } from './composeForm'

interface FactTilesProps {
  tiles: ReturnType<typeof factTiles>
  wanted: StoryRequest['options']
  onToggle: (fact: StoryFact) => void
}

/** The facts that the AI may write about, to be ticked. */
export const FactTiles = ({ tiles, wanted, onToggle }: FactTilesProps) => (
  <LabelledChoice label="写进故事" note="没勾的不会发给 AI">
    <View style={styles.tiles}>
      {tiles.map(({ fact, label, value, empty }) => {
        // A tick needs both the wish and a value. With `includeRank` wanted but a null value, the
        // tile is unticked, faded and disabled, while the wish itself stays untouched in `wanted`.
        // So the tick returns by itself when the user moves to a scope that does have a rank.
        const isTicked = wanted[fact] && value !== null
        return (
          <Tappable
            key={fact}
            role="checkbox"
            aria-checked={isTicked}
            disabled={value === null}
            onPress={() => onToggle(fact)}
            style={[styles.tile, isTicked && styles.ticked, value === null && styles.empty]}
          >
            <Glyph
              name={isTicked ? 'checkmark-circle' : 'ellipse-outline'}
              size={18}
              color={isTicked ? palette.accent : palette.textMuted}
            />
            <Text style={styles.label}>{label}</Text>
            <Text numberOfLines={1} style={styles.value}>
              {value ?? empty}
            </Text>
          </Tappable>
        )
      })}
    </View>
  </LabelledChoice>
)

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: {
    minHeight: 48,
    flexGrow: 1,
    flexBasis: '46%',
    flexDirection: 'row',
    // In large type the figure takes a line of its own.
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: 6,
    paddingVertical: 8,
    paddingHorizontal: 10,
    borderRadius: 14,
    ...CARD,
  },
  ticked: { borderColor: palette.accent },
  empty: { opacity: 0.5 },
  label: { fontSize: 13, lineHeight: 18, fontWeight: '600', color: palette.textSoft },
  value: {
    flexGrow: 1,
    flexShrink: 1,
    textAlign: 'right',
    fontSize: 13,
    lineHeight: 18,
    fontWeight: '700',
    color: palette.text,
  },
})
