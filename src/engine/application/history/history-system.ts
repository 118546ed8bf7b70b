/*
 * Keeps the history lines along with the branch, condition and input answers. Lines are appended
 * or put at a place kept earlier, and the places are shifted whenever the list grows or shrinks
 * before them. Changes to the list go through one publish method, which holds them back while a
 * seek batch is open. The answers are separate from the list: they outlast clearing and are
 * announced to nobody.
 */
import { QEVEventEmitter, type Subscription } from '@engine/base/event-emitter'
import { emptyRecord } from '@engine/base/records'
import type { HistoryEntry, HistoryPlace, HistorySystemApi } from '@engine/types/play-records'
import { ParseMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'
import { QEVEngineSystem } from '../engine-system'

/** The lines shown so far, for the history screen, and the decisions that a replay has to take again. */
export class QEVHistorySystem extends QEVEngineSystem implements HistorySystemApi {
  private readonly emitter = new QEVEventEmitter<{ 'history-data-changed': HistoryEntry[] }>()
  private readonly entries: HistoryEntry[] = []
  /** In the order in which they were asked for, which is that of their indices. */
  private places: { index: number; count: number }[] = []
  private historyChoices = emptyRecord<number>()
  private historyIfStatmentData = emptyRecord<boolean>()
  /** Whose answers they are. Those that a save has brought belong to the first condition that passes them. */
  private readonly ifResultOwners = new Map<string, 'keeping' | 'passing'>()
  private historyInputBoxData = emptyRecord<string>()
  /**
   * Batches may nest; subscribers are told nothing until this is back at zero.
   */
  private batchDepth = 0
  private hasHeldChange = false

  override destroy(): void {
    // Clearing also publishes, so subscribers see the list become empty.
    this.clearHistoryData()
  }

  addHistoryData(entry: Partial<HistoryEntry>): void {
    this.addHistoryDataBatch([entry])
  }

  addHistoryDataBatch(entries: readonly Partial<HistoryEntry>[], place?: HistoryPlace): void {
    if (entries.length === 0) return
    // Each entry is copied before its markup is erased, so the caller's object stays as it was,
    // and a missing text becomes an empty one.
    const added = entries.map((entry) => ({
      ...entry,
      text: dialogueContentParser.parse(entry.text ?? '', ParseMode.Erase),
    }))
    const turn = place ? this.places.indexOf(place) : -1
    // Without a place, or with one no longer kept, turn is -1, the lookup gives undefined and the
    // entries go to the end.
    this.entries.splice(this.places[turn]?.index ?? this.entries.length, 0, ...added)
    if (turn >= 0) this.growPlace(turn, added.length)
    this.publish()
  }

  keepHistoryPlace(): HistoryPlace {
    // The index is where the next entry for this place goes, and count is how many it has
    // received. The object itself is the token, compared by identity.
    const place = { index: this.entries.length, count: 0 }
    this.places.push(place)
    return place
  }

  releaseHistoryPlace(place: HistoryPlace): void {
    this.places = this.places.filter((kept) => kept !== place)
  }

  withdrawHistoryPlace(place: HistoryPlace): void {
    const turn = this.places.indexOf(place)
    if (turn < 0) return
    const { index, count } = place
    // The index lies just past the place's own entries: with index 3 and count 2, the entries at 1
    // and 2 are removed.
    this.entries.splice(index - count, count)
    // Must run before the release, since turn is a position in the list of places and the later
    // ones have to move back too.
    this.growPlace(turn, -count)
    this.releaseHistoryPlace(place)
    this.publish()
  }

  getHistoryData(): HistoryEntry[] {
    return this.entries
  }

  truncateHistoryData(count: number): void {
    const removed = Math.min(Math.trunc(count), this.entries.length)
    // Written as a negation so that NaN, which fails every comparison, returns here as well.
    if (!(removed > 0)) return
    this.entries.length -= removed
    for (const place of this.places) {
      // Places beyond the new end are pulled back to it. With five entries and a place of index 3
      // and count 2, removing three leaves two entries; one is lost, so the place ends up with
      // index 2 and count 1.
      const lost = Math.max(0, place.index - this.entries.length)
      place.index -= lost
      place.count = Math.max(0, place.count - lost)
    }
    this.publish()
  }

  clearHistoryData(): void {
    this.entries.length = 0
    // A place still held by a caller is unknown from now on, and what is told there is appended.
    this.places = []
    this.publish()
  }

  recordBranchChoice(branchId: string, index: number): void {
    this.historyChoices[branchId] = index
  }

  recordIfStatmentResult(conditionId: string, result: boolean): void {
    this.historyIfStatmentData[conditionId] = result
    this.ifResultOwners.set(conditionId, 'keeping')
  }

  recordPassingIfResult(conditionId: string, result: boolean): void {
    // A result that was recorded to be kept is not overwritten by a passing one, while one loaded
    // from a save is, since it has no owner yet.
    if (this.ifResultOwners.get(conditionId) === 'keeping') return
    this.historyIfStatmentData[conditionId] = result
    this.ifResultOwners.set(conditionId, 'passing')
  }

  recordInputBoxData(inputId: string, text: string): void {
    this.historyInputBoxData[inputId] = text
  }

  setHistoryChoiceDatas(choices?: Record<string, number> | null): void {
    // Copied into a fresh record, so later decisions do not write into the save. Object.assign
    // ignores null and undefined, which leaves the record empty.
    this.historyChoices = Object.assign(emptyRecord<number>(), choices)
  }

  setHistoryIfStatmentDatas(results?: Record<string, boolean> | null): void {
    this.historyIfStatmentData = Object.assign(emptyRecord<boolean>(), results)
    // Loaded results have no owner, so they can be read until a passing condition claims them.
    this.ifResultOwners.clear()
  }

  setHistoryInputBoxDatas(inputs?: Record<string, string> | null): void {
    this.historyInputBoxData = Object.assign(emptyRecord<string>(), inputs)
  }

  getHistoryChoiceDatas(): Record<string, number> {
    return this.historyChoices
  }

  getHistoryIfStatmentDatas(): Record<string, boolean> {
    return this.historyIfStatmentData
  }

  getHistoryInputBoxDatas(): Record<string, string> {
    return { ...this.historyInputBoxData }
  }

  getHisotryChoiceData(branchId: string): number {
    // Zero is a real choice and is returned as it is; only a missing one becomes -1.
    return this.historyChoices[branchId] ?? -1
  }

  getHistoryIfStatmentResult(conditionId: string): boolean | undefined {
    // A passing result is hidden from this lookup, though it is still part of the full record of
    // results.
    const isPassing = this.ifResultOwners.get(conditionId) === 'passing'
    return isPassing ? undefined : this.historyIfStatmentData[conditionId]
  }

  getHistoryInputBoxData(inputId: string): string | undefined {
    return this.historyInputBoxData[inputId]
  }

  /** A seek replays hundreds of lines; subscribers hear of them once. */
  beginSeekNotificationBatch(): void {
    this.batchDepth++
  }

  endSeekNotificationBatch(): void {
    // An end without a beginning is ignored, so the depth cannot become negative.
    if (this.batchDepth === 0) return
    this.batchDepth--
    // At the end of an inner batch this only holds the change again; the outermost end is what
    // announces it.
    if (this.hasHeldChange) this.publish()
  }

  on(subscription: Subscription<HistoryEntry[]>): this {
    this.emitter.on('history-data-changed', subscription)
    return this
  }

  off(key?: unknown, callback?: (entries: HistoryEntry[]) => void): this {
    this.emitter.off('history-data-changed', key, callback)
    return this
  }

  /** What else comes to the place follows what is there, as do the places after it. */
  private growPlace(turn: number, by: number): void {
    for (const [index, place] of this.places.entries()) {
      if (index === turn) place.count += by
      // Relies on the places being in the order they were asked for. Earlier ones stay put even at
      // the same index, so what they receive later still comes before this place's entries.
      if (index >= turn) place.index += by
    }
  }

  private publish(): void {
    // Set on each call: an open batch remembers that something changed, and an announcement
    // outside a batch clears the mark.
    this.hasHeldChange = this.batchDepth > 0
    if (!this.hasHeldChange) this.emitter.emit('history-data-changed', this.entries)
  }
}
