import type { VisualUIStylePreset } from '@engine/types/visual-ui'
import { drawableTemplate, resolvePresetVisualUIDataListTemplateContainer } from '../../style-preset/containers'
import type { VisualUIDataListTemplateKind } from '../../templates/lists/data-list'
import type { WidgetProps } from '../widget'
import { isItemActionUsable } from './item-action'
import { readDataListProps } from './read-data-list'

type Surroundings = Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement' | 'onItemAction'>

/** What all parts of one list are drawn with. */
export type DataListDesign = ReturnType<typeof createDataListDesign>

export function createDataListDesign(surroundings: Surroundings, preset: VisualUIStylePreset) {
  const { el, services } = surroundings
  const list = readDataListProps(el)
  const template = (kind: VisualUIDataListTemplateKind) =>
    drawableTemplate(el, kind, resolvePresetVisualUIDataListTemplateContainer(el, kind, preset))
  const { itemClickAction } = list
  return {
    ...surroundings,
    list,
    templates: { item: template(list.layout), pagination: template('pagination'), scrollbar: template('scrollbar') },
    clickable: services.mode === 'runtime' && itemClickAction !== undefined && isItemActionUsable(itemClickAction),
  }
}
