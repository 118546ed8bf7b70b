import { QEVEngineSystem } from '@engine/application/engine-system'
import { createLogger } from '@engine/base/log'
import { finiteOr } from '@engine/base/numbers'
import { type DeepPartial, deepMerge } from '@engine/base/records'
import { anchorPortraitMotionTween } from '@engine/content/portrait/motion-anchor'
import { readRecord } from '@engine/content/read'
import { readPortraitMotionReference, readSpriteTween, startFrameOn } from '@engine/stage/sprite/sprite-frames'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { PortraitMotionPhase } from '@engine/types/portrait-motion'
import type { ChoiceV2Config, DialogueBoxV2Config, InputBoxV2Config } from '@engine/types/slot-styles'
import type { SlotSpriteFrame } from '@engine/types/slots'
import {
  type CharacterSlotParams,
  type CSSAnimationSlotParams,
  type CustomSlotSystemApi,
  type DialogueBoxSlotParams,
  QEVSlotType,
  type Slot,
  SlotActionType,
  type SlotData,
  type SlotHook,
  type SlotParams,
  type SpriteTransitionSlotParams,
} from '@engine/types/slots'
import type { StageSprite } from '@engine/types/sprite'
import { BUILT_IN_SLOTS } from './built-in-slots'
import { beginCSSAnimation } from './css-animation'
import { SlotAnimator } from './slot-animator'
import { SlotRegistration } from './slot-registration'
import { beginSpriteAnimation, type SpriteSlotMotion } from './sprite-animation'
import { dialogueV1ToV2 } from './styles/dialogue-style'
import { choiceV1ToV2, inputBoxV1ToV2 } from './styles/prompt-styles'

const log = createLogger()

const CHARACTER_PHASES: Partial<Record<QEVSlotType, PortraitMotionPhase>> = {
  ShowCharacter: 'enter',
  DestroyCharacter: 'exit',
}

/** A replacement class may give any slot any action, so no action can count on its parameters. */
type AnySlotParams = Partial<
  CharacterSlotParams & SpriteTransitionSlotParams & CSSAnimationSlotParams & DialogueBoxSlotParams
>

type Registrations<Types extends QEVSlotType = QEVSlotType> = { [Type in Types]?: SlotRegistration<Type> }

const notFound = (type: QEVSlotType) => `Slot ${type} not found.`

/** Where the engine asks how a moment should look, and where games and extensions change the answer. */
export class QEVCustomSlotSystem extends QEVEngineSystem implements CustomSlotSystemApi {
  private customSlots: Registrations = {}
  private readonly animator = new SlotAnimator()

  override initialize(): void {
    this.cancelAllAnimations()
    this.customSlots = {}
    for (const slot of BUILT_IN_SLOTS) this.register(slot, true)
  }

  override destroy(): void {
    this.cancelAllAnimations()
  }

  registerSlot<Type extends QEVSlotType>(SlotClass: new () => Slot<Type>): void {
    this.register(new SlotClass(), false)
  }

  isSlotUsingBuiltInDefaults(type: QEVSlotType): boolean {
    return this.customSlots[type]?.isUntouched() ?? false
  }

  setSlotHook<Type extends QEVSlotType>(type: Type, hook: SlotHook<Type> | null): void {
    const registration = this.findOrReport(type)
    if (registration) registration.hook = hook
  }

  addSlotHook<Type extends QEVSlotType>(type: Type, hook: SlotHook<Type>): () => void {
    return this.findOrReport(type)?.hookChain.add(hook) ?? (() => {})
  }

  updateSlotData<Type extends QEVSlotType>(type: Type, data: DeepPartial<SlotData<Type>>): SlotData<Type> | undefined {
    const registration = this.findOrReport(type)
    if (!registration) return undefined
    const update = readRecord(data)
    const preview = registration.defaultsWith(update)
    registration.customData = deepMerge(registration.customData, update)
    log.debug('updateSlotData => incoming data: ', data)
    log.debug('updateSlotData => final customData: ', registration.customData)
    return preview
  }

  replaceSlotData<Type extends QEVSlotType>(type: Type, data: DeepPartial<SlotData<Type>>): void {
    const registration = this.findOrReport(type)
    if (registration) registration.customData = deepMerge({}, readRecord(data))
  }

  getSlotBaseData<Type extends QEVSlotType>(type: Type): SlotData<Type> {
    const registration = this.require(type)
    return registration.defaultsWith(registration.customData)
  }

  resolveSlotData<Type extends QEVSlotType>(type: Type, params?: SlotParams<Type>): SlotData<Type> {
    return this.require(type).resolve(params)
  }

  async useSlot<Type extends QEVSlotType>(type: Type, params?: SlotParams<Type>): Promise<SlotData<Type>> {
    const actionType = this.require(type).slot.getActionType()
    const resolve = () => this.resolveSlotData(type, params)
    const given: AnySlotParams = params ?? {}
    switch (actionType) {
      case SlotActionType.SpriteAnimation:
        return this.handleSpriteAnimationSlot(CHARACTER_PHASES[type], given, resolve)
      case SlotActionType.SpriteTransition:
        return this.handleSpriteTransitionSlot(given, resolve())
      case SlotActionType.CSSAnimation:
        return this.handleCSSAnimationSlot(given, resolve())
      case SlotActionType.Default:
        return resolve()
      default:
        throw new Error(`Unsupported action type: ${actionType}`)
    }
  }

