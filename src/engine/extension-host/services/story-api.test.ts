/*
 * Puts the story API over a small fake provider and checks that chapters come out as copies and
 * how a chapter without a document is reported.
 */
import type { ChapterDocument } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { createStoryAPI } from './story-api'

const OPENING: ChapterDocument = { id: 'opening', fragments: [{ id: 'main', blocks: [{ type: 'wait' }] }] }

const storyOf = (...ids: string[]) =>
  createStoryAPI({
    // Every id is listed whether or not it has a document, so 'lost' is in the catalogue but loads
    // as null.
    listChapters: () => ids.map((id) => ({ id, name: id })),
    getChapter: async (id) => (id === OPENING.id ? OPENING : null),
  })

test('changing a chapter that was handed out does not change the story', async () => {
  const [chapter] = await storyOf('opening').getAllChapters()
  expect(chapter).toEqual(OPENING)
  chapter?.fragments[0]?.blocks.pop()
  expect(OPENING.fragments[0]?.blocks).toHaveLength(1)
})

test('a missing chapter is null when asked for, and fails a request for all', async () => {
  const story = storyOf('opening', 'lost')
  expect(await story.getChapter('lost')).toBeNull()
  await expect(story.getAllChapters()).rejects.toThrow('剧本目录中的章节不存在：lost')
})
