import { createLogger } from '@engine/base/log'
import { resolvePortraitMotionTween } from '@engine/content/portrait/motion-tween'
import { readPortraitMotionReference } from '@engine/stage/sprite/sprite-frames'
import type { PortraitMotionPhase, PortraitRestPose } from '@engine/types/portrait-motion'
import {
  type CharacterSlotParams,
  type CSSAnimationSlotData,
  type CSSAnimationSlotParams,
  QEVSlotType,
  type Slot,
  SlotActionType,
  type SlotData,
  type SlotParams,
  type SpriteAnimationSlotData,
} from '@engine/types/slots'
import { QEVSlot } from './slot'
import { DEFAULT_CHOICE_CONFIG, DEFAULT_DIALOGUE_BOX_CONFIG, DEFAULT_INPUT_BOX_CONFIG } from './styles/default-configs'

const log = createLogger()
const { CSSAnimation, Default, SpriteAnimation, SpriteTransition } = SlotActionType

/** Stands in for the sprite when a slot is asked for a preview. */
const NEUTRAL_POSE: PortraitRestPose = { x: 0, y: 0, scaleX: 1, scaleY: 1, alpha: 1 }

function defineSlot<Type extends QEVSlotType>(
  type: Type,
  actionType: SlotActionType,
  defaults: (params: Partial<SlotParams<Type>>) => SlotData<Type>,
): Slot<Type> {
  class BuiltInSlot extends QEVSlot<Type> {
    use = defaults
  }
  return new BuiltInSlot(type, actionType)
}

function fadeTo(opacity: number, duration: number) {
  return ({ element }: Partial<CSSAnimationSlotParams>): CSSAnimationSlotData => ({
    duration,
    start: element ? { opacity: element.style.opacity } : {},
    end: { opacity },
  })
}

function characterMotion(phase: PortraitMotionPhase) {
  return (params: Partial<CharacterSlotParams>): SpriteAnimationSlotData => {
    const { sprite, portraitMotion: motion, viewportWidth, viewportHeight } = params
    const pose = sprite ? readPortraitMotionReference(sprite) : NEUTRAL_POSE
    if (!motion) return classicMotion(phase, pose)
    const layout = params.portraitMotionLayout ?? {
      viewportWidth,
      viewportHeight,
      width: sprite?.width,
      height: sprite?.height,
      anchorX: sprite?.anchor.x,
      anchorY: sprite?.anchor.y,
    }
    const tween = resolvePortraitMotionTween({ phase, motion, viewportWidth, layout, sprite: pose })
    return { ...tween, start: { ...tween.start }, end: { ...tween.end } }
  }
}

function classicMotion(phase: PortraitMotionPhase, { x, alpha }: PortraitRestPose): SpriteAnimationSlotData {
  return phase === 'enter'
    ? { duration: 300, start: { x: x - 50, alpha: 0 }, end: { x, alpha } }
    : { duration: 300, start: { x, alpha }, end: { x: x - 150, alpha: 0 } }
}

/** They keep no state, so every engine can register the same objects. */
export const BUILT_IN_SLOTS: readonly Slot[] = [
  defineSlot(QEVSlotType.ChangeSceneTransition, SpriteTransition, () => ({
    enter: { duration: 0, start: { alpha: 1 }, end: { alpha: 1 } },
    leave: { duration: 1200, start: { alpha: 1 }, end: { alpha: 0 } },
  })),
  defineSlot(QEVSlotType.DestroyBackdrop, CSSAnimation, fadeTo(0, 500)),
  defineSlot(QEVSlotType.DestroyCharacter, SpriteAnimation, characterMotion('exit')),
  defineSlot(QEVSlotType.DestroyChoice, CSSAnimation, fadeTo(0, 200)),
  defineSlot(QEVSlotType.DestroyDialogueBox, CSSAnimation, fadeTo(0, 200)),
  defineSlot(QEVSlotType.DestroyInputBox, CSSAnimation, fadeTo(0, 200)),
  defineSlot(QEVSlotType.DestroyParagraph, CSSAnimation, fadeTo(0, 300)),
  defineSlot(QEVSlotType.DestroyScene, SpriteAnimation, (params) => {
    log.debug('Slot_DestroySceneAnimation: use: ', params)
    return { duration: 300, start: { alpha: (params.sprite ?? NEUTRAL_POSE).alpha }, end: { alpha: 0 } }
  }),
  defineSlot(QEVSlotType.Choice, Default, () => DEFAULT_CHOICE_CONFIG),
  defineSlot(QEVSlotType.DialogueBox, Default, () => DEFAULT_DIALOGUE_BOX_CONFIG),
  defineSlot(QEVSlotType.InputBox, Default, () => DEFAULT_INPUT_BOX_CONFIG),
  defineSlot(QEVSlotType.ShowBackdrop, CSSAnimation, fadeTo(1, 500)),
  defineSlot(QEVSlotType.ShowCharacter, SpriteAnimation, characterMotion('enter')),
  defineSlot(QEVSlotType.ShowChoice, CSSAnimation, fadeTo(1, 200)),
  defineSlot(QEVSlotType.ShowDialogueBox, CSSAnimation, fadeTo(1, 200)),
  defineSlot(QEVSlotType.ShowInputBox, CSSAnimation, fadeTo(1, 200)),
  defineSlot(QEVSlotType.ShowScene, SpriteAnimation, () => ({ duration: 100, start: { alpha: 0 }, end: { alpha: 1 } })),
]
