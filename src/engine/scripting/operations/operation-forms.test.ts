import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { type Answers, createRecordingEngine, type RecordedCall } from '@engine/testing/rigs/recording-engine'
import type { ParticleEffectOptions } from '@engine/types/effects'
import { QEVObjectType } from '@engine/types/kinds'
import type { OPNode } from '@engine/types/operation'
import type { LoadingStrategy } from '@engine/types/scripting'
import { describe, expect, test } from 'vitest'
import { OPChangeCharacter, OPUpdateCharacter } from './character/change-character'
import { OPSetCharacterFocus, OPSetCharacterStyle, OPSetCharacterVisibility } from './character/character-presentation'
import { OPDestroyCharacter } from './character/destroy-character'
import { OPCurtain } from './effect/curtain'
import { OPDestroyParticles, OPShowParticles } from './effect/particles'
import { OPHideStageMask, OPShowStageMask } from './effect/stage-mask'
import { OPAddVideo, OPRemoveVideo } from './effect/video'
import { OPCustomExtension } from './extension/custom-extension'
import { OPOpenExternalUrl } from './extension/open-external-url'
import { OPSteamAction, OPUnlockSteamAchievement } from './extension/steam'
import { OPEnterAutoPlay, OPExitAutoPlay } from './flow/auto-play'
import { OPEndChapter } from './flow/end-chapter'
import { OPLoadingStrategy } from './flow/loading-strategy'
import { OPReturnToEntry } from './flow/return-to-entry'
import { OPAdjustVolume } from './sound/adjust-volume'
import { MIN_LOADING_SOUND_FADE_IN_DURATION, OPPlaySound } from './sound/play-sound'
import { OPStopSound } from './sound/stop-sound'
import { OPAddScene } from './stage/add-scene'
import { OPAnimateSprite } from './stage/animate-sprite'
import { OPChangeScene } from './stage/change-scene'
import { OPDestroyDialogue } from './stage/destroy-dialogue'
import { OPDestroyScene } from './stage/destroy-scene'
import { OPAdvanceParagraph, OPHideParagraph } from './stage/paragraph-control'
import { OPResetCamera } from './stage/reset-camera'
import { OPSetStageBreath } from './stage/set-stage-breath'
import { OPHideUI } from './ui/hide-ui'
import { OPShowUI } from './ui/show-ui'

interface Forms {
  node: OPNode
  answers?: Answers
  live: RecordedCall[]
  replay: RecordedCall[]
  /** As the replay, unless given. */
  skip?: RecordedCall[] | 'live'
}

const having = (members: object) => expect.objectContaining(members)
const deferred = { deferMaterialization: true }
const untilRunIsOver = { signal: expect.any(AbortSignal) }
const still = { enabled: false, duration: 0 }
const scene = { sceneId: 'hall', layers: [{ id: 'back', uri: 'hall.png' }] }
const toDirector: RecordedCall = ['director.applyScene', 'hall', [{ id: 'back', assetPath: 'hall.png', distance: 1 }]]
const cameraLetGo: RecordedCall[] = [
  ['animation.invalidateStageAnimationPreviewForExternalCameraAuthor'],
  ['character.completePortraitFocusAnimations'],
  ['character.releasePortraitFocusCameraOwnership'],
]
const mia = { id: 'mia', uri: 'mia.png' }
const crossfade = { expressionTransition: { durationMs: 200 } }
const glide = {
  placementTransition: { enabled: true, durationMs: 300, easing: 'linear', waitForComplete: false },
} as const
const music = { type: 'BGM', id: 'bgm', uri: 'theme.ogg', fadeDuration: 90 } as const
const door = { type: 'SE', id: 'se', uri: 'door.ogg' } as const
const quieter = { scope: 'type', type: 'BGM', id: '', volume: 0.5, fadeDuration: 400 } as const
const videoLook = { loop: true, muted: true, alpha: 1, mode: 'normal', layer: 'background', cameraBound: false }
const snow = fake<ParticleEffectOptions>()
const strategy: LoadingStrategy = { mode: 'auto', lookahead: 20, execution: 'wait', delayMs: 0, resources: [] }

