import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { MouseEvent } from 'react'
import { useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'

/** Covers a page whose pictures or fonts did not arrive. */
export function AssetsError({ services, onRetry }: { services: VisualUIRuntimeServices; onRetry(): void }) {
  const translate = useVisualUIInterfaceTranslator(services)
  function retry(event: MouseEvent): void {
    event.stopPropagation()
    onRetry()
  }
  return (
    <div className="vui-assets-error" data-visual-ui-assets-error="" role="alert">
      {translate('界面资源加载失败')}
      <button type="button" onClick={retry}>
        {translate('重试')}
      </button>
    </div>
  )
}
