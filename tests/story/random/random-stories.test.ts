// @vitest-environment jsdom
import { converters } from '@engine/scripting/compiler/converters/table'
import { block } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { afterAll, beforeAll, test, vi } from 'vitest'
import { expectPlayingSkippingAndLoadingToAgree } from './compare'
import { type RandomProject, randomProject } from './project'
import { describeProject, shrink } from './shrink'
import { DIRECTING_CONVERTERS } from './stage-statements'

// More of them: FROM=1000 COUNT=200 npx vitest run --project unit random-stories
const FROM = Number(process.env.FROM ?? 1)
const COUNT = Number(process.env.COUNT ?? 12)
const SEEDS = Array.from({ length: COUNT }, (_, index) => FROM + index)

beforeAll(() => {
  Object.assign(converters, DIRECTING_CONVERTERS)
  // For the web addresses that the stories open.
  vi.stubGlobal('open', () => null)
})
afterAll(() => {
  vi.unstubAllGlobals()
  for (const type of Object.keys(DIRECTING_CONVERTERS)) Reflect.deleteProperty(converters, type)
})

function differenceIn(project: RandomProject): Promise<Error | undefined> {
  return expectPlayingSkippingAndLoadingToAgree(project).then(
    () => undefined,
    (error: Error) => error,
  )
}

/** A story that has been shrunk to nothing does not start, which is not the difference being looked for. */
async function stillDiffers(smaller: RandomProject): Promise<boolean> {
  const difference = await differenceIn(smaller)
  return difference !== undefined && !difference.message.includes('没有可执行的 OP 节点')
}

test.each(SEEDS)('random story %i is the same played, skipped and loaded', { timeout: 600_000 }, async (seed) => {
  muteConsole('warn')
  // A sprite animation may name what is not on stage.
  muteConsole('error')
  const project = randomProject(seed)
  const difference = await differenceIn(project)
  if (!difference) return
  const smallest = await shrink(project, stillDiffers)
  const error = (await differenceIn(smallest)) ?? difference
  error.message = `${error.message}\n${describeProject(smallest)}`
  throw error
})

const show = (characterId: string, props: BlockProps = {}) =>
  block('showCharacter', { characterId, expression: 'calm', motionWait: 'true', cameraBound: false, ...props })
const pose = (characterId: string, props: BlockProps) =>
  block('updateCharacter', { characterId, expression: 'calm', placementMode: 'custom', ...props })
const open = (target: string) => block('showExtensionUI', { target, seekBehavior: 'restore' })
const scene = (sceneId: string) => block('scene', { sceneId, transitionMode: 'cut', waitForComplete: 'true' })
const roomThenVoid = {
  duration: 300,
  tracks: [],
  events: [
    { type: 'sceneCue', time: 100, sceneId: 'room', transitionDuration: 50 },
    { type: 'sceneCue', time: 200, sceneId: 'void', transitionDuration: 50 },
  ],
}
const zoomOnSceneAtLast = {
  duration: 300,
  tracks: [{ target: { kind: 'camera' }, property: 'zoom', keyframes: [{ time: 100, value: 1.3 }] }],
  events: [{ type: 'cameraPatch', time: 200, patch: { targets: ['scene'] } }],
}
const bobGlidesBack = [
  show('ann'),
  show('bob'),
  block('camera', { offsetX: '120' }),
  pose('bob', { poseDepth: 2, placementTransitionEnabled: true, placementTransitionBlocking: false }),
]

