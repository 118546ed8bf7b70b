// Dark shadows help light text over a scene and smudge dark text, so every preset but dark clears them.
import { isRecord, ownValue } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import { readList, readRecord } from '@engine/content/read'
import { collectElementsById, mapThemeElementTree } from '@engine/themes/data/document-tools'
import type { VisualUIElement, VisualUIProps } from '@engine/types/visual-ui'

const DIALOGUE_TEXT_TYPES = ['dialogue-box', 'dialogue-text', 'dialogue-name']

function isDialogueTextShadowElement({ type }: VisualUIElement): boolean {
  return DIALOGUE_TEXT_TYPES.includes(type)
}

/** Only the one-element form of the dialogue box holds its name card as a prop. */
function nameCardOf({ type, props }: VisualUIElement): VisualUIProps | undefined {
  return type === 'dialogue-box' && isRecord(props?.nameCard) ? props.nameCard : undefined
}

/** A value of `undefined` removes the prop. */
function withTextShadows(element: VisualUIElement, shadows: { line: unknown; nameCard: unknown }): VisualUIElement {
  const nameCard = nameCardOf(element)
  const props = presentMembers({
    ...element.props,
    textShadows: shadows.line,
    ...(nameCard && { nameCard: presentMembers({ ...nameCard, textShadows: shadows.nameCard }) }),
  })
  return { ...element, props }
}

export function dialogueElementHasTextShadows(element: VisualUIElement): boolean {
  if (element.children?.some(dialogueElementHasTextShadows)) return true
  if (!isDialogueTextShadowElement(element)) return false
  return [element.props, nameCardOf(element)].some((owner) => readList(owner?.textShadows).length > 0)
}

export function clearDialogueTextShadows(root: VisualUIElement): VisualUIElement {
  return mapThemeElementTree(root, (element) =>
    isDialogueTextShadowElement(element) ? withTextShadows(element, { line: [], nameCard: [] }) : element,
  )
}

/** Matches by id, at any depth. An element that the base lacks keeps what it has. */
export function restoreDialogueTextShadowsFromBase(
  elements: readonly VisualUIElement[],
  baseElements: readonly VisualUIElement[] = [],
): VisualUIElement[] {
  const baseById = collectElementsById(baseElements)
  const restore = (element: VisualUIElement) => {
    const base = baseById.get(element.id)
    if (!base || !isDialogueTextShadowElement(element)) return element
    return withTextShadows(element, {
      line: ownValue(base.props, 'textShadows'),
      nameCard: ownValue(readRecord(base.props?.nameCard), 'textShadows'),
    })
  }
  return elements.map((root) => mapThemeElementTree(root, restore))
}
