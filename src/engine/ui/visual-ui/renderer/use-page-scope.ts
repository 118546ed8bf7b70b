import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useMemo } from 'react'
import type { ElementHandlers } from '../widgets/widget'
import { createElementHandlers, NO_HANDLERS } from './element-handlers'
import type { PageLayout } from './layout'
import type { MotionDriver } from './presence-frame'
import type { VisualUIRendererProps } from './renderer-props'
import type { Conditions } from './use-conditions'
import type { PressInput } from './use-press-selection'

/** What all elements of a page share. It keeps its identity until one of its members changes. */
export interface PageScope extends Conditions, ElementHandlers {
  /** Keeps the page's custom CSS away from other pages that use the same element ids. */
  pageId: string
  services: VisualUIRuntimeServices
  layout: PageLayout
  pressInput: PressInput
  /** The root lets pointers through. */
  rootPassthrough: boolean
  /** Under such a root, even an element that does nothing with the pointer takes it. */
  allElementsTakePointer: boolean
  exiting: boolean
  /** The page's exit fades "--vui-choice-page-presence", and each element has to follow it. */
  exitsInLayers: boolean
  externalMotion?: MotionDriver
}

type PageState = Omit<
  PageScope,
  keyof Conditions | keyof ElementHandlers | 'services' | 'layout' | 'externalMotion'
> & {
  layout: PageLayout | undefined
  conditions: Conditions
}

/** Returns undefined until the page has a size. */
export function usePageScope(
  { services, controller, externalMotion }: VisualUIRendererProps,
  {
    layout,
    conditions,
    pageId,
    pressInput,
    rootPassthrough,
    allElementsTakePointer,
    exiting,
    exitsInLayers,
  }: PageState,
): PageScope | undefined {
  // Without its freeze flag, so that a freeze neither registers the elements anew nor renders them.
  const { registerTarget, requestTargetVisibility } = externalMotion ?? {}
  const driver = useMemo(
    () => registerTarget && requestTargetVisibility && { registerTarget, requestTargetVisibility },
    [registerTarget, requestTargetVisibility],
  )
  const input = useMemo(
    () => ({
      ...(services.mode === 'runtime' && !exiting ? createElementHandlers(services, controller) : NO_HANDLERS),
      pressInput,
      rootPassthrough,
      allElementsTakePointer,
    }),
    [services, controller, exiting, pressInput, rootPassthrough, allElementsTakePointer],
  )
  return useMemo(
    () =>
      layout && { ...conditions, ...input, pageId, services, layout, exiting, exitsInLayers, externalMotion: driver },
    [conditions, input, pageId, services, layout, exiting, exitsInLayers, driver],
  )
}
