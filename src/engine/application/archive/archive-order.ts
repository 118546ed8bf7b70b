import { finiteOr } from '@engine/base/numbers'
import { ARCHIVE_QUICK_SAVE_ARCHIVE_ID, type ArchiveOrder } from '@engine/types/archive'

/** The order of every list of saves. A save that somebody passed on may lack its time. */
export function quickSaveThenNewest(a: ArchiveOrder, b: ArchiveOrder): number {
  const newestFirst = finiteOr(b.createdTime, 0) - finiteOr(a.createdTime, 0)
  return Number(isQuickSave(b)) - Number(isQuickSave(a)) || newestFirst
}

function isQuickSave({ id }: ArchiveOrder): boolean {
  return id === ARCHIVE_QUICK_SAVE_ARCHIVE_ID
}
