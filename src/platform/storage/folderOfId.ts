/**
 * A folder's name out of an id from the server. Ordinary ids keep theirs. Any other is spelled out, since "..", and on
 * Android an encoded slash too, would lead to another folder.
 */
export const folderOfId = (id: string): string =>
  /^(?!\.+$)[\w.~!*'()-]+$/.test(id) ? id : `~${encodeURIComponent(id).replaceAll('%', '~').replaceAll('.', '~2E')}`
