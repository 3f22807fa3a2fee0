// The pieces of longer forms. None of them keeps a value: each reports what was typed or pressed.

export { Checkbox, Chips, ChoiceCard } from './form/choices'
export { Field } from './form/Field'
export { FormCard } from './form/FormCard'
export { formStyles } from './form/formStyles'
export { SmallButton } from './form/SmallButton'
