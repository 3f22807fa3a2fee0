import { Text, type TextProps } from 'react-native'

/** A text that keeps its size whatever the phone's text size is: larger type would push it off its place. */
export const FixedText = (props: TextProps) => <Text allowFontScaling={false} {...props} />
