// What the town's chapters ask of the game's extension, and how its visits begin and end.
import { block, closeBox, fragment, leave, scene } from '../../story/blocks.mjs'

/**
 * @import { ChapterBlock } from '@engine/types/chapter'
 * @import { Fragment, Step } from '../../story/blocks.mjs'
 */
/** @typedef {'writing' | 'engineering' | 'art' | 'budgeting'} Stat */
/** @typedef {{ 进度?: number, 好感?: number, 好感对象?: string, 擅长加成?: number }} Gains */
/** @typedef {'errands' | 'company' | 'late-lamp'} Track */

export const EXTENSION_ID = 'wistral.ferrowick'

/** @type {(method: string, params?: object) => ChapterBlock} */
export const callTown = (method, params = {}) =>
  block('callExtensionFunction', { target: `${EXTENSION_ID}/${method}`, paramsJson: JSON.stringify(params) })

/** @type {(能力: Stat, 增量: number, gains?: Gains) => ChapterBlock} */
export const learn = (能力, 增量, gains) => callTown('grant-event-stats', { 能力, 增量, ...gains })

/** @type {(物品标识: keyof typeof import('../items.mjs').ITEMS, 数量?: number) => ChapterBlock} */
export const receive = (物品标识, 数量 = 1) => callTown('grant-item', { 物品标识, 数量 })

/** @type {(track: Track, volume?: number) => ChapterBlock} */
export const music = (track, volume = 60) =>
  block('sound', {
    soundType: 'BGM',
    uri: `bgm/${track}.wav`,
    loop: 'true',
    volume: String(volume),
    fadeDuration: '900',
  })

/** @type {(place: string, track: Track) => Step[]} Behind the curtain, which a visit finds closed. */
export const arriveAt = (place, track) => [scene(place, 'cut', 0), music(track)]

/**
 * A visit to a place of the town. Whoever is met leaves before the curtain closes.
 * @type {(id: string, name: string, place: string, met: string[], ...steps: Step[]) => Fragment}
 */
export const visit = (id, name, place, met, ...steps) =>
  fragment(
    id,
    name,
    ...arriveAt(place, 'company'),
    callTown('reveal-scene'),
    ...steps,
    ...met.map((character) => leave(character, 'fade')),
    closeBox(),
    callTown('settle-event'),
  )
