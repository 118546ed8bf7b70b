// @vitest-environment jsdom
import { block, cameraTag } from '@engine/testing/fixtures/blocks'
import { CAMERA, character, clipOf, layer, scene, track } from '@engine/testing/fixtures/clips'
import { textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { describe, test } from 'vitest'
import { expectPlayingSkippingAndLoadingToAgree } from './random/compare'
import { oneChapter } from './random/project'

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
const unawaited = (motion: ChapterBlock) => ({ ...motion, props: { ...motion.props, waitForComplete: 'false' } })
const showScene = (sceneId: string, props: BlockProps = {}) =>
  block('scene', { sceneId, transitionMode: 'cut', ...props })
const narrate = (text: string) => textBlock('narration', text)
const open = (target: string) => block('showExtensionUI', { target, seekBehavior: 'restore' })
const float = (floatingTextId: string, text: string, props: BlockProps = { infinite: 'true' }) =>
  textBlock('floatingText', text, { floatingTextId, ...props })
const cameraState = (stateCamera: string, props: BlockProps = {}) =>
  block('portraitStyleRule', { performanceStateVersion: 1, stateCamera, ...props })
const staged = (cast: Record<string, string>, props: BlockProps = {}) =>
  cameraState('keep', { stateStaging: 'pair', stateStagingCast: JSON.stringify(cast), ...props })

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
const ZOOM_IN = cameraTag('in', { zoom: '1.5', duration: '200' })
const ANN_IS_FRAMED = [showScene('room'), REAL, say('bob', { position: 'right' }), say('ann', { position: 'left' })]
const GLIDE = { placementTransitionEnabled: true, placementTransitionBlocking: false }
const UNBOUND = { motionWait: 'true', cameraBound: false }
const BOB_GLIDES_BACK = [
  show('ann', UNBOUND),
  show('bob', UNBOUND),
  block('camera', { offsetX: '120' }),
  pose('bob', { poseDepth: 2, ...GLIDE }),
]
const WAIT = { waitForComplete: 'true' }
const AT_ONCE = { segmentStart: 0 }
const WALL_MOVES = block('animateSprite', {
  targetType: 'sceneLayer',
  sceneId: 'room',
  targetId: 'wall',
  x: '30%',
  duration: '200',
  ...AT_ONCE,
})
/** The last of its scenes has no picture that can be loaded. */
const ROOM_THEN_VOID = clip(
  { type: 'sceneCue', time: 100, sceneId: 'room', transitionDuration: 50 },
  { type: 'sceneCue', time: 200, sceneId: 'void', transitionDuration: 50 },
)
const ANN = character('ann')
const DESK = layer('room', 'desk')
const ZOOM_AND_PAN = unawaited(clip(track(CAMERA, 'zoom', { 1000: 1.5 }), track(CAMERA, 'offsetX', { 1000: 100 })))
const STREET_AND_RESET = { type: 'sceneCue', time: 300, sceneId: 'street', transitionDuration: 100, resetCamera: true }
const SKY_MOVES = block('animateSprite', { targetType: 'sceneLayer', sceneId: 'street', targetId: 'sky', x: '30%' })
const zoomSky = (duration = '0') =>
  unawaited(block('camera', { zoom: '1.2', duration, objectTargetsJson: JSON.stringify([layer('street', 'sky')]) }))
const ASIDE = [block('curtain', { op: 'close' })]

function agree(_: string, story: ChapterBlock[]): Promise<void> {
  muteConsole('warn')
  return expectPlayingSkippingAndLoadingToAgree(oneChapter([...story, ASK], ASIDE))
}

describe('playing, skipping and loading agree', () => {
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

  describe.each([true, false])('when a character (camera-bound: %s)', (cameraBound) => {
    const still = show('ann', { cameraBound, motionWait: 'true', position: 'left' })
    const enter = (motionPreset: string, props: BlockProps = {}) =>
      show('ann', { cameraBound, motionPreset, motionWait: 'false', motionDuration: 1000, ...props })
    const glide = update('ann', { position: 'right', ...GLIDE, placementTransitionDuration: 1000 })

    test.each<Case>([
      ['glides and an animation takes its place', [still, glide, animate('ann', { x: '960' })]],
      ['glides and an animation takes its height', [still, glide, animate('ann', { y: '400' })]],
      [
        'is animated while another animation moves it',
        [still, unawaited(animate('ann', { x: '900', alpha: 0.5, duration: '1000' })), animate('ann', { x: '100' })],
      ],
      [
        'is animated while a clip moves it',
        [
          still,
          unawaited(clip(track(ANN, 'x', { 1000: 900 }), track(ANN, 'alpha', { 1000: 0.5 }))),
          animate('ann', { x: '100' }),
        ],
      ],
      ['slides in and is animated', [enter('slide'), animate('ann', { y: '400', alpha: 0.5 })]],
      [
        'slides in and a clip moves it',
        [
          enter('slide'),
          clip(track(character('ann'), 'x', { 200: 300 }), track(character('ann'), 'alpha', { 200: 0.5 })),
        ],
      ],
      [
        'enters in the default way and is animated',
        [show('ann', { cameraBound }), animate('ann', { x: '960', alpha: 0.5 })],
      ],
      ['pops up and is scaled', [enter('pop'), animate('ann', { scaleX: 1.5, scaleY: 1.5 })]],
      ['pops up and a clip widens it', [enter('pop'), clip(track(character('ann'), 'width', { 200: 300 }))]],
      ['is wiped in, made transparent and styled', [enter('wipe'), animate('ann', { alpha: 0.5 }), FOCUS, say('bob')]],
      [
        'changes its style and is animated',
        [
          still,
          block('portraitStyleRule', { transitionDuration: 2000, stateSpeaking: 'set', performanceStateVersion: 1 }),
          say('bob'),
          animate('ann', { alpha: 0.5, scaleX: 1.5 }),
        ],
      ],
    ])('%s', agree)
  })

  test.each<Case>([
    ['slides out', [...ANN_IS_FRAMED, remove('ann', { motionPreset: 'slide' })]],
    ['leaves the camera', [...ANN_IS_FRAMED, show('ann', { position: 'center', cameraBound: false })]],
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
        narrate('Later.'),
        update('bob', { expression: 'smile' }),
        say('cat'),
      ],
    ],
    [
      'a clip binds a character under a pan while it glides',
      [
        PAN,
        show('ann', UNBOUND),
        update('ann', { position: 'left', ...GLIDE }),
        clip(track(character('ann', { assetPath: 'ann-calm.png' }), 'width', { 100: 300 })),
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
      'a camera binds a character during its entrance, and then the focus turns to it',
      [FOCUS, show('ann', { motionPreset: 'classic', motionWait: 'false' }), PAN, say('ann', { showCharacter: false })],
    ],
    [
      'the camera zooms while a reset is still giving it the characters back',
      [
        show('ann'),
        block('camera', { offsetX: '60', targets: 'scene' }),
        unawaited(block('resetCamera', { resetMode: 'animated', duration: '200' })),
        block('camera', { zoom: '1.2' }),
      ],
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
      'a character leaves the camera in the middle of a glide in depth and is bound again',
      [
        bound('bob', { motionWait: 'true' }),
        show('cat', UNBOUND),
        pose('bob', { poseDepth: 0.9, ...GLIDE, placementTransitionDuration: 1000 }),
        show('bob', UNBOUND),
        PAN,
      ],
    ],
    [
      'a character enters a performance just after the staging has moved another',
      [
        block('performanceStart'),
        bound('ann', { motionPreset: 'slide', motionWait: 'true', segmentStart: 300 }),
        staged({ near: 'ann', far: 'ann' }, AT_ONCE),
        bound('bob', AT_ONCE),
        block('performanceEnd'),
      ],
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
        narrate('Later.'),
      ],
    ],
    [
      'a clip binds a character while the focus camera is following another',
      [
        show('cat', UNBOUND),
        FOLLOW,
        narrate('Before.'),
        say('bob', { position: 'right' }),
        clip(track(character('cat'), 'y', { 100: 300 })),
      ],
    ],
    [
      'a tag zooms a character whose style the same line is changing',
      [show('ann'), block('portraitStyleRule', { transitionDuration: 2000 }), narrate(`${ZOOM_ANN}Look.`)],
    ],
    ['a character is unbound in the middle of a glide in depth', [...BOB_GLIDES_BACK, show('bob', UNBOUND)]],
    [
      'a character whom the replay has put on stage takes a position and then half a pose',
      [
        show('ann', { ...UNBOUND, position: 'right' }),
        block('animateSprite', { targetId: 'ann', alpha: 1 }),
        show('ann', { ...UNBOUND, position: 'left' }),
        pose('ann', { poseY: 40 }),
      ],
    ],
    [
      'a character is unbound while its focus is on the way',
      [
        FOLLOW,
        say('ann', { position: 'right' }),
        show('ann', { position: 'right', cameraBound: false }),
        block('camera', { offsetX: '40', zoom: '1.2', targets: 'scene', duration: '0' }),
      ],
    ],
    [
      'a character is bound to the real camera in the middle of a glide in depth',
      [
        REAL,
        show('ann'),
        update('ann', { poseDepth: 2 }),
        block('conditionStart', { expression: 'true' }),
        show('ann'),
        say('bob'),
        block('conditionEnd'),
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
        show('ann', UNBOUND),
        block('performanceStart'),
        animate('ann', { y: '400', alpha: 0.5 }),
        update('ann', { expression: 'smile', placementTransitionEnabled: false }),
        block('performanceEnd'),
      ],
    ],
    [
      'a character enters a scene just after a camera move that has to wait for the picture behind it',
      [
        block('performanceStart'),
        showScene('room', { resetCamera: true, ...AT_ONCE }),
        block('camera', { zoom: '1.5', duration: '400', ...AT_ONCE }),
        show('ann', AT_ONCE),
        block('performanceEnd'),
      ],
    ],
    [
      'a performance moves the camera just after the staging has taken a character from it',
      [
        block('performanceStart'),
        show('ann', AT_ONCE),
        staged({ near: 'cat', far: 'ann' }, AT_ONCE),
        block('camera', { zoom: '1.1', duration: '0', ...AT_ONCE }),
        block('performanceEnd'),
      ],
    ],
    [
      'somebody leaves the camera in a performance at the moment at which another steps forward',
      [
        bound('cat'),
        bound('bob'),
        block('performanceStart'),
        show('bob', { cameraBound: false, ...AT_ONCE }),
        pose('cat', { poseDepth: 0.5, ...AT_ONCE }),
        block('performanceEnd'),
      ],
    ],
    [
      'a speaker changes the expression in the middle of a line, after the camera has taken in another',
      [
        bound('bob'),
        show('cat', UNBOUND),
        block('performanceStart'),
        textBlock('narration', `The storm is still far ${ZOOM_IN}away.`),
        textBlock('dialogue', 'So they say.[expression=smile]', figure('bob', { showCharacter: true, ...AT_ONCE })),
        block('performanceEnd'),
      ],
    ],
    [
      'the camera is reset in a performance just after it has turned to the next speaker',
      [
        FOCUS,
        block('performanceStart'),
        say('bob', { position: 'right', segmentHold: 400 }),
        say('ann', { position: 'left' }),
        block('resetCamera', { resetMode: 'animated', duration: '200', ...AT_ONCE }),
        block('performanceEnd'),
      ],
    ],
    [
      'the camera moves between two tags of a line in a performance',
      [
        block('switchDialogueStyle', { textSpeed: 30 }),
        block('performanceStart'),
        textBlock('narration', `${ZOOM_IN}The storm is still far ${ZOOM_IN}away.`, { segmentHold: 3000 }),
        show('ann', { segmentStart: 300 }),
        block('camera', { zoom: '1.1', segmentStart: 400 }),
        block('performanceEnd'),
      ],
    ],
    [
      'a performance frames somebody who is away at the moment at which another speaks',
      [
        REAL,
        block('performanceStart'),
        showScene('room', { transitionMode: 'iris', ...AT_ONCE }),
        say('bob', { position: 'left', entryMotionPreset: 'slide', ...AT_ONCE }),
        block('camera', { shakeAmplitude: '8', shakeFrequency: '12', shakeDuration: '200', ...AT_ONCE }),
        block('camera', { realShot: 'true', realShotSubject: 'ann', realShotSize: '1.2' }),
        textBlock('narration', 'Nobody comes.'),
        block('performanceEnd'),
      ],
    ],
    [
      'a clip lets the camera see the characters in depth for a while',
      [
        block('camera', { offsetX: '10', targets: 'scene' }),
        bound('ann', { motionWait: 'true', cameraDistance: 2 }),
        bound('bob', { motionWait: 'true', cameraDistance: 3 }),
        clip(track(CAMERA, 'zoom', { 100: 1.3 }), { type: 'cameraPatch', time: 200, patch: { targets: ['scene'] } }),
      ],
    ],
    [
      'a loop behind the story binds a character that its own camera has scaled, beside a line that changes its style',
      [
        block('portraitStyleRule', {
          performanceStateVersion: 1,
          stateSpeaking: 'custom',
          narrationState: 'listening',
        }),
        say('ann'),
        block('camera', { zoom: '1.2', duration: '0', objectTargetsJson: JSON.stringify([ANN]) }),
        block('performanceStart', { segmentBackgroundLoop: true }),
        block('camera', { zoom: '1', duration: '0' }),
        block('performanceEnd'),
        narrate('Later.'),
      ],
    ],
  ])('when %s', agree)

  const STANDS_LEFT = show('ann', { position: 'left' })
  const SAYS_TWICE = [say('ann', { position: 'left' }), say('ann', { position: 'left' })]
  const WALKS = unawaited(animate('ann', { x: '70%' }))
  test.each<Case>([
    ['walks', [STANDS_LEFT, WALKS, ...SAYS_TWICE]],
    ['jumps', [STANDS_LEFT, unawaited(animate('ann', { x: '70%', duration: '' })), ...SAYS_TWICE]],
    ['grows', [STANDS_LEFT, unawaited(animate('ann', { scaleX: '5' })), ...SAYS_TWICE]],
    ['has walked while the story waited', [STANDS_LEFT, WALKS, animate('ann', { y: '400', ...WAIT }), ...SAYS_TWICE]],
  ])('when a figure %s and her next lines name her old place', agree)

  test.each<Case>([
    [
      'begins together with the scene in a performance',
      [
        block('performanceStart'),
        showScene('room', { transitionMode: 'fade-to-white', ...AT_ONCE }),
        WALL_MOVES,
        block('performanceEnd'),
      ],
    ],
    [
      'follows a scene that nobody waits for',
      [showScene('room', { transitionMode: 'iris', waitForComplete: 'false' }), WALL_MOVES],
    ],
  ])("when the animation of a scene's layer %s", agree)

  const fadeToStreet = showScene('street', { transitionMode: 'fade-to-black', waitForComplete: 'false' })
  test.each<Case>([
    ['is shown anew in another size', [showScene('street', { displayType: 'stretch' }), fadeToStreet, zoomSky()]],
    ['is still on its way', [showScene('room'), fadeToStreet, zoomSky()]],
    ['is still on its way when the player skips', [fadeToStreet, narrate('Dusk.'), zoomSky()]],
    ['is on its way and then shown anew', [fadeToStreet, zoomSky('2000'), fadeToStreet]],
  ])('when a camera block zooms a layer of a scene that %s', agree)

  test.each<Case>([
    [
      'is removed again',
      [showScene('night', WAIT), showScene('void', WAIT), block('destroyScene', { sceneId: 'void', ...WAIT })],
    ],
    ['ends a clip', [showScene('night', WAIT), ROOM_THEN_VOID]],
    [
      'ends a clip that the player skips from a standing scene',
      [narrate('Night.'), showScene('night', WAIT), narrate('A clip.'), ROOM_THEN_VOID],
    ],
  ])('when a scene without a picture %s', agree)

  const weather = (props: BlockProps = {}) =>
    block('particle', { effectId: 'rain', textureUri: 'drop.png', optionsJson: '{ "count": 2 }', ...props })
  const film = (props: BlockProps = {}) => block('video', { videoId: 'rain', uri: 'rain.webm', loop: 'true', ...props })
  const stopFilm = block('stopVideo', { videoId: 'rain' })

  test.each<Case>([
    ['a video, which is stopped before the particles come', [film(), stopFilm, weather()]],
    ['a video, and the particles are hidden', [weather(), film(), weather({ mode: 'hide' })]],
    ['a video, and both are taken away', [film(), weather(), stopFilm, stopFilm]],
    ['a film that has ended, and the video is stopped', [weather(), film({ loop: 'false' }), stopFilm]],
    [
      'a video, which is stopped in a performance at the moment at which they come',
      [
        film(),
        block('performanceStart'),
        weather(AT_ONCE),
        { ...stopFilm, props: { ...stopFilm.props, ...AT_ONCE } },
        block('performanceEnd'),
      ],
    ],
    [
      'a video, and are hidden in a performance at the moment at which it changes',
      [
        block('performanceStart'),
        film(AT_ONCE),
        film({ layer: 'foreground', ...AT_ONCE }),
        weather({ mode: 'hide', ...AT_ONCE }),
        block('performanceEnd'),
      ],
    ],
  ])('when particles share the id of %s', agree)

  test.each<Case>([
    [
      'a sound of a clip takes the place of the music',
      [
        block('sound', { soundType: 'BGM', loop: 'true', uri: 'calm.ogg' }),
        clip({ type: 'audioCue', time: 100, duration: 300, soundType: 'BGM', soundId: 'bgm', uri: 'alarm.ogg' }),
      ],
    ],
    ['a page follows a line', [narrate('Before.'), textBlock('storyParagraph', 'A page.')]],
    [
      'a speaker with a box style of their own follows a switch of styles',
      [
        block('switchDialogueStyle', { source: 'user', targetId: 'letter' }),
        textBlock('dialogue', 'Hi.', { characterId: 'cat' }),
      ],
    ],
    [
      'a layered speaker goes on after another and keeps her face',
      [say('dot', { expression: 'smile' }), say('ann'), say('dot', { expression: undefined })],
    ],
    [
      'a text floats by at the moment at which a line has to wait for the one before it',
      [
        block('performanceStart'),
        textBlock('narration', 'One.', { segmentHold: 400 }),
        textBlock('narration', 'Two.', { segmentHold: 400 }),
        float('place', 'The harbour', { recordHistory: 'true', duration: '100', ...AT_ONCE }),
        block('performanceEnd'),
      ],
    ],
    [
      'a text floats by while a page is read',
      [
        block('performanceStart'),
        textBlock('storyParagraph', 'One.', { segmentHold: 400 }),
        float('place', 'The harbour', { recordHistory: 'true', duration: '100', ...AT_ONCE }),
        textBlock('storyParagraph', 'Two.', { segmentHold: 400 }),
        block('performanceEnd'),
      ],
    ],
    [
      'a camera under a pan binds a posed figure in the middle of a clip and an animation',
      [
        block('camera', { offsetX: '60', targets: 'scene', duration: '0' }),
        pose('bob', { poseX: 20, poseScale: 80, cameraBound: false }),
        pose('ann', { poseX: 70, poseScale: 80, cameraBound: false }),
        unawaited(clip(track(character('bob'), 'scaleX', { 300: 4 }), track(character('bob'), 'x', { 300: 500 }))),
        unawaited(animate('ann', { x: '50%', scaleX: '5' })),
        block('camera', { zoom: '1.2', targets: 'scene,characters', duration: '0' }),
      ],
    ],
    [
      'a clip binds a character to a camera that is on its way back to rest',
      [
        block('camera', { offsetY: '40', zoom: '1.2', targets: 'characters' }),
        show('cat', UNBOUND),
        unawaited(block('resetCamera', { resetMode: 'animated', duration: '200' })),
        unawaited(clip(track(character('cat'), 'y', { 100: 300 }))),
      ],
    ],
    [
      'a clip zooms a scene that still stands because the next one has no picture',
      [showScene('street'), showScene('void'), clip(track(scene('street'), 'scaleX', { 0: 1.5 }))],
    ],
    [
      'a clip moves a layer of a scene that stays because the next one, at its end, has no picture',
      [
        clip(
          track(layer('room', 'wall'), 'x', { 250: 300 }),
          { type: 'sceneCue', time: 0, sceneId: 'room' },
          { type: 'sceneCue', time: 1000, sceneId: 'void' },
        ),
      ],
    ],
    [
      'a scene is removed while the next one turns out to have no picture',
      [
        showScene('night', WAIT),
        showScene('void', { transitionMode: 'fade-to-white', resetCamera: true, waitForComplete: 'false' }),
        block('destroyScene', { sceneId: 'night', ...WAIT }),
      ],
    ],
    [
      'a scene comes between two that have no picture',
      ['void', 'night', 'void'].map((sceneId) =>
        showScene(sceneId, { transitionMode: 'fade-to-white', waitForComplete: 'false' }),
      ),
    ],
    [
      'a clip binds a character to a camera that it then resets',
      [PAN, show('ann', UNBOUND), clip(track(ANN, 'y', { 100: 300 }), STREET_AND_RESET)],
    ],
    [
      'a clip zooms a scene that has no picture',
      [showScene('street'), showScene('void'), clip(track(scene('void'), 'scaleX', { 0: 1.5 }))],
    ],
    [
      'a clip zooms a scene that it shows for a moment only',
      [
        clip(
          track([scene('street'), scene('night')], 'scaleX', { 0: 2, 150: 1.5 }),
          { type: 'sceneCue', time: 0, sceneId: 'night', transitionDuration: 50 },
          { type: 'sceneCue', time: 300, sceneId: 'room', transitionDuration: 50 },
        ),
      ],
    ],
    [
      'a clip zooms a scene whose place another takes at once',
      [
        clip(
          track(scene('room'), 'scaleX', { 0: 2 }),
          { type: 'sceneCue', time: 300, sceneId: 'room' },
          { type: 'sceneCue', time: 300, sceneId: 'street' },
        ),
      ],
    ],
    [
      'a clip moves a layer of the scene that it shows anew',
      [showScene('room'), clip(track(DESK, 'y', { 0: -100 }), { type: 'sceneCue', time: 100, sceneId: 'room' })],
    ],
    [
      'a performance asks for a statistic',
      [
        block('setver', { key: 'a', aLit: '2' }),
        narrate('Before.'),
        block('performanceStart'),
        block('steamAction', { action: 'stat.get', name: 'letters', resultVariable: 'a' }),
        textBlock('narration', 'One.', { segmentHold: 400 }),
        block('performanceEnd'),
      ],
    ],
    [
      'a screen is hidden and shown again in front of another',
      [open('town/map'), open('town/clock'), block('hideExtensionUI', { target: 'town/map' }), open('town/map')],
    ],
    [
      'an infinite floating text appears between two screens',
      [open('town/clock'), float('date', 'Day 3'), open('town/map')],
    ],
    [
      'floating texts without an end are replaced and hidden',
      [
        float('date', 'Day 3'),
        float('weather', 'Rain'),
        float('place', 'Home'),
        float('date', 'Day 4'),
        float('place', 'Away', { blocking: 'false', duration: 100 }),
        block('hideFloatingText', { floatingTextId: 'weather' }),
      ],
    ],
    [
      'a method asks for a fragment in the middle of a scene, where none may play',
      [
        block('performanceStart'),
        block('callExtensionFunction', { target: 'town/visit', paramsJson: '{"fragmentId":"called"}' }),
        block('performanceEnd'),
      ],
    ],
  ])('when %s', agree)

  test.each<Case>([
    ['another moves the camera', [ZOOM_AND_PAN, clip(track(CAMERA, 'zoom', { 300: 2 }))]],
    ['another frames the scene alone', [ZOOM_AND_PAN, clip(track(scene('room'), 'x', { 300: 2 }))]],
    [
      'another changes the scene too',
      [unawaited(clip(STREET_AND_RESET)), clip({ ...STREET_AND_RESET, sceneId: 'night' })],
    ],
    ['the camera moves on after its reset', [PAN, unawaited(clip(STREET_AND_RESET)), block('camera', { zoom: '2' })]],
    ['the scene that it moves comes anew', [unawaited(clip(track(DESK, 'x', { 1000: 200 }))), showScene('room')]],
    ['the scene changes before it does that itself', [PAN, unawaited(clip(STREET_AND_RESET)), showScene('night')]],
    [
      'the scene that it still has to bring is taken away',
      [unawaited(clip(STREET_AND_RESET)), block('destroyScene', { sceneId: 'street' })],
    ],
    [
      'another moves the scene that it still has to bring',
      [unawaited(clip(STREET_AND_RESET)), clip(track(scene('street'), 'x', { 300: 50 }))],
    ],
    [
      'a figure is bound to the camera on its way',
      [ZOOM_AND_PAN, show('cat', { cameraBound: false }), bound('cat', { position: undefined })],
    ],
  ])('when a clip is playing and %s', (name, story) => agree(name, [showScene('room'), show('bob'), ...story]))

  const vignette = JSON.stringify({ duration: 200, tracks: [track(ANN, 'vignetteIntensity', { 150: 0.5 })] })
  const LENS = block('stageAnimation', { clipJson: vignette })

  test.each<Case>([
    [
      'a clip comes too late for its scene, and the one after that has no picture',
      [unawaited(clip(STREET_AND_RESET)), showScene('room'), showScene('void', { waitForComplete: 'false' })],
    ],
    [
      'the scene is removed that a clip shows in place of one without a picture',
      [unawaited(clip(STREET_AND_RESET)), showScene('void'), block('destroyScene', { sceneId: 'street' })],
    ],
  ])('when %s', agree)

  test.each<Case>([
    ['adds a lens', [LENS]],
    ['adds a lens that is skipped', [narrate('Skip.'), LENS]],
    ['moves a layer of its next scene and is skipped', [narrate('Skip.'), SKY_MOVES]],
  ])('when a clip has yet to change the scene and another block %s', (name, story) =>
    agree(name, [show('ann'), unawaited(clip(STREET_AND_RESET)), ...story]),
  )

  test.each<[string, ChapterBlock[], ChapterBlock]>([
    ['moves a layer that a clip still has to bring', [unawaited(clip(STREET_AND_RESET))], SKY_MOVES],
    ['shows a scene before a clip does', [unawaited(clip(STREET_AND_RESET))], showScene('room')],
    [
      'shows a character whom a clip is moving',
      [show('ann'), unawaited(clip(track(ANN, 'x', { 1000: 300 })))],
      show('ann', { position: 'left' }),
    ],
    [
      'shows a character whom an animation is moving',
      [bound('ann'), unawaited(animate('ann', { x: '900', duration: '1000' }))],
      show('ann', { position: 'left' }),
    ],
  ])('when a performance that is skipped %s', (name, before, child) =>
    agree(name, [...before, narrate('Skip.'), block('performanceStart'), child, block('performanceEnd')]),
  )

  test('when a replay puts a character on stage before the focus turns to it', () => {
    muteConsole('warn')
    const call = block('callFragment', { fragmentId: 'called' })
    const mask = block('stageMask', { maskId: 'spot', mode: 'clip', scope: 'characters', shape: 'ellipse' })
    const focused = { stateCamera: 'spatial' }
    const rules = [staged({ near: 'ann', far: 'bob' }, focused), staged({ near: 'ann', far: 'cat' })]
    const story = [show('ann', { ...UNBOUND, position: 'left' }), call, call, ASK]
    return expectPlayingSkippingAndLoadingToAgree(oneChapter(story, [mask, ...rules, say('ann')]))
  })

  test('when a line before a question moves the characters and turns a face', () => {
    muteConsole('warn')
    const zoom = cameraTag('in', { zoom: '1.5', targets: 'characters', duration: '200' })
    const line = textBlock('dialogue', `${zoom}No.[expression=smile]`, figure('ann', { showCharacter: true }))
    return expectPlayingSkippingAndLoadingToAgree(oneChapter([line, ASK]))
  })

  test('when a figure whose faces differ in height gets a place of its own after a turn', () => {
    muteConsole('warn')
    const line = textBlock('dialogue', 'No.[expression=smile]', figure('bob', { showCharacter: true }))
    return expectPlayingSkippingAndLoadingToAgree(
      oneChapter([line, narrate('He waits.'), pose('bob', { poseX: 20 }), ASK]),
    )
  })

  test('when the camera lets go of the characters while the speaker is still coming back', () => {
    muteConsole('warn')
    const rule = {
      focusMotionEnabled: true,
      portraitMotionSemanticsVersion: 2,
      transitionBlocking: false,
      entryMotionWait: true,
    }
    const story = [
      block('portraitStyleRule', rule),
      PAN,
      narrate('Before.'),
      say('bob', { position: 'left' }),
      block('callFragment', { fragmentId: 'called' }),
      say('bob', { position: 'right' }),
      block('camera', { zoom: '1', targets: 'scene' }),
      ASK,
    ]
    return expectPlayingSkippingAndLoadingToAgree(oneChapter(story, [remove('bob')]))
  })

  test('when a line styles and scales a figure that only an extension has brought on stage', () => {
    muteConsole('warn')
    const story = [
      block('callExtensionFunction', { target: 'town/visit', paramsJson: '{"fragmentId":"called"}' }),
      cameraState('keep', { stateSpeaking: 'custom', narrationState: 'listening' }),
      block('if', { expression: 'a == 0', thenFragmentId: 'main' }),
      narrate(`${ZOOM_ANN}Look.`),
      say('bob'),
    ]
    return expectPlayingSkippingAndLoadingToAgree(oneChapter([...story, ASK], [show('ann')]))
  })
})
