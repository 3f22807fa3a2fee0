import { expect, test } from 'vitest'
import { errorText } from './apiRequest'

const full = "Call to function 'ExponentFileSystem.writeAsStringAsync' has been rejected.\n→ Caused by: ENOSPC"

test.each([
  ['a refusal by the server', new Error('活动已满员。'), '活动已满员。'],
  ['a failure of the phone', Object.assign(new Error(full), { code: 'ERR_UNEXPECTED' }), '导出失败'],
  ['a download', Object.assign(new Error('Unable to resolve host'), { code: 'FileSystemLegacyModule' }), '导出失败'],
  ['something else', { message: 'lost' }, '导出失败'],
])('the words for %s', (_, error, words) => {
  expect(errorText(error, '导出失败')).toBe(words)
})