  async useDialogueBoxSlotV2(params?: DialogueBoxSlotParams): Promise<DialogueBoxV2Config> {
    return dialogueV1ToV2(await this.useSlot(QEVSlotType.DialogueBox, params))
  }

  async useChoiceSlotV2(): Promise<ChoiceV2Config> {
    return choiceV1ToV2(await this.useSlot(QEVSlotType.Choice))
  }

  async useInputBoxSlotV2(): Promise<InputBoxV2Config> {
    return inputBoxV1ToV2(await this.useSlot(QEVSlotType.InputBox))
  }

  cancelSpriteAnimationForReplacement(sprite: StageSprite): void {
    this.animator.cancelForReplacement(sprite)
  }

  cancelHTMLElementAnimationForReplacement(element: HTMLElement): void {
    this.animator.cancel(element)
  }

  waitForHTMLElementAnimation(element: HTMLElement): Promise<void> {
    return this.animator.whenFinished(element)
  }

  cancelAllAnimations(): void {
    this.animator.cancelAll()
  }

  /** The data is resolved only after the running animation has let go: it is read off the sprite's pose. */
  private async handleSpriteAnimationSlot<Data extends object>(
    phase: PortraitMotionPhase | undefined,
    { sprite, portraitMotion }: AnySlotParams,
    resolve: () => Data,
  ): Promise<Data> {
    if (!sprite) return resolve()
    if (phase) this.animator.cancelForReplacement(sprite)
    else this.animator.cancel(sprite)
    const rest = readPortraitMotionReference(sprite)
    const resolved = resolve()
    const tween = { ...resolved, ...readSpriteTween(resolved) }
    const onFrame = phase && ((frame: SlotSpriteFrame) => this.handFrameToCamera(sprite, frame))
    if (phase && portraitMotion !== undefined) {
      const data = anchorPortraitMotionTween({ phase, reference: rest, tween })
      await this.playOnSprite({ sprite, data, phase, reference: rest, onFrame })
      return data
    }
    // A game's own entry may end on another opacity or scale on purpose. The default one leaves both to style and pose.
    const { alpha, scaleX, scaleY } = tween.end
    const endsAtRest = phase === 'enter' && alpha === rest.alpha && scaleX === undefined && scaleY === undefined
    const data = endsAtRest ? { ...tween, start: { ...tween.start, ...startFrameOn(sprite, tween) } } : tween
    await this.playOnSprite({ sprite, data, phase, reference: endsAtRest ? rest : undefined, onFrame })
    return tween
  }

  /** A camera may bind a character in mid-motion. From then on the motion moves its base, which so ends at rest. */
  private handFrameToCamera(sprite: StageSprite, { x, y, scaleX, scaleY }: SlotSpriteFrame): void {
    const director = this.application.getSubSystem(QEVEngineSubSystem.StageDirector)
    if (!director.getCharacterBase(sprite.id)) return
    const styleScale = sprite.getCharacterStyleScale() || 1
    director.setCharacterBase(sprite.id, {
      baseX: x,
      baseY: y,
      baseScaleX: scaleX === undefined ? undefined : sprite.scaleX / styleScale,
      baseScaleY: scaleY === undefined ? undefined : sprite.scaleY / styleScale,
    })
  }

  private async handleSpriteTransitionSlot<Data>(params: AnySlotParams, data: Data): Promise<Data> {
    const { sprite, type = 'leave', durationOverride, skipAnimation } = params
    if (!sprite) return data
    const tween = readSpriteTween(readRecord(data)[type])
    const duration = skipAnimation ? 0 : finiteOr(durationOverride, tween.duration)
    this.animator.cancel(sprite)
    await this.playOnSprite({ sprite, data: { ...tween, duration } })
    return data
  }

  /** Returns while the animation still runs; see `waitForHTMLElementAnimation`. */
  private handleCSSAnimationSlot<Data>({ element, animated }: AnySlotParams, data: Data): Data {
    if (!element) return data
    this.animator.cancel(element)
    const animation = beginCSSAnimation(element, data, animated !== false, this.application.uiTweenGroup)
    if (animation) void this.animator.play(element, animation)
    return data
  }

  private playOnSprite(motion: SpriteSlotMotion): Promise<void> | undefined {
    const animation = beginSpriteAnimation(motion, this.application.sceneTweenGroup)
    return animation && this.animator.play(motion.sprite, animation)
  }

  private register<Type extends QEVSlotType>(slot: Slot<Type>, isBuiltIn: boolean): void {
    const registrations: Registrations<Type> = this.customSlots
    registrations[slot.getSlotType()] = new SlotRegistration(slot, isBuiltIn)
    log.debug(() => `Registered custom slot: ${slot.getSlotType()} ${slot.getActionType()}`)
  }

  private require<Type extends QEVSlotType>(type: Type): SlotRegistration<Type> {
    const registration: SlotRegistration<Type> | undefined = this.customSlots[type]
    if (!registration) throw new Error(notFound(type))
    return registration
  }

  private findOrReport<Type extends QEVSlotType>(type: Type): SlotRegistration<Type> | undefined {
    const registration: SlotRegistration<Type> | undefined = this.customSlots[type]
    if (!registration) log.error(notFound(type))
    return registration
  }
}
