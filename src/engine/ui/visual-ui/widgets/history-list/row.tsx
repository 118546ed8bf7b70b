/*
 * Renders one history line as a list item, with either the template's elements or the built-in
 * look inside. In the interactive paper layout the item itself can be focused and selected, and it
 * reports its index through `design.select`.
 */
import { type KeyboardEvent, memo } from 'react'
import { BuiltInRowContent, builtInRowStyle } from './row-built-in'
import type { RowState } from './row-state'
import { TemplateRowContent } from './row-template'

/**
 * `memo` compares props one by one, which works because the line's values are plain and `design`
 * keeps its identity between renders.
 */
export const HistoryRow = memo(function HistoryRow(row: RowState) {
  const { design, index, isChoice, playing, selected } = row
  const { list, template, interactive } = design
  function selectByKey(event: KeyboardEvent): void {
    // The same keys on the row's voice button press that button.
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return
    // Without this, the space bar would also scroll the list.
    event.preventDefault()
    design.select(index)
  }
  // Outside that case this is `false`, which spreads to nothing: the item gets no tab stop and no
  // handlers.
  const selection = list.isPaper &&
    interactive && { tabIndex: 0, onClick: () => design.select(index), onKeyDown: selectByKey }
  return (
    <li
      {...selection}
      className={`vui-history-row ${template ? '' : 'vui-history-row-built-in'} ${list.isPaper ? 'vui-history-row-paper' : ''}`}
      data-history-choice={isChoice || undefined}
      data-history-voice-playing={playing || undefined}
      data-history-selected={selected || undefined}
      aria-current={selected || undefined}
      style={template ? undefined : builtInRowStyle(row)}
    >
      {template ? <TemplateRowContent row={row} template={template} /> : <BuiltInRowContent row={row} />}
    </li>
  )
})
