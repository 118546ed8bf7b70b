/*
 * Turns data lists into a browsable glossary with a header, an entry list and a detail pane. The
 * theme variable and the element's props make the design, while the shared and slot lists are
 * merged into entries, narrowed to the visible ones and reduced to one selected entry. Category,
 * entry and page are kept as the user chose them and checked against the current data on each
 * render, so they may name something that is gone for now. Opening an entry marks it read locally
 * and may also tell an extension.
 */
import { useCallback, useMemo, useState } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { useVisualUIStylePreset } from '../../contexts'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import { computeDataListPages, safePageIndex } from '../record-list/records'
import { RoleText } from '../text/role-text'
import type { WidgetProps } from '../widget'
import { createGlossaryDesign } from './design'
import { EntryDetail } from './detail'
import {
  collectGlossaryCategories,
  collectReadIds,
  type GlossaryEntry,
  mergeGlossaryEntries,
  safeSelectedId,
  visibleGlossaryEntries,
} from './entries'
import { EntryList } from './entry-list'
import { GlossaryHeader } from './header'
import { readGlossaryProps } from './read-glossary'
import './glossary.css'

/**
 * Shared as the starting state by every glossary, so it must not be changed in place; opening an
 * entry copies the set first.
 */
const NONE_OPENED: ReadonlySet<string> = new Set()

export function VisualUIGlossary({ el, services, renderTemplateElement }: WidgetProps) {
  const preset = useVisualUIStylePreset()
  const { themeVariable } = useMemo(() => readGlossaryProps(el), [el])
  // The variable's name becomes a token, so look is read as {{look}}. Without a name the text
  // stays empty, and no token is built.
  const themeId = services.useResolvedText(themeVariable && `{{${themeVariable}}}`).trim()
  const design = useMemo(
    () => createGlossaryDesign({ el, services, renderTemplateElement }, preset, themeId),
    [el, services, renderTemplateElement, preset, themeId],
  )
  const { glossary } = design
  const { sharedSource, slotSource, markReadTarget } = glossary

  const shared = services.useDataList(sharedSource)
  const slot = services.useDataList(slotSource)
  const readItems = services.useDataList(glossary.readSource)
  const entries = useMemo(() => {
    const sources = [
      { source: sharedSource, items: shared },
      { source: slotSource, items: slot },
    ]
    // The props are read from the element again, not taken from the design, so a change of theme
    // does not merge the entries anew.
    return mergeGlossaryEntries(sources, readGlossaryProps(el))
  }, [el, sharedSource, shared, slotSource, slot])
  const categories = useMemo(() => collectGlossaryCategories(entries), [entries])

  const [chosenCategory, setCategory] = useState<string>()
  const [chosenId, setChosenId] = useState<string>()
  const [chosenPage, setPage] = useState(0)
  const [opened, setOpened] = useState(NONE_OPENED)
  // A chosen category that no entry has any more counts as none, which shows all entries. The
  // choice itself is kept and applies again if the category returns.
  const category = categories.find((known) => known === chosenCategory)
  const visible = useMemo(
    () => visibleGlossaryEntries(entries, category, glossary.lockedMode),
    [entries, category, glossary.lockedMode],
  )
  // Entries opened here count as read at once, without waiting for the source to list them.
  const readIds = useMemo(() => new Set([...collectReadIds(readItems), ...opened]), [readItems, opened])

  const open = useCallback(
    (entry: GlossaryEntry, isRead: boolean) => {
      setChosenId(entry.id)
      // A locked entry is selected but not marked, so it can still be unread once it unlocks.
      if (!entry.unlocked || isRead) return
      // React compares state by identity, so adding to the old set would not draw again.
      setOpened((before) => new Set(before).add(entry.id))
      const parameters = { entryId: entry.id, __visualUIDataSource: entry.dataSource }
      if (markReadTarget) {
        services.dispatch({ type: 'ext.call', target: markReadTarget, paramsJson: JSON.stringify(parameters) })
      }
    },
    [services, markReadTarget],
  )

  const style: InlineStyle = {
    borderRadius: glossary.radius,
    background: design.panel,
    color: glossary.textColor,
    '--vui-glossary-accent': design.accent,
  }
  // Tests all entries, not the visible ones: when a category or the locked mode hides everything,
  // the header has to stay so that the user can get out. The hooks stand above this return because
  // React needs the same ones on each render.
  if (entries.length === 0) {
    return (
      <div className="vui-fill vui-glossary vui-glossary-empty" style={style}>
        <RoleText of={design} textRole="empty" pale color="rgba(245, 245, 247, 0.45)" text={glossary.emptyText} />
      </div>
    )
  }
  const pageCount = computeDataListPages(visible.length, 1, glossary.listRows)
  // The fallback is not stored, so leaving a category brings back the entry chosen before. With
  // nothing visible the index is -1 and the detail pane receives no entry. Its key starts it
  // afresh for another selection.
  const selectedId = safeSelectedId(visible, chosenId)
  const selectedIndex = visible.findIndex(({ id }) => id === selectedId)
  return (
    <div className="vui-fill vui-glossary" data-visual-ui-navigation-mode={glossary.navigationMode} style={style}>
      <SharedTemplateSheets>
        {(glossary.showCategories || themeVariable) && (
          <GlossaryHeader
            {...{ design, categories, category, themeId }}
            onCategory={(next) => {
              setCategory(next)
              // The page belonged to the former list; keeping it could open the new category in
              // its middle.
              setPage(0)
            }}
          />
        )}
        <div className="vui-glossary-body">
          <EntryList
            {...{ design, visible, category, selectedId, readIds, pageCount }}
            page={safePageIndex(chosenPage, pageCount)}
            onPage={setPage}
            onOpen={open}
          />
          <EntryDetail key={selectedId} design={design} entry={visible[selectedIndex]} index={selectedIndex} />
        </div>
      </SharedTemplateSheets>
    </div>
  )
}
