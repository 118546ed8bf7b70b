/*
 * Supplies the ids by which custom CSS addresses elements: `vui-` and 32 hex digits, either random
 * or derived by hashing names. Derived ids are repeatable, so the same tree from the same source
 * gets the same ids on every parse. Normalizing walks a tree parent first, keeps the first valid
 * use of a stored id and derives a replacement for the rest.
 */
import { nameBasedUuidDigits } from '@engine/base/sha1'
import { uuid } from '@engine/base/uuid'
import type { VisualUIElement } from '@engine/types/visual-ui'

const SELECTOR_ID_PREFIX = 'vui-'
/**
 * Lower case only: a stored id with capitals is treated as invalid and replaced.
 */
const SELECTOR_ID_PATTERN = /^vui-[0-9a-f]{32}$/

/** The custom CSS of documents written before ids were stored names derived ids, so this must never change. */
const LEGACY_NAMESPACE = 'ea1bc3eb-c258-4ed4-aa77-c6a900516fca'

function isVisualUISelectorId(value: unknown): value is string {
  return typeof value === 'string' && SELECTOR_ID_PATTERN.test(value)
}

export function createVisualUISelectorId(): string {
  return SELECTOR_ID_PREFIX + uuid().replaceAll('-', '')
}

export function legacyVisualUISelectorId(elementId: string, discriminator = '', sourceName = ''): string {
  // The separator keeps the parts apart, so that `ab` + `c` and `a` + `bc` hash differently.
  return SELECTOR_ID_PREFIX + nameBasedUuidDigits(LEGACY_NAMESPACE, [sourceName, elementId, discriminator].join('\0'))
}

export function visualUISelectorId(element: Pick<VisualUIElement, 'id' | 'selectorId'>): string {
  return isVisualUISelectorId(element.selectorId) ? element.selectorId : legacyVisualUISelectorId(element.id)
}

/** Gives every element of the tree a selector id of its own, in place. Returns the paths of those it changed. */
export function normalizeVisualUISelectorIds(elements: readonly VisualUIElement[], sourceName = ''): string[] {
  const used = new Set<string>()
  const changedPaths: string[] = []

  function unusedLegacyId(elementId: string, path: string): string {
    // The first element to need it gets the plain id. A second with the same element id at
    // `elements[1]` is hashed again with `elements[1]:1`.
    let id = legacyVisualUISelectorId(elementId, '', sourceName)
    for (let attempt = 1; used.has(id); attempt++) {
      id = legacyVisualUISelectorId(elementId, `${path}:${attempt}`, sourceName)
    }
    return id
  }

  function visit(siblings: readonly VisualUIElement[], parentPath: string): void {
    for (const [index, element] of siblings.entries()) {
      const path = `${parentPath}[${index}]`
      if (!isVisualUISelectorId(element.selectorId) || used.has(element.selectorId)) {
        element.selectorId = unusedLegacyId(element.id, path)
        changedPaths.push(path)
      }
      used.add(element.selectorId)
      if (element.children) visit(element.children, `${path}.children`)
    }
  }

  visit(elements, 'elements')
  return changedPaths
}
