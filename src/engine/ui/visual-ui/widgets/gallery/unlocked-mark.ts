import type { VisualUIElement } from '@engine/types/visual-ui'

/** Texts of the spring-book cards by id. They say "unlocked", and have no role by which a locked card could hide them. */
const UNLOCKED_MARKS: readonly string[] = ['spring-cg-unlocked', 'spring-fragment-unlocked']

export function cardElements(elements: readonly VisualUIElement[], isLocked: boolean): readonly VisualUIElement[] {
  return isLocked ? elements.filter(({ id }) => !UNLOCKED_MARKS.includes(id)) : elements
}
