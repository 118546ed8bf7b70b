/*
 * Turns the calls that add or remove a piece of music into new versions of the two stored lists.
 * The trimmed audio path identifies a piece, as both its `entryId` and its `audioUri`. A call
 * without one changes nothing.
 */
import { fileTitle, optionalTrimmedText } from './texts'
import {
  appendEntry,
  hasEntryId,
  inBothLists,
  isInEither,
  isRecord,
  keepEntries,
  replaceEntries,
  type StoredRecord,
  type UnlockLists,
  type UnlockTarget,
} from './unlock-lists'

function isValidMusicEntry(entry: unknown): entry is StoredRecord {
  return isRecord(entry) && ['entryId', 'title', 'audioUri'].every((field) => optionalTrimmedText(entry[field]))
}

/** A piece that is known takes what the call says about it, in whichever list holds it. */
export function addMusic(lists: UnlockLists, params: StoredRecord, target: UnlockTarget): UnlockLists {
  const audio = optionalTrimmedText(params.audio)
  if (!audio) {
    console.warn('[gallery] 「加入音乐鉴赏」缺少音乐资源，已跳过')
    return lists
  }
  const record = {
    entryId: audio,
    title: optionalTrimmedText(params.title) ?? fileTitle(audio),
    audioUri: audio,
    artist: optionalTrimmedText(params.artist),
    description: optionalTrimmedText(params.description),
  }
  const isKnown = hasEntryId(audio)
  // The replay check has to come first: a piece from before the load keeps its corrected record
  // even when an old call names it again.
  if (isInEither(target.beforeReplay, isKnown)) return lists
  if (!isInEither(lists, isKnown)) return appendEntry(lists, target.scope, record, isValidMusicEntry)
  return inBothLists(lists, (list) => replaceEntries(list, isKnown, () => record))
}

/**
 * Compares `audioUri`, and entries that are not valid music go along with the wanted piece.
 */
export function removeMusic(lists: UnlockLists, params: StoredRecord): UnlockLists {
  const audio = optionalTrimmedText(params.audio)
  if (!audio) return lists
  return inBothLists(lists, (list) =>
    keepEntries(list, (entry) => isValidMusicEntry(entry) && entry.audioUri !== audio),
  )
}
