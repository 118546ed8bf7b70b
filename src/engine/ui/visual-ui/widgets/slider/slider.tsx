/*
 * Draws a slider and turns presses, drags, keys and arrow clicks into values from 0 to 100.
 * `VisualUISlider` reads the element into a `Slider` and takes the value from `useSliderValue`,
 * which holds it in a player setting or in its own state. Each input works out a wanted value and
 * passes it to `onChange`, which limits it; the new value then flows back down as props to the
 * track, fill, thumb and text. Outside the runtime mode `onChange` is missing, and the handlers
 * with it.
 */
import { clamp } from '@engine/base/numbers'
import { readLooseNumber } from '@engine/content/read'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type KeyboardEvent, type PointerEvent, useMemo, useRef, useState } from 'react'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { usePageLook } from '../../contexts'
import { consumeKey } from '../../keyboard-controls'
import { TEXT_PAINT_CONTENT_PROPS } from '../../styles/text-style'
import { UNBOUND_SETTING_KEY } from '../bindings'
import { SOUND_TARGET } from '../sound-targets'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import { readSlider, SLIDER_MAX, type Slider, type SliderArrows, type SliderValueText } from './read-slider'
import './slider.css'

/**
 * `buttons` is a bit mask, so comparing it for equality with 1 also rejects the primary button
 * held together with another.
 */
const PRIMARY_BUTTON_ONLY = 1
/**
 * Steps are added to the current value. Home and End move by the whole range, and the limit in
 * `setValue` makes them land on 0 or 100.
 */
const KEY_STEPS = new Map([
  ['ArrowLeft', -5],
  ['ArrowDown', -5],
  ['ArrowRight', 5],
  ['ArrowUp', 5],
  ['Home', -SLIDER_MAX],
  ['End', SLIDER_MAX],
])

export function VisualUISlider({ el, services }: WidgetProps) {
  const look = usePageLook()
  const slider = useMemo(() => readSlider(el, look, services.resolveAssetUrl), [el, look, services])
  const translate = useVisualUIInterfaceTranslator(services)
  const [value, setValue] = useSliderValue(slider, services)
  const onChange = services.mode === 'runtime' ? setValue : undefined

  const { layout, arrows, valueText } = slider
  // Gives undefined in a preview, not a function that does nothing, because `Arrow` leaves the tab
  // order when it has no handler.
  const stepBy = (step: number) => onChange && (() => onChange(value + step))
  return (
    <div className={`vui-fill vui-slider vui-slider-${layout}`}>
      {arrows && <Arrow side="decrement" arrows={arrows} label={translate('减小')} onClick={stepBy(-arrows.step)} />}
      <Track slider={slider} value={value} onChange={onChange} />
      {arrows && <Arrow side="increment" arrows={arrows} label={translate('增大')} onClick={stepBy(arrows.step)} />}
      {valueText && <ValueText text={valueText} layout={layout} value={value} />}
    </div>
  )
}

function useSliderValue({ settingKey, initialValue }: Slider, services: VisualUIRuntimeServices) {
  // The initial value counts at mount only; later edits to it do not reach this state.
  const [ownValue, setOwnValue] = useState(initialValue)
  // Called even without a setting, since hooks must run on each render; the result is then ignored
  // in favour of `ownValue`.
  const [setting, setSetting] = services.useConfigValue(settingKey ?? UNBOUND_SETTING_KEY)
  const value = settingKey ? readLooseNumber(setting, 0, 0, SLIDER_MAX) : ownValue

  function setValue(wanted: number): void {
    const next = clamp(wanted, 0, SLIDER_MAX)
    // A step past an end, such as up from 100, comes back to the same value and writes nothing.
    if (next === value) return
    if (settingKey) setSetting(next)
    else setOwnValue(next)
  }
  return [value, setValue] as const
}

interface TrackProps {
  slider: Slider
  value: number
  /** Absent in a preview. */
  onChange?: (value: number) => void
}

