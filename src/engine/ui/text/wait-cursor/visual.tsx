/*
 * Draws one wait cursor as a fixed legacy spinner, an author's picture or a builtin shape of
 * nested spans, as `source` decides. Motion travels as inline animation properties built by
 * `motionStyle`, and `MOTION_CLASS` goes on the elements that may carry them. `marks` repeats the
 * choices as data attributes on the outermost element, so they can be read from the DOM.
 */
import type { WaitCursorAnimation } from '@engine/types/slot-styles'
import type { CSSProperties, ReactNode } from 'react'
import { cycleDuration, type WaitCursorLook } from './look'
import './visual.css'

const MOTION_CLASS = 'dialogue-wait-cursor__motion'

/**
 * Read twice: for the inline timing function and for the easing attribute. The `none` entry only
 * reaches the attribute, because `motionStyle` returns before it looks here.
 */
const EASINGS: Record<WaitCursorAnimation, string> = {
  pulse: 'ease-in-out',
  rotate: 'linear',
  blink: 'ease-in-out',
  bounce: 'ease-in-out',
  sway: 'ease-in-out',
  none: 'none',
}

interface WaitCursorVisualProps extends WaitCursorLook {
  paused?: boolean
}

/** The picture of a cursor; it fills the box it is put in. Only spans, because that box may stand inside a text. */
export function DialogueWaitCursorVisual(props: WaitCursorVisualProps) {
  const { source, imageUrl, shape, animation } = props

  // The legacy picture ignores the given shape and animation, so its marks are constants. The
  // outer span gets no motion, since its layers turn by themselves.
  if (source === 'legacy') {
    return (
      <span
        className="dialogue-wait-cursor__visual dialogue-wait-cursor__legacy"
        {...marks(source, 'legacy', 'rotate')}
      >
        <LegacyWaitCursorShape {...props} />
      </span>
    )
  }
  // An image source with an empty or absent address falls through to the builtin shape, so the box
  // is not left empty.
  if (source === 'image' && imageUrl) {
    return (
      <img
        className={`dialogue-wait-cursor__visual dialogue-wait-cursor__image ${MOTION_CLASS}`}
        {...marks(source, shape, animation)}
        style={motionStyle(animation, props)}
        src={imageUrl}
        alt=""
        decoding="async"
        draggable={false}
        onError={props.onImageError}
      />
    )
  }
  return (
    <span
      className={`dialogue-wait-cursor__visual dialogue-wait-cursor__builtin ${MOTION_CLASS}`}
      {...marks('builtin', shape, animation)}
      style={motionStyle(animation, props)}
    >
      <BuiltinWaitCursorShape {...props} />
    </span>
  )
}

function BuiltinWaitCursorShape(props: WaitCursorVisualProps) {
  const primary = { borderColor: props.primaryColor }
  const accent = { borderColor: props.accentColor }
  switch (props.shape) {
    case 'dot':
      return <Layer family="builtin" name="dot" style={{ ...accent, backgroundColor: props.primaryColor }} />
    case 'chevron':
      return (
        <Layer family="builtin" name="chevron-primary" style={primary}>
          <Layer family="builtin" name="chevron-accent" style={accent} />
        </Layer>
      )
    case 'diamond': {
      // Only `rotate` gives the two inner layers a motion of their own. It adds to that of the
      // outer span, which runs with the same duration and easing.
      const turn = (direction: TurnDirection) => (props.animation === 'rotate' ? turning(direction, props) : undefined)
      return (
        <Layer family="builtin" name="diamond-primary" style={primary}>
          <Layer family="builtin" name="diamond-accent" style={accent} motion={turn('reverse')} />
          <Layer family="builtin" name="diamond-inner" style={primary} motion={turn('normal')} />
        </Layer>
      )
    }
  }
}

/**
 * Takes only the timing, so authored colours have no effect here. The accent and inner layers sit
 * inside the primary one and add their turn to its own.
 */
function LegacyWaitCursorShape(timing: Timing) {
  return (
    <Layer family="legacy" name="legacy-primary" motion={turning('normal', timing)}>
      <Layer family="legacy" name="legacy-accent" motion={turning('reverse', timing)} />
      <Layer family="legacy" name="legacy-inner" motion={turning('normal', timing)} />
    </Layer>
  )
}

interface LayerProps {
  family: 'builtin' | 'legacy'
  name: string
  style?: CSSProperties
  motion?: CSSProperties
  children?: ReactNode
}

/**
 * `motion` is spread last, so it wins over `style`, and its presence alone decides whether the
 * layer gets the motion class.
 */
function Layer({ family, name, style, motion, children }: LayerProps) {
  return (
    <span
      className={`dialogue-wait-cursor__${family}-layer${motion ? ` ${MOTION_CLASS}` : ''}`}
      data-dialogue-wait-cursor-layer={name}
      style={{ ...style, ...motion }}
    >
      {children}
    </span>
  )
}

type Timing = Pick<WaitCursorVisualProps, 'durationMs' | 'paused'>
type TurnDirection = 'normal' | 'reverse'

/**
 * Yields no style at all for `none`. Pausing keeps the animation and only changes its play state,
 * so it holds its current frame and resumes from there instead of starting over.
 */
function motionStyle(animation: WaitCursorAnimation, { durationMs, paused }: Timing): CSSProperties | undefined {
  if (animation === 'none') return undefined
  return {
    animationName: `dialogue-wait-cursor-${animation}`,
    animationDuration: `${cycleDuration(durationMs)}ms`,
    animationTimingFunction: EASINGS[animation],
    animationIterationCount: 'infinite',
    animationPlayState: paused ? 'paused' : 'running',
  }
}

/**
 * The direction is added after the spread; `rotate` always yields a style to add it to.
 */
function turning(animationDirection: TurnDirection, timing: Timing): CSSProperties {
  return { ...motionStyle('rotate', timing), animationDirection }
}

function marks(source: string, shape: string, animation: WaitCursorAnimation) {
  return {
    'data-dialogue-wait-cursor-visual': '',
    'data-dialogue-wait-cursor-source': source,
    'data-dialogue-wait-cursor-shape': shape,
    'data-dialogue-wait-cursor-animation': animation,
    'data-dialogue-wait-cursor-animation-easing': EASINGS[animation],
  }
}
