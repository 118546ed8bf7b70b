import { createLogger } from '@engine/base/log'
import { speakerPortraitCrop } from '@engine/content/portrait/speaker-portrait'
import { differentialHooksOf, lipSyncSourceOf } from '@engine/portraits/game-hooks'
import { dialoguePortraitPreloadKey } from '@engine/portraits/portrait-keys'
import { takePreparedPortrait } from '@engine/portraits/prepared-portraits'
import {
  createDifferentialPortraitDisplay,
  loadLive2DPortraitDisplay,
  loadSpinePortraitDisplay,
} from '@engine/portraits/runtimes'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { dialoguePortraitCrossfadeMs, OTHERS_FACE_MS } from '@engine/ui/components/speaker-portrait/face-change'
import { FILL_FRAME, type PortraitImageAppearance } from '@engine/ui/components/speaker-portrait/portrait-style'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { PortraitDisplayCache } from './display-cache'
import { SpeakerCanvas } from './speaker-canvas'

const log = createLogger('[对白头像]')

export interface DynamicSpeakerPortraitProps {
  application: QEVEngine
  portrait: DialogueSpeakerPortrait
  appearance: PortraitImageAppearance
  /** Shown while no display of the character is ready, and for good when none can be made. */
  fallback?: ReactNode
  /** While false the portrait stands still and asks for no frames. */
  active?: boolean
}

/** A layered, Spine or Live2D speaker inside the dialogue box's portrait frame. */
export function DialogueDynamicSpeakerPortrait({
  application,
  portrait,
  appearance,
  fallback,
  active = true,
}: DynamicSpeakerPortraitProps) {
  const hostRef = useRef<HTMLDivElement>(null)
  const [view, setView] = useState<{ canvas: SpeakerCanvas; displays: PortraitDisplayCache }>()
  const [isReady, setReady] = useState(false)
  const { objectFit } = appearance

  const present = useEffectEvent((canvas: SpeakerCanvas, display: PortraitDisplay, shown: DialogueSpeakerPortrait) => {
    canvas.present(
      { display, characterId: shown.characterId, fit: { crop: speakerPortraitCrop(shown), objectFit } },
      dialoguePortraitCrossfadeMs(shown),
    )
    setReady(true)
  })
  const clearOthersFace = useEffectEvent((canvas: SpeakerCanvas) => {
    if (canvas.clearUnlessOf(portrait.characterId, dialoguePortraitCrossfadeMs(portrait))) setReady(false)
  })

  useEffect(() => {
    const canvas = hostRef.current && createCanvas(application, hostRef.current)
    if (!canvas) return undefined
    const displays = new PortraitDisplayCache({
      load: (wanted) => loadDisplay(application, wanted),
      present: (display, shown) => present(canvas, display, shown),
      onError(error) {
        log.warn('动态模型加载失败，保留已有头像', error)
        clearOthersFace(canvas)
      },
    })
    setView({ canvas, displays })
    return () => {
      setView(undefined)
      setReady(false)
      // The displays go first, while the renderer that holds their buffers still lives.
      displays.destroy()
      canvas.destroy()
    }
  }, [application])

  // The request comes before the activity, so a box that was hidden does not fade from the speaker it showed then.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `objectFit` takes effect by presenting again.
  useEffect(() => {
    if (!view) return undefined
    const { canvas, displays } = view
    displays.request(portrait)
    if (!canvas.isActive) clearOthersFace(canvas)
    const timer = setTimeout(() => clearOthersFace(canvas), OTHERS_FACE_MS)
    return () => clearTimeout(timer)
  }, [view, portrait, objectFit])
  useEffect(() => view?.canvas.setActive(active), [view, active])

  return (
    <div ref={hostRef} style={FILL_FRAME}>
      <div style={{ display: isReady ? 'none' : 'contents' }}>{!isReady && fallback}</div>
    </div>
  )
}

function createCanvas(engine: QEVEngine, host: HTMLElement): SpeakerCanvas | undefined {
  try {
    return new SpeakerCanvas(host, engine.getRenderTicker().maxFPS)
  } catch (error) {
    log.warn('无法创建动态模型渲染画布，使用静态封面回退', error)
    return undefined
  }
}

async function loadDisplay(engine: QEVEngine, portrait: DialogueSpeakerPortrait): Promise<PortraitDisplay> {
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  const { differential, spine, live2d } = portrait
  const display = await takePreparedPortrait(assets, dialoguePortraitPreloadKey(portrait), async () => {
    if (differential)
      return createDifferentialPortraitDisplay(differential, assets, differentialHooksOf(engine, differential))
    if (spine) return loadSpinePortraitDisplay(spine, assets)
    if (live2d) return loadLive2DPortraitDisplay(live2d, assets)
    throw new Error('对白头像不是动态模型')
  })
  // After taking it, since a display that was preloaded has no source yet.
  display.setLipSyncSource?.(lipSyncSourceOf(engine))
  return display
}
