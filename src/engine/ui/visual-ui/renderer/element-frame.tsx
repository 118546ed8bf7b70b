/*
 * Draws one element as a positioned box and, where a motion or a backdrop filter calls for it, an
 * inner layer that the CSS animations run on. On each render a single hook derives the motion from
 * the props: the direction that plays, the layer's inline style and the state shown in the data
 * attributes. All it stores is the generation whose entrance has finished. An exit reason outranks
 * an entrance. The end of a motion comes from the layer's animation event, and for an entrance
 * also from a deadline, in case that event does not arrive.
 */
import { readStrictNumber } from '@engine/content/read'
import { IN_MOTION_ATTRIBUTE, TAKES_PRESS_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIAnimationPhase, VisualUIElement } from '@engine/types/visual-ui'
import {
  type AnimationEvent,
  type CSSProperties,
  type DOMAttributes,
  type ReactNode,
  type Ref,
  use,
  useCallback,
  useMemo,
  useState,
} from 'react'
import { VisualUIAssetsReadyContext } from '../contexts'
import { visualUISelectorId } from '../document/selector-id'
import { animationTotalMs, type MotionDirection, visualUIMotionPreset } from '../motion'
import type { ExitMotionSnapshot } from '../presence/template-motion'
import { useMotionDeadline } from '../presence/use-motion-deadline'
import { DEFAULT_TEXT_BUTTON_RADIUS_PX } from '../widgets/button/text-button'
import { completionKeyframes, elementMotionStyle, hiddenElementStyle } from './motion-style'

export type FrameHandlers = Pick<
  DOMAttributes<HTMLElement>,
  'onClick' | 'onClickCapture' | 'onPointerEnter' | 'onPointerOverCapture'
>

/** How a frame looks and where it stands, whatever its motion. */
export interface FrameBox {
  el: VisualUIElement
  positionStyle: CSSProperties
  /** Screen pixels per design pixel of the motion's travel. */
  motionScale: number
  handlers?: FrameHandlers
  customCss?: string
  backdropFilter?: string
  splitChoiceLayeredMotion?: boolean
  exitMotionSnapshot?: ExitMotionSnapshot
}

interface Props extends FrameBox {
  enter?: VisualUIAnimationPhase
  exit?: VisualUIAnimationPhase
  entering: boolean
  /** The enter motion plays once for each value. */
  animationGeneration: number
  /**
   * Setting this stops an entrance at once, even if the element has no exit to play.
   */
  exitReason?: 'page' | 'visibility' | 'preview'
  /** Gives the frame a motion layer even without a motion, so that its content is not mounted anew when one starts. */
  keepMotionLayer?: boolean
  layerRef?: Ref<HTMLDivElement>
  preview?: { id: number; phase: MotionDirection }
  /** Keep both stable: a new function restarts the safety timer. */
  onEnterComplete?: () => void
  onExitComplete?: () => void
  children: ReactNode
}

/** They hold no text, which the rule for these frames in `page.css` would draw less sharply. */
const PLAIN_SURFACES = ['rect', 'background-mask']

/** The positioned box of an element, and inside it the layer that plays its enter and exit motion. */
export function ElementFrame(props: Props) {
  const { el, positionStyle, handlers, customCss, backdropFilter, exitReason, preview, children } = props
  const selectorId = useMemo(() => visualUISelectorId({ id: el.id, selectorId: el.selectorId }), [el.id, el.selectorId])
  const { enter, exit, enterState, playing, layerStyle, onAnimationEnd } = useFrameMotion(props)
  const isExiting = playing === 'exit'

  const content =
    props.keepMotionLayer || enter || exit || backdropFilter ? (
      <div
        ref={props.layerRef}
        className="vui-motion"
        data-visual-ui-motion=""
        data-visual-ui-enter={enter?.preset}
        data-visual-ui-enter-state={enterState}
        data-visual-ui-exit={isExiting ? exit?.preset : undefined}
        data-visual-ui-exit-state={isExiting ? 'playing' : undefined}
        data-visual-ui-exit-reason={isExiting ? exitReason : undefined}
        data-visual-ui-preview-id={preview?.id}
        data-visual-ui-preview-phase={preview?.phase}
        style={{ ...layerStyle, ...backdropStyle(props) }}
        onAnimationEnd={onAnimationEnd}
      >
        {children}
      </div>
    ) : (
      children
    )

  // A playing frame ignores the pointer and drops its hover and sound handlers but keeps onClick.
  // A click() call from script, such as the one in KEYBOARD_BUTTON_PROPS, is not held up by
  // pointer-events and still bubbles to it.
  return (
    <div
      data-visual-ui-id={el.id}
      data-visual-ui-selector-id={selectorId}
      data-visual-ui-blurred-surface={backdropFilter && PLAIN_SURFACES.includes(el.type) ? '' : undefined}
      {...{ [IN_MOTION_ATTRIBUTE]: playing && '', [TAKES_PRESS_ATTRIBUTE]: handlers?.onClick && '' }}
      style={playing ? { ...positionStyle, pointerEvents: 'none' } : positionStyle}
      {...(playing ? { onClick: handlers?.onClick } : handlers)}
    >
      {customCss ? <style>{customCss}</style> : null}
      {content}
    </div>
  )
}

