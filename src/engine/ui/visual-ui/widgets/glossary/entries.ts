import { finiteOr, isFiniteNumber } from '@engine/base/numbers'
import { ownValue, type UnknownRecord } from '@engine/base/records'
import { isFilledText } from '@engine/content/members'
import type { DataListItem } from '@engine/types/visual-ui-runtime'
import { pickImageField, pickTextField } from '../record-list/records'
import type { GlossaryProps } from './read-glossary'

export interface GlossaryContent {
  title: string
  /** Empty for none, as is `image`. */
  category: string
  subtitle: string
  body: string
  image: string
  /** The record; empty while the entry is locked. */
  fields: Readonly<UnknownRecord>
}

export interface GlossaryEntry extends GlossaryContent {
  id: string
  /** What the page may fetch of the entry. */
  fetchable: GlossaryContent
  order: number
  unlocked: boolean
  actionEnabled: boolean
  actionValue: string | number | boolean | null
  /** The source that the record came from. */
  dataSource: string
}

interface RecordSource {
  source: string
  items: readonly DataListItem[]
}

type EntryFields = Pick<
  GlossaryProps,
  | 'titleField'
  | 'categoryField'
  | 'subtitleField'
  | 'bodyField'
  | 'imageField'
  | 'orderField'
  | 'unlockedField'
  | 'actionValueField'
  | 'actionEnabledField'
>

/** The first record with an id wins. */
export function mergeGlossaryEntries(sources: readonly RecordSource[], props: EntryFields): GlossaryEntry[] {
  const entries = new Map<string, GlossaryEntry>()
  for (const { source, items } of sources) {
    for (const item of items) {
      const { record } = item
      const id = pickTextField(record, 'id').trim() || pickTextField(record, props.titleField).trim()
      if (id && !entries.has(id)) entries.set(id, readEntry({ item, id, source, place: entries.size }, props))
    }
  }
  return [...entries.values()]
}

function readEntry(
  { item, id, source, place }: { item: DataListItem; id: string; source: string; place: number },
  props: EntryFields,
): GlossaryEntry {
  const { record, fetchable } = item
  const unlocked = !props.unlockedField || ownValue(record, props.unlockedField) !== false
  const contentOf = (fields: UnknownRecord): GlossaryContent => ({
    title: pickTextField(fields, props.titleField),
    category: pickTextField(fields, props.categoryField),
    subtitle: pickTextField(fields, props.subtitleField),
    body: pickTextField(fields, props.bodyField),
    image: pickImageField(fields, props.imageField),
    fields: unlocked ? fields : {},
  })
  return {
    id,
    fetchable: contentOf(fetchable),
    order: finiteOr(ownValue(record, props.orderField), place),
    unlocked,
    actionEnabled: !props.actionEnabledField || ownValue(record, props.actionEnabledField) === true,
    actionValue: readActionValue(ownValue(record, props.actionValueField), id),
    dataSource: source,
    // Last, since older engines are thirty times slower at a record that begins with a spread.
    ...contentOf(record),
  }
}

function readActionValue(value: unknown, id: string): GlossaryEntry['actionValue'] {
  return value === null || typeof value === 'string' || typeof value === 'boolean' || isFiniteNumber(value) ? value : id
}

/** In the order of their first entry, locked ones included. */
export function collectGlossaryCategories(entries: readonly Pick<GlossaryEntry, 'category'>[]): string[] {
  return [...new Set(entries.map(({ category }) => category))].filter(isFilledText)
}

/** `category` is absent for all of them. */
export function visibleGlossaryEntries<Entry extends Pick<GlossaryEntry, 'category' | 'unlocked' | 'order'>>(
  entries: readonly Entry[],
  category: string | undefined,
  lockedMode: GlossaryProps['lockedMode'],
): Entry[] {
  return entries
    .filter((entry) => category === undefined || entry.category === category)
    .filter(({ unlocked }) => unlocked || lockedMode !== 'hidden')
    .sort((a, b) => a.order - b.order)
}

export function collectReadIds(items: readonly DataListItem[]): ReadonlySet<string> {
  return new Set(items.map(({ record }) => pickTextField(record, 'id')).filter(isFilledText))
}

/** The wanted entry while it is visible, else the first that can be read, else the first. */
export function safeSelectedId(
  visible: readonly Pick<GlossaryEntry, 'id' | 'unlocked'>[],
  wantedId: string | undefined,
): string | undefined {
  const selected = visible.find(({ id }) => id === wantedId) ?? visible.find(({ unlocked }) => unlocked) ?? visible[0]
  return selected?.id
}
