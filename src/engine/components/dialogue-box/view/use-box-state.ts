import { useStore } from '@engine/base/reactive-store'
import { deepEqual } from '@engine/base/records'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ScriptingSystemApi } from '@engine/types/scripting'
import type { DialogueBoxV2Config, DialogueLayer, SlotTextStyleV2 } from '@engine/types/slot-styles'
import {
  dialogueLayerRectStyle,
  dialogueLayerTransformStyle,
  resolveDialogueLayerRect,
} from '@engine/ui/text/paint/layer-geometry'
import { dialogueTextFillStyle } from '@engine/ui/text/paint/paint-style'
import { type CSSProperties, useCallback, useMemo, useState, useSyncExternalStore } from 'react'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'

export interface BoxPartProps {
  controller: QEVDialogueBoxController
  style: DialogueBoxV2Config
}

/** Every line brings a new style record, nearly always an equal one: the old one is kept, and what was made of it. */
export function useBoxStyle({ store }: QEVDialogueBoxController): DialogueBoxV2Config | null {
  const latest = useStore(store, (state) => state.slotConfigV2)
  const [kept, setKept] = useState(latest)
  if (kept === latest || deepEqual(kept, latest)) return kept
  setKept(latest)
  return latest
}

export function useAssetUrlResolver(engine: QEVEngine): (uri: string) => string {
  return useCallback((uri) => engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(uri), [engine])
}

export function useTextPaint(engine: QEVEngine, text: SlotTextStyleV2, fallbackColor: string) {
  const resolveUrl = useAssetUrlResolver(engine)
  return useMemo(() => dialogueTextFillStyle(text, resolveUrl, fallbackColor), [text, resolveUrl, fallbackColor])
}

export function useScriptingFlag(
  engine: QEVEngine,
  event: 'autoMode' | 'skipMode' | 'performance-input-lock',
  read: (scripting: ScriptingSystemApi) => boolean,
): boolean {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const subscribe = useCallback(
    (callback: () => void) => {
      scripting.on(event, { key: callback, callback })
      return () => void scripting.off(event, callback)
    },
    [scripting, event],
  )
  return useSyncExternalStore(subscribe, () => read(scripting))
}

export function layerRect({ controller, style }: BoxPartProps, layer: DialogueLayer) {
  return resolveDialogueLayerRect(style.layout.layer_rects?.[layer], controller.application.getUIViewport())
}

/** Empty for a layer that the style leaves in its usual place. */
export function layerPlacement(box: BoxPartProps, layer: DialogueLayer): CSSProperties {
  return {
    ...dialogueLayerRectStyle(layerRect(box, layer)),
    ...dialogueLayerTransformStyle(box.style.layout.layer_transforms?.[layer]),
  }
}
