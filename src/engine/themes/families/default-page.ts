import { isRecord } from '@engine/base/records'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { baseDocument, baseDocumentOfFile, hasBaseDocument, THEME_PAGE_FILES } from '../data/base-documents'
import { DIALOGUE_LOOKS } from '../data/dialogue-looks'
import { detectVisualUIThemePage } from '../data/page-kind'
import { RECIPE_BASE_VARIANTS } from '../documents/recipe-base-variants'
import { alignSelectedThemeReferenceIdentity } from '../merge/identity'
import { sameValue } from '../merge/same-value'
import { ensureSubTemplates } from '../merge/sub-templates'
import { byId, isElementList, memberOf, presentKeys } from '../merge/values'
import { dialogueLayerIn } from '../presets/dialogue-layer'
import { selectedThemeReferenceDocument } from './base-page'
import { canvasScale, followCanvas } from './follow-canvas'

/** The default page of the page's kind. Lengths that follow the page's canvas are no difference between the two. */
export function defaultElementsOnCanvasOf(page: VisualUIDocument): VisualUIElement[] | undefined {
  const reference = selectedThemeReferenceDocument(page)
  return reference && underPage(reference.elements, page)
}

/**
 * The page as it was before its author edited it, which no page records. Pages of some kinds come in several looks, and
 * a page is from the one that it shares most with. Undefined for a look that is not known.
 */
export function uneditedElementsOf(page: VisualUIDocument): VisualUIElement[] | undefined {
  // Without a system element, a page in the place of one is its author's from the first element to the last.
  if (detectVisualUIThemePage(page.elements) === 'unknown') return []
  const looks = knownLooks(page).map((elements) => underPage(elements, page))
  if (looks.length < 2) return looks[0]
  const differences = looks.map((elements) => countDifferences(elements, page.elements))
  const fewest = Math.min(...differences)
  return fewest * 2 < countDifferences(undefined, page.elements) ? looks[differences.indexOf(fewest)] : undefined
}

function knownLooks({ elements }: VisualUIDocument): VisualUIElement[][] {
  const kind = detectVisualUIThemePage(elements)
  switch (kind) {
    case 'dialogue': {
      const box = baseDocument(kind).elements
      return [
        box,
        ...Object.values(RECIPE_BASE_VARIANTS).map((variant) => box.map(variant)),
        ...Object.values(DIALOGUE_LOOKS).map((look) => box.map((layer) => dialogueLayerIn(layer, look))),
      ]
    }
    case 'paragraph':
      return THEME_PAGE_FILES.filter((file) => file.startsWith('paragraph')).map(
        (file) => baseDocumentOfFile(file).elements,
      )
    case 'loading':
      return [baseDocumentOfFile('loading-screen').elements]
    case 'toolbar':
      // The default page is one of separate parts, from which a toolbar that draws itself does not descend.
      return elements.some(({ type }) => type === 'toolbar') ? [] : [baseDocument(kind).elements]
    default:
      return hasBaseDocument(kind) ? [baseDocument(kind).elements] : []
  }
}

function underPage(elements: readonly VisualUIElement[], page: VisualUIDocument): VisualUIElement[] {
  const aligned = underIdsOf(page, elements)
  const scale = canvasScale(page.canvas)
  if (scale === 1) return aligned
  const authored = byId(page.elements)
  return aligned.map((element) => followCanvas(element, authored.get(element.id), scale))
}

/** The elements of another form of the page, complete and under the page's own ids. */
export function underIdsOf(page: VisualUIDocument, elements: readonly VisualUIElement[]): VisualUIElement[] {
  return alignSelectedThemeReferenceIdentity(elements.map(ensureSubTemplates), page.elements)
}

function countDifferences(one: unknown, other: unknown): number {
  if (sameValue(one, other)) return 0
  if (isElementList(one) || isElementList(other)) return countDifferences(membersOf(one), membersOf(other))
  if (!isRecord(one) && !isRecord(other)) return 1
  return presentKeys(one, other)
    .map((key) => countDifferences(memberOf(one, key), memberOf(other, key)))
    .reduce((sum, count) => sum + count, 0)
}

function membersOf(value: unknown): object {
  return isElementList(value) ? Object.fromEntries(byId(value)) : {}
}
