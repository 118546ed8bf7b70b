import type { DeepPartial } from '../base/records'
import type { SubSystem } from './engine'
import type { PortraitMotion, PortraitMotionLayout, PortraitRevealEffect } from './portrait-motion'
import type {
  ChoiceConfig,
  ChoiceV2Config,
  DialogueBoxConfig,
  DialogueBoxV2Config,
  InputBoxConfig,
  InputBoxV2Config,
} from './slot-styles'
import type { StageSprite } from './sprite'

export const QEVSlotType = {
  ChangeSceneTransition: 'ChangeSceneTransition',
  DestroyBackdrop: 'DestroyBackdrop',
  DestroyCharacter: 'DestroyCharacter',
  DestroyDialogueBox: 'DestroyDialogueBox',
  DestroyParagraph: 'DestroyParagraph',
  DestroyScene: 'DestroyScene',
  ShowBackdrop: 'ShowBackdrop',
  ShowCharacter: 'ShowCharacter',
  ShowDialogueBox: 'ShowDialogueBox',
  ShowScene: 'ShowScene',
  ShowChoice: 'ShowChoice',
  DestroyChoice: 'DestroyChoice',
  ShowInputBox: 'ShowInputBox',
  DestroyInputBox: 'DestroyInputBox',
  Choice: 'Choice',
  DialogueBox: 'DialogueBox',
  InputBox: 'InputBox',
} as const
export type QEVSlotType = (typeof QEVSlotType)[keyof typeof QEVSlotType]

/** Decides what `useSlot` does with a slot's data. */
export const SlotActionType = {
  SpriteTransition: 'SpriteTransition',
  SpriteAnimation: 'SpriteAnimation',
  CSSAnimation: 'CSSAnimation',
  Default: 'Default',
} as const
export type SlotActionType = (typeof SlotActionType)[keyof typeof SlotActionType]

interface SpriteSlotParams {
  sprite: StageSprite
}

export interface CharacterSlotParams extends SpriteSlotParams {
  portraitMotion?: PortraitMotion
  portraitMotionPhase?: 'enter' | 'exit'
  viewportWidth?: number
  viewportHeight?: number
  /** For characters bound to the camera. */
  portraitMotionLayout?: PortraitMotionLayout
}

export interface SpriteTransitionSlotParams extends SpriteSlotParams {
  type: 'enter' | 'leave'
  durationOverride?: number
  skipAnimation?: boolean
}

export interface CSSAnimationSlotParams {
  element: HTMLElement
  animated: boolean
}

export interface DialogueBoxSlotParams {
  characterId?: string
  name?: string
  text?: string
}

/** Sprite fields such as `x` and `alpha`, and the pseudo-field `revealProgress`. */
export type SlotSpriteFrame = Record<string, number>

export interface SlotSpriteTween {
  duration: number
  start: SlotSpriteFrame
  end: SlotSpriteFrame
}

export interface SpriteAnimationSlotData extends SlotSpriteTween {
  easing?: string
  channelEasings?: { alpha?: string }
  revealEffect?: PortraitRevealEffect
}

interface SpriteTransitionSlotData {
  enter: SlotSpriteTween
  leave: SlotSpriteTween
}

export interface CSSAnimationSlotData {
  duration: number
  start: Record<string, string | number>
  end: Record<string, string | number>
}

interface Contract<Params, Data> {
  params: Params
  data: Data
}

type CSSAnimationSlotType =
  `${'Show' | 'Destroy'}${'Backdrop' | 'DialogueBox' | 'Choice' | 'InputBox'}` | 'DestroyParagraph'

/** What each slot is called with and what it returns. */
interface SlotContracts extends Record<CSSAnimationSlotType, Contract<CSSAnimationSlotParams, CSSAnimationSlotData>> {
  ChangeSceneTransition: Contract<SpriteTransitionSlotParams, SpriteTransitionSlotData>
  ShowCharacter: Contract<CharacterSlotParams, SpriteAnimationSlotData>
  DestroyCharacter: Contract<CharacterSlotParams, SpriteAnimationSlotData>
  ShowScene: Contract<SpriteSlotParams, SpriteAnimationSlotData>
  DestroyScene: Contract<SpriteSlotParams, SpriteAnimationSlotData>
  DialogueBox: Contract<DialogueBoxSlotParams, DialogueBoxConfig>
  Choice: Contract<object, ChoiceConfig>
  InputBox: Contract<object, InputBoxConfig>
}

export type SlotParams<Type extends QEVSlotType> = SlotContracts[Type]['params']
export type SlotData<Type extends QEVSlotType> = SlotContracts[Type]['data']

/** Returns what to change, or null or undefined to change nothing. */
export type SlotHook<Type extends QEVSlotType> = (
  params: Partial<SlotParams<Type>>,
  data: SlotData<Type>,
) => DeepPartial<SlotData<Type>> | null | undefined

export interface Slot<Type extends QEVSlotType = QEVSlotType> {
  getSlotType(): Type
  getActionType(): SlotActionType
  /** The slot's default data for these parameters. */
  use(params: Partial<SlotParams<Type>>): SlotData<Type>
}

export interface CustomSlotSystemApi extends SubSystem {
  registerSlot<Type extends QEVSlotType>(slotClass: new () => Slot<Type>): void
  isSlotUsingBuiltInDefaults(type: QEVSlotType): boolean
  setSlotHook<Type extends QEVSlotType>(type: Type, hook: SlotHook<Type> | null): void
  /** Returns the hook's remover. */
  addSlotHook<Type extends QEVSlotType>(type: Type, hook: SlotHook<Type>): () => void
  /** Merges into the slot's custom data and returns a preview. */
  updateSlotData<Type extends QEVSlotType>(type: Type, data: DeepPartial<SlotData<Type>>): SlotData<Type> | undefined
  /** Replaces the slot's custom data whole. */
  replaceSlotData<Type extends QEVSlotType>(type: Type, data: DeepPartial<SlotData<Type>>): void
  /** The slot's defaults merged with its custom data, before any hook. */
  getSlotBaseData<Type extends QEVSlotType>(type: Type): SlotData<Type>

  /** Resolves the slot's data and plays it when it is an animation. */
  useSlot<Type extends QEVSlotType>(type: Type, params?: SlotParams<Type>): Promise<SlotData<Type>>
  resolveSlotData<Type extends QEVSlotType>(type: Type, params?: SlotParams<Type>): SlotData<Type>
  useDialogueBoxSlotV2(params?: DialogueBoxSlotParams): Promise<DialogueBoxV2Config>
  useChoiceSlotV2(): Promise<ChoiceV2Config>
  useInputBoxSlotV2(): Promise<InputBoxV2Config>

  cancelSpriteAnimationForReplacement(sprite: StageSprite): void
  cancelHTMLElementAnimationForReplacement(element: HTMLElement): void
  waitForHTMLElementAnimation(element: HTMLElement): Promise<void>
  cancelAllAnimations(): void
}
