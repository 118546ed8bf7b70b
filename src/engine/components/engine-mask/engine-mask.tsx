import { useStore } from '@engine/base/reactive-store'
import type { EngineMaskState, MaskSystemApi } from '@engine/types/ui'
import './engine-mask.css'

export function EngineMask({ system }: { system: MaskSystemApi }) {
  const state = useStore(system.store, (whole) => whole)
  const style = {
    background: state.color || 'black',
    opacity: state.isVisible ? 1 : 0,
    transitionDuration: `${state.isInLoading ? 0 : state.fadeDuration}ms`,
  }
  return (
    <div id="black-mask" className="engine-mask-plane" style={style}>
      {state.isInLoading && state.isLoadingMaskFeatureEnabled && <LoadingContent {...state} />}
    </div>
  )
}

function LoadingContent({ loadingCustomUI: custom, loadingProgress }: EngineMaskState) {
  return custom ? <custom.component {...custom.props} /> : <DefaultLoadingUI progress={loadingProgress} />
}

function DefaultLoadingUI({ progress }: { progress: number }) {
  return (
    <div className="engine-mask-loading" role="progressbar" aria-valuenow={progress}>
      <div>Loading...</div>
      <div className="engine-mask-bar">
        <div className="engine-mask-fill" style={{ width: `${progress}%` }} />
      </div>
      <div>{progress}%</div>
    </div>
  )
}
