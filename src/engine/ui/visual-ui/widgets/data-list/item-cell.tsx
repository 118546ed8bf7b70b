import type { UnknownRecord } from '@engine/base/records'
import type { DataListItem } from '@engine/types/visual-ui-runtime'
import { type KeyboardEvent, type MouseEvent, memo, useRef } from 'react'
import { useIsLeavingItem } from '../../presence/template-motion'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import type { VisualUISubTemplate } from '../../style-preset/containers'
import {
  materializeVisualUIDataListTemplateElement,
  visualUIDataListTemplateRole,
} from '../../templates/lists/data-list'
import { useNearViewport } from '../record-list/near-viewport'
import { pickImageField, pickTextField } from '../record-list/records'
import { SOUND_ACTIVATION_TARGET, SOUND_HOVER_TARGET } from '../sound-targets'
import { keepTextsInBox } from '../text/text-in-box'
import { BuiltInItem } from './built-in-item'
import type { DataListDesign } from './design'
import { resolveDataListItemAction } from './item-action'

interface Props {
  design: DataListDesign
  item: DataListItem
  /** The item's place in the whole list, from 0. */
  index: number
}

export const DataListCell = memo(function DataListCell({ design, item, index }: Props) {
  const { list, templates, clickable } = design
  const { cols, rows, itemClickAction } = list
  const pageSize = cols * rows
  const cellRef = useRef<HTMLDivElement>(null)
  const isNear = useNearViewport(cellRef, index < pageSize)

  const isLeaving = useIsLeavingItem()

  const title = pickTextField(item.record, list.titleField)
  const place = list.navigationMode === 'scroll' ? index : index % pageSize
  return (
    <div
      ref={cellRef}
      inert={isLeaving}
      className={`vui-data-list-cell ${templates.item ? '' : 'vui-data-list-framed'}`}
      // A cell that plays its exit keeps its place beside the one that follows it there.
      style={{
        gridArea: `${Math.floor(place / cols) + 1} / ${(place % cols) + 1}`,
        borderRadius: templates.item ? undefined : list.radius,
      }}
      {...SOUND_HOVER_TARGET}
      {...(clickable && {
        ...SOUND_ACTIVATION_TARGET,
        role: 'button',
        tabIndex: 0,
        'aria-label': title || String(index + 1),
        onKeyDown: clickByKey,
        onClick(event: MouseEvent) {
          event.stopPropagation()
          const action = resolveDataListItemAction(itemClickAction, item.record, index)
          if (action) design.onItemAction(action)
        },
      })}
    >
      {isNear && <ItemContent {...{ design, item, index }} template={templates.item} />}
    </div>
  )
})

function clickByKey(event: KeyboardEvent<HTMLElement>): void {
  if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
  event.preventDefault()
  event.stopPropagation()
  if (!event.repeat) event.currentTarget.click()
}

function ItemContent({ design, item, index, template }: Props & { template: VisualUISubTemplate | undefined }) {
  const { list } = design
  const contentOf = (fields: Readonly<UnknownRecord>) => ({
    title: pickTextField(fields, list.titleField),
    subtitle: pickTextField(fields, list.subtitleField),
    image: pickImageField(fields, list.imageField),
    fields,
  })
  const content = contentOf(item.record)
  const fetchable = contentOf(item.fetchable)
  if (!template) return <BuiltInItem {...{ design, ...content }} image={fetchable.image} />
  const values = { ...content, fetchable, index }
  return (
    <VisualUISmartTemplateProjection
      canvas={template.canvas}
      elements={template.elements.map((element) => materializeVisualUIDataListTemplateElement(element, values))}
      // Motion is staggered over what comes into view together, not over thousands of items.
      itemIndex={index % (list.cols * list.rows)}
      roleOf={visualUIDataListTemplateRole}
      renderTemplateElement={design.renderTemplateElement}
      renderRole={keepTextsInBox(template, ['title', 'subtitle'])}
    />
  )
}
