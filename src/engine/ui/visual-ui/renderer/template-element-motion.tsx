/*
 * Gives each occurrence of a template element enter and exit motion of its own. The page root
 * builds a motion state whose `render` wraps a child in a frame. That frame reads the motion state
 * from the context, files itself in the state's registry under an id of its own, and starts its
 * exit when the state turns to exiting.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  use,
  useId,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react'
import {
  type ExitMotionSnapshot,
  VisualUITemplateMotionContext,
  type VisualUITemplateMotionState,
} from '../presence/template-motion'
import { ElementFrame } from './element-frame'
import { captureInterruptedEnterMotion } from './interrupted-motion'

const FILLING: CSSProperties = { position: 'relative', width: '100%', height: '100%' }

/** The motion state at the root of a page. */
export function usePageTemplateMotion(
  rootRef: RefObject<HTMLElement | null>,
  { enabled, exiting, registry }: Pick<VisualUITemplateMotionState, 'enabled' | 'exiting' | 'registry'>,
): VisualUITemplateMotionState {
  return useMemo(
    () => ({
      enabled,
      exiting,
      visible: true,
      ownerId: '',
      scopes: [],
      registry,
      render: (el, child, positionStyle) => (
        <TemplateElementMotion el={el} positionStyle={positionStyle}>
          {child}
        </TemplateElementMotion>
      ),
      // The root is read at the time of the call, so the memo needs no new value once the page is
      // mounted.
      capture: (el) => captureInterruptedEnterMotion(rootRef.current, [el]).get(el.id),
    }),
    [rootRef, enabled, exiting, registry],
  )
}

interface Props {
  el: VisualUIElement
  positionStyle?: CSSProperties
  children: ReactNode
}

interface Cycle {
  exiting: boolean
  generation: number
  snapshot?: ExitMotionSnapshot
}

/** The frame of one occurrence of a template element. It enters when it mounts, and exits with its item or page. */
function TemplateElementMotion({ el, positionStyle = FILLING, children }: Props) {
  const motion = use(VisualUITemplateMotionContext)
  // Several occurrences share `el.id`, so the suffix keeps their registry entries and snapshots
  // apart. `useId` stays the same for as long as the frame is mounted.
  const element = { ...el, id: `${el.id}--template-${useId()}` }
  const exiting = motion?.exiting ?? false

  // The snapshot is taken during the render, because the commit replaces the enter motion that it reads.
  const [cycle, setCycle] = useState<Cycle>({ exiting, generation: 0 })
  // Setting state here makes React render again at once, and then both flags agree, so it cannot
  // loop. An exit keeps the generation; a return from it drops the snapshot and counts up, as from
  // 0 to 1.
  if (cycle.exiting !== exiting) {
    const { generation } = cycle
    setCycle(
      exiting ? { exiting, generation, snapshot: motion?.capture(element) } : { exiting, generation: generation + 1 },
    )
  }

  // Without a dependency list this runs after each commit, because `element` is a new object in
  // each render. The cleanup removes the old entry first.
  useLayoutEffect(() => {
    if (!motion) return
    const { registry, ownerId, scopes, visible } = motion
    registry.set(element.id, { element, ownerId, scopes, visible })
    return () => void registry.delete(element.id)
  })

  return (
    <ElementFrame
      el={element}
      positionStyle={positionStyle}
      motionScale={1}
      enter={el.animation?.enter}
      exit={el.animation?.exit}
      entering
      animationGeneration={cycle.generation}
      exitReason={exiting ? 'page' : undefined}
      exitMotionSnapshot={cycle.snapshot}
    >
      {children}
    </ElementFrame>
  )
}
