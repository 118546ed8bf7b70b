/*
 * Shows one entry enlarged and has the SDK draw its layers into a box element. Every way of
 * closing sets the same flag, which swaps the styles to their hidden state and starts a timer;
 * onClose runs when that timer ends. The parent then unmounts the view, and the cleanup of the
 * render effect aborts the drawing and disposes of the scene.
 */
import { useExtensionContext } from '@qev-studio/sdk'
import { type CSSProperties, type MouseEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { CGEntry } from '../gallery-screen/cg-records'
import { CloseButton } from './screen-chrome/buttons'
import { designTokens } from './screen-chrome/design-tokens'
import { type EntranceMotion, hiddenAt, useEntranceMotion } from './screen-chrome/use-motion'
import { useMiddleClick, useWindowEvent } from './screen-chrome/use-window-event'

const { durBase, durSlow, easeOut } = designTokens

interface GalleryFullViewProps {
  entry: CGEntry
  /** Called once the view has faded out. */
  onClose(): void
}

/** One entry at full size, drawn as a scene of its own, with its light. */
export function GalleryFullView({ entry, onClose }: GalleryFullViewProps) {
  const [isClosing, setClosing] = useState(false)
  const backdrop = useEnterAndLeave({ hidden: { opacity: 0 }, duration: durBase }, isClosing)
  const column = useEnterAndLeave(
    { hidden: hiddenAt('scale(0.96) translateY(10px)'), delay: 40, duration: durSlow },
    isClosing,
  )
  const { box, failure } = useSceneRender(entry)
  const requestClose = () => setClosing(true)
  // The effect event calls the latest onClose, so a parent that passes a new function on each
  // render does not restart the closing timer.
  const finishClosing = useEffectEvent(onClose)

  useEffect(() => {
    if (!isClosing) return
    // The wait is as long as the leave transition, durBase, so the view is not removed halfway
    // through its fade.
    const timer = setTimeout(() => finishClosing(), durBase)
    return () => clearTimeout(timer)
  }, [isClosing])

  useWindowEvent('keydown', ({ key }) => {
    if (key === 'Escape') requestClose()
  })
  useMiddleClick(requestClose)

  function closeByRightClick(event: MouseEvent): void {
    event.preventDefault()
    // Keeps React ancestors from taking the same right click as a request to close something of
    // their own.
    event.stopPropagation()
    requestClose()
  }

  function closeByBackdrop({ target, currentTarget }: MouseEvent): void {
    // Clicks on the picture or the title bubble up to here with another target, so they leave the
    // view open.
    if (target === currentTarget) requestClose()
  }

  return (
    // biome-ignore lint/a11y: the close button and Escape do the same
    <div
      className="qev-gallery-full"
      style={{ ...backdrop, pointerEvents: isClosing ? 'none' : undefined }}
      onClick={closeByBackdrop}
      onContextMenu={closeByRightClick}
    >
      <div className="qev-gallery-column" style={column}>
        <div className="qev-gallery-render">
          <div ref={box} className="qev-gallery-scene" />
          {failure !== undefined && <p>{failure}</p>}
        </div>
        <h3>{String(entry.title ?? '')}</h3>
      </div>
      <div className="qev-gallery-close">
        <CloseButton onClick={requestClose} />
      </div>
    </div>
  )
}

function useEnterAndLeave(motion: EntranceMotion, isLeaving: boolean): CSSProperties {
  const entrance = useEntranceMotion(motion)
  // Called before the early return, because hooks must run in the same order on each render.
  if (!isLeaving) return entrance
  return { ...motion.hidden, transition: `opacity ${durBase}ms ${easeOut}, transform ${durBase}ms ${easeOut}` }
}

/** Draws the entry into the box for as long as the view is mounted. */
function useSceneRender({ layers, lighting }: CGEntry) {
  const { sceneRender } = useExtensionContext()
  const box = useRef<HTMLDivElement>(null)
  const [failure, setFailure] = useState<string>()

  // A change of layers or lighting aborts the current render and mounts a new one.
  useEffect(() => {
    if (!box.current) return
    const aborter = new AbortController()
    const { signal } = aborter
    const render = sceneRender.mount(box.current, layers, { displayType: 'cover', lighting, signal })
    render.then(
      (scene) => {
        // A scene can arrive after the cleanup has run. The abort event has already fired by then,
        // so a listener would never be called and the scene must be disposed of here.
        if (signal.aborted) scene.dispose()
        else signal.addEventListener('abort', () => scene.dispose())
      },
      (error: unknown) => {
        // Rejections that come from the view's own abort are expected, and are neither logged nor
        // shown.
        if (signal.aborted || (error instanceof Error && error.name === 'AbortError')) return
        console.error('[gallery] 大图临时引擎渲染失败:', error)
        setFailure(`场景渲染失败:${error instanceof Error ? error.message : '场景渲染失败'}`)
      },
    )
    return () => {
      aborter.abort()
      // Clears the message so that the failure of one render does not stay beside the next one.
      setFailure(undefined)
    }
  }, [sceneRender, layers, lighting])

  return { box, failure }
}
