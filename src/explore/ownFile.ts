import { listFiles } from '@/platform/storage/files'
import { type JsonFile, jsonFile } from '@/platform/storage/jsonFile'
import { type Fields, fieldsOf } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'

// What the explore routes keep on the phone, in files of their user's. Two users may have the same name for a file, so that
// each record names its owner.

const forms = recordForms(1)

export const fileNameOf = (id: string): string => id.replace(/[^\w-]/g, '_')

interface OwnFile<T> extends Pick<JsonFile<T>, 'load' | 'remove'> {
  /** `build` runs when this write's turn has come. */
  save: (build: () => object) => Promise<void>
}

/** `read` makes a record of what the file holds, or gives null for what can't be used. */
export function ownFile<T>(
  userId: string,
  path: string,
  read: (stored: Fields) => T | null,
  safeguards?: Parameters<typeof jsonFile>[2],
): OwnFile<T> {
  const parse = (value: unknown) => {
    const stored = fieldsOf(forms.read(value))
    return stored.userId === userId ? read(stored) : null
  }
  const { load, remove, saveText } = jsonFile(`${path}.json`, parse, safeguards)
  const save: OwnFile<T>['save'] = (build) =>
    saveText(() => JSON.stringify({ version: forms.latest, userId, ...build() }))
  return { load, remove, save }
}

/** The records in a folder that holds files of one kind. Of some there may be no more than a copy. */
export async function loadAllIn<T>(folder: string, fileOf: (name: string) => OwnFile<T>): Promise<T[]> {
  const files = await listFiles(folder).catch(() => [])
  const names = new Set(files.map((file) => file.replace(/(-copy-\d)?\.json.*$/, '')))
  const records = await Promise.all([...names].map((name) => fileOf(name).load()))
  return records.filter((record) => record !== null)
}
