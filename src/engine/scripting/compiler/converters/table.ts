import type { BlockConverter } from '@engine/types/chapter'
import { OPDestroyDialogue } from '../../operations/stage/destroy-dialogue'
import { unsupported } from '../unsupported'
import { convertBranch } from './branch'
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
import { createLoadingStrategyConverter } from './loading-strategy'
import { convertPlayerInput, convertSystemMessage } from './questions'
import { convertSetver } from './setver'

/** Types that are not listed make no operation: comments, drafts, and the markers that the driver packs itself. */
export const converters: Readonly<Record<string, BlockConverter>> = {
  dialogue: unsupported,
  narration: unsupported,
  closeDialogue: () => new OPDestroyDialogue({ animated: true }),
  storyParagraph: unsupported,
  switchDialogueStyle: unsupported,
  switchParagraphStyle: unsupported,

  scene: unsupported,
  destroyScene: unsupported,
  curtain: unsupported,
  stageMask: unsupported,
  hideStageMask: unsupported,

  showCharacter: unsupported,
  updateCharacter: unsupported,
  removeCharacter: unsupported,
  // The portrait pass applies the rule, and it sees only blocks whose converter answered something.
  portraitStyleRule: () => [],

  sound: unsupported,
  stopSound: unsupported,
  adjustVolume: unsupported,
  video: unsupported,
  stopVideo: unsupported,
  wait: unsupported,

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
  loadingStrategy: createLoadingStrategyConverter({ scene: unsupported, showCharacter: unsupported }),

  playerInput: convertPlayerInput,
  systemMessage: convertSystemMessage,

  showExtensionUI: convertShowExtensionUI,
  hideExtensionUI: convertHideExtensionUI,
  callExtensionFunction: convertCallExtensionFunction,
  steamAction: convertSteamAction,
  unlockSteamAchievement: convertUnlockSteamAchievement,
  openExternalUrl: convertOpenExternalUrl,
}
