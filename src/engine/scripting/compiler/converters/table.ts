import type { BlockConverter } from '@engine/types/chapter'
import { OPDestroyDialogue } from '../../operations/stage/destroy-dialogue'
import { convertAnimateSprite } from './animate-sprite'
import { convertBranch } from './branch'
import { convertCamera, convertResetCamera } from './camera/camera'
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
import { convertFloatingText, convertHideFloatingText } from './floating-text'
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
import { convertParticle } from './particle'
import { convertPlayerInput, convertSystemMessage } from './questions'
import { convertDestroyScene, convertScene } from './scene/scene'
import { convertSetver } from './setver'
import { convertAdjustVolume, convertSound, convertStopSound } from './sound'
import { convertStageAnimation } from './stage-animation'
import { convertHideStageMask, convertStageMask } from './stage-mask'
import { convertSwitchDialogueStyle, convertSwitchParagraphStyle } from './style-switch'
import { convertStopVideo, convertVideo } from './video'
import { convertWait } from './wait'

/** Types that are not listed make no operation: comments, drafts, and the markers that the driver packs itself. */
export const converters: Readonly<Record<string, BlockConverter>> = {
  dialogue: convertDialogue,
  narration: convertNarration,
  closeDialogue: () => new OPDestroyDialogue({ animated: true }),
  storyParagraph: convertStoryParagraph,
  switchDialogueStyle: convertSwitchDialogueStyle,
  switchParagraphStyle: convertSwitchParagraphStyle,

  scene: convertScene,
  destroyScene: convertDestroyScene,
  curtain: convertCurtain,
  stageMask: convertStageMask,
  hideStageMask: convertHideStageMask,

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

  camera: convertCamera,
  resetCamera: convertResetCamera,
  animateSprite: convertAnimateSprite,
  stageAnimation: convertStageAnimation,
  particle: convertParticle,
  floatingText: convertFloatingText,
  hideFloatingText: convertHideFloatingText,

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
