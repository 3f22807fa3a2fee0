/** The phone's secure store fails with words for developers. Its failures reach screens, so they get words for people. */
export async function inPlainWords<T>(operation: Promise<T>): Promise<T> {
  try {
    return await operation
  } catch (cause) {
    throw new Error('手机的安全存储暂时用不了，请再试一次。', { cause })
  }
}
