import type { FileSystemAdapter } from '@engine/types/host'

/** Writes atomically where the adapter can. */
export function writeRecordFile(fileSystem: FileSystemAdapter, path: string, text: string): Promise<void> {
  return fileSystem.writeFileAtomic ? fileSystem.writeFileAtomic(path, text) : fileSystem.writeFile(path, text)
}

/** Never ends in ".save", so listing and clearing the saves leave such a copy alone. */
export function createCorruptBackupPath(path: string): string {
  return `${path}.corrupted-${Date.now()}-${Math.random().toString(16).slice(2)}`
}

/** Keeps the text of a file that does not decode, before it is replaced. Returns the path of the copy. */
export async function copyCorruptFileAside(fileSystem: FileSystemAdapter, path: string, text: string): Promise<string> {
  const backupPath = createCorruptBackupPath(path)
  await writeRecordFile(fileSystem, backupPath, text)
  return backupPath
}
