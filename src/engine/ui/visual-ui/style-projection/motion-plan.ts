/*
 * Builds the animation plan of a dialogue document: one root transition for the whole box and one
 * target for each layer or supplemental element that takes part. Phases with an unusable preset or
 * timing are left out and reported in a diagnostics list that the helpers share and append to. The
 * targets must be ready before the content delay, since that is read from the text target's
 * validated phase.
 */
import { dropAbsent } from '@engine/base/records'
import { isOneOf } from '@engine/content/read'
import type { DialogueCoreLayerType } from '@engine/types/dialogue-style'
import {
  VISUAL_UI_ENTER_PRESETS,
  VISUAL_UI_EXIT_PRESETS,
  type VisualUIAnimation,
  type VisualUIDocument,
  type VisualUIElement,
  type VisualUIMotionTiming,
  type VisualUIPageTransition,
} from '@engine/types/visual-ui'
import {
  DIALOGUE_CORE_LAYER_TYPES,
  findPortraitElement,
  findVisualUIDialogueCoreLayer,
  firstOfType,
} from '../document/dialogue-layers'
import { visualUIScale } from './geometry'
import { standsBeside } from './supplemental'

type Phase = VisualUIMotionTiming & { preset: string }

/**
 * The root accepts only a fade, while elements accept the full preset lists.
 */
const ROOT_PRESETS = { enter: ['fade'], exit: ['fade'] }
const ELEMENT_PRESETS = { enter: VISUAL_UI_ENTER_PRESETS, exit: VISUAL_UI_EXIT_PRESETS }

/** The motion target that wraps the whole box. */
export const DIALOGUE_MOTION_ROOT_ID = '$root'

type DialogueMotionRole = DialogueCoreLayerType | 'dialogue-portrait' | 'supplemental'

interface DialogueMotionTarget {
  /** The element's id. */
  id: string
  role: DialogueMotionRole
  zIndex: number
  animation: VisualUIAnimation
}

export interface DialogueMotionPlan {
  enabled: boolean
  /** UI-layer pixels per pixel of the document's canvas. */
  nativeScale: number
  root: VisualUIPageTransition
  /** In document order. */
  targets: DialogueMotionTarget[]
  /** How long the text waits after the box begins to enter. */
  contentDelayMs: number
  /** Equal revisions mean equal plans. */
  revision: string
  /** What was left out, and why. */
  diagnostics: string[]
}

export function createDialogueMotionPlan(document: VisualUIDocument): DialogueMotionPlan {
  const diagnostics: string[] = []
  const enabled = document.dialogueMotion?.enabled === true
  const root = validPhases(DIALOGUE_MOTION_ROOT_ID, document.transition, ROOT_PRESETS, diagnostics)
  const targets = motionTargets(document, diagnostics)
  const text = targets.find(({ role }) => role === 'dialogue-text')
  // The revision is the JSON of this object, so a new field that should trigger a change belongs
  // here. contentDelayMs needs no place in it because it is derived from these fields.
  const motion = { enabled, nativeScale: visualUIScale(document), root, targets }
  // The text waits for the later of the two delays, not their sum: 120 for the root and 300 for
  // the text give 300.
  return {
    ...motion,
    contentDelayMs: enabled ? Math.max(root.enter?.delayMs ?? 0, text?.animation.enter?.delayMs ?? 0) : 0,
    revision: JSON.stringify(motion),
    diagnostics,
  }
}

function motionTargets(document: VisualUIDocument, diagnostics: string[]): DialogueMotionTarget[] {
  if (firstOfType(document, 'dialogue-box')) {
    diagnostics.push('composite dialogue supports root animation only')
    return []
  }
  // Keyed by object identity, so a second element of the same type finds no role here. Layers that
  // were not found share the undefined key, which no element looks up.
  const roles = new Map<VisualUIElement | undefined, DialogueMotionRole>([
    ...DIALOGUE_CORE_LAYER_TYPES.map((type) => [findVisualUIDialogueCoreLayer(document, type), type] as const),
    [findPortraitElement(document), 'dialogue-portrait'],
  ])
  return document.elements.flatMap((element, index) => {
    const { id, hidden, animation } = element
    const role = roles.get(element)
    // A hidden core layer or portrait is dropped outright and never falls back to being
    // supplemental.
    if (role ? hidden : !standsBeside('dialogue', element)) return []
    if (hasChildAnimation(element)) diagnostics.push(`${id}: group child animation is not included`)
    // The index counts skipped elements too, so zIndex keeps the document's paint order and may
    // have gaps.
    return {
      id,
      role: role ?? 'supplemental',
      zIndex: index + 1,
      animation: validPhases(id, animation, ELEMENT_PRESETS, diagnostics),
    }
  })
}

function hasChildAnimation({ children = [] }: VisualUIElement): boolean {
  // Searches every depth, since groups can be nested.
  return children.some((child) => child.animation || hasChildAnimation(child))
}

function validPhases<Enter extends Phase, Exit extends Phase>(
  ownerId: string,
  phases: { enter?: Enter; exit?: Exit } | undefined,
  presets: Record<'enter' | 'exit', readonly string[]>,
  diagnostics: string[],
): { enter?: Enter; exit?: Exit } {
  function valid<Checked extends Phase>(phase: Checked | undefined, direction: 'enter' | 'exit') {
    if (!phase) return undefined
    const { preset, durationMs, delayMs } = phase
    // NaN fails the comparisons, and the finite sum rules out infinite values as well as two large
    // numbers that overflow together.
    const isTimed = durationMs >= 0 && delayMs >= 0 && Number.isFinite(durationMs + delayMs)
    if (isTimed && isOneOf(preset, presets[direction])) return phase
    // Only a phase that is present but unusable is reported; a missing one is silent, and the
    // other direction is judged separately.
    diagnostics.push(`${ownerId}: invalid ${direction} animation`)
    return undefined
  }
  return dropAbsent({ enter: valid(phases?.enter, 'enter'), exit: valid(phases?.exit, 'exit') })
}
