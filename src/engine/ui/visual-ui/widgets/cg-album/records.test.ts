import { describe, expect, test } from 'vitest'
import { cgStringList, mergeCGAlbums } from './records'

const scene = (sceneId: string) => ({ sceneId, title: sceneId, layers: [{ assetPath: `${sceneId}.png` }] })

test('a text list keeps the first of each text, without blanks', () => {
  expect(cgStringList([' 小雨 ', '小雨', 5, '', '  ', '阿明'])).toEqual(['小雨', '阿明'])
  expect(cgStringList('小雨')).toEqual([])
})

describe('records of one album', () => {
  test('are joined when both hold images, and the first gives the rest', () => {
    const first = { entryId: 'a', title: '一', images: ['a', 'b'], characters: ['小雨'] }
    const later = { entryId: 'a', title: '二', images: ['b', 'c'], characters: ['阿明', '小雨'] }
    expect(mergeCGAlbums([first, { entryId: 'other' }, later])).toEqual([
      { entryId: 'a', title: '一', images: ['a', 'b', 'c'], characters: ['小雨', '阿明'] },
      { entryId: 'other' },
    ])
  })

  test('are joined when both hold scenes, also as JSON text', () => {
    const later = { entryId: 'a', scenes: JSON.stringify([scene('station'), scene('cliff')]) }
    const [album] = mergeCGAlbums([{ entryId: 'a', scenes: [scene('station')] }, later])
    expect(album?.scenes).toEqual([scene('station'), scene('cliff')])
  })

  test('of different kinds are not joined, and records without an id only when they are the same', () => {
    const images = { entryId: 'a', images: ['a'] }
    const untitled = { title: '无名', images: ['x'] }
    expect(mergeCGAlbums([images, { entryId: 'a', scenes: [scene('station')] }])).toEqual([images])
    expect(mergeCGAlbums([untitled, { ...untitled }, { ...untitled, title: '别的' }])).toHaveLength(2)
  })
})