const CASES: Record<string, Forms> = {
  'a scene change with a display method': {
    node: new OPChangeScene({
      ...scene,
      on_display_method: { extensionBlockType: ' shell/unlock ', params: { cg: 1 } },
    }),
    live: [
      toDirector,
      ['scene.changeScene', having(scene)],
      ['methods.runIfAvailable', 'shell/unlock', { scene: 'hall', cg: 1 }, 'run'],
    ],
    replay: [toDirector, ['scene.changeScene', having({ animated: false }), deferred]],
  },
  'a scene change that resets the camera, with a seek transaction open': {
    node: new OPChangeScene({ ...scene, reset_camera: true }),
    answers: { 'scene.isSeekSceneTransactionActive': true },
    live: [toDirector, ...cameraLetGo, ['director.resetCamera'], ['scene.changeScene', having(scene)]],
    replay: [...cameraLetGo, ['director.resetCamera'], ['scene.changeScene', having({ animated: false }), deferred]],
  },
  'an added scene': {
    node: new OPAddScene(scene),
    live: [['scene.addScene', scene]],
    replay: [['scene.addScene', { ...scene, animated: false }, deferred]],
  },
  'a destroyed scene': {
    node: new OPDestroyScene({ sceneId: 'hall' }),
    live: [['scene.destroyScene', { sceneId: 'hall' }, true]],
    replay: [['scene.destroyScene', { sceneId: 'hall' }, false, deferred]],
  },
  'all scenes destroyed': {
    node: new OPDestroyScene({ sceneId: 'all' }),
    live: [['scene.destroyAllScenes']],
    replay: [['scene.destroyAllScenes', deferred]],
  },
  'an animated camera reset': {
    node: new OPResetCamera({ resetMode: 'animated', duration: 600 }),
    live: [...cameraLetGo, ['director.resetCamera', having({ duration: 600, easing: 'linear' })]],
    replay: [...cameraLetGo, ['director.resetCamera']],
  },
  'stage breath told that nobody speaks': {
    node: new OPSetStageBreath({ speaking: false }),
    live: [['breath.setSpeaking', false, false]],
    replay: [['breath.setSpeaking', false, true]],
  },
  'a looping sprite animation': {
    node: new OPAnimateSprite('mia', QEVObjectType.Character, { loop: 3, frames: [{ duration: 80, properties: {} }] }),
    live: [['animation.animate', 'mia', having({ loop: 3 }), { loop: 3, waitForComplete: false }, 1]],
    replay: [
      ['animation.animate', 'mia', { loop: 0, frames: [{ duration: 0, properties: {} }] }, having({ loop: 0 }), 1],
    ],
  },
  'a closed dialogue box': {
    node: new OPDestroyDialogue({ animated: true }),
    live: [['dialogue.destroyDialogue', true]],
    replay: [['dialogue.destroyDialogue', false]],
  },
  'a hidden paragraph': {
    node: new OPHideParagraph({ completeTyping: true }),
    live: [['paragraph.destroyParagraph', true, { completeTyping: true }]],
    replay: [['paragraph.destroyParagraph', false, { completeTyping: true }]],
  },
  'the next paragraph of a group on screen': {
    node: new OPAdvanceParagraph({ groupId: 'g', index: 2 }),
    answers: { 'paragraph.hasTimedParagraphGroup': true },
    live: [['paragraph.advanceTimedParagraph', 'g', 2]],
    replay: [['paragraph.advanceTimedParagraph', 'g', 2, 'instant']],
  },
  'the next paragraph of a group that has gone': {
    node: new OPAdvanceParagraph({ groupId: 'g', index: 2 }),
    live: [['paragraph.advanceTimedParagraph', 'g', 2]],
    replay: [],
  },
  'a shown character': {
    node: new OPChangeCharacter({ ...mia, ...crossfade, ...glide }),
    live: [['character.showCharacter', { ...mia, ...crossfade }]],
    replay: [['character.showCharacter', { ...mia, animated: false }, undefined, deferred]],
  },
  'an updated character': {
    node: new OPUpdateCharacter({ ...mia, ...glide, replayEntryMotion: true }),
    live: [['character.updateCharacter', { ...mia, ...glide, replayEntryMotion: true }]],
    replay: [['character.updateCharacter', { ...mia, animated: false, replayEntryMotion: false }, deferred]],
  },
  'removed characters': {
    node: new OPDestroyCharacter({ targets: [{ id: 'mia', animated: true }] }),
    live: [['character.destroyCharacter', { targets: [{ id: 'mia', animated: true }] }]],
    replay: [['character.destroyCharacter', { animated: false, targets: [{ id: 'mia', animated: false }] }]],
  },
  'a focus that moves the camera': {
    node: new OPSetCharacterFocus({ characterIds: ['mia'], cameraMotion: 'focus' }),
    live: [['character.setCharacterFocus', { characterIds: ['mia'], cameraMotion: 'focus' }]],
    replay: [['character.setCharacterFocus', having({ transition: still })]],
  },
  'a focus that leaves the camera': {
    node: new OPSetCharacterFocus({ characterIds: ['mia'] }),
    live: [['character.setCharacterFocus', { characterIds: ['mia'] }]],
    replay: [['character.setCharacterFocus', having({ transition: still })]],
  },
  'a character style': {
    node: new OPSetCharacterStyle({ characterIds: ['mia'], style: {}, transition: { duration: 200 } }),
    live: [['character.setCharacterStyle', having({ transition: { duration: 200 } })]],
    replay: [['character.setCharacterStyle', having({ transition: still })]],
  },
  'a figure made visible': {
    node: new OPSetCharacterVisibility({ id: 'mia', visible: true }),
    live: [['character.setCharacterVisibility', { id: 'mia', visible: true }]],
    replay: [['character.setCharacterVisibility', { id: 'mia', visible: true }, deferred]],
  },
  'music with a play method, outside a seek': {
    node: new OPPlaySound({ ...music, on_play_method: { extensionBlockType: 'shell/unlock', params: {} } }),
    live: [
      ['sound.loadTrack', having(music)],
      ['sound.play', 'BGM', 'bgm', 90],
      ['methods.runIfAvailable', 'shell/unlock', {}, 'run'],
    ],
    replay: [
      ['sound.recordSeekSoundPlay', having(music), { fadeDuration: MIN_LOADING_SOUND_FADE_IN_DURATION }],
      ['sound.loadTrack', having(music)],
      ['sound.play', 'BGM', 'bgm', MIN_LOADING_SOUND_FADE_IN_DURATION],
    ],
  },
  'a looping effect that a seek records': {
    node: new OPPlaySound({ ...door, loop: true, skipIfSame: true }),
    answers: { 'sound.recordSeekSoundPlay': true },
    live: [
      ['sound.loadTrack', having(door)],
      ['sound.play', 'SE', 'se', undefined, undefined, { skipIfSame: true }],
    ],
    replay: [['sound.recordSeekSoundPlay', having(door), having({ skipIfSame: true })]],
  },
  'an effect that sounds once': {
    node: new OPPlaySound(door),
    live: [
      ['sound.loadTrack', door],
      ['sound.play', 'SE', 'se'],
    ],
    replay: [
      ['sound.recordSeekSoundPlay', door],
      ['sound.loadTrack', door],
    ],
  },
  'a volume change': {
    node: new OPAdjustVolume(quieter),
    live: [['sound.adjustStoryVolume', quieter]],
    replay: [
      ['sound.recordSeekSoundVolume', quieter],
      ['sound.adjustStoryVolume', { ...quieter, fadeDuration: 0 }],
    ],
  },
  'a stopped sound': {
    node: new OPStopSound(music),
    live: [['sound.stop', 'BGM', 'bgm', 90]],
    replay: [
      ['sound.recordSeekSoundStop', 'BGM', 'bgm'],
      ['sound.stop', 'BGM', 'bgm', 0],
    ],
  },
  'a paused sound that a seek records': {
    node: new OPStopSound({ ...music, action: 'pause' }),
    answers: { 'sound.recordSeekSoundControl': true },
    live: [['sound.pause', 'BGM', 'bgm']],
    replay: [['sound.recordSeekSoundControl', 'BGM', 'bgm', 'pause']],
  },
  'a looping video': {
    node: new OPAddVideo({ id: 'v', uri: 'v.mp4', fadeInDuration: 50 }),
    live: [['effect.createMixVideoEffect', 'v', 'v.mp4', having({ ...videoLook, fadeInDuration: 50 })]],
    replay: [
      ['effect.recordSeekVideoShow', 'v', 'v.mp4', videoLook],
      [
        'effect.createMixVideoEffect',
        'v',
        'v.mp4',
        { ...videoLook, waitForFinished: false, signal: expect.any(AbortSignal) },
      ],
    ],
  },
  'a one-shot video': {
    node: new OPAddVideo({ id: 'v', uri: 'v.mp4', loop: false }),
    live: [['effect.createMixVideoEffect', 'v', 'v.mp4', having({ loop: false })]],
    replay: [['effect.passOverMixVideo', 'v']],
  },
  'a one-shot video while a save is restored': {
    node: new OPAddVideo({ id: 'v', uri: 'v.mp4', loop: false }),
    answers: { 'script.getActiveSeekPurpose': 'archive-restore', 'effect.recordSeekVideoShow': true },
    live: [['effect.createMixVideoEffect', 'v', 'v.mp4', having({ loop: false })]],
    replay: [['effect.recordSeekVideoShow', 'v', 'v.mp4', having({ loop: false })]],
  },
  'all videos removed': {
    node: new OPRemoveVideo({ id: 'all', fadeOutDuration: 70 }),
    live: [['effect.destroyAllMixVideoEffects', 70]],
    replay: [
      ['effect.recordSeekVideoDestroy', 'all'],
      ['effect.destroyAllMixVideoEffects', 0],
    ],
  },
  'a closing curtain': {
    node: new OPCurtain('close', { duration: 300 }),
    live: [['curtain.start', { duration: 300 }]],
    replay: [['curtain.start', { duration: 0 }]],
  },
  'an opening curtain': {
    node: new OPCurtain('open', { duration: 300 }),
    live: [['curtain.close', { duration: 300 }]],
    replay: [['curtain.close', { duration: 0 }]],
  },
  'a shown mask': {
    node: new OPShowStageMask(fake({ id: 'm', enterDuration: 250 })),
    live: [['mask.showMask', having({ id: 'm' }), 250]],
    replay: [['mask.showMask', having({ id: 'm' }), 0]],
  },
  'a hidden mask': {
    node: new OPHideStageMask({ id: 'm', exitDuration: 250 }),
    live: [['mask.hideMask', 'm', 250]],
    replay: [['mask.hideMask', 'm', 0]],
  },
  particles: {
    node: new OPShowParticles({ id: 'p', texture_uri: 'flake.png', options: snow, duration: 800 }),
    answers: { 'effect.createParticleEffect': async () => {} },
    live: [['effect.createParticleEffect', 'p', 'flake.png', expect.anything(), 800, {}]],
    replay: [
      ['effect.recordSeekParticleShow', 'p', 'flake.png', expect.anything()],
      ['effect.createParticleEffect', 'p', 'flake.png', expect.anything(), 1, {}],
    ],
  },
  'all particles destroyed': {
    node: new OPDestroyParticles({ id: '', duration: 800 }),
    live: [['effect.destroyAllParticleEffects', 800]],
    replay: [['effect.recordSeekParticleDestroy'], ['effect.destroyAllParticleEffects', 0]],
  },
  'a screen that seeks pass by': {
    node: new OPShowUI({ extensionId: 'town/map', layer: 'top' }),
    answers: { 'screens.open': Promise.resolve() },
    live: [['screens.open', 'town/map', {}, { layer: 'top' }, false, untilRunIsOver]],
    replay: [],
  },
  'a lasting screen outside a seek': {
    node: new OPShowUI({ extensionId: 'town/hud', seekBehavior: 'restore' }),
    answers: { 'screens.open': Promise.resolve() },
    live: [['screens.open', 'town/hud', {}, {}, false, untilRunIsOver]],
    replay: [
      ['script.registerSeekDeferredTransaction', expect.any(String), expect.anything()],
      ['screens.open', 'town/hud', {}, {}, false, untilRunIsOver],
    ],
  },
  'the screen of a slot hidden outside a seek': {
    node: new OPHideUI({ extensionId: 'slot:internal.system.toolbar' }),
    answers: { 'slots.getBinding': 'town/bar', 'ui.isUIOpened': true },
    live: [['screens.close', 'town/bar']],
    replay: [
      ['script.registerSeekDeferredTransaction', expect.any(String), expect.anything()],
      ['ui.closeUI', 'town/bar', true],
    ],
  },
  'an extension method': {
    node: new OPCustomExtension({ extensionBlockType: 'town/pay', params: { sum: { kind: 'var', ref: 'gold' } } }),
    answers: { 'variable.getValue': 7 },
    live: [['methods.run', 'town/pay', { sum: 7 }, 'run']],
    replay: [['methods.run', 'town/pay', { sum: 7 }, 'runImmediately']],
    skip: [['methods.run', 'town/pay', { sum: 7 }, 'skip']],
  },
  'a web address': {
    node: new OPOpenExternalUrl({ url: 'https://example.org' }),
    live: [['browser.openExternal', 'https://example.org']],
    replay: [],
  },
  'an achievement': {
    node: new OPUnlockSteamAchievement({ apiName: ' FIRST ' }),
    live: [['steam.unlockAchievement', 'FIRST']],
    replay: [],
    skip: 'live',
  },
  'a statistic read from Steam': {
    node: new OPSteamAction({ action: 'stat.get', name: 'wins', resultVariable: 'n' }),
    answers: { 'steam.request': { status: 'ok', data: 4 } },
    live: [
      ['steam.request', { type: 'stat.get', name: 'wins' }],
      ['variable.setValue', 'n', 4],
    ],
    replay: [],
    skip: 'live',
  },
  'the end of the last chapter': {
    node: new OPEndChapter(),
    live: [['script.notifyChapterEnd'], ['script.stopBackgroundPerformances'], ['script.stop']],
    replay: [['script.stopBackgroundPerformances']],
    skip: 'live',
  },
  'the end of a chapter before another': {
    node: new OPEndChapter({ targetNodeIndex: 0 }),
    live: [['script.notifyChapterEnd'], ['script.stopBackgroundPerformances'], ['script.unsafe_jumpByCursorIndex', 0]],
    replay: [['script.stopBackgroundPerformances'], ['script.unsafe_jumpByCursorIndex', 0]],
    skip: 'live',
  },
  'the end of a called fragment': {
    node: new OPEndChapter({ returnFromCall: true }),
    answers: { 'script.requestCurrentFragmentReturn': true },
    live: [['script.notifyChapterEnd'], ['script.stopBackgroundPerformances'], ['script.requestCurrentFragmentReturn']],
    replay: [['script.stopBackgroundPerformances'], ['script.requestCurrentFragmentReturn']],
    skip: 'live',
  },
  'a return to the entry that finds no caller': {
    node: new OPReturnToEntry({ returnFromCall: true }),
    live: [['script.requestCurrentFragmentReturn'], ['script.restart']],
    replay: [['script.requestCurrentFragmentReturn']],
    skip: 'live',
  },
  'a loading strategy': {
    node: new OPLoadingStrategy(strategy),
    live: [['script.setLoadingStrategy', strategy]],
    replay: [['script.setLoadingStrategy', strategy, true]],
    skip: 'live',
  },
  'auto play entered': {
    node: new OPEnterAutoPlay({ allowInterrupt: false }),
    live: [
      ['script.unsafe_setScriptLockedAutoMode', true, false],
      ['script.setAutoMode', true],
    ],
    replay: [['script.unsafe_setScriptLockedAutoMode', true, false]],
  },
  'auto play left': {
    node: new OPExitAutoPlay(),
    answers: { 'script.isScriptLockedAutoMode': true },
    live: [
      ['script.unsafe_setScriptLockedAutoMode', false, true],
      ['script.setAutoMode', false],
    ],
    replay: [['script.unsafe_setScriptLockedAutoMode', false, true]],
  },
  'auto play left without being entered': { node: new OPExitAutoPlay(), live: [], replay: [] },
}

describe.each(Object.entries(CASES))('%s', (_, { node, answers, live, replay, skip = replay }) => {
  test.each([
    ['run', live],
    ['runImmediately', replay],
    ['skip', skip === 'live' ? live : skip],
  ] as const)('%s', async (form, expected) => {
    muteConsole('warn')
    const errors = muteConsole('error')
    const { engine, calls } = createRecordingEngine(answers)
    await node[form](engine)
    expect(calls).toEqual(expected)
    expect(errors).not.toHaveBeenCalled()
  })
})
