/*
 * Gives extensions copies of a story provider's chapter list and documents. Without a provider the
 * list is empty and every chapter is null.
 */
import { dropAbsent } from '@engine/base/records'
import type { StoryProvider } from '@engine/types/story'
import type { StoryAPI, StoryChapterMeta } from '../../../sdk/api/story'

export function createStoryAPI(provider?: StoryProvider): StoryAPI {
  const listChapters = () => provider?.listChapters().map(cloneChapterMeta) ?? []
  // The provider hands out the documents that the game compiles, so extensions get copies.
  const getChapter = async (id: string) => dropAbsent((await provider?.getChapter(id)) ?? null)

  async function getListedChapter({ id }: StoryChapterMeta) {
    const chapter = await getChapter(id)
    if (!chapter) throw new Error(`剧本目录中的章节不存在：${id}`)
    return chapter
  }

  // The chapters load in parallel but keep the order of the list, and one missing document rejects
  // the whole request.
  return { listChapters, getChapter, getAllChapters: async () => Promise.all(listChapters().map(getListedChapter)) }
}

function cloneChapterMeta({ id, name, disabled }: StoryChapterMeta): StoryChapterMeta {
  // An absent `disabled` stays absent instead of becoming a key that holds `undefined`.
  return disabled === undefined ? { id, name } : { id, name, disabled }
}
