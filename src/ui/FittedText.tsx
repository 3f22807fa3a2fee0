import { Text, type TextProps } from 'react-native'

/** One line, or `numberOfLines`, that shrinks until it fits the width it is given. */
export const FittedText = (props: TextProps) => <Text numberOfLines={1} adjustsFontSizeToFit {...props} />
