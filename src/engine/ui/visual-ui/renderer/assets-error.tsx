import { focusEngineElement } from '@engine/application/input/focus'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type MouseEvent, useEffect, useRef } from 'react'
import { useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'

const MIN_FONT_SIZE_PX = 16
/** The player scales the whole game view, so a fixed size would be unreadable on a phone. */
const FONT_SIZE_PER_PAGE_WIDTH = 1 / 50

interface Props {
  services: VisualUIRuntimeServices
  pageWidth?: number
  onRetry(): void
}

/** Covers a page whose pictures or fonts did not arrive. */
export function AssetsError({ services, pageWidth = 0, onRetry }: Props) {
  const translate = useVisualUIInterfaceTranslator(services)
  const retryButton = useRef<HTMLButtonElement>(null)
  const isRuntime = services.mode === 'runtime'
  // The keyboard may be on something that is covered now. In the editor it is the author's.
  useEffect(() => {
    if (isRuntime) focusEngineElement(retryButton.current)
  }, [isRuntime])
  function retry(event: MouseEvent): void {
    event.stopPropagation()
    onRetry()
  }
  return (
    <div
      className="vui-assets-error"
      data-visual-ui-assets-error=""
      role="alert"
      style={{ fontSize: Math.max(MIN_FONT_SIZE_PX, pageWidth * FONT_SIZE_PER_PAGE_WIDTH) }}
    >
      {translate('界面资源加载失败')}
      <button ref={retryButton} type="button" onClick={retry}>
        {translate('重试')}
      </button>
    </div>
  )
}
