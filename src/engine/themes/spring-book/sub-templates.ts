import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUISubTemplateOptions } from '@engine/ui/visual-ui/templates/sub-templates'
import { normalizeSpringBookElementFonts } from './fonts'
import { springBookEmptySaveSlotTemplate, springBookSaveSlotTemplate } from './save-slots'

/** Spring-book's own design of a widget's template. Without one, the caller recolours the default template. */
export function createSpringBookVisualUISubTemplateContainer(
  component: string,
  kind: string,
  assetFolder: string,
  _options: VisualUISubTemplateOptions = {},
): VisualUIElement | undefined {
  switch (`${component}/${kind}`) {
    case 'save-grid/save-slot':
      return normalizeSpringBookElementFonts(springBookSaveSlotTemplate())
    case 'save-grid/save-empty-slot':
      return normalizeSpringBookElementFonts(springBookEmptySaveSlotTemplate(assetFolder))
    default:
      return undefined
  }
}

/** The current form of a template that is still as an older version generated it. Any other comes back itself. */
export function currentSpringBookSubTemplate(_component: string, container: VisualUIElement): VisualUIElement {
  return container
}
