import { Switch } from 'react-native'
import { palette } from './theme'

interface ToggleProps {
  /** For a screen reader; the page shows its words beside the switch. */
  label: string
  value: boolean
  onChange: (value: boolean) => void
  disabled?: boolean
}

/** The browser's switch has a colour of its own for being on. */
const BROWSER_THUMB = { activeThumbColor: '#FFFFFF' }

/** The system's switch in the app's colours. */
export const Toggle = ({ label, value, onChange, disabled }: ToggleProps) => (
  <Switch
    aria-label={label}
    value={value}
    disabled={disabled}
    style={disabled && { opacity: 0.45 }}
    onValueChange={onChange}
    trackColor={{ true: palette.accent, false: palette.borderStrong }}
    thumbColor="#FFFFFF"
    {...BROWSER_THUMB}
  />
)
