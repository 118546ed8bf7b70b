import { isRecord, type UnknownRecord } from '@engine/base/records'
import { readList, readRecord } from '../read'

const SINGLE_FILES = ['Moc', 'Physics', 'Pose', 'UserData', 'DisplayInfo']

/** Calls `visit` for every field of a model's settings that names a file. No other text is a file, whatever it says. */
function visitFileFields(settings: unknown, visit: (reference: string, write: (next: string) => void) => void): void {
  const field = (owner: unknown, key: string | number) => {
    if (!isRecord(owner) && !Array.isArray(owner)) return
    const reference: unknown = Reflect.get(owner, key)
    if (typeof reference === 'string' && reference.trim()) visit(reference, (next) => Reflect.set(owner, key, next))
  }
  const references = readRecord(readRecord(settings).FileReferences)
  for (const key of SINGLE_FILES) field(references, key)
  for (const index of readList(references.Textures).keys()) field(references.Textures, index)
  for (const expression of readList(references.Expressions)) field(expression, 'File')
  for (const motion of Object.values(readRecord(references.Motions)).flatMap(readList)) {
    field(motion, 'File')
    field(motion, 'Sound')
  }
}

/** The files that a model3.json refers to, each once and exactly as written. */
export function listLive2DModelFiles(settings: unknown): string[] {
  const files = new Set<string>()
  visitFileFields(settings, (reference) => files.add(reference))
  return [...files]
}

/** A copy of the settings in which the listed files have other addresses. */
export function replaceLive2DModelFiles(
  settings: UnknownRecord,
  addresses: ReadonlyMap<string, string>,
): UnknownRecord {
  const copy = structuredClone(settings)
  visitFileFields(copy, (reference, write) => write(addresses.get(reference) ?? reference))
  return copy
}
