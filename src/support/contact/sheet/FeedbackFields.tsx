/*
 * Draws the fields of a feedback form whose values are held by the caller. Nearly every edit goes
 * up through onChange as a partial change and comes back in `form`. Adding pictures is the
 * exception: addScreenshots writes them into the form store itself, and they turn up here with the
 * next `form`. Local state is limited to the spinner on the add tile.
 */
import { useState } from 'react'
import { ActivityIndicator, Image, Pressable, StyleSheet, Text, View } from 'react-native'
import { usePictureUri } from '@/platform/pictures/pictureFiles'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { Chips, Field, formStyles, LabelledChoice } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { Toggle } from '@/ui/Toggle'
import { palette } from '@/ui/theme'
import { FEEDBACK_CATEGORIES, FEEDBACK_MAX, type FeedbackForm, MAX_SCREENSHOTS, type Prefill } from '../contactForms'
import { deviceLine, thisDevice } from '../deviceInfo'
import { addScreenshots } from './screenshots'

interface FeedbackFieldsProps {
  form: FeedbackForm
  prefill: Prefill
  /**
   * Carries just the fields that changed. An emptied contact arrives as an empty string, which
   * counts as typed and so covers the prefilled number instead of letting it come back.
   */
  onChange: (changes: Partial<FeedbackForm>) => void
}

export function FeedbackFields({ form, prefill, onChange }: FeedbackFieldsProps) {
  const { category, content, screenshots, contact, includeDevice } = form
  // The placeholder follows the chosen category; before one is chosen, the general hint stands in.
  const hint = FEEDBACK_CATEGORIES.find(({ key }) => key === category)?.hint ?? '选好类型后写下你遇到的情况'
  // The counter leaves out blanks at both ends while maxLength goes by the raw text: two spaces,
  // "abc" and one space show as 3. The add tile disappears once MAX_SCREENSHOTS is reached and
  // returns when a picture is removed. A picture's place is both its key and what removal goes by.
  return (
    <>
      <LabelledChoice label="类型" required>
        <Chips
          options={FEEDBACK_CATEGORIES}
          selected={category ? [category] : []}
          onToggle={(key) => onChange({ category: key })}
        />
      </LabelledChoice>
      <View style={styles.description}>
        <Field
          label="描述"
          required
          multiline
          maxLength={FEEDBACK_MAX}
          placeholder={hint}
          value={content}
          onChange={(text) => onChange({ content: text })}
        />
        <Text style={[formStyles.muted, styles.counter]}>{`${content.trim().length} / ${FEEDBACK_MAX}`}</Text>
      </View>
      <LabelledChoice label={`截图（最多 ${MAX_SCREENSHOTS} 张）`}>
        <View style={styles.pictures}>
          {screenshots.map((place) => (
            <Screenshot
              key={place}
              place={place}
              onRemove={() => onChange({ screenshots: screenshots.filter((one) => one !== place) })}
            />
          ))}
          {screenshots.length < MAX_SCREENSHOTS ? <AddScreenshots /> : null}
        </View>
        <Text style={formStyles.muted}>截图里不要带身份证、银行卡等信息</Text>
      </LabelledChoice>
      <Field
        label="联系方式"
        mark={prefill.phone && '已带入，可清空'}
        maxLength={64}
        placeholder="选填，方便我们回访"
        value={contact}
        onChange={(text) => onChange({ contact: text })}
      />
      <View style={styles.device}>
        <Text style={[formStyles.muted, styles.deviceText]}>{`附带设备信息：${deviceLine(thisDevice())}`}</Text>
        <Toggle label="附带设备信息" value={includeDevice} onChange={(value) => onChange({ includeDevice: value })} />
      </View>
    </>
  )
}

/**
 * The spinner lasts until the chosen pictures are in the form. Their smaller copies are still
 * being made after that, and it is the submission that waits for them.
 */
function AddScreenshots() {
  // The phone may take a moment to hand the chosen ones over.
  const [isPicking, setPicking] = useState(false)
  async function add() {
    setPicking(true)
    await addScreenshots()
    // This needs no `finally`, because addScreenshots catches its own failures and never rejects.
    // If the last free place was filled, this tile is already gone, and React ignores the call.
    setPicking(false)
  }
  return (
    <Tappable aria-label="添加截图" onPress={add} style={[styles.picture, styles.add]}>
      {isPicking ? (
        <ActivityIndicator color={palette.accent} />
      ) : (
        <Glyph name="add" size={24} color={palette.textMuted} />
      )}
    </Tappable>
  )
}

function Screenshot({ place, onRemove }: { place: FilePlace; onRemove: () => void }) {
  // There may be no uri yet. The tile then shows its plain background, and the picture can be
  // removed all the same.
  const uri = usePictureUri(place)
  return (
    <View style={styles.picture}>
      {uri ? <Image source={{ uri }} aria-hidden style={styles.fill} /> : null}
      <Pressable role="button" aria-label="删掉这张截图" hitSlop={8} onPress={onRemove} style={styles.remove}>
        <Glyph name="close" size={16} color="#FFFFFF" />
      </Pressable>
    </View>
  )
}

/**
 * `overflow: 'hidden'` on the tile cuts both the picture and the corner button to its rounded
 * edge.
 */
const styles = StyleSheet.create({
  description: { gap: 4 },
  counter: { alignSelf: 'flex-end' },
  pictures: { flexDirection: 'row', gap: 10 },
  picture: { width: 76, height: 76, borderRadius: 12, overflow: 'hidden', backgroundColor: palette.surfaceRaised },
  add: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderColor: palette.borderStrong },
  fill: { width: '100%', height: '100%' },
  remove: {
    position: 'absolute',
    top: 0,
    right: 0,
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderBottomLeftRadius: 12,
    backgroundColor: 'rgba(11, 11, 11, 0.62)',
  },
  device: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  deviceText: { flex: 1 },
})
