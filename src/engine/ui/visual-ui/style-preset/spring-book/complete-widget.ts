/*
 * Brings a widget's stored children up to date through currentSpringBookSubTemplate, then appends
 * a fresh container for each required kind that is still absent, so the stored order holds.
 */
import { SPRING_BOOK_PROJECT_PRESET_DIR } from '@engine/themes/data/spring-book-assets'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateKind } from '../../document/template-markers'
import { createSpringBookVisualUISubTemplateContainer, currentSpringBookSubTemplate } from './sub-templates'

/** Adds the templates that a widget lacks. Those that it has stay, unless they are untouched older defaults. */
export function appendMissingSpringBookSubTemplates(
  widget: VisualUIElement,
  component: string,
  requiredKinds: readonly string[],
  assetFolder: string = SPRING_BOOK_PROJECT_PRESET_DIR,
): VisualUIElement {
  const stored = widget.children ?? []
  const current = stored.map((child) => currentSpringBookSubTemplate(component, child))
  const kinds = new Set(current.map(visualUISubTemplateKind))
  const added = requiredKinds
    .filter((kind) => !kinds.has(kind))
    .map((kind) => createSpringBookVisualUISubTemplateContainer(component, kind, assetFolder))
  // Returning the same widget shows by identity that nothing changed. This works only while
  // currentSpringBookSubTemplate hands back an unchanged child itself and not a copy.
  if (added.length === 0 && current.every((child, index) => child === stored[index])) return widget
  return { ...widget, children: [...current, ...added] }
}
