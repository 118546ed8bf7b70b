/*
 * Provides the slider, the segmented choice and the switch used by the screens. All three are
 * controlled: they draw the value they are given and report a wish through `onChange`, so nothing
 * moves until the caller passes the new value back. The slider's drag flag is the only state kept
 * here.
 */
import { type PointerEvent, type ReactNode, useState } from 'react'
import { PressButton } from './screen-chrome/buttons'

/** Anything but a finite number counts as the minimum. */
export function clampToRange(value: number, min: number, max: number): number {
  // The infinities fail this test too, so `Infinity` gives `min`, not `max`.
  return Number.isFinite(value) ? Math.min(max, Math.max(min, value)) : min
}

interface SettingsSliderProps {
  value: number
  min: number
  max: number
  onChange(value: number): void
}

export function SettingsSlider({ value, min, max, onChange }: SettingsSliderProps) {
  const [dragging, setDragging] = useState(false)
  // Needs `max` above `min`. A value of 30 between 20 and 60 lies at 25%.
  const position = `${((clampToRange(value, min, max) - min) / (max - min)) * 100}%`

  function follow({ currentTarget, clientX }: PointerEvent): void {
    const { left, width } = currentTarget.getBoundingClientRect()
    // With `left` 100 and `width` 200, a pointer at 150 is a quarter along, which gives 30 between
    // 20 and 60. The result is not rounded. A width of 0 yields no finite share and so reports
    // `min`.
    onChange(min + clampToRange((clientX - left) / width, 0, 1) * (max - min))
  }

  function startDrag(event: PointerEvent): void {
    // The right button closes the screen, and must not move the slider under it.
    if (event.button !== 0) return
    // The capture brings the moves from the whole window, and ends when the pointer is lifted or cancelled.
    event.currentTarget.setPointerCapture(event.pointerId)
    setDragging(true)
    // The press itself sets the value, without waiting for a move.
    follow(event)
  }

  return (
    <div
      className="qev-slider"
      data-dragging={dragging}
      onPointerDown={startDrag}
      onPointerMove={dragging ? follow : undefined}
      onLostPointerCapture={() => setDragging(false)}
    >
      <div className="qev-slider-track" />
      <div className="qev-slider-fill" style={{ width: position }} />
      <div className="qev-slider-thumb" style={{ left: position }} />
    </div>
  )
}

interface SegmentedControlProps<Value> {
  options: readonly { value: Value; label: string }[]
  value: Value
  onChange(value: Value): void
}

export function SegmentedControl<Value extends string>({ options, value, onChange }: SegmentedControlProps<Value>) {
  // A value that matches no option gives -1. The highlight then rests on the first segment, though
  // no segment is marked as pressed.
  const index = Math.max(
    0,
    options.findIndex((option) => option.value === value),
  )
  // A percentage in `translateX` refers to the highlight's own width, which is that of one
  // segment, so index 2 shifts it by 200%, two segments along.
  const highlight = { width: `calc((100% - 8px) / ${options.length})`, transform: `translateX(${index * 100}%)` }
  return (
    <div className="qev-segments">
      <div className="qev-segments-highlight" style={highlight} />
      {options.map((option) => (
        <SegmentButton key={option.value} active={option.value === value} onClick={() => onChange(option.value)}>
          {option.label}
        </SegmentButton>
      ))}
    </div>
  )
}

function SegmentButton({ active, ...button }: { active: boolean; onClick(): void; children: ReactNode }) {
  return <PressButton className="qev-segment" aria-pressed={active} {...button} />
}

export function ToggleSwitch({
  label,
  checked,
  onChange,
}: {
  label: string
  checked: boolean
  onChange(checked: boolean): void
}) {
  return (
    <PressButton
      className="qev-switch"
      role="switch"
      aria-label={label}
      aria-checked={checked}
      onClick={() => onChange(!checked)}
    />
  )
}
