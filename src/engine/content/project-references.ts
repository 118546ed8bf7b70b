import type { StyleRef } from '@engine/types/project-meta'

/** The form in which two paths of project files are compared. */
export function normalizeRuntimeAssetPath(path: string): string {
  return path
    .trim()
    .replaceAll('\\', '/')
    .replace(/^\.\/+/, '')
}

/** Only an extension's paragraph styles are found by reference. */
export function paragraphStyleRefEqual(a: StyleRef, b: StyleRef): boolean {
  return (
    a.source === 'extension' && b.source === 'extension' && a.extensionId === b.extensionId && a.styleId === b.styleId
  )
}

export function dialogueStyleRefEqual(a: StyleRef, b: StyleRef): boolean {
  return a.source === 'system' ? b.source === 'system' && a.id === b.id : paragraphStyleRefEqual(a, b)
}