test.each<[string, ChapterBlock[]]>([
  ['a page follows a line', [textBlock('narration', 'Before.'), textBlock('storyParagraph', 'A page.')]],
  ['a character is unbound in the middle of a glide in depth', [...bobGlidesBack, show('bob')]],
  [
    'a screen is hidden and shown again in front of another',
    [open('town/map'), open('town/clock'), block('hideExtensionUI', { target: 'town/map' }), open('town/map')],
  ],
  [
    'a speaker with a box style of their own follows a switch of styles',
    [
      block('switchDialogueStyle', { source: 'user', targetId: 'letter' }),
      textBlock('dialogue', 'Hi.', { characterId: 'cat' }),
    ],
  ],
  [
    'each camera move of a scene begins where the one before it ends, as does the first after the scene',
    [
      block('performanceStart'),
      block('camera', { offsetX: '50', duration: '400' }),
      block('camera', { offsetY: '50', duration: '400' }),
      block('performanceEnd'),
      block('camera', { zoom: '1.1', duration: '200' }),
    ],
  ],
  [
    'a character of a scene is changed at the moment at which its animation ends',
    [
      show('ann'),
      block('performanceStart'),
      block('animateSprite', { targetId: 'ann', y: '400', alpha: 0.5, duration: '200' }),
      block('updateCharacter', { characterId: 'ann', expression: 'smile', placementTransitionEnabled: false }),
      block('performanceEnd'),
    ],
  ],
  [
    'floating texts without an end are replaced and hidden',
    [
      textBlock('floatingText', 'Day 3', { floatingTextId: 'date', infinite: 'true' }),
      textBlock('floatingText', 'Rain', { floatingTextId: 'weather', infinite: 'true' }),
      textBlock('floatingText', 'Home', { floatingTextId: 'place', infinite: 'true' }),
      textBlock('floatingText', 'Day 4', { floatingTextId: 'date', infinite: 'true' }),
      textBlock('floatingText', 'Away', { floatingTextId: 'place', blocking: 'false', duration: 100 }),
      block('hideFloatingText', { floatingTextId: 'weather' }),
    ],
  ],
  [
    'an infinite floating text appears between two screens',
    [
      open('town/clock'),
      textBlock('floatingText', 'Day 3', { floatingTextId: 'date', infinite: 'true' }),
      open('town/map'),
    ],
  ],
  [
    'a scene without a picture is removed again',
    [scene('night'), scene('void'), block('destroyScene', { sceneId: 'void', waitForComplete: true })],
  ],
  [
    'no picture of the last scene of a clip can be loaded',
    [scene('night'), block('stageAnimation', { clipJson: JSON.stringify(roomThenVoid) })],
  ],
  [
    'no picture of the last scene of a clip can be loaded, and the player skips it from a standing scene',
    [
      textBlock('narration', 'Night.'),
      scene('night'),
      textBlock('narration', 'A clip.'),
      block('stageAnimation', { clipJson: JSON.stringify(roomThenVoid) }),
    ],
  ],
  [
    'a clip lets the camera see the characters in depth for a while',
    [
      block('camera', { offsetX: '10', targets: 'scene' }),
      show('ann', { cameraBound: true, cameraDistance: 2 }),
      show('bob', { cameraBound: true, cameraDistance: 3 }),
      block('stageAnimation', { clipJson: JSON.stringify(zoomOnSceneAtLast) }),
    ],
  ],
  ['the camera lets go in the middle of one', [...bobGlidesBack, block('camera', { zoom: '1', targets: 'scene' })]],
  [
    'a method asks for a fragment in the middle of a scene, where none may play',
    [
      block('performanceStart'),
      block('callExtensionFunction', { target: 'town/visit', paramsJson: '{"fragmentId":"aside"}' }),
      block('performanceEnd'),
    ],
  ],
  [
    'a character whom the replay has put on stage takes a position and then half a pose',
    [
      show('ann', { position: 'right' }),
      block('animateSprite', { targetId: 'ann', alpha: 1 }),
      show('ann', { position: 'left' }),
      pose('ann', { poseY: 40 }),
    ],
  ],
])('playing, skipping and loading agree when %s', { timeout: 60_000 }, (_, story) => {
  const blocks = [...story, block('systemMessage')].map((each, index) => ({ ...each, id: `b${index}` }))
  const aside = [{ ...block('curtain', { op: 'close' }), id: 'aside' }]
  const fragments = [
    { id: 'f0', blocks },
    { id: 'aside', blocks: aside },
  ]
  return expectPlayingSkippingAndLoadingToAgree({ seed: 1, chapters: [{ id: 'c0', fragments }] })
})

const annSpeaks = textBlock('dialogue', 'Hi.', { characterId: 'ann', position: 'right', showCharacter: true })

test.each([
  [
    'unbound while its focus is on the way',
    [
      block('portraitStyleRule', {
        focusMotionEnabled: true,
        focusMotionFollowMode: 'follow',
        focusMotionDuration: 2000,
      }),
      annSpeaks,
      block('showCharacter', { characterId: 'ann', position: 'right', cameraBound: false }),
      block('directCamera', { move: 2, duration: 0 }),
    ],
  ],
  [
    'bound to the real camera in the middle of a glide in depth',
    [
      block('portraitStyleRule', { performanceStateVersion: 1, stateCamera: 'real' }),
      block('showCharacter', { characterId: 'ann' }),
      block('updateCharacter', { characterId: 'ann', poseDepth: 2 }),
      block('conditionStart', { expression: 'true' }),
      block('showCharacter', { characterId: 'ann' }),
      textBlock('dialogue', 'Hi.', { characterId: 'bob', showCharacter: true }),
      block('conditionEnd'),
    ],
  ],
])('a character %s stands where a load puts it', { timeout: 60_000 }, (_, story) => {
  const blocks = [...story, block('systemMessage')].map((each, index) => ({ ...each, id: `b${index}` }))
  return expectPlayingSkippingAndLoadingToAgree({
    seed: 1,
    chapters: [{ id: 'c0', fragments: [{ id: 'f0', blocks }] }],
  })
})
