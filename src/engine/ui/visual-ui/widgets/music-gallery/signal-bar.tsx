import { readStrictNumber, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import './signal-bar.css'

interface Props {
  /** Bars of other indexes move with other periods, out of step from the start. */
  index: number
  /** The bars of a card are short and grow from their foot. */
  inCard?: boolean
  isMoving: boolean
  style: CSSProperties
}

/** One bar of a waveform, which moves while its track plays. */
export function SignalBar({ index, inCard = false, isMoving, style }: Props) {
  const durationMs = inCard ? 560 + (index % 3) * 120 : 520 + (index % 5) * 110
  const delayMs = inCard ? (index % 4) * -90 : (index % 7) * -80
  const timing: InlineStyle = { '--vui-signal-period': `${durationMs}ms`, '--vui-signal-delay': `${delayMs}ms` }
  return (
    <span
      className={`vui-signal-bar ${inCard ? 'vui-signal-bar-in-card' : ''}`}
      data-moving={isMoving || undefined}
      style={{ ...timing, ...style }}
    />
  )
}

/** Draws a template's bar as a moving one. */
export function signalBarOf(element: VisualUIElement, state: Pick<Props, 'inCard' | 'isMoving'>) {
  const background = readText(element.style?.fill)
  const borderRadius = readStrictNumber(element.style?.radius, 0)
  const index = readStrictNumber(element.props?.waveformIndex, 0, 0)
  return <SignalBar {...state} index={index} style={{ width: '100%', height: '100%', background, borderRadius }} />
}
