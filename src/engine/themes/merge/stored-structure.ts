import type { VisualUIElement } from '@engine/types/visual-ui'
import { isGeneratedElementId } from '@engine/ui/visual-ui/elements/element-id'
import { collectElementsById, mapShared, withChildren } from '../data/document-tools'
import { placeAdded } from './root-order'
import { byId, idsOf } from './values'

interface ThemedAgain {
  /** The page in the theme that it is stored in. */
  themed: VisualUIElement[]
  stored: readonly VisualUIElement[]
  /** The stored page without the theme. */
  canonical: readonly VisualUIElement[]
  /** The page without a theme that the stored one was made from. */
  recorded: readonly VisualUIElement[]
}

/**
 * The author arranged a stored page with the theme's own parts in sight, and may have deleted some. These stay away, and
 * all else stands in the stored order.
 */
export function keepStoredStructure(page: ThemedAgain): VisualUIElement[] {
  const [themed, canonical] = [collectElementsById(page.themed), collectElementsById(page.canonical)]
  const recorded = collectElementsById(page.recorded)
  const storedIds = [...collectElementsById(page.stored).keys()]
  const isKnownPart = (id: string) => themed.has(id) && !canonical.has(id)
  // Other programs may draw the theme with parts of other names. What an author adds gets its name from an editor.
  const isForeignPart = (id: string) => !recorded.has(id) && !isGeneratedElementId(id)
  // A page that has none of the theme's parts is from a release of the theme that had others.
  const hasThemeParts = storedIds.some((id) => isKnownPart(id) || isForeignPart(id))
  return arrange(page, hasThemeParts)
}

function arrange(
  { themed, stored, canonical }: Omit<ThemedAgain, 'recorded'>,
  staysDeleted: boolean,
): VisualUIElement[] {
  const [themedById, storedById, canonicalById] = [byId(themed), byId(stored), byId(canonical)]
  const kept = stored.flatMap(({ id }) => themedById.get(id) ?? [])
  const added = themed.filter(({ id }) => !storedById.has(id) && (canonicalById.has(id) || !staysDeleted))
  const arranged = placeAdded(kept, added, idsOf(themed))
  return mapShared(arranged, (element) => {
    const parts = storedById.get(element.id)?.children
    if (!element.children || !parts) return element
    const canonicalParts = canonicalById.get(element.id)?.children ?? []
    return withChildren(
      element,
      arrange({ themed: element.children, stored: parts, canonical: canonicalParts }, staysDeleted),
    )
  })
}
