import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIExternalMotion, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { VisualUIRuntimeController } from '@engine/ui/visual-ui/renderer/controller'
import { type ComponentPropsWithRef, lazy, Suspense, useEffect, useMemo } from 'react'

/** Only a style that has such elements fetches it. */
const VisualUIRenderer = lazy(async () => ({
  default: (await import('@engine/ui/visual-ui/renderer/renderer')).VisualUIRenderer,
}))

interface Props extends ComponentPropsWithRef<'div'> {
  projection: VisualUISupplementalProjection
  services: VisualUIRuntimeServices
  /** With another style, or another state of the document, the elements start afresh. */
  identity: unknown
  externalMotion?: VisualUIExternalMotion
}

/**
 * The elements of a text's style document that are not the text itself, such as a button beside the dialogue box. They
 * keep their input to themselves, and let through what falls between them.
 */
export function SupplementalDocument({ projection, services, identity, externalMotion, ...host }: Props) {
  const { document, zIndexByElementId } = projection
  const state = JSON.stringify(document.state ?? [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: these two decide when the state starts afresh
  const controller = useMemo(() => new VisualUIRuntimeController(document.state), [identity, state])
  useEffect(() => () => controller.dispose(), [controller])
  const zIndexes = useMemo(() => new Map(Object.entries(zIndexByElementId)), [zIndexByElementId])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the browser's menu away
    <div
      {...host}
      {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
      style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}
      onContextMenu={(event) => event.preventDefault()}
    >
      <Suspense>
        <VisualUIRenderer
          document={document}
          services={services}
          controller={controller}
          rootPointerEventsPassthrough
          elementZIndexById={zIndexes}
          externalMotion={externalMotion}
        />
      </Suspense>
    </div>
  )
}
