import type { Rect } from '@engine/base/coordinates'
import { rectStyle } from '@engine/base/css-text'
import { readStrictNumber } from '@engine/content/read'
import type { AutoWaitCursorAppearance } from '@engine/types/slot-styles'
import { visualUITextFillFromSlot } from '../paint/fill'
import { anchoredPosition } from '../paint/layer-geometry'
import { visualUITextPaintStyle } from '../paint/paint-style'
import { dialogueShadowLayers, visualUITextShadowCss } from '../paint/shadows'
import { type AutoWaitCursorTextProps, autoTextGlow, DialogueAutoWaitCursorText } from './auto-text'
import { anchoredCursorRect, cursorBoxAttributes, type WaitCursorBoxProps } from './cursor-box'
import {
  AUTO_CURSOR_DEFAULTS,
  MAX_CURSOR_SIZE,
  MIN_CURSOR_SIZE,
  useWaitCursorLook,
  type WaitCursorLook,
  waitCursorVariables,
} from './look'
import { DialogueWaitCursorVisual } from './visual'

type AutoCursorProps = WaitCursorBoxProps & { appearance: AutoWaitCursorAppearance }

/** The sign that auto mode is on: a beating text, or the picture of a wait cursor. */
export function AutoDialogueWaitCursor(props: AutoCursorProps) {
  const { appearance, layerRect, shown } = props
  const look = useWaitCursorLook(appearance, AUTO_CURSOR_DEFAULTS, props.resolveAssetUrl)
  const size = readStrictNumber(appearance.size, AUTO_CURSOR_DEFAULTS.size, MIN_CURSOR_SIZE, MAX_CURSOR_SIZE)
  const rect = layerRect ? centredSquare(layerRect, size) : anchoredCursorRect(props, size)
  const box = cursorBoxAttributes('dialogue-wait-cursor', props, rectStyle(rect))

  if (look.source === 'legacy') {
    return (
      <div {...box}>
        <DialogueAutoWaitCursorText {...resolveAutoText(props, look, size)} />
      </div>
    )
  }
  return (
    <div {...box} style={{ ...box.style, ...waitCursorVariables(size, look) }} aria-hidden data-source={look.source}>
      <DialogueWaitCursorVisual {...look} paused={!shown} />
    </div>
  )
}

function centredSquare(parent: Rect, side: number): Rect {
  const size = { width: side, height: side }
  return { ...anchoredPosition('center', size, parent, { x: 0, y: 0 }), ...size }
}

function resolveAutoText(props: AutoCursorProps, look: WaitCursorLook, size: number): AutoWaitCursorTextProps {
  const { appearance, resolveAssetUrl, shown } = props
  const color = look.primaryColor
  const textShadows = Array.isArray(appearance.shadows) ? dialogueShadowLayers(appearance.shadows, color) : undefined
  const solid = { color, textStroke: appearance.stroke, textShadows }
  const glowBlur = readStrictNumber(appearance.glow_blur, 10, 0)
  return {
    text: appearance.text?.trim() ? appearance.text : 'Auto',
    baseStyle: {
      display: 'inline-block',
      flex: 'none',
      width: 'auto',
      height: size,
      fontSize: size,
      lineHeight: 1,
      whiteSpace: 'nowrap',
      opacity: 1,
      fontWeight: readStrictNumber(appearance.font_weight, 700, 100, 900),
      letterSpacing: readStrictNumber(appearance.letter_spacing, 0),
      animation: `heartbeat ${look.durationMs}ms linear infinite ${shown ? 'running' : 'paused'}`,
    },
    paintStyle: visualUITextPaintStyle(
      { ...solid, textFill: visualUITextFillFromSlot(appearance.text_fill) },
      resolveAssetUrl,
    ),
    effectStyle: visualUITextPaintStyle(solid),
    effectShadow: visualUITextShadowCss(textShadows ?? autoTextGlow(glowBlur, look.accentColor)),
  }
}
