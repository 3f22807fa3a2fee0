/** Rejects when the clipboard isn't to be had. */
export const copyText = async (text: string): Promise<void> => navigator.clipboard.writeText(text)
