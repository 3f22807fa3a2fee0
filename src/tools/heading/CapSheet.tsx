/*
 * Wraps the shared input sheet around the one stored target course: the field starts with the
 * present target, and a valid entry replaces it. What is refused comes back as a message from
 * `onSubmit`.
 */
import { InputSheet } from '../toolKit'
import { useToolsStore } from '../toolsStore'
import { parseCap } from './heading'

interface CapSheetProps {
  visible: boolean
  onClose: () => void
  hint: string
  placeholder: string
  /** An empty field takes the target away. */
  mayClear?: boolean
}

/** Asks for the course that the roadbook gives. */
export function CapSheet({ hint, placeholder, mayClear = false, ...sheet }: CapSheetProps) {
  // A target of 0 fills the field as 0; null leaves it empty.
  const target = useToolsStore(({ capTargetDeg }) => capTargetDeg)
  const { setCapTarget } = useToolsStore.getState()
  return (
    <InputSheet
      {...sheet}
      title="目标航向 CAP"
      hint={hint}
      fields={[
        {
          key: 'deg',
          label: '目标航向（0～359 度）',
          kind: 'integer',
          placeholder,
          defaultValue: target === null ? '' : String(target),
        },
      ]}
      onSubmit={({ deg = '' }) => {
        const cap = parseCap(deg)
        // Null gets through just for a blank field with `mayClear`, and is then stored as no
        // target.
        if (cap === null && !(mayClear && deg.trim() === '')) return '请输入 0～359 的整数'
        setCapTarget(cap)
      }}
    />
  )
}