function useFrameMotion(props: Props) {
  const { entering, animationGeneration, exitReason, onEnterComplete, onExitComplete } = props
  const { motionScale: scale, splitChoiceLayeredMotion: layered = false } = props
  // From here on a phase with an unknown preset counts as absent: it adds no layer and plays
  // nothing.
  const enter = playable(props.enter, 'enter')
  const exit = playable(props.exit, 'exit')

  const assetsReady = use(VisualUIAssetsReadyContext)
  // Compared with the current generation, so nothing has to be reset: with 1 stored, a change of
  // the prop to 2 makes the entrance unfinished again.
  const [finishedGeneration, setFinishedGeneration] = useState<number>()
  // Reached from the animation event or from the deadline. Storing the generation ends the motion
  // on the next render, which also withdraws the deadline.
  const completeEnter = useCallback(() => {
    setFinishedGeneration(animationGeneration)
    onEnterComplete?.()
  }, [animationGeneration, onEnterComplete])

  const unfinishedEnter = assetsReady && entering && finishedGeneration !== animationGeneration ? enter : undefined
  const playingEnter = exitReason ? undefined : unfinishedEnter
  // Undefined while no entrance plays. An exit gets no deadline here, so this frame reports its
  // end from the animation event alone.
  useMotionDeadline(playingEnter && animationTotalMs(playingEnter, 'enter'), completeEnter)

  let playing: MotionDirection | undefined
  let layerStyle: CSSProperties | undefined
  if (exitReason && exit) {
    playing = 'exit'
    layerStyle = elementMotionStyle(exit, { direction: playing, scale, layered }, props.exitMotionSnapshot)
  } else if (playingEnter) {
    playing = 'enter'
    layerStyle = elementMotionStyle(playingEnter, { direction: playing, scale, layered })
  } else if (unfinishedEnter) {
    // An exit reason has stopped the entrance and there is no exit to play. Without this style the
    // element would jump to its finished look.
    layerStyle = hiddenElementStyle(unfinishedEnter, scale, layered)
  }

  function onAnimationEnd({ target, currentTarget, animationName }: AnimationEvent): void {
    // The event bubbles, so animations inside the children arrive here too.
    if (!playing || target !== currentTarget) return
    // The layer runs several keyframes at once, and its fade or blur reports an end of its own.
    // During an exit vui-exit-move passes and a late vui-enter-move does not. An event without a
    // name passes.
    if (animationName && animationName !== completionKeyframes(playing)) return
    if (playing === 'enter') completeEnter()
    else onExitComplete?.()
  }

  // An entrance is interrupted when an exit reason comes before its end. The finished state also
  // covers a frame that is not entering at all.
  const unfinishedState = playingEnter ? 'playing' : 'interrupted'
  const enterState = enter && (unfinishedEnter ? unfinishedState : 'finished')
  return { enter, exit, enterState, playing, layerStyle, onAnimationEnd }
}

/** The phase, unless its preset is unknown. */
export function playable(phase: VisualUIAnimationPhase | undefined, direction: MotionDirection) {
  return phase && visualUIMotionPreset(phase.preset, direction) ? phase : undefined
}

/** The layer is not scaled, so it takes the element's corners at screen scale. */
function backdropStyle({ el, backdropFilter, motionScale }: FrameBox): CSSProperties | undefined {
  if (!backdropFilter) return undefined
  // A radius of 12 at a scale of 0.5 becomes 6. Zero becomes undefined, which leaves the property
  // out.
  const borderRadius = rectangleSurfaceRadius(el) * motionScale || undefined
  return { backdropFilter, WebkitBackdropFilter: backdropFilter, borderRadius }
}

export function rectangleSurfaceRadius({ type, props, style }: VisualUIElement): number {
  // A button whose image is a string falls back to square corners, like other element types.
  const isTextButton = type === 'button' && typeof props?.image !== 'string'
  return readStrictNumber(style?.radius, isTextButton ? DEFAULT_TEXT_BUTTON_RADIUS_PX : 0, 0)
}
