import { Text, type TextProps } from 'react-native'

/** A text on one line, or on `numberOfLines`, that shrinks until it fits its width. */
export const FittedText = (props: TextProps) => <Text numberOfLines={1} adjustsFontSizeToFit {...props} />
