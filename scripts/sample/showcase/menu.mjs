import { block, closeBox, fragment, heading, scene } from '../story/blocks.mjs'

/**
 * @import { Chapter } from '../story/blocks.mjs'
 * @import { Exhibit } from './exhibits.mjs'
 */

/** @type {Chapter} */
export const welcome = {
  id: 'welcome',
  name: '欢迎',
  fragments: [
    fragment(
      'welcome',
      '欢迎',
      scene('station', 'cut', 0),
      heading('功能展厅'),
      '每一章演示一组功能，看完会回到菜单。',
      closeBox(),
    ),
  ],
}

/**
 * The way out of the menu. Without it, the player would be left before an empty stage. Its name stays, because a save is
 * refused once the menu's texts have changed.
 * @type {Chapter}
 */
export const farewell = {
  id: 'farewell',
  name: '离开',
  fragments: [fragment('farewell', '离开', '参观到此结束。接下来会回到开头。', closeBox(), block('returnToEntry'))],
}

/** @type {(exhibit: Exhibit) => Chapter[]} */
export const chaptersOf = ({ chapter, sequel }) => (sequel ? [chapter, sequel] : [chapter])

/**
 * A schedule that offers the exhibits, and returns to the offer after each.
 * @param {Exhibit[]} exhibits
 */
export function menuSchedule(exhibits) {
  const chapters = [...exhibits.flatMap(chaptersOf), farewell]
  const options = [...exhibits.map(({ chapter }) => chapter), farewell].map(({ id, name }) => ({ id, text: name }))
  const nodes = [
    { id: 'start', kind: 'start' },
    { id: 'menu', kind: 'choice', options },
    ...chapters.map(({ id }) => ({ id, kind: 'chapter', chapterId: id })),
    { id: 'end', kind: 'end' },
  ]
  const edges = [
    { source: 'start', port: 'next', target: 'menu' },
    ...options.map(({ id }) => ({ source: 'menu', port: id, target: id })),
    ...exhibits
      .map(chaptersOf)
      .flatMap((run) =>
        run.map(({ id }, index) => ({ source: id, port: 'next', target: run[index + 1]?.id ?? 'menu' })),
      ),
    { source: farewell.id, port: 'next', target: 'end' },
  ]
  return {
    id: 'showcase',
    entryChapterIds: [welcome.id],
    scheduledChapterIds: chapters.map(({ id }) => id),
    strategy: { type: 'graph' },
    graph: {
      version: 1,
      nodes: nodes.map((node) => ({ ...node, x: 0, y: 0 })),
      edges: edges.map((edge) => ({ id: `${edge.source}-${edge.port}`, ...edge })),
    },
  }
}
