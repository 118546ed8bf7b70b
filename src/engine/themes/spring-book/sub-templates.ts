import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUISubTemplateOptions } from '@engine/ui/visual-ui/templates/sub-templates'

/** Spring-book's own design of a widget's template. None is built yet, so the caller recolours the default one. */
export function createSpringBookVisualUISubTemplateContainer(
  _component: string,
  _kind: string,
  _assetFolder: string,
  _options: VisualUISubTemplateOptions,
): VisualUIElement | undefined {
  return undefined
}
