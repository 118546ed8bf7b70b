import { deepEqual, isRecord } from '@engine/base/records'
import { unlessEmpty } from '@engine/content/members'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { normalizeSpringBookElementFonts } from '../fonts'

/** A page counts as spring-book's whether a style preset or a theme made it. */
export function isSpringBookDocument({ stylePreset, themePreset }: VisualUIDocument): boolean {
  return stylePreset === 'spring-book' || themePreset === 'spring-book'
}

/**
 * Whether a stored element is still as one of the builders made it, with or without normalised fonts. Any edit makes
 * it the author's. What storing adds to every element does not count: selector ids and empty event records.
 */
export function isUntouched(stored: VisualUIElement, generated: readonly VisualUIElement[]): boolean {
  const form = withoutStoredExtras(stored)
  return generated.some((element) =>
    [element, normalizeSpringBookElementFonts(element)].some((known) => deepEqual(form, withoutStoredExtras(known))),
  )
}

function withoutStoredExtras({ selectorId: _, events, children, ...fields }: VisualUIElement): object {
  return {
    ...fields,
    events: isRecord(events) ? unlessEmpty(events) : undefined,
    children: children?.map(withoutStoredExtras),
  }
}
