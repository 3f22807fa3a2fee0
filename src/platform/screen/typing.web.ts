/**
 * Goes by the tag of the focused element; without one, it's false.
 */
export const isTyping = (): boolean => ['INPUT', 'TEXTAREA'].includes(document.activeElement?.tagName ?? '')
