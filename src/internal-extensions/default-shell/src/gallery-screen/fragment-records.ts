import type { ChapterDocument, StoryAPI } from '@qev-studio/sdk'
import { fragmentEntryId } from './entry-ids'
import { optionalTrimmedText } from './texts'
import {
  appendEntry,
  hasEntryId,
  inBothLists,
  isInEither,
  isRecord,
  isThis,
  keepEntries,
  replaceEntries,
  type StoredRecord,
  type UnlockLists,
  type UnlockTarget,
} from './unlock-lists'

/** The parameters that fill a field of the record, by the field's name. */
const PARAM_OF_FIELD = { title: 'title', description: 'description', coverImage: 'cover' }

/** What a call says about a fragment, after the chapters were asked for the rest. */
interface FragmentUnlock {
  readonly record: StoredRecord & { readonly entryId: string; readonly fragmentId: string }
  /** The fields that the call names, if only with a blank text. They replace stored ones. */
  readonly suppliedFields: readonly string[]
  /** Whether a record from a time when the chapter was not known means this fragment. */
  readonly adoptsLegacy: boolean
}

function isValidFragmentEntry(entry: unknown): entry is StoredRecord {
  return isRecord(entry) && ['entryId', 'title', 'fragmentId'].every((field) => optionalTrimmedText(entry[field]))
}

const isLegacyEntry =
  (fragmentId: string) =>
  (entry: unknown): entry is StoredRecord =>
    hasEntryId(fragmentEntryId(undefined, fragmentId))(entry) &&
    entry.fragmentId === fragmentId &&
    !optionalTrimmedText(entry.chapterId)

/** Looks up what the call leaves out. `lists` are only asked for records that have no chapter yet. */
export async function describeFragment(
  story: StoryAPI,
  params: StoredRecord,
  lists: UnlockLists,
): Promise<FragmentUnlock | undefined> {
  const fragmentId = optionalTrimmedText(params.fragment)
  if (!fragmentId) {
    console.warn('[gallery] 「加入片段鉴赏」缺少剧情片段，已跳过')
    return undefined
  }
  let allChapters: Promise<ChapterDocument[]> | undefined
  const chaptersWithFragment = async () => {
    allChapters ??= story.getAllChapters()
    return (await allChapters).filter((chapter) => findFragment(chapter, fragmentId))
  }

  let chapterId = optionalTrimmedText(params.chapterId)
  let title = optionalTrimmedText(params.title)
  if (!chapterId || !title) {
    try {
      const chapter = chapterId ? await story.getChapter(chapterId) : (await chaptersWithFragment())[0]
      chapterId = chapter?.id ?? chapterId
      title ??= optionalTrimmedText(chapter && findFragment(chapter, fragmentId)?.name)
    } catch (error) {
      console.warn('[gallery] 读取片段标题失败，将使用片段 ID', error)
    }
  }

  let adoptsLegacy = false
  const isLegacy = isLegacyEntry(fragmentId)
  if (chapterId && isInEither(lists, isLegacy)) {
    try {
      const chapters = await chaptersWithFragment()
      adoptsLegacy = chapters.length === 1 && chapters[0]?.id === chapterId
    } catch (error) {
      console.warn('[gallery] 无法确认历史 current 条目所属章节，将保留原记录', error)
    }
  }

  return {
    record: {
      entryId: fragmentEntryId(chapterId, fragmentId),
      title: title ?? fragmentId,
      fragmentId,
      chapterId,
      description: optionalTrimmedText(params.description),
      coverImage: optionalTrimmedText(params.cover),
    },
    suppliedFields: Object.entries(PARAM_OF_FIELD).flatMap(([field, param]) => (params[param] == null ? [] : field)),
    adoptsLegacy,
  }
}

const findFragment = ({ fragments }: ChapterDocument, fragmentId: string) =>
  fragments.find(({ id }) => id === fragmentId)

/** A fragment that is known takes what the call says about it, in whichever list holds it. */
export function addFragment(lists: UnlockLists, unlock: FragmentUnlock, { scope }: UnlockTarget): UnlockLists {
  const { record, suppliedFields, adoptsLegacy } = unlock
  const isCurrent = hasEntryId(record.entryId)
  const isLegacy = isLegacyEntry(record.fragmentId)
  const isMatch = (entry: unknown): entry is StoredRecord => isCurrent(entry) || (adoptsLegacy && isLegacy(entry))
  if (!isInEither(lists, isMatch)) return appendEntry(lists, scope, record, isValidFragmentEntry)

  const { entryId, fragmentId, chapterId } = record
  const supplied = Object.fromEntries(suppliedFields.map((field) => [field, record[field]]))
  return inBothLists(lists, (list) => {
    const matches = list.filter(isMatch)
    const keeper = matches.find(isCurrent) ?? matches[0]
    const others = matches.filter((entry) => entry !== keeper)
    const merged = { ...Object.assign({}, ...others), ...keeper, entryId, fragmentId, chapterId, ...supplied }
    return replaceEntries(
      keepEntries(list, (entry) => entry === keeper || !isMatch(entry)),
      isThis(keeper),
      () => merged,
    )
  })
}

export function hasFragment(lists: UnlockLists | undefined, params: StoredRecord): boolean {
  return isInEither(lists, isMeantBy(params))
}

export function removeFragment(lists: UnlockLists, params: StoredRecord): UnlockLists {
  if (!optionalTrimmedText(params.fragment)) return lists
  const isMeant = isMeantBy(params)
  return inBothLists(lists, (list) => keepEntries(list, (entry) => isValidFragmentEntry(entry) && !isMeant(entry)))
}

/** Without a chapter id, a call means the fragment whatever its chapter. */
function isMeantBy(params: StoredRecord): (entry: unknown) => boolean {
  const fragmentId = optionalTrimmedText(params.fragment)
  const chapterId = optionalTrimmedText(params.chapterId)
  return (entry) =>
    isValidFragmentEntry(entry) &&
    entry.fragmentId === fragmentId &&
    (chapterId === undefined || entry.chapterId === chapterId)
}
