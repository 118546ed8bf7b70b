import { lerp } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import type { FloatingTextAnimation, FloatingTextRequest, FloatingTextStyle } from '@engine/types/effects'
import type { CSSProperties } from 'react'
import type { FloatingTextState } from './playback'

const DEFAULT_FONT_SIZE_PX = 24

const TOP_LEFT = 'translate(0, 0)'
const ANCHOR_TRANSFORM: Readonly<Record<string, string>> = {
  'top-left': TOP_LEFT,
  'top-center': 'translate(-50%, 0)',
  'top-right': 'translate(-100%, 0)',
  'center-left': 'translate(0, -50%)',
  center: 'translate(-50%, -50%)',
  'center-right': 'translate(-100%, -50%)',
  'bottom-left': 'translate(0, -100%)',
  'bottom-center': 'translate(-50%, -100%)',
  'bottom-right': 'translate(-100%, -100%)',
}

const SLIDES = {
  top: { axis: 'Y', sign: -1 },
  bottom: { axis: 'Y', sign: 1 },
  left: { axis: 'X', sign: -1 },
  right: { axis: 'X', sign: 1 },
}

export type FloatingTextLook = Pick<FloatingTextRequest, 'anchor' | 'animation' | 'style'>

export function floatingTextCss(
  { anchor, animation, style }: FloatingTextLook,
  { phase, effectAmount, transitionMs }: FloatingTextState,
): CSSProperties {
  const { opacity, transforms, filter } = buildAnimTransformAt(
    animation,
    phase === 'exiting' ? 'out' : 'in',
    effectAmount,
  )
  const transitions = ['opacity', 'transform', 'filter'].map((name) => `${name} ${transitionMs}ms ease-in-out`)
  return {
    ...typography(style),
    opacity,
    filter,
    transform: [ownValue(ANCHOR_TRANSFORM, anchor) ?? TOP_LEFT, ...transforms].join(' '),
    transition: transitionMs > 0 ? transitions.join(', ') : 'none',
  }
}

function buildAnimTransformAt(animation: Required<FloatingTextAnimation>, direction: 'in' | 'out', amount: number) {
  const effects = amount > 0 ? animation[direction] : []
  const { axis, sign } = SLIDES[animation.slideFrom]
  const scale = direction === 'in' ? animation.scaleFrom : animation.scaleTo
  return {
    opacity: effects.includes('fade') ? 1 - amount : 1,
    filter: effects.includes('blur') ? `blur(${animation.blurRadius * amount}px)` : 'none',
    transforms: effects.flatMap((effect) => {
      if (effect === 'slide') return `translate${axis}(${sign * animation.slideDistance * amount}px)`
      return effect === 'scale' ? `scale(${lerp(1, scale, amount)})` : []
    }),
  }
}

function typography(style: FloatingTextStyle = {}): CSSProperties {
  return {
    fontFamily: style.fontFamily ?? 'inherit',
    fontSize: style.fontSize || DEFAULT_FONT_SIZE_PX,
    color: style.color ?? '#ffffff',
    fontWeight: style.fontWeight ?? 'normal',
    fontStyle: style.fontStyle ?? 'normal',
    textAlign: style.textAlign ?? 'left',
    lineHeight: style.lineHeight ?? 1.5,
    letterSpacing: style.letterSpacing ?? 0,
    textShadow: style.textShadow ?? 'none',
  }
}
