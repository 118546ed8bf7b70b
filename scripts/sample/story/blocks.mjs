// The words that the chapters are written in. Each makes the blocks that a game maker's editor would store.
// A row of the dialogue box holds 29 characters, so longer lines are broken by hand where a reader would breathe.

/**
 * @import { BlockProps, ChapterBlock } from '@engine/types/chapter'
 * @import { PortraitMotionPreset } from '@engine/types/portrait-motion'
 * @import { SceneTransitionMode } from '@engine/types/scene'
 */

/** @typedef {string | ChapterBlock | ChapterBlock[]} Step A bare text is narration. */
/** @typedef {{ id: string, name: string, blocks: ChapterBlock[] }} Fragment */
/** @typedef {{ id: string, name: string, fragments: Fragment[] }} Chapter The first fragment plays; it may call the others. */

/** @type {(type: string, props?: BlockProps) => ChapterBlock} */
export const block = (type, props = {}) => ({ type, props })

/** @type {(type: string, text: string, props?: BlockProps) => ChapterBlock} */
export const line = (type, text, props) => ({ ...block(type, props), content: [{ type: 'text', text }] })

/** @type {(steps: Step[]) => ChapterBlock[]} */
const toBlocks = (steps) => steps.flatMap((step) => (typeof step === 'string' ? line('narration', step) : step))

/** @type {(id: string, name: string, ...steps: Step[]) => Fragment} */
export const fragment = (id, name, ...steps) => ({
  id,
  name,
  blocks: toBlocks(steps).map((step, index) => ({ id: `${id}-${index + 1}`, ...step })),
})

/** @type {(called: Fragment) => ChapterBlock} */
export const call = ({ id }) => block('callFragment', { fragmentId: id })

/** @type {(...options: ChapterBlock[][]) => ChapterBlock[]} */
export const choice = (...options) => [block('choiceStart'), ...options.flat(), block('choiceEnd')]

/** @type {(text: string, ...steps: Step[]) => ChapterBlock[]} */
export const option = (text, ...steps) => [block('choiceOption', { text }), ...toBlocks(steps)]

/** @type {(visibleIf: string, text: string, ...steps: Step[]) => ChapterBlock[]} */
export const optionIf = (visibleIf, text, ...steps) => [block('choiceOption', { text, visibleIf }), ...toBlocks(steps)]

/** @type {(expression: string, steps: Step[], otherwise: Step[]) => ChapterBlock[]} */
export const when = (expression, steps, otherwise) => [
  block('conditionStart', { expression }),
  ...toBlocks(steps),
  block('conditionElse'),
  ...toBlocks(otherwise),
  block('conditionEnd'),
]

/** @type {(key: string, value: string | number | boolean, op?: string) => ChapterBlock} */
export const set = (key, value, op = '=') => block('setver', { key, op, aKind: 'lit', aLit: String(value) })

/** @type {(sceneId: string, transitionMode: SceneTransitionMode, ms: number, props?: BlockProps) => ChapterBlock} */
export const scene = (sceneId, transitionMode, ms, props) =>
  block('scene', { sceneId, transitionMode, transitionDuration: String(ms), waitForComplete: 'true', ...props })

/** @type {(characterId: string, motionPreset: PortraitMotionPreset) => ChapterBlock} */
export const leave = (characterId, motionPreset) => block('removeCharacter', { characterId, motionPreset })

export const closeBox = () => block('closeDialogue')

/** What the story comes out of, and goes back into: the colour of the page. */
export const NIGHT = '#06070f'

/** @param {number} duration In milliseconds. */
export const pause = (duration) => block('wait', { duration })

/** @param {string} text Said to the player, not a part of the story. */
export const aside = (text) => line('narration', `[color=#9fb4dc]（${text}）[/color]`)

/** @param {string} title */
export const heading = (title) => line('narration', `[color=#f3c878][b]${title}[/b][/color]`)
