/*
 * Shows past dialogue as a scrollable list of rows. The element and the page look become one
 * settings record, `list`, and the history becomes plain row lines. `design` bundles the settings
 * with the shared callbacks and goes to the rows, the empty notice and the scroll controls. The
 * chosen index and the voice replay store are held here, while scrolling acts straight on the DOM
 * node behind `areaRef`. Only runtime mode selects rows, replays voices and installs scroll
 * behaviour; other modes show a still preview.
 */
import { useStore } from '@engine/base/reactive-store'
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { usePageLook } from '../../contexts'
import { VisualUITemplateList } from '../../presence/template-list'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import {
  resolvePresetVisualUISubTemplateContainer,
  visualUISmartTemplateContainerCanvas,
} from '../../style-preset/containers'
import { RoleText } from '../text/role-text'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import { historyLines } from './lines'
import { SPRING_BOOK_HISTORY_PREVIEW_ENTRIES } from './preview-entries'
import { type HistoryList, mix, readHistoryList } from './read-history-list'
import { HistoryRow } from './row'
import type { HistoryDesign } from './row-state'
import { HistoryScrollControls } from './scroll-controls'
import { installJumpToEnd, installPageKeys, installTopFade, scrollArea } from './scrolling'
import { VoiceReplay } from './voice-replay'
import './history-list.css'

/**
 * No row has this index, so nothing is selected at runtime until the player picks a row.
 */
const NO_SELECTION = -1

export function VisualUIHistoryList({ el, services, renderTemplateElement }: WidgetProps) {
  const look = usePageLook()
  const translate = useVisualUIInterfaceTranslator(services)
  const interactive = services.mode === 'runtime'
  const list = useMemo(() => readHistoryList(el, look), [el, look])
  // A container without children counts as no template. `undefined` then makes the rows take the
  // built-in look and leaves their least height to the settings alone.
  const template = useMemo(() => {
    const container = resolvePresetVisualUISubTemplateContainer(el, 'history-list', 'history-item', look.id)
    return container.children?.length ? container : undefined
  }, [el, look])

  const voices = useMemo(() => new VoiceReplay(services), [services])
  // The cleanup keeps the `voices` of its own render, so a change of `services` stops the previous
  // instance and unmounting stops the last one.
  useEffect(() => () => voices.stop(), [voices])
  // `playing` and `failed` are compared with each row's voice URI below, so rows that share a URI
  // are marked together.
  const marks = useStore(voices.store, (state) => state)

  const history = services.useHistoryEntries()
  // The history hook above runs even where the sample replaces its result, because React needs the
  // same hooks in the same order on each render.
  const entries = services.mode === 'editor' && list.isPaper ? SPRING_BOOK_HISTORY_PREVIEW_ENTRIES : history
  // With 250 entries and `maxEntries` at 200, the first 50 are dropped and the first row is
  // numbered 51, so numbers still count from the start of the history.
  const rows = useMemo(() => historyLines(entries, list.maxEntries, translate('选择')), [entries, list, translate])

  const [chosenIndex, select] = useState(NO_SELECTION)
  // The preview's index is held to the last row: a setting of 5 with 3 rows selects index 2. With
  // no rows it becomes -1, which matches nothing.
  const selectedIndex = interactive ? chosenIndex : Math.min(list.previewSelectedIndex, rows.length - 1)

  const areaRef = useRef<HTMLDivElement>(null)
  useScrolling(areaRef, { list, interactive, rowCount: rows.length })

  // Each row gets this object as a prop, so a new identity renders all rows again despite their
  // `memo`. `select` is left out of the dependencies because React keeps a state setter stable.
  // `replay` is later called as a member of this object, so it cannot count on `this` being the
  // `VoiceReplay`.
  const design = useMemo(
    (): HistoryDesign => ({
      ...{ el, services, renderTemplateElement, list, template, interactive, translate, select },
      replay: voices.replay,
    }),
    [el, services, renderTemplateElement, list, template, interactive, translate, voices],
  )
  // The flag also insets the paper scroll area by the width of the controls, so the area takes the
  // full width whenever they are absent.
  const showsControls = list.showScrollControls && rows.length > 0
  return (
    <div
      className={`vui-fill vui-history ${list.isPaper ? '' : 'vui-history-frosted'}`}
      data-visual-ui-smart="history-list"
      style={listStyle(design)}
    >
      {/* Themes hide the line, and take the padding off the second child. */}
      {!list.isPaper && <div className="vui-history-line" aria-hidden />}
      <SharedTemplateSheets>
        <div
          ref={areaRef}
          className={list.isPaper ? 'vui-history-scroll-paper' : 'vui-history-scroll'}
          data-visual-ui-scroll-container={list.isPaper || undefined}
          // Outside the paper layout no row takes the keyboard, and the arrow keys have to scroll the list.
          tabIndex={interactive && !list.isPaper ? 0 : undefined}
          style={{ right: list.isPaper && showsControls ? list.controls.width : 0 }}
        >
          {rows.length === 0 && <EmptyList design={design} />}
          <ol className="vui-history-rows" style={{ gap: list.gap }}>
            <VisualUITemplateList>
              {rows.map(({ key, line }, index) => (
                <HistoryRow
                  key={key}
                  {...line}
                  design={design}
                  index={index}
                  previewLabel={interactive ? undefined : list.previewLabels[index]}
                  selected={list.isPaper && index === selectedIndex}
                  playing={line.voiceUri === marks.playing}
                  failed={line.voiceUri === marks.failed}
                  voicesLocked={line.voiceUri !== '' && marks.playing !== undefined}
                />
              ))}
            </VisualUITemplateList>
          </ol>
        </div>
        {showsControls && <HistoryScrollControls design={design} areaRef={areaRef} rowCount={rows.length} />}
      </SharedTemplateSheets>
    </div>
  )
}

