/** An id as a part of a file's or a secret's name, which take no other signs. */
export const plainId = (id: string): string => id.replace(/[^A-Za-z0-9_.-]/g, '')
