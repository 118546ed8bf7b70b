import { computeUILayerLayout } from '@engine/application/engine/ui-layout'
import { UI_LENS_EFFECT_GROUP_CLASS } from '@engine/application/render/dom-presentation-freezer'
import type { Size } from '@engine/base/coordinates'
import { QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { InputChannelType } from '@engine/types/input'
import type { StageMaskPlane } from '@engine/types/stage-mask'
import { useEngine } from '@engine/ui/engine-context'
import type { CSSProperties, ReactNode, Ref } from 'react'
import { UICurtain } from '../curtain/ui-curtain'
import { DialogueLayer } from '../dialogue-box/view/dialogue-layer'
import { EngineMask } from '../engine-mask/engine-mask'
import { QEVParagraphSystem } from '../paragraph/paragraph-system'
import { UIParagraph } from '../paragraph/view/paragraph'
import { StageMaskOverlay } from '../stage-mask/stage-mask-overlay'
import { LayerGameUI, TopmostGameUI } from '../ui/layer-hosts'
import { HTMLWidgets } from '../widget/html-widgets'
import { CanvasHost } from './canvas-host'
import { useHasDialogueLine, useInputChannel } from './use-engine-state'

/**
 * The hosts of the game view; game-view.css decides what covers what. Input channels, presentation holds and videos
 * find them by class name and keep them, so none is ever drawn conditionally.
 */
export function LayerStack({ size, lensGroupRef }: { size: Size; lensGroupRef: Ref<HTMLDivElement> }) {
  const engine = useEngine()
  const { controller } = engine.getSubSystem(QEVEngineSubSystem.UISystem)
  const uiStyle = uiLayerStyle(size)
  const stageMasks = engine.getSubSystem(QEVEngineSubSystem.StageMaskSystem)
  const masksOf = (plane: StageMaskPlane) => <StageMaskOverlay system={stageMasks} plane={plane} size={uiStyle} />
  return (
    <>
      <div className="layer-container engine-mask" style={uiStyle}>
        <EngineMask system={engine.getSubSystem(QEVEngineSubSystem.MaskSystem)} />
      </div>
      <div className="layer-container topmost-ui" style={uiStyle}>
        <TopmostGameUI controller={controller} />
        {masksOf('topmost')}
      </div>
      <div className="layer-container curtain">
        <UICurtain />
      </div>
      <div ref={lensGroupRef} className={UI_LENS_EFFECT_GROUP_CLASS} style={size}>
        <div className="layer-container widget" style={size}>
          <HTMLWidgets />
          <CanvasHost layer={QEVRenderLayers.Widgets} />
        </div>
        <ParagraphHost style={uiStyle} />
        <DialogueHost style={uiStyle}>
          <DialogueLayer />
        </DialogueHost>
        <div className="layer-container top-ui" style={uiStyle}>
          <LayerGameUI controller={controller} layer="top" className="top-ui-container" />
          {masksOf('top')}
        </div>
      </div>
      <div className="layer-container normal-character">
        <CanvasHost layer={QEVRenderLayers.NormalCharacter} />
      </div>
      <div className="layer-container bottom-ui" style={uiStyle}>
        <LayerGameUI controller={controller} layer="bottom" className="bottom-ui-container" />
        {masksOf('bottom')}
      </div>
      <SceneHost />
      <div className="layer-container behind-scene-ui" style={uiStyle}>
        <LayerGameUI
          controller={controller}
          layer="behind-scene"
          className="behind-scene-ui-container"
          keepModalInLayer
        />
        {masksOf('behind-scene')}
      </div>
    </>
  )
}

export function SceneHost() {
  return (
    <div className="layer-container scene">
      <CanvasHost layer={QEVRenderLayers.Scene} />
    </div>
  )
}

interface TextHostProps {
  style: CSSProperties
  children?: ReactNode
}

function ParagraphHost({ style }: TextHostProps) {
  const paragraphs = useEngine().getSubSystem(QEVEngineSubSystem.ParagraphSystem)
  return (
    <div className={useTextHostClass('paragraph')} style={style}>
      {paragraphs instanceof QEVParagraphSystem && <UIParagraph controller={paragraphs.controller} />}
    </div>
  )
}

function DialogueHost({ style, children }: TextHostProps) {
  const hasLine = useHasDialogueLine()
  return (
    <div
      id="dialogue-box-layer-container"
      className={useTextHostClass('dialogue')}
      style={{ ...style, display: hasLine ? undefined : 'none' }}
      aria-hidden={!hasLine}
    >
      {children}
    </div>
  )
}

function useTextHostClass(channel: InputChannelType): string {
  return `layer-container ${channel} ${useInputChannel() === channel ? 'auto' : 'disable'}-pointer-events`
}

function uiLayerStyle({ width, height }: Size): CSSProperties & Size {
  const { layerWidth, layerHeight, scale } = computeUILayerLayout(width, height)
  return { width: layerWidth, height: layerHeight, transform: `scale(${scale})`, transformOrigin: 'top left' }
}
