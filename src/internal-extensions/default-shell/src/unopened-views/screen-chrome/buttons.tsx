import type { ComponentProps, ReactNode } from 'react'
import { usePressState } from './use-press-state'

type PressButtonProps = Omit<ComponentProps<'button'>, 'type' | 'onPointerDown' | 'onPointerLeave'>

/** A button that style sheets can address as `[data-pressed="true"]` long enough for a quick tap to be seen. */
export function PressButton(props: PressButtonProps) {
  const { pressed, handlers } = usePressState()
  return <button type="button" data-pressed={pressed && !props.disabled} {...handlers} {...props} />
}

/** Strokes a path of a 16 by 16 grid in the current text colour. */
export function Icon({ path, size = 16, filled = false }: { path: string; size?: number; filled?: boolean }) {
  return (
    <svg width={size} height={size} viewBox="0 0 16 16" aria-hidden="true">
      <path
        d={path}
        fill={filled ? 'currentColor' : 'none'}
        stroke="currentColor"
        strokeWidth={1.8}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}

export const CROSS_PATH = 'M3 3l10 10M13 3L3 13'

export function PillButton({ onClick, children }: { onClick(): void; children: ReactNode }) {
  return (
    <PressButton className="qev-button qev-pill-button" onClick={onClick}>
      {children}
    </PressButton>
  )
}

export function CloseButton({ onClick }: { onClick(): void }) {
  return (
    <PressButton className="qev-button qev-close-button" aria-label="关闭" onClick={onClick}>
      <Icon path={CROSS_PATH} />
    </PressButton>
  )
}
