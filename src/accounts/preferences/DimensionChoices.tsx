/*
 * Shows the choices of one dimension together with a count, a notice and, for the mode dimension,
 * a title preview. The editor owns the draft: selection and count are derived from it on each
 * render, and a tap goes back through `press`. Dimensions that are part of onboarding get the
 * picker, the others plain chips.
 */
import { Chips } from '@/ui/formKit'
import { DimensionPicker, PickerMeta, TitlePreview } from './pickers'
import { previewTitle, selectedCodes, selectedCount } from './preferenceDraft'
import { MODE_DIMENSION, type PreferenceChoice, type TagDimension, type TagOptions } from './travelPreferences'
import type { PreferenceEditor } from './usePreferenceEditor'

interface DimensionChoicesProps {
  editor: PreferenceEditor
  options: TagOptions
  dimension: TagDimension
}

/** Everything to choose from in one dimension, with its counter and what the choice leads to. */
export function DimensionChoices({ editor, options, dimension }: DimensionChoicesProps) {
  const { draft, noticeOf, press } = editor
  const selected = selectedCodes(draft, dimension)
  const title = dimension.code === MODE_DIMENSION ? previewTitle(draft, options) : null
  const toggle = (code: string) => press(dimension, code)
  return (
    <>
      <PickerMeta count={selectedCount(draft, dimension)} max={dimension.max} notice={noticeOf(dimension)} />
      {dimension.inOnboarding ? (
        <DimensionPicker dimension={dimension} selected={selected} onPress={toggle} />
      ) : (
        <ChoiceChips choices={dimension.tags} isOn={(code) => selected.includes(code)} onSelect={toggle} />
      )}
      {title && <TitlePreview title={title} />}
    </>
  )
}

interface ChoiceChipsProps {
  choices: PreferenceChoice[]
  isOn: (code: string) => boolean
  onSelect: (code: string) => void
}

/**
 * `Chips` wants a list of selected keys, so the predicate is run over the choices. Selected keys
 * follow the order of the choices, and a selected code that is not among them does not appear.
 */
export const ChoiceChips = ({ choices, isOn, onSelect }: ChoiceChipsProps) => (
  <Chips
    options={choices.map(({ code, label }) => ({ key: code, label }))}
    selected={choices.map(({ code }) => code).filter(isOn)}
    onToggle={onSelect}
  />
)
