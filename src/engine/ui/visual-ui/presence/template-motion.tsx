import { nonNegativeNumberOr } from '@engine/base/numbers'
import type { VisualUIAnimation, VisualUIAnimationPhase, VisualUIElement } from '@engine/types/visual-ui'
import { type CSSProperties, cloneElement, createContext, isValidElement, type ReactNode, use } from 'react'
import { animationTotalMs } from '../motion'

/** Where an enter motion stood when an exit interrupted it. */
export interface ExitMotionSnapshot {
  opacity: number
  transform: string
  choicePresence?: number
}

export interface VisualUITemplateMotionEntry {
  /** As drawn: with its item's delay, and an id of its own. */
  element: VisualUIElement
  ownerId: string
  scopes: readonly string[]
  visible: boolean
}

/** The renderer provides it; each top-level element and each list item narrows it. */
export interface VisualUITemplateMotionState {
  enabled: boolean
  /** The page, the owning element or an enclosing item plays its exit. */
  exiting: boolean
  /** The owning element and every enclosing item are wanted. */
  visible: boolean
  /** The top-level element that this subtree belongs to. */
  ownerId: string
  /** The enclosing list items, outermost first. */
  scopes: readonly string[]
  /** Every mounted template element of the page that can move. Each motion frame writes its own entry. */
  registry: Map<string, VisualUITemplateMotionEntry>
  render(element: VisualUIElement, child: ReactNode, positionStyle?: CSSProperties): ReactNode
  capture(element: VisualUIElement): ExitMotionSnapshot | undefined
}

export const VisualUITemplateMotionContext = createContext<VisualUITemplateMotionState | undefined>(undefined)

/** The position of the enclosing item in its list. */
export const VisualUITemplateIndexContext = createContext(0)

/** Whether the enclosing item has left its list, and is only there to play its exit. It should take no input. */
export function useIsLeavingItem(): boolean {
  return use(VisualUITemplateMotionContext)?.visible === false
}

/** The longest exit among the registered template elements that match. */
export function visualUITemplateExitMs(
  motion: VisualUITemplateMotionState | undefined,
  matches: (entry: VisualUITemplateMotionEntry) => boolean,
): number {
  if (!motion?.enabled) return 0
  let longestMs = 0
  for (const entry of motion.registry.values()) {
    if (matches(entry)) longestMs = Math.max(longestMs, animationTotalMs(entry.element.animation?.exit, 'exit'))
  }
  return longestMs
}

/** Each item of a list starts `indexDelayMs` after the one before it. */
export function visualUITemplateAnimation(animation: VisualUIAnimation | undefined, index: number): VisualUIAnimation {
  const staggered = <Phase extends VisualUIAnimationPhase>(phase: Phase | undefined) =>
    phase?.indexDelayMs
      ? { ...phase, delayMs: nonNegativeNumberOr(phase.delayMs, 0) + index * phase.indexDelayMs }
      : phase
  return { enter: staggered(animation?.enter), exit: staggered(animation?.exit) }
}

interface Props {
  element: VisualUIElement
  children: ReactNode
  /** The child places itself through its `style`. The motion frame then takes that place, and the child fills it. */
  layoutChild?: boolean
}

/** Gives a template element its enter and exit motion. Outside a list item it adds nothing. */
export function VisualUITemplateMotion({ element, children, layoutChild = false }: Props): ReactNode {
  if (!element.animation?.enter && !element.animation?.exit) return children
  const motion = use(VisualUITemplateMotionContext)
  if (!motion?.enabled || motion.scopes.length === 0) return children

  const animation = visualUITemplateAnimation(element.animation, use(VisualUITemplateIndexContext))
  const item = { ...element, animation }
  if (!layoutChild || !isValidElement<{ style?: CSSProperties }>(children)) return motion.render(item, children)

  const { position, left, top, width, height, transform, transformOrigin, aspectRatio, ...look } =
    children.props.style ?? {}
  const filling = cloneElement(children, { style: { ...look, position: 'relative', width: '100%', height: '100%' } })
  return motion.render(item, filling, { position, left, top, width, height, transform, transformOrigin, aspectRatio })
}
