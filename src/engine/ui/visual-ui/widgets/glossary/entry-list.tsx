/*
 * Draws the visible entries of a glossary as a scrolling or a paged list, with marks for locked,
 * unread and selected ones. The list cuts out the entries to show and gives each two positions:
 * its place among those shown and its index in the whole visible list. Each entry keeps an outer
 * box for its size, motion and clicks, and fills it only while it is near the viewport. Content
 * comes from the item template, or from built-in markup without one. Page and selection belong to
 * the parent, which hears of changes through the callbacks.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type CSSProperties, memo, useRef, useState } from 'react'
import { VisualUITemplateList } from '../../presence/template-list'
import { useIsLeavingItem } from '../../presence/template-motion'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { fadeColor } from '../../styles/fade-color'
import { visualUIGlossaryTemplateRole } from '../../templates/lists/glossary'
import { idleTitleColor } from '../../templates/lists/glossary-colors'
import {
  materializeVisualUIGlossaryPaginationTemplateElement,
  materializeVisualUIGlossaryTemplateElement,
} from '../../templates/lists/materialize-glossary'
import { useNearViewport } from '../record-list/near-viewport'
import { RecordPager } from '../record-list/pager'
import { RecordScrollArea } from '../record-list/scroll-area'
import { SOUND_TARGET } from '../sound-targets'
import { RoleText } from '../text/role-text'
import { keepTextsInBox } from '../text/text-in-box'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import { type GlossaryDesign, shownValues } from './design'
import type { GlossaryEntry } from './entries'

const ENTER_STEP_MS = 26
/**
 * Caps the delay, so late entries do not wait for long: place 5 starts after 130 ms, place 12 and
 * those after it at 312 ms.
 */
const MAX_ENTER_STEPS = 12

interface Props {
  design: GlossaryDesign
  /**
   * Already filtered and sorted; the list shows it in this order.
   */
  visible: readonly GlossaryEntry[]
  category: string | undefined
  selectedId: string | undefined
  /** The entries that need no mark any more. */
  readIds: ReadonlySet<string>
  /**
   * Counts from 0, and is not used to cut the list in scroll mode.
   */
  page: number
  pageCount: number
  onPage(page: number): void
  /**
   * `isRead` tells whether the entry was in `readIds` when it was last drawn, so the parent need
   * not look it up again.
   */
  onOpen(entry: GlossaryEntry, isRead: boolean): void
}

export function EntryList(props: Props) {
  const { design, visible, category, selectedId, readIds, page, pageCount, onPage, onOpen } = props
  const { glossary, templates } = design
  const scrolls = glossary.navigationMode === 'scroll'
  // With 8 rows, page 2 starts at 16 and shows the indexes 16 to 23, or fewer on the last page. A
  // page past the end gives an empty slice, and so the notice for an empty list.
  const start = scrolls ? 0 : page * glossary.listRows
  const shown = scrolls ? visible : visible.slice(start, start + glossary.listRows)
  // Both keys of the scroll area contain the category, so moving between two categories of equal
  // length still changes them. The page is part of `startKey` alone.
  return (
    <div className="vui-glossary-list" style={{ width: `${glossary.listRatio}%` }}>
      <RecordScrollArea
        of={design}
        scrollbar={scrolls ? templates.scrollbar : undefined}
        roleOf={visualUIGlossaryTemplateRole}
        contentKey={[visible.length, glossary.listRows, category ?? 'all'].join(':')}
        isPaged={!scrolls}
        startKey={`${category ?? ''}:${page}`}
        label="词条书滚动条"
        className="vui-glossary-entries"
      >
        {shown.length === 0 && (
          <div className="vui-glossary-nothing">
            <RoleText of={design} textRole="empty" pale color="rgba(245,245,247,0.4)" text={glossary.emptyText} />
          </div>
        )}
        <VisualUITemplateList>
          {shown.map((entry, place) => (
            <EntryItem
              key={entry.id}
              {...{ design, entry, place, onOpen }}
              index={start + place}
              selected={entry.id === selectedId}
              isRead={readIds.has(entry.id)}
            />
          ))}
        </VisualUITemplateList>
      </RecordScrollArea>
      {!scrolls && (
        <RecordPager
          of={design}
          template={templates.pagination}
          roleOf={visualUIGlossaryTemplateRole}
          fill={materializeVisualUIGlossaryPaginationTemplateElement}
          {...{ page, pageCount, onPage }}
        />
      )}
    </div>
  )
}

interface EntryProps {
  design: GlossaryDesign
  entry: GlossaryEntry
  /** Among the entries that are shown together. */
  place: number
  /** In the whole visible list. */
  index: number
  /**
   * The entry gets plain flags instead of the selected id and the read set, so choosing another
   * entry changes the props of only the two entries concerned.
   */
  selected: boolean
  isRead: boolean
  onOpen: Props['onOpen']
}

