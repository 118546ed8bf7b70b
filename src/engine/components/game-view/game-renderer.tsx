import { ENGINE_PRESERVE_EXTERNAL_FOCUS_ATTRIBUTE, focusEngineElement } from '@engine/application/input/focus'
import { normalizeGraphicsRenderingSettings } from '@engine/content/display/graphics'
import { GAME_VIEW_ID, type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { useEngine } from '@engine/ui/engine-context'
import { useEffect, useRef, useState } from 'react'
import { EngineGameCursor } from '../cursor/engine-game-cursor'
import { ModalKeyboard, ModalKeyboardContext } from '../ui/modal-keyboard'
import { keepFocusInGame } from './focus-keeper'
import { markPointerUse } from './focus-ring'
import { LayerStack, SceneHost } from './layer-stack'
import { suppressGameTextSelection } from './text-selection'
import { widenTouchAreas } from './touch-areas'
import { useResolution } from './use-engine-state'
import './game-view.css'

interface Props {
  onRenderFinished(hosts: { uiLensGroup?: HTMLElement }): void
}

export function GameRenderer({ onRenderFinished }: Props) {
  const engine = useEngine()
  const config = engine.getConfig()
  const size = useResolution()
  const rootRef = useRef<HTMLDivElement>(null)
  const lensGroupRef = useRef<HTMLDivElement>(null)
  const [keyboard] = useState(() => new ModalKeyboard())

  // Runs after the effects of the text views, which register the channels that get their listeners here.
  useEffect(() => {
    const root = rootRef.current
    const takesInput = root && !engine.isPreviewEngine && !engine.isDestroyed()
    const release = takesInput ? takeInput(engine, root, keyboard) : undefined
    onRenderFinished({ uiLensGroup: lensGroupRef.current ?? undefined })
    return release
  }, [engine, keyboard, onRenderFinished])

  return (
    <div
      ref={rootRef}
      id={GAME_VIEW_ID}
      className={engine.isPreviewEngine ? undefined : 'takes-input'}
      tabIndex={-1}
      data-qev-engine-cursor-root={engine.getCursorScopeId()}
      data-image-sampling={normalizeGraphicsRenderingSettings(config.graphicsRendering).imageSampling}
      {...{ [ENGINE_PRESERVE_EXTERNAL_FOCUS_ATTRIBUTE]: config.preserveExternalFocus || undefined }}
      style={{ background: config.background_color, ...size }}
    >
      {!engine.isPreviewEngine && <EngineGameCursor engine={engine} />}
      <ModalKeyboardContext value={keyboard}>
        {engine.isPreviewEngine ? <SceneHost /> : <LayerStack size={size} lensGroupRef={lensGroupRef} />}
      </ModalKeyboardContext>
    </div>
  )
}

function takeInput(engine: QEVEngine, root: HTMLElement, keyboard: ModalKeyboard): () => void {
  const removers = [
    keyboard.listen(),
    suppressGameTextSelection(root),
    keepFocusInGame(root, () => keyboard.viewport),
    markPointerUse(root),
    widenTouchAreas(root),
  ]
  const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  void input.initialize()
  input.registerEvents()
  if (!root.contains(document.activeElement)) focusEngineElement(root)
  return () => {
    for (const remove of removers) remove()
  }
}