function Track({ slider, value, onChange }: TrackProps) {
  const { track, thumb } = slider
  const trackRef = useRef<HTMLDivElement>(null)
  // With an inset of 10, the value 0 lies at 10%, 50 at 50% and 100 at 90% of the track.
  const thumbPosition = `${thumb.insetPercent + (value * (100 - 2 * thumb.insetPercent)) / SLIDER_MAX}%`

  function follow({ clientX }: PointerEvent): void {
    const box = trackRef.current?.getBoundingClientRect()
    // Both lengths are screen pixels, so the page's scale cancels out. The inset plays no part: a
    // press a third of the way along gives 33.3 even where the thumb then sits at 36.7%. A track
    // without width is skipped, as dividing by it gives no usable number.
    if (box?.width) onChange?.(((clientX - box.left) / box.width) * SLIDER_MAX)
  }
  function startDrag(event: PointerEvent): void {
    // The secondary button closes the screen, and must not change a setting on the way.
    if (event.buttons !== PRIMARY_BUTTON_ONLY) return
    event.preventDefault()
    // Capture keeps the moves coming here once the pointer has left the track, and tells `drag`
    // that the press began here.
    event.currentTarget.setPointerCapture(event.pointerId)
    follow(event)
  }
  function drag(event: PointerEvent): void {
    // A pointer that was pressed elsewhere and moves across has no capture here, so it changes
    // nothing.
    if (event.buttons === PRIMARY_BUTTON_ONLY && event.currentTarget.hasPointerCapture(event.pointerId)) follow(event)
  }
  function stepByKey(event: KeyboardEvent): void {
    const step = KEY_STEPS.get(event.key)
    // Other keys are not consumed, so Tab and Escape can still do their work elsewhere.
    if (!step) return
    consumeKey(event)
    onChange?.(value + step)
  }

  const bar = { height: track.height, borderRadius: track.radius, background: track.color }
  return (
    <div
      className="vui-slider-hit-area"
      data-visual-ui-slider-hit-area=""
      {...SOUND_TARGET}
      role="slider"
      aria-valuenow={Math.round(value)}
      tabIndex={onChange && 0}
      {...(onChange && {
        onPointerDown: startDrag,
        onPointerMove: drag,
        onKeyDownCapture: stepByKey,
        style: { cursor: 'pointer' },
      })}
    >
      <div
        ref={trackRef}
        className="vui-slider-track"
        data-visual-ui-slider-track=""
        style={{ border: track.border, ...(!track.imageUrl && bar) }}
      >
        {track.imageUrl && <img className="vui-slider-layer" src={track.imageUrl} alt="" draggable={false} />}
        <Fill slider={slider} value={value} thumbPosition={thumbPosition} />
        <Thumb slider={slider} position={thumbPosition} />
      </div>
    </div>
  )
}

/**
 * A fill picture follows the plain value: at 30, `mask` clips 70% off the right of the box, and
 * `stretch` makes the box 30% wide. A track picture without a fill picture gets no fill at all.
 */
function Fill({ slider, value, thumbPosition }: { slider: Slider; value: number; thumbPosition: string }) {
  const { imageUrl, fillImageUrl, fillImageMode } = slider.track
  if (fillImageUrl) {
    const reveal = fillImageMode === 'mask' ? { clipPath: `inset(0 ${100 - value}% 0 0)` } : { width: `${value}%` }
    return (
      <div className="vui-slider-layer" data-visual-ui-slider-fill-mode={fillImageMode} style={reveal}>
        <img className="vui-slider-layer" src={fillImageUrl} alt="" draggable={false} />
      </div>
    )
  }
  if (imageUrl) return null
  // The plain fill ends at the thumb's position and not at the value, so that an inset leaves no
  // gap between the two.
  return <div className="vui-slider-layer" style={{ width: thumbPosition, background: slider.accentColor }} />
}

function Thumb({ slider: { thumb }, position }: { slider: Slider; position: string }) {
  // An undefined height sets no inline style, which leaves a picture without a size to the style
  // sheet.
  const box = { left: position, height: thumb.size }
  if (thumb.imageUrl)
    return <img className="vui-slider-thumb" src={thumb.imageUrl} alt="" draggable={false} style={box} />
  return (
    <div
      className="vui-slider-thumb"
      data-visual-ui-slider-thumb=""
      style={{ ...box, borderRadius: '50%', background: thumb.color, boxShadow: thumb.shadow }}
    />
  )
}

interface ArrowProps {
  side: 'decrement' | 'increment'
  arrows: SliderArrows
  label: string
  /** Absent in a preview. */
  onClick?: () => void
}

/**
 * The gap is a margin on the side towards the track: right for the decrement arrow, left for the
 * other.
 */
function Arrow({ side, arrows, label, onClick }: ArrowProps) {
  const { width, height, gap } = arrows
  return (
    <button
      type="button"
      className="vui-slider-arrow"
      data-visual-ui-slider-arrow={side}
      {...SOUND_TARGET}
      aria-label={label}
      tabIndex={onClick ? 0 : -1}
      onClick={onClick}
      style={{ width, height, [side === 'decrement' ? 'marginRight' : 'marginLeft']: gap }}
    >
      <img src={arrows[`${side}Url`]} alt="" draggable={false} />
    </button>
  )
}

function ValueText({ text, layout, value }: { text: SliderValueText; layout: Slider['layout']; value: number }) {
  const { labels, suffix, fontFamily, fontSize } = text
  // Three labels share the range by rounding: 24 gives index 0, 25 gives 1 and 75 gives 2. Without
  // labels the lookup finds nothing, and the number is shown with its suffix.
  const label = labels[Math.round((value / SLIDER_MAX) * (labels.length - 1))]
  return (
    <div className="vui-slider-value" style={layout === 'right' ? { width: text.width, marginLeft: text.gap } : {}}>
      <VisualUITextPaintLayer
        paintStyle={text.paint}
        contentProps={TEXT_PAINT_CONTENT_PROPS}
        style={{ fontFamily, fontSize, whiteSpace: 'nowrap' }}
      >
        {label ?? `${Math.round(value)}${suffix}`}
      </VisualUITextPaintLayer>
    </div>
  )
}