/**
 * The memo skips entries whose props are unchanged. That works only while the parent passes the
 * same `design` and `onOpen` objects; a new one of either redraws the whole list.
 */
const EntryItem = memo(function EntryItem(props: EntryProps) {
  const { design, entry, place, selected, isRead, onOpen } = props
  const { glossary, templates, interactive } = design
  const template = templates.item
  const boxRef = useRef<HTMLDivElement>(null)
  // The first `listRows` places pass true here. The box with this ref is drawn whether the entry
  // is near or not, so there is always an element whose position can be observed.
  const isNear = useNearViewport(boxRef, place < glossary.listRows)
  // Entries that scroll into view later are simply there.
  const [isFirstScreen] = useState(isNear)
  // A template with an entrance of its own switches off the built-in one, so the two do not play
  // over each other.
  const hasOwnMotion = template?.elements.some(({ animation }) => animation?.enter) ?? false
  const enters = interactive && isFirstScreen && !hasOwnMotion
  // A dot needs a configured read source, because without one no entry could ever count as read.
  // Locked entries get none.
  const unread = glossary.showUnreadDots && glossary.readSource !== '' && entry.unlocked && !isRead
  const classes = [
    'vui-glossary-entry',
    !template && 'vui-glossary-entry-built-in',
    enters && 'vui-glossary-entry-entering',
  ]
  // A locked entry is announced as disabled but still takes clicks at runtime, so its masked
  // details can be opened. The height comes from the template and stays on the box while its
  // content is left out, which keeps the entries below from shifting.
  return (
    <div
      ref={boxRef}
      inert={useIsLeavingItem()}
      className={classes.filter(Boolean).join(' ')}
      data-selected={selected || undefined}
      aria-disabled={entry.unlocked ? undefined : true}
      style={{
        // An entry that plays its exit keeps its place beside the one that follows it there.
        gridArea: `${place + 1} / 1`,
        height: template?.canvas.height,
        animationDelay: enters ? `${Math.min(place, MAX_ENTER_STEPS) * ENTER_STEP_MS}ms` : undefined,
      }}
      {...SOUND_TARGET}
      {...(interactive && { onClick: () => onOpen(entry, isRead) })}
    >
      {isNear && <EntryContent {...props} unread={unread} />}
    </div>
  )
})

/** An entry is as wide as its column but as high as its template, which would make the dot an oval. */
function keepDotRound(element: VisualUIElement): CSSProperties | undefined {
  // Other elements get undefined and keep the placement that the projection gives them.
  return visualUIGlossaryTemplateRole(element) === 'unread' ? { width: element.rect.w } : undefined
}

function EntryContent({ design, entry, index, place, selected, unread }: EntryProps & { unread: boolean }) {
  // Called before the template is checked, though only the built-in markup uses it, because hooks
  // must run in the same order at each render.
  const translate = useVisualUIInterfaceTranslator(design.services)
  const template = design.templates.item
  const values = { ...shownValues(design, entry), index, selected, unread }
  // The stagger starts over after each `listRows` entries: with 8 rows, place 19 counts as 3. In a
  // paged list the place is always below `listRows`, so the remainder changes nothing there.
  if (template) {
    return (
      <VisualUISmartTemplateProjection
        canvas={template.canvas}
        elements={template.elements.map((part) => materializeVisualUIGlossaryTemplateElement(part, values))}
        // Motion is staggered over what comes into view together, not over thousands of entries.
        itemIndex={place % design.glossary.listRows}
        roleOf={visualUIGlossaryTemplateRole}
        renderTemplateElement={design.renderTemplateElement}
        placeElement={keepDotRound}
        renderRole={keepTextsInBox(template, ['title', 'subtitle'])}
      />
    )
  }
  // In the built-in markup the lock and the unread dot never appear together, since an entry
  // counts as unread only when it is unlocked. The title takes the full text colour while the
  // entry is selected and an idle shade otherwise.
  const { textColor } = values
  return (
    <>
      <div className="vui-glossary-entry-title">
        <RoleText
          of={design}
          textRole="listTitle"
          color={selected ? textColor : idleTitleColor(textColor)}
          text={values.title}
        />
        {!entry.unlocked && (
          <span role="img" aria-label={translate('未解锁')} className="vui-glossary-lock">
            <RoleText of={design} textRole="lockedGlyph" color={textColor} text="🔒" />
          </span>
        )}
        {unread && <span className="vui-glossary-unread" />}
      </div>
      {values.subtitle && (
        <div className="vui-glossary-entry-subtitle">
          <RoleText of={design} textRole="listSubtitle" color={fadeColor(textColor, 0.45)} text={values.subtitle} />
        </div>
      )}
    </>
  )
}
