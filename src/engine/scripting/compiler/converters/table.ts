import { ownValue } from '@engine/base/records'
import {
  PERFORMANCE_SEGMENT_END_BLOCK_TYPE,
  PERFORMANCE_SEGMENT_START_BLOCK_TYPE,
} from '@engine/content/performance/segment'
import type { ChapterBlock } from '@engine/types/chapter'
import { isBlockDisabled } from '../block'
import type { BlockType } from '../block-type'
import { NOTE_PART, PLACEHOLDER_PART, refusedInSegments } from '../performance/part'
import { animateSprite } from './animate-sprite'
import { branch } from './branch'
import { camera, resetCamera } from './camera/camera'
import { portraitStyleRule, removeCharacter, showCharacter, updateCharacter } from './character/character'
import { curtain } from './curtain'
import { closeDialogue, dialogue, narration } from './dialogue/dialogue'
import {
  callExtensionFunction,
  hideExtensionUI,
  openExternalUrl,
  showExtensionUI,
  steamAction,
  unlockSteamAchievement,
} from './extension'
import { floatingText, hideFloatingText } from './floating-text'
import { endChapter, enterAutoPlay, exitAutoPlay, returnToEntry, stopBackgroundPerformance } from './flow'
import { callFragment, ifBlock } from './fragment-calls'
import { loadingStrategy } from './loading-strategy'
import { storyParagraph } from './paragraph'
import { particle } from './particle'
import { playerInput, systemMessage } from './questions'
import { destroyScene, scene } from './scene/scene'
import { setver } from './setver'
import { adjustVolume, sound, stopSound } from './sound'
import { stageAnimation } from './stage-animation'
import { hideStageMask, stageMask } from './stage-mask'
import { switchDialogueStyle, switchParagraphStyle } from './style-switch'
import { stopVideo, video } from './video'
import { wait } from './wait'

const controlFlowMarker: BlockType = { convert: null, performance: refusedInSegments('flow') }
const conditionMarker: BlockType = { ...controlFlowMarker, holdsCondition: true }
const placeholder: BlockType = { convert: null, performance: PLACEHOLDER_PART }

/** Every type of block. One that is not here makes no operation. */
export const blockTypes: Readonly<Record<string, BlockType>> = {
  dialogue,
  narration,
  closeDialogue,
  storyParagraph,
  switchDialogueStyle,
  switchParagraphStyle,

  scene,
  destroyScene,
  curtain,
  stageMask,
  hideStageMask,

  showCharacter,
  updateCharacter,
  removeCharacter,
  portraitStyleRule,

  sound,
  stopSound,
  adjustVolume,
  video,
  stopVideo,
  wait,

  camera,
  resetCamera,
  animateSprite,
  stageAnimation,
  particle,
  floatingText,
  hideFloatingText,

  branch,
  if: ifBlock,
  setver,
  callFragment,
  endChapter,
  returnToEntry,
  enterAutoPlay,
  exitAutoPlay,
  stopBackgroundPerformance,
  loadingStrategy,

  playerInput,
  systemMessage,

  showExtensionUI,
  hideExtensionUI,
  callExtensionFunction,
  steamAction,
  unlockSteamAchievement,
  openExternalUrl,

  choiceStart: controlFlowMarker,
  choiceOption: { ...controlFlowMarker, translatedProps: () => ['text'] },
  choiceEnd: controlFlowMarker,
  conditionStart: conditionMarker,
  conditionElse: conditionMarker,
  conditionEnd: controlFlowMarker,
  [PERFORMANCE_SEGMENT_START_BLOCK_TYPE]: { convert: null, performance: refusedInSegments('nested-segment') },
  [PERFORMANCE_SEGMENT_END_BLOCK_TYPE]: { convert: null, performance: { ...PLACEHOLDER_PART, inLoop: 'other' } },

  comment: { convert: null, performance: NOTE_PART },
  paragraph: placeholder,
  cmdDraft: placeholder,
}

/** Whether the author has switched the block off, so that it does nothing. */
export function isSwitchedOff(block: ChapterBlock): boolean {
  return isBlockDisabled(block) && ownValue(blockTypes, block.type)?.worksDisabled !== true
}
