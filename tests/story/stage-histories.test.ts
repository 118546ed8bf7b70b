// @vitest-environment jsdom
import { block, cameraTag } from '@engine/testing/fixtures/blocks'
import { character, clipOf, track } from '@engine/testing/fixtures/clips'
import { textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { describe, test } from 'vitest'
import { expectPlayingSkippingAndLoadingToAgree } from './random/compare'

type Case = [name: string, story: ChapterBlock[]]

const figure = (characterId: string, props: BlockProps) => ({ characterId, expression: 'calm', ...props })
const show = (id: string, props: BlockProps = {}) => block('showCharacter', figure(id, props))
const bound = (id: string, props: BlockProps = {}) => show(id, { cameraBound: true, ...props })
const update = (id: string, props: BlockProps = {}) => block('updateCharacter', figure(id, props))
const pose = (id: string, props: BlockProps = {}) => update(id, { placementMode: 'custom', ...props })
const remove = (characterId: string, props: BlockProps = {}) => block('removeCharacter', { characterId, ...props })
const say = (id: string, props: BlockProps = {}) =>
  textBlock('dialogue', `${id} speaks.`, figure(id, { showCharacter: true, ...props }))
const animate = (targetId: string, props: BlockProps) => block('animateSprite', { targetId, duration: '200', ...props })
const clip = (...items: object[]) => block('stageAnimation', { clipJson: JSON.stringify(clipOf(...items)) })
const showScene = (sceneId: string) => block('scene', { sceneId, transitionMode: 'cut' })
const cameraState = (stateCamera: string, props: BlockProps = {}) =>
  block('portraitStyleRule', { performanceStateVersion: 1, stateCamera, ...props })

const ASK = block('systemMessage')
const PAN = block('camera', { offsetX: '120', zoom: '1', targets: 'scene,characters' })
const REAL = cameraState('real')
const FOCUS = block('portraitStyleRule', { focusMotionEnabled: true })
const FOLLOW = block('portraitStyleRule', {
  focusMotionEnabled: true,
  focusMotionFollowMode: 'follow',
  focusMotionDuration: 2000,
})
const DEFOCUS = block('portraitStyleRule', { focusMotionEnabled: true, focusMotionDefocusDistance: 1.5 })
const ZOOM_ANN = cameraTag('zoom', {
  zoom: '1.2',
  duration: '0',
  objectTargetsJson: JSON.stringify([character('ann')]),
})
const ANN_IS_FRAMED = [showScene('room'), REAL, say('bob', { position: 'right' }), say('ann', { position: 'left' })]
const GLIDE = { placementTransitionEnabled: true, placementTransitionBlocking: false }

function agree(_: string, story: ChapterBlock[]): Promise<void> {
  muteConsole('warn')
  const blocks = [...story, ASK].map((each, index) => ({ ...each, id: `b${index}` }))
  return expectPlayingSkippingAndLoadingToAgree({
    seed: 1,
    chapters: [{ id: 'c0', fragments: [{ id: 'f0', blocks }] }],
  })
}

describe('playing, skipping and loading agree', { timeout: 60_000 }, () => {
  test.each<Case>([
    [
      'goes away and comes back',
      [bound('ann'), animate('ann', { y: '400' }), update('ann', { position: 'left' }), bound('ann')],
    ],
    ['is in focus where the animation left it', [bound('ann'), animate('ann', { x: '30%' }), FOCUS, say('ann')]],
    [
      'is bound at another depth',
      [bound('ann', { cameraDistance: 2 }), animate('ann', { x: '30%' }), REAL, say('ann')],
    ],
    ['is faded and then styled', [show('ann'), animate('ann', { alpha: 0.5 }), FOCUS, say('bob'), say('ann')]],
    [
      'is scaled, shown again and posed',
      [show('ann'), clip(track(character('ann'), 'scaleY', { 300: 2 })), show('ann'), pose('ann', { poseX: 20 })],
    ],
  ])('when an animated character %s', agree)

  test.each<Case>([
    ['slides out', [...ANN_IS_FRAMED, remove('ann', { motionPreset: 'slide' })]],
    ['leaves the camera', [...ANN_IS_FRAMED, show('ann', { position: 'center', cameraBound: false })]],
    [
      'leaves in the middle of a glide',
      [...ANN_IS_FRAMED, pose('ann', { poseX: 70, poseScale: 80, ...GLIDE }), remove('ann')],
    ],
    [
      'leaves after an animation',
      [...ANN_IS_FRAMED, animate('ann', { y: '400' }), pose('ann', { poseX: 70 }), remove('ann')],
    ],
    ['leaves before an animation of another', [...ANN_IS_FRAMED, remove('ann'), animate('bob', { y: '400' })]],
    ['leaves and the scene changes', [...ANN_IS_FRAMED, remove('ann'), showScene('street')]],
    ['leaves and comes back', [...ANN_IS_FRAMED, remove('ann'), bound('ann', { position: 'center' })]],
    [
      'is followed by a speaker who is not bound',
      [...ANN_IS_FRAMED, show('cat', { cameraBound: false }), say('cat', { showCharacter: false })],
    ],
  ])("when the real camera's subject %s", agree)

  test.each<Case>([
    ['an empty pose binds a character under a pan', [PAN, show('ann'), REAL, pose('ann')]],
    [
      'a clip binds a character while the real camera is zoomed',
      [...ANN_IS_FRAMED, show('cat', { cameraBound: false }), clip(track(character('cat'), 'y', { 300: 500 }))],
    ],
    [
      'the real camera lists a character anew, who then speaks in the same place',
      [
        bound('cat', { cameraDistance: 2 }),
        bound('bob'),
        REAL,
        textBlock('narration', 'Later.'),
        update('bob', { expression: 'smile' }),
        say('cat'),
      ],
    ],
    [
      'a character changes while the real camera glides back to rest',
      [REAL, show('ann', { expression: 'smile' }), say('cat'), block('portraitStyleRule'), say('ann')],
    ],
    [
      'the focus turns to an unbound character during its entrance',
      [show('ann', { motionPreset: 'classic' }), FOCUS, say('ann', { showCharacter: false }), PAN],
    ],
    [
      'a character steps back past an unbound one while another is leaving',
      [
        bound('ann'),
        show('cat'),
        bound('bob'),
        remove('ann', { motionPreset: 'fade', motionWait: 'false' }),
        pose('bob', { poseDepth: 2, placementTransitionEnabled: false }),
      ],
    ],
    [
      'a character leaves the camera while it is losing the focus',
      [FOLLOW, say('bob'), say('ann'), ASK, say('bob'), show('ann', { cameraBound: false })],
    ],
    [
      'a character loses the focus and leaves the camera while the real one glides back to rest',
      [
        REAL,
        say('bob'),
        say('ann'),
        pose('bob', { poseDepth: 1.2 }),
        ASK,
        DEFOCUS,
        say('bob'),
        show('ann', { cameraBound: false }),
      ],
    ],
    [
      'the focus turns to an unbound character while it is following another',
      [show('ann'), FOLLOW, ASK, say('bob', { position: 'right' }), say('ann', { showCharacter: false })],
    ],
    [
      'an unbound character is shown again while it is losing the focus',
      [block('portraitStyleRule', { ...FOLLOW.props, ...DEFOCUS.props }), show('ann'), say('bob'), show('ann'), PAN],
    ],
    [
      'a skipped line turns the focus camera back while it is still zooming',
      [
        block('portraitStyleRule', {
          ...FOLLOW.props,
          focusMotionCameraZoom: 1.3,
          focusMotionNarrationCamera: 'center',
          focusMotionCharacterZoomMode: 'follow',
        }),
        say('ann'),
        textBlock('narration', 'Later.'),
      ],
    ],
    [
      'a tag zooms a character whose style the same line is changing',
      [
        show('ann'),
        block('portraitStyleRule', { transitionDuration: 2000 }),
        textBlock('narration', `${ZOOM_ANN}Look.`),
      ],
    ],
  ])('when %s', agree)
})