/**
 * Keeps the three behaviours in separate effects, so that a change to one setting does not tear
 * down the others. React attaches refs before it runs effects, so `areaRef.current` is already set
 * on the first run.
 */
function useScrolling(
  areaRef: RefObject<HTMLElement | null>,
  { list, interactive, rowCount }: { list: HistoryList; interactive: boolean; rowCount: number },
): void {
  // A new row count cancels a jump still under way and starts another, which brings the newest
  // line into view. The preview goes to the top instead; `scrollArea` returns nothing, so that
  // branch registers no cleanup.
  useEffect(() => {
    const area = areaRef.current
    if (!area || rowCount === 0) return
    return interactive ? installJumpToEnd(area) : scrollArea(area, 0, 'instant')
  }, [areaRef, interactive, rowCount])

  // Taken out as plain numbers, so that a rebuilt `list` with equal values does not reinstall the
  // listeners.
  const { pageScrollRatio, topFadeDistance } = list
  // A ratio of 0, the default, leaves the page keys alone. With 0.8, a visible height of 500 px
  // moves by 400 px a press.
  useEffect(() => {
    if (areaRef.current && interactive && pageScrollRatio > 0) return installPageKeys(areaRef.current, pageScrollRatio)
  }, [areaRef, interactive, pageScrollRatio])
  // With a distance of 100, an area scrolled by 25 px has its top edge at an opacity of 0.75, and
  // from 100 px on the edge is fully faded.
  useEffect(() => {
    if (areaRef.current && interactive && topFadeDistance > 0) return installTopFade(areaRef.current, topFadeDistance)
  }, [areaRef, interactive, topFadeDistance])
}

function listStyle({ list, template, interactive }: HistoryDesign): InlineStyle {
  // A template taller than the least row height raises the height of all rows. Template elements
  // scale with the resulting variable: on a canvas 100 units high with rows of 150 px, an element
  // at y 20 stands at 30 px.
  const templateHeight = template ? visualUISmartTemplateContainerCanvas(template).height : 0
  return {
    border: `${list.borderWidth}px solid ${list.borderColor}`,
    borderRadius: list.radius,
    background: list.fill,
    color: list.color,
    fontFamily: list.fontFamily,
    fontSize: list.fontSize,
    pointerEvents: interactive ? undefined : 'none',
    '--history-scroll-accent': mix(list.accent, 42),
    '--vui-history-accent': list.accent,
    '--vui-history-row-height': `${Math.max(list.rowHeight, templateHeight)}px`,
  }
}

function EmptyList({ design }: { design: HistoryDesign }) {
  const { list, translate } = design
  return (
    <div className="vui-history-empty" style={{ color: list.muted, letterSpacing: list.emptyLetterSpacing }}>
      <RoleText of={design} textRole="empty" color={list.muted} text={translate(list.emptyText)} />
    </div>
  )
}
