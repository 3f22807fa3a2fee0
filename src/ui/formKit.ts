// The pieces of longer forms. None of them keeps a value: each reports what was typed or pressed.

export { Chip, Chips } from './form/Chips'
export { Checkbox, ChoiceCard } from './form/choices'
export { Field } from './form/Field'
export { FormCard } from './form/FormCard'
export { formStyles } from './form/formStyles'
export { LabelledChoice } from './form/LabelledChoice'
export { SmallButton } from './form/SmallButton'
