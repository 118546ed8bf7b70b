import { isObject } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import type { ArchiveSlotSummary, VisualUIGridMode } from '@engine/types/visual-ui-runtime'
import type { InterfaceTranslator } from '../use-interface-translator'
import { formatArchiveDuration, formatArchiveTime, truncateArchiveSummary } from './formats'
import type { SaveGrid } from './read-save-grid'

/** Marks the box of a save slot with its number, in any layout. */
export const SLOT_ID_ATTRIBUTE = 'data-visual-ui-save-slot-id'

/** What a card shows. Every member is a plain value, so a memoised card is drawn again only when one changes. */
export interface SlotContent {
  id: number
  occupied: boolean
  image: string
  speaker: string
  title: string
  /** The line, else the speaker, cut as the element asks. */
  text: string
  time: string
  /** The time in the format that the element asks for. */
  timeLabel: string
  duration: string
}

export interface SaveSlot extends SlotContent {
  isLatest: boolean
  /** The source text for what activating the slot does. */
  action: string
}

const ACTIONS: Readonly<Record<VisualUIGridMode, { occupied: string; empty: string }>> = {
  save: { occupied: '保存并覆盖', empty: '保存' },
  load: { occupied: '读取', empty: '不可读取' },
}

/** Says what activating the slot does. */
export function saveSlotLabel({ id, occupied, action }: SaveSlot, translate: InterfaceTranslator): string {
  const state = translate(occupied ? '已有存档' : '空槽位')
  return translate('存档槽位 {id}，{state}，{action}', { id, state, action: translate(action) })
}

/** The slots of one page, or all of them in scroll mode. */
export function visibleSlots(saves: readonly ArchiveSlotSummary[], grid: SaveGrid, page: number): SaveSlot[] {
  const byId = new Map(saves.filter((save) => !save.isQuickSave).map((save) => [save.id, save]))
  const latest = latestSave(saves)
  const skipped = grid.scrollMode ? 0 : page * grid.pageSize
  const count = grid.scrollMode ? grid.totalSlots : Math.min(grid.pageSize, grid.totalSlots - skipped)
  return Array.from({ length: count }, (_, index) => {
    const id = skipped + index + 1
    const save = byId.get(id)
    return {
      ...contentOf(id, save, grid),
      isLatest: save !== undefined && save === latest,
      action: ACTIONS[grid.mode][save ? 'occupied' : 'empty'],
    }
  })
}

/** The quick save counts, although the grid never shows it. */
function latestSave(saves: readonly ArchiveSlotSummary[]): ArchiveSlotSummary | undefined {
  let latest = saves[0]
  for (const save of saves) if (latest && save.modifiedTime > latest.modifiedTime) latest = save
  return latest
}

function contentOf(id: number, save: ArchiveSlotSummary | undefined, grid: SaveGrid): SlotContent {
  const time = formatArchiveTime(save?.modifiedTime)
  const { title } = readRecord(save?.userParams)
  return {
    id,
    occupied: save !== undefined,
    image: save?.snapshotDataUri ?? '',
    speaker: save?.currentSpeaker ?? '',
    title: isObject(title) ? '' : String(title ?? ''),
    text: summarize(save?.currentDialogueText || save?.currentSpeaker || '', grid),
    time,
    timeLabel: save && time && grid.localeTime ? new Date(save.modifiedTime).toLocaleString() : time,
    duration: formatArchiveDuration(save?.playTimeSeconds),
  }
}

function summarize(line: string, { summaryLimit, summaryEllipsis }: SaveGrid): string {
  if (line.length <= summaryLimit) return line
  if (summaryEllipsis === undefined) return truncateArchiveSummary(line, summaryLimit)
  // This limit counts UTF-16 units. Half a surrogate pair would show as a broken glyph.
  return line.slice(0, summaryLimit).replace(/[\ud800-\udbff]$/, '') + summaryEllipsis
}
