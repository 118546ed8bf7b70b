import { emptyRecord, ownValue } from '@engine/base/records'
import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { findDialogueLayers } from '../document/dialogue-layers'
import type { VisualUIElementType } from '../elements/catalogue'

type StyledText = 'dialogue' | 'paragraph'

const BOTH: readonly StyledText[] = ['dialogue', 'paragraph']
/** A further text or name element repeats the line or its speaker. */
const DIALOGUE: readonly StyledText[] = ['dialogue']
/** Works by itself, on a page that has room for it. */
const PARAGRAPH: readonly StyledText[] = ['paragraph']
/** Is the text's own frame, or a question, prompt or progress bar that needs a request to answer. */
const NEITHER: readonly StyledText[] = []

/** Beside which text an element may stand that the text's style document holds. */
const STANDS_BESIDE: Readonly<Record<VisualUIElementType, readonly StyledText[]>> = {
  text: BOTH,
  image: BOTH,
  button: BOTH,
  rect: BOTH,
  line: BOTH,
  group: BOTH,
  select: BOTH,
  switch: BOTH,
  slider: BOTH,
  checkbox: BOTH,
  input: BOTH,
  tabs: BOTH,
  'save-grid': PARAGRAPH,
  'data-list': PARAGRAPH,
  glossary: PARAGRAPH,
  'cg-gallery': PARAGRAPH,
  'cg-album': PARAGRAPH,
  'music-gallery': PARAGRAPH,
  'fragment-gallery': PARAGRAPH,
  'history-list': PARAGRAPH,
  paragraph: NEITHER,
  'background-mask': NEITHER,
  'dialogue-box': NEITHER,
  'dialogue-frame': NEITHER,
  'dialogue-text': DIALOGUE,
  'dialogue-name': DIALOGUE,
  'dialogue-portrait': NEITHER,
  'dialogue-wait-cursor': NEITHER,
  'dialogue-backdrop': NEITHER,
  toolbar: PARAGRAPH,
  'toolbar-button': BOTH,
  'choice-list': NEITHER,
  'choice-item': NEITHER,
  'choice-indicator': NEITHER,
  'choice-number': NEITHER,
  'choice-text': NEITHER,
  'input-dialog': NEITHER,
  'message-box': NEITHER,
  'loading-progress': NEITHER,
}

export function standsBeside(text: StyledText, { type }: VisualUIElement): boolean {
  return ownValue(STANDS_BESIDE, type)?.includes(text) ?? false
}

/** The document reduced, at every depth, to the elements that pass the test; null when none does. */
export function supplementalProjection(
  document: VisualUIDocument,
  isKept: (element: VisualUIElement) => boolean,
): VisualUISupplementalProjection | null {
  const keep = (elements: VisualUIElement[]): VisualUIElement[] =>
    elements.filter(isKept).map((kept) => (kept.children ? { ...kept, children: keep(kept.children) } : kept))
  const elements = keep(document.elements)
  if (elements.length === 0) return null
  const zIndexByElementId = emptyRecord<number>()
  for (const [index, element] of document.elements.entries()) {
    if (isKept(element)) zIndexByElementId[element.id] = index + 1
  }
  return { document: { ...document, elements }, zIndexByElementId }
}

export function parsedDialogueSupplementalVisualUI(document: VisualUIDocument): VisualUISupplementalProjection | null {
  const coreLayers = new Set(Object.values(findDialogueLayers(document)))
  return supplementalProjection(document, (element) => !coreLayers.has(element) && standsBeside('dialogue', element))
}
