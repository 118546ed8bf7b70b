import type { ArchiveRecord } from '@engine/types/archive'
import type { ArchiveStorageStrategy } from './archive-storage'

type MoveResult = 'moved' | 'swapped' | 'missing'

/** Moves a save to another slot, swapping it with the one there. A failure puts both slots back as far as it can. */
export async function moveArchive(
  storage: ArchiveStorageStrategy,
  fromId: number,
  toId: number,
  assertActive: () => void,
): Promise<MoveResult> {
  const source = await storage.load(fromId)
  assertActive()
  if (!source) return 'missing'
  // A damaged file is not listed, so its slot looks free to the player.
  const target = await storage.loadForOverwrite(toId)
  assertActive()

  const placed = (id: number, record: ArchiveRecord) => ({ ...record, id, isQuickSave: false })
  const fill = (id: number, record: ArchiveRecord | undefined) =>
    record ? storage.save(placed(id, record)) : storage.delete(id)
  try {
    if (target) {
      await storage.saveBoth(placed(toId, source), placed(fromId, target))
    } else {
      await fill(toId, source)
      assertActive()
      await fill(fromId, target)
    }
  } catch (error) {
    const failures = [error]
    await fill(fromId, source).catch((failure) => failures.push(failure))
    await fill(toId, target).catch((failure) => failures.push(failure))
    throw failures.length > 1 ? new AggregateError(failures, '移动存档失败，且无法完整恢复原槽位') : error
  }
  return target ? 'swapped' : 'moved'
}
