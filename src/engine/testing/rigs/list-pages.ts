// Test pages of the two widgets that list what the player has done: the save grid and the history.
import { ReactiveStore, useStore } from '@engine/base/reactive-store'
import type { UnknownRecord } from '@engine/base/records'
import type { ArchiveSlotSummary, HistoryEntrySummary } from '@engine/types/visual-ui-runtime'
import {
  VISUAL_UI_SUB_TEMPLATE_KIND_PROP,
  VISUAL_UI_SUB_TEMPLATE_ROLE_PROP,
} from '@engine/ui/visual-ui/document/template-markers'
import { element, mountTestPage } from './test-page'

const WHOLE_PAGE = { x: 0, y: 0, w: 400, h: 200 }

/**
 * The options of the page itself, plus the props and templates that go to the one widget on it.
 */
type PageOptions = NonNullable<Parameters<typeof mountTestPage>[1]> & {
  props?: UnknownRecord
  /** The element's own templates. */
  children?: UnknownRecord[]
}

/**
 * The kind serves both as the element's own name and as the marker in its props.
 */
export function template(kind: string, children: UnknownRecord[] = []): UnknownRecord {
  return element(kind, 'group', { props: { [VISUAL_UI_SUB_TEMPLATE_KIND_PROP]: kind }, children })
}

/**
 * `fields` comes last, so giving it `props` replaces the role and the text instead of adding to
 * them.
 */
export function templateText(role: string, text: string, fields: UnknownRecord = {}): UnknownRecord {
  return element(role, 'text', { props: { [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: role, text }, ...fields })
}

export function saveIn(id: number, fields: Partial<ArchiveSlotSummary> = {}): ArchiveSlotSummary {
  const texts = { snapshotDataUri: '', currentSpeaker: '', currentDialogueText: `line ${id}` }
  return { id, createdTime: 1, modifiedTime: 1000 + id, isQuickSave: id < 0, ...texts, ...fields }
}

/** A grid of 2 by 2 in save mode. */
export function mountSaveGrid(saves: ArchiveSlotSummary[], { props, children, ...options }: PageOptions = {}) {
  // The widget reads its saves through a hook on this store, so `setSaves` redraws the mounted
  // grid without mounting it anew.
  const store = new ReactiveStore({ saves })
  const page = mountTestPage(
    [element('grid', 'save-grid', { rect: WHOLE_PAGE, props: { cols: 2, rows: 2, mode: 'save', ...props }, children })],
    { ...options, services: { useArchiveSlots: () => useStore(store, (state) => state.saves), ...options.services } },
  )
  // `inner` continues the selector inside the slot; "> button" takes a direct child only.
  const cell = (id: number, inner = '') => page.find(`[data-visual-ui-save-slot-id="${id}"] ${inner}`)
  return {
    ...page,
    cell,
    button: (id: number) => cell(id, '> button'),
    setSaves: (next: ArchiveSlotSummary[]) => page.act(() => store.update((state) => (state.saves = next))),
  }
}

/**
 * Works as the save grid does: entries live in a store, and a test's own services override the one
 * given here.
 */
export function mountHistoryList(entries: HistoryEntrySummary[], { props, children, ...options }: PageOptions = {}) {
  const store = new ReactiveStore({ entries })
  const page = mountTestPage([element('history', 'history-list', { rect: WHOLE_PAGE, props, children })], {
    ...options,
    services: { useHistoryEntries: () => useStore(store, (state) => state.entries), ...options.services },
  })
  return {
    ...page,
    area: page.find('.vui-history-scroll, .vui-history-scroll-paper'),
    // Queried at each call, so it shows the rows as they are after `setEntries`.
    rows: () => [...page.container.querySelectorAll('li')],
    setEntries: (next: HistoryEntrySummary[]) => page.act(() => store.update((state) => (state.entries = next))),
  }
}
