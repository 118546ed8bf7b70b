import { isFilledText } from '@engine/content/members'
import { readList, readRecord } from '@engine/content/read'
import type { GameStatsStorage } from './storage'

const PROGRESS_KEY = 'progress'
const PROGRESS_LIMIT = 2000
const PROGRESS_WRITE_DELAY_MS = 2000

const PROGRESS_KINDS = ['entered', 'completed', 'chosen'] as const
export type ProgressKind = (typeof PROGRESS_KINDS)[number]

/** What has been reported on this device already. Other pages of the game write it too, so it is merged and not replaced. */
export class StoryProgress {
  private readonly seen: Record<ProgressKind, Set<string>> = {
    entered: new Set(),
    completed: new Set(),
    chosen: new Set(),
  }
  private isDirty = false
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly storage: GameStatsStorage,
    /** Called when the time to write has come, so that the caller can guard it. */
    private readonly onDue: () => void,
  ) {}

  /** Takes up what is stored; what this page has seen counts as the newest. */
  merge(): void {
    const stored = readRecord(this.storage.read(PROGRESS_KEY, null))
    for (const kind of PROGRESS_KINDS) {
      const ids = new Set([...readList(stored[kind]).filter(isFilledText), ...this.seen[kind]])
      this.seen[kind] = new Set([...ids].slice(-PROGRESS_LIMIT))
    }
  }

  /** Whether the id is new in its list. */
  mark(kind: ProgressKind, id: string): boolean {
    const ids = this.seen[kind]
    if (ids.has(id)) return false
    ids.add(id)
    const [oldest] = ids
    if (ids.size > PROGRESS_LIMIT && oldest !== undefined) ids.delete(oldest)
    this.isDirty = true
    this.timer ??= setTimeout(this.onDue, PROGRESS_WRITE_DELAY_MS)
    return true
  }

  write(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    if (!this.isDirty) return
    this.merge()
    const lists = Object.fromEntries(PROGRESS_KINDS.map((kind) => [kind, [...this.seen[kind]]]))
    this.isDirty = !this.storage.write(PROGRESS_KEY, lists)
  }
}
