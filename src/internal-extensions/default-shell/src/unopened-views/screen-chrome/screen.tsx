import type { MouseEvent, ReactNode } from 'react'
import screenCss from './screen.css?inline'
import { type ClosePhase, type EntranceMotion, hiddenAt, useEntranceMotion, useFadePhase } from './use-motion'
import { useWindowEvent } from './use-window-event'

interface ScreenOverlayProps {
  /** The view's own style sheet. */
  css: string
  className?: string
  phase: ClosePhase
  /** Called on Escape and on a right click. */
  onRequestClose(): void
  children: ReactNode
}

/** The backdrop of a menu screen: it covers the game, and fades with the close phase. */
export function ScreenOverlay({ css, className = '', phase, onRequestClose, children }: ScreenOverlayProps) {
  const fade = useFadePhase(phase)
  useWindowEvent('keydown', ({ key }) => {
    if (key === 'Escape') onRequestClose()
  })

  function closeByRightClick(event: MouseEvent): void {
    event.preventDefault()
    onRequestClose()
  }

  return (
    <div role="dialog" className={`qev-shell qev-screen ${className}`} style={fade} onContextMenu={closeByRightClick}>
      <style>{screenCss + css}</style>
      {children}
    </div>
  )
}

/** A box that plays an entrance. Its state is its own, so the entrance does not draw the parent again. */
export function Entrance({
  className,
  children,
  ...motion
}: EntranceMotion & { className?: string; children?: ReactNode }) {
  return (
    <div className={className} style={useEntranceMotion(motion)}>
      {children}
    </div>
  )
}

export function ScreenHeader({ eyebrow, title, rightSlot }: { eyebrow: string; title: string; rightSlot?: ReactNode }) {
  return (
    <header className="qev-header">
      <Entrance hidden={hiddenAt('translateX(-16px)')} delay={40}>
        <div className="qev-header-eyebrow">{eyebrow}</div>
        <h2 className="qev-header-title">{title}</h2>
        <Entrance className="qev-header-rule" hidden={hiddenAt('scaleX(0)')} delay={180} />
      </Entrance>
      <Entrance className="qev-header-right" hidden={hiddenAt('translateY(10px)')} delay={120}>
        {rightSlot}
      </Entrance>
    </header>
  )
}
