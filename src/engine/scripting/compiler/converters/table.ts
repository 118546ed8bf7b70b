import type { BlockConverter } from '@engine/types/chapter'
import { OPDestroyDialogue } from '../../operations/stage/destroy-dialogue'
import { unsupported } from '../unsupported'
import { convertBranch } from './branch'
import { convertRemoveCharacter, convertShowCharacter, convertUpdateCharacter } from './character/character'
import { convertCurtain } from './curtain'
import { convertDialogue, convertNarration } from './dialogue/dialogue'
import {
  convertCallExtensionFunction,
  convertHideExtensionUI,
  convertOpenExternalUrl,
  convertShowExtensionUI,
  convertSteamAction,
  convertUnlockSteamAchievement,
} from './extension'
import {
  convertEndChapter,
  convertEnterAutoPlay,
  convertExitAutoPlay,
  convertReturnToEntry,
  convertStopBackgroundPerformance,
} from './flow'
import { convertCallFragment, convertIf } from './fragment-calls'
import { convertLoadingStrategy } from './loading-strategy'
import { convertStoryParagraph } from './paragraph'
import { convertPlayerInput, convertSystemMessage } from './questions'
import { convertDestroyScene, convertScene } from './scene/scene'
import { convertSetver } from './setver'
import { convertAdjustVolume, convertSound, convertStopSound } from './sound'
import { convertStopVideo, convertVideo } from './video'
import { convertWait } from './wait'

/** Types that are not listed make no operation: comments, drafts, and the markers that the driver packs itself. */
export const converters: Readonly<Record<string, BlockConverter>> = {
  dialogue: convertDialogue,
  narration: convertNarration,
  closeDialogue: () => new OPDestroyDialogue({ animated: true }),
  storyParagraph: convertStoryParagraph,
  switchDialogueStyle: unsupported,
  switchParagraphStyle: unsupported,

  scene: convertScene,
  destroyScene: convertDestroyScene,
  curtain: convertCurtain,
  stageMask: unsupported,
  hideStageMask: unsupported,

  showCharacter: convertShowCharacter,
  updateCharacter: convertUpdateCharacter,
  removeCharacter: convertRemoveCharacter,
  // The portrait pass applies the rule, and it sees only blocks whose converter answered something.
  portraitStyleRule: () => [],

  sound: convertSound,
  stopSound: convertStopSound,
  adjustVolume: convertAdjustVolume,
  video: convertVideo,
  stopVideo: convertStopVideo,
  wait: convertWait,

  camera: unsupported,
  resetCamera: unsupported,
  animateSprite: unsupported,
  stageAnimation: unsupported,
  particle: unsupported,
  floatingText: unsupported,
  hideFloatingText: unsupported,

  branch: convertBranch,
  if: convertIf,
  setver: convertSetver,
  callFragment: convertCallFragment,
  endChapter: convertEndChapter,
  returnToEntry: convertReturnToEntry,
  enterAutoPlay: convertEnterAutoPlay,
  exitAutoPlay: convertExitAutoPlay,
  stopBackgroundPerformance: convertStopBackgroundPerformance,
  loadingStrategy: convertLoadingStrategy,

  playerInput: convertPlayerInput,
  systemMessage: convertSystemMessage,

  showExtensionUI: convertShowExtensionUI,
  hideExtensionUI: convertHideExtensionUI,
  callExtensionFunction: convertCallExtensionFunction,
  steamAction: convertSteamAction,
  unlockSteamAchievement: convertUnlockSteamAchievement,
  openExternalUrl: convertOpenExternalUrl,
}
