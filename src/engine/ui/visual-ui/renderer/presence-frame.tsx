/*
 * Keeps a top-level element mounted through its enter and exit, and decides who moves it. The
 * motion comes from the element's own animation, an outside driver or the editor's preview. The
 * presence state holds the phase, and whoever ends the motion must report it there, or the element
 * stays in that phase. Templates inside the element learn through a context who owns them and
 * whether they are leaving, and their exit time in turn can prolong the element's stay.
 */
import { createLogger } from '@engine/base/log'
import type { VisualUIAnimationPhase } from '@engine/types/visual-ui'
import type { VisualUIExternalMotion } from '@engine/types/visual-ui-runtime'
import { type ReactNode, use, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { VisualUIAssetsReadyContext } from '../contexts'
import { animationTotalMs, type MotionDirection } from '../motion'
import { VisualUITemplateMotionContext } from '../presence/template-motion'
import { useVisualUIElementPresence, type VisualUIElementPresence } from '../presence/use-element-presence'
import { useTemplateExitMs } from '../presence/use-template-exit'
import { ElementFrame, type FrameBox } from './element-frame'

const log = createLogger('[visual-ui]')

/**
 * `freezeVisibility` is left out because the page itself obeys it, by freezing its entries.
 */
export type MotionDriver = Omit<VisualUIExternalMotion, 'freezeVisibility'>

/** One element's share of the editor's animation preview. */
export interface ElementPreview {
  id: number
  phase: MotionDirection
  animation: VisualUIAnimationPhase
}

interface Props extends FrameBox {
  desired: boolean
  interactive: boolean
  pageExiting: boolean
  /** Moves the element in place of its own enter and exit. */
  externalMotion?: MotionDriver
  animationPreview?: ElementPreview
  /** Called only while the element is mounted. */
  renderChildren(): ReactNode
}

/** Mounts a top-level element while it is wanted, and for as long afterwards as it and its templates need to leave. */
export function VisualUIElementPresenceFrame(props: Props) {
  const { desired, interactive, pageExiting, externalMotion, animationPreview, renderChildren, ...box } = props
  const { id, animation } = box.el
  const pageMotion = use(VisualUITemplateMotionContext)
  // The frame plays the element's animation only when it is interactive and no driver moves it;
  // otherwise two motions would compete for one layer.
  const own = interactive && !externalMotion ? animation : undefined

  // Counts only visible templates of this element. They carry its id because the context below
  // sets `ownerId`.
  const templateExitMs = useTemplateExitMs(desired, pageMotion, (entry) => entry.visible && entry.ownerId === id)
  // If the templates need 600 ms and the own exit takes 400 ms, the presence is given 600 ms and
  // the frame gets no `onExitComplete`. Otherwise the end of the shorter motion would unmount
  // templates still moving. With equal times the own exit decides.
  const waitsForTemplates = templateExitMs > animationTotalMs(animation?.exit, 'exit')
  const presence = useVisualUIElementPresence({
    desired,
    enabled: interactive,
    pageExiting,
    enter: own?.enter,
    exit: waitsForTemplates ? { durationMs: templateExitMs, delayMs: 0 } : animation?.exit,
  })
  const { visibilityExiting } = presence
  const setLayer = useMotionDriver(externalMotion, { id, desired, scale: box.motionScale }, presence)

  const exiting = pageExiting || visibilityExiting
  // Memoized so that templates reading the context render again only when one of these values
  // changes.
  const templateMotion = useMemo(
    () => pageMotion && { ...pageMotion, ownerId: id, visible: desired, exiting },
    [pageMotion, id, desired, exiting],
  )
  // Must stay below all hooks, which React needs to run in the same order on each render.
  if (!presence.rendered) return null

  // The page's exit takes precedence when the element was already leaving by itself.
  const exitReason = pageExiting ? 'page' : 'visibility'
  return (
    <ElementFrame
      {...box}
      enter={own?.enter}
      exit={own?.exit}
      entering={presence.phase === 'entering'}
      animationGeneration={presence.showCycle}
      exitReason={exiting ? exitReason : undefined}
      keepMotionLayer={Boolean(externalMotion || (!interactive && animation))}
      layerRef={externalMotion && setLayer}
      onEnterComplete={presence.completeEnter}
      onExitComplete={waitsForTemplates ? undefined : presence.completeExit}
      {...(animationPreview && previewMotion(animationPreview))}
    >
      <VisualUITemplateMotionContext value={templateMotion}>{renderChildren()}</VisualUITemplateMotionContext>
    </ElementFrame>
  )
}

/**
 * Spread last onto the frame, so it overrides the element's own motion. For an enter, the
 * preview's `id` becomes the animation generation, so a new id counts as a new showing.
 */
function previewMotion(preview: ElementPreview) {
  const { id, phase, animation } = preview
  return phase === 'enter'
    ? { preview, enter: animation, entering: true, animationGeneration: id }
    : { preview, exit: animation, exitReason: 'preview' as const }
}

/** Hands the motion layer to an outside driver, and ends the element's phase when the driver has shown or hidden it. */
function useMotionDriver(
  driver: MotionDriver | undefined,
  { id, desired, scale }: { id: string; desired: boolean; scale: number },
  presence: VisualUIElementPresence,
) {
  // State, not a ref: when the layer mounts, the change renders again and lets the effects below
  // reach the driver.
  const [layer, setLayer] = useState<HTMLElement | null>(null)
  const assetsReady = use(VisualUIAssetsReadyContext)
  const latest = useRef({ desired, presence })
  // Declared before the other effects, so within one commit they already read the new values.
  useLayoutEffect(() => {
    latest.current = { desired, presence }
  })

  // `desired` is read through a getter and is no dependency, so showing or hiding does not
  // register the layer anew. What `registerTarget` returns serves as the cleanup.
  useLayoutEffect(
    () => (layer ? driver?.registerTarget(id, layer, () => latest.current.desired, scale) : undefined),
    [driver, id, layer, scale],
  )

  useLayoutEffect(() => {
    if (!driver || !layer || !assetsReady) return
    let isSuperseded = false
    // The catch stands before the then, so a failed motion still completes the phase. Otherwise a
    // hidden element could stay mounted.
    void driver
      .requestTargetVisibility(id, layer, desired)
      .catch((error) => log.warn(`元素 "${id}" 的显隐动画失败`, error))
      .then(() => {
        // If the element is hidden and soon shown again, the promise of the hide may settle late.
        // Without this check it would complete an exit for an element that is wanted.
        if (isSuperseded) return
        if (desired) latest.current.presence.completeEnter()
        else latest.current.presence.completeExit()
      })
    return () => {
      isSuperseded = true
    }
  }, [driver, id, layer, desired, assetsReady])

  return setLayer
}
