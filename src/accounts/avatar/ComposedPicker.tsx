/*
 * Offers the unlocked parts of each layer as a row of radio buttons, with a shuffle button below.
 * It keeps no state of its own: a press builds a complete new composition and hands it to
 * `onChange`, and the rings follow once that composition comes back as a prop. The chosen palette
 * also colours the terrain swatches, so picking another sky redraws the terrain row.
 */
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native'
import Svg, { Rect } from 'react-native-svg'
import { tapFeedback } from '@/ui/cues'
import { EmptyState, palette, SecondaryButton } from '@/ui/screenKit'
import { TerrainShape, VehicleShape } from './AvatarPicture'
import { type AvatarComposition, randomComposition, selectableParts } from './avatarComposition'
import { type AvatarPart, type AvatarParts, COMPOSED_LAYERS, LAYER_LABELS, type PaletteColors } from './avatarOptions'

interface ComposedPickerProps {
  /**
   * The codes chosen so far; null puts the empty state in place of the rows.
   */
  composition: AvatarComposition | null
  parts: AvatarParts
  onChange: (composition: AvatarComposition) => void
}

/** One row of parts for each layer, and a throw of the dice. */
export function ComposedPicker({ composition, parts, onChange }: ComposedPickerProps) {
  if (!composition) {
    return (
      <EmptyState icon="color-palette-outline" title="暂时拼不了" body="平台还没上架拼装素材。可以先去图鉴里挑一个。" />
    )
  }
  // Parts and shuffle both report through here, so each of them gives the same feedback on a tap.
  const change = (changed: AvatarComposition) => {
    tapFeedback()
    onChange(changed)
  }
  // Searched among all palettes and not just the selectable ones, so a locked palette still lends
  // its colours. An unknown code gives null, and the terrains turn grey.
  const colors = parts.palette.find((part) => part.code === composition.palette)?.colors ?? null

  // A press replaces one layer and keeps the others: with bike, pass and dusk chosen, pressing
  // dune reports bike, dune and dusk. The shuffle can return null when a layer has nothing to
  // choose; the present composition is then reported again, because `onChange` takes no null.
  return (
    <View style={styles.rows}>
      {COMPOSED_LAYERS.map((layer) => (
        <View key={layer} role="radiogroup" aria-label={LAYER_LABELS[layer]} style={styles.row}>
          <Text style={styles.layer}>{LAYER_LABELS[layer]}</Text>
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            style={styles.strip}
            contentContainerStyle={styles.parts}
          >
            {selectableParts(parts[layer]).map((part) => (
              <PartOption
                key={part.code}
                part={part}
                colors={colors}
                chosen={part.code === composition[layer]}
                onPress={() => change({ ...composition, [layer]: part.code })}
              />
            ))}
          </ScrollView>
        </View>
      ))}
      <SecondaryButton
        icon="shuffle-outline"
        label="随机来一个"
        onPress={() => change(randomComposition(parts, composition) ?? composition)}
      />
    </View>
  )
}

interface PartOptionProps {
  part: AvatarPart
  /**
   * Those of the chosen palette, not of this part; null when that palette wasn't found.
   */
  colors: PaletteColors | null
  chosen: boolean
  onPress: () => void
}

function PartOption({ part, colors, chosen, onPress }: PartOptionProps) {
  // The ring and the bold title are only visible, so `aria-checked` carries the choice for screen
  // readers.
  return (
    <Pressable role="radio" aria-label={part.title} aria-checked={chosen} onPress={onPress} style={styles.option}>
      {({ pressed }) => (
        <>
          <View style={[styles.box, chosen && styles.chosenBox, pressed && styles.pressed]}>
            <View style={styles.swatch}>
              <PartSwatch part={part} colors={colors} />
            </View>
          </View>
          <Text numberOfLines={1} style={[styles.title, chosen && styles.chosenTitle]}>
            {part.title}
          </Text>
        </>
      )}
    </Pressable>
  )
}

/** A part by itself; the terrains follow the chosen palette. @public */
export function PartSwatch({ part, colors }: { part: AvatarPart; colors: PaletteColors | null }) {
  const { layer, path } = part
  // A palette shows its own sky and a terrain that of the chosen palette. A vehicle has a fixed
  // dark ground, so its swatch stays the same whatever the palette.
  const sky = layer === 'palette' ? part.colors?.sky : layer === 'terrain' ? (colors?.sky ?? '#3A3A3A') : '#262626'
  // The drawing box is 100 × 100, the same as that of the part paths, and is scaled down to 44. In
  // a palette's swatch the ground fills the lowest 34 units, from 66 to 100.
  return (
    <Svg width={44} height={44} viewBox="0 0 100 100">
      <Rect width={100} height={100} fill={sky} />
      {layer === 'palette' ? <Rect y={66} width={100} height={34} fill={part.colors?.ground} /> : null}
      {layer === 'terrain' && path ? <TerrainShape path={path} color={colors?.ground ?? '#111111'} /> : null}
      {layer === 'vehicle' && path ? <VehicleShape path={path} lineWidth={4} /> : null}
    </Svg>
  )
}

/**
 * The ring takes 4 on each side: a box of 52 less two borders of 2 leaves 48, and the swatch of 44
 * in its middle leaves another 2 all round. Hence the padding of 12 in `parts` against a margin of
 * 16; change these sizes together.
 */
const styles = StyleSheet.create({
  rows: { gap: 12 },
  row: { gap: 6 },
  layer: { fontSize: 13, lineHeight: 18, fontWeight: '700', color: palette.textSoft },
  // The strip runs to the edges of the screen, so that a part cut off there shows that there are more.
  strip: { marginHorizontal: -16 },
  // Less than the margin by the room that the ring takes, so that the pictures stand in line with the labels.
  parts: { gap: 12, paddingHorizontal: 12 },
  option: { width: 52, alignItems: 'center', gap: 2 },
  box: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    borderWidth: 2,
    borderColor: 'transparent',
  },
  swatch: { overflow: 'hidden', borderRadius: 10 },
  chosenBox: { borderColor: palette.accent },
  pressed: { transform: [{ scale: 0.92 }] },
  title: { maxWidth: '100%', fontSize: 11, lineHeight: 15, color: palette.textMuted },
  chosenTitle: { fontWeight: '700', color: palette.text },
})
