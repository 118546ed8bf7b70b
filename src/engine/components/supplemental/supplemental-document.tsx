import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIExternalMotion, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { UIExtensionRuntimeErrorBoundary as ErrorBoundary } from '@engine/ui/components/error-boundary'
import { fetchedComponent } from '@engine/ui/components/fetched-component'
import { VisualUIRuntimeController } from '@engine/ui/visual-ui/renderer/controller'
import { log } from '@engine/ui/visual-ui/runtime/log'
import { type ComponentPropsWithRef, useEffect, useMemo, useState } from 'react'

/** Only a style that has such elements fetches it. */
const VisualUIRenderer = fetchedComponent(
  async () => (await import('@engine/ui/visual-ui/renderer/renderer')).VisualUIRenderer,
)

interface Props extends ComponentPropsWithRef<'div'> {
  projection: VisualUISupplementalProjection
  services: VisualUIRuntimeServices
  controller: VisualUIRuntimeController
  externalMotion?: VisualUIExternalMotion
}

/** What the player sets in the elements. With another style, or another state of the document, they start afresh. */
export function useSupplementalController(projection: VisualUISupplementalProjection | null, identity: unknown) {
  const definitions = projection?.document.state
  const state = JSON.stringify(definitions ?? [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: these two decide when the state starts afresh
  const controller = useMemo(() => new VisualUIRuntimeController(definitions), [identity, state])
  useEffect(() => () => controller.dispose(), [controller])
  return controller
}

/**
 * The elements of a text's style document that are not the text itself, such as a button beside the dialogue box. They
 * keep their input to themselves, and let through what falls between them.
 */
export function SupplementalDocument({ projection, services, controller, externalMotion, ...host }: Props) {
  const { document, zIndexByElementId } = projection
  // The text stays readable without them, and the next style's are tried again.
  const [broken, setBroken] = useState<VisualUISupplementalProjection>()
  const reportBroken = (error: unknown) => {
    log.error('文本样式的附加元素渲染失败:', error)
    setBroken(projection)
  }
  const zIndexes = useMemo(() => new Map(Object.entries(zIndexByElementId)), [zIndexByElementId])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the browser's menu away
    <div
      {...host}
      {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
      style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}
      onContextMenu={(event) => event.preventDefault()}
    >
      {projection !== broken && (
        <ErrorBoundary onError={reportBroken}>
          <VisualUIRenderer
            document={document}
            services={services}
            controller={controller}
            isPartOfGame
            rootPointerEventsPassthrough
            elementZIndexById={zIndexes}
            externalMotion={externalMotion}
          />
        </ErrorBoundary>
      )}
    </div>
  )
}
