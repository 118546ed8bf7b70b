import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { createDeferred } from '@engine/base/deferred'
import { createLogger } from '@engine/base/log'
import { onAbort } from '@engine/base/signals'
import type { FloatingTextRequest, FloatingTextsApi } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { FloatingTextUI } from './floating-text-ui'
import { FloatingTextPlayback } from './playback'

const log = createLogger('[FloatingText]')

/** The texts that float over an engine's game view, by id. Each lives in a UI container of its own. */
export class FloatingTexts implements FloatingTextsApi {
  private readonly shown = new Map<string, FloatingTextPlayback>()
  private readonly replayed = new Map<string, FloatingTextRequest>()

  constructor(private readonly engine: QEVEngine) {
    const clock = engine.getPerformanceAnimationClock()
    const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    // An infinite text outlasts a seek within the run. A load ends the run, and the text with it.
    const closeForSeek = () => {
      if (scripting.getActiveSeekPurpose() === 'performance-terminal') return
      for (const playback of this.select()) if (!playback.isInfinite) playback.settle()
    }
    scripting.on('seek-start', { key: this, callback: closeForSeek })
    const unregisterPreviews = registerPerformancePreviewAnimationSource(clock, {
      listPreviewAnimations: () => this.select(),
    })
    const stopWatchingClock = clock.subscribe(({ paused }) => {
      if (!paused && !clock.isHeld()) for (const playback of this.select()) playback.previewResume()
    })
    engine.onDestroy(() => {
      scripting.off('seek-start', this)
      unregisterPreviews()
      stopWatchingClock()
      this.close()
    })
  }

  async show(request: FloatingTextRequest): Promise<void> {
    const { id, text, position, size, signal, onTextComplete } = request
    const screens = this.engine.getSubSystem(QEVEngineSubSystem.UISystem)
    this.close(id)

    const gone = createDeferred()
    const subscriptions: (() => void)[] = []
    const playback = new FloatingTextPlayback(request.animation, {
      onTextComplete,
      onDone: () => {
        this.shown.delete(id)
        for (const unsubscribe of subscriptions) unsubscribe()
        if (ui.isActive()) ui.close()
        gone.resolve()
      },
    })
    const ui = new FloatingTextUI({ text, look: request, store: playback.store })
    const end = () => playback.settle()
    const followModals = () => playback.setSuspended(screens.hasInteractiveModal())
    this.shown.set(id, playback)
    ui.on('close', end)
    followModals()
    subscriptions.push(screens.watchContainers(followModals))
    subscriptions.push(onAbort(signal, end))

    try {
      if (playback.isAlive()) await screens.open(ui, { position, size, interactable: false, layer: 'topmost' })
    } catch (error) {
      end()
      throw error
    }
    if (request.blocking) await gone.promise
  }

  showAfterReplay(request: FloatingTextRequest): void {
    const scripting = this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    const isReplay = scripting.registerSeekDeferredTransaction('floating-texts', {
      commit: async () => {
        for (const text of [...this.replayed.values()]) this.showInBackground(text)
      },
      discard: () => this.replayed.clear(),
    })
    if (isReplay) this.replayed.set(request.id, request)
    else this.showInBackground(request)
  }

  requestExit(id?: string): void {
    for (const playback of this.select(id)) playback.requestExit()
  }

  close(id?: string): void {
    if (id === undefined) this.replayed.clear()
    else this.replayed.delete(id)
    for (const playback of this.select(id)) playback.settle()
  }

  private showInBackground(request: FloatingTextRequest): void {
    this.show(request).catch((error) => log.error(`浮动文字 ${request.id} 恢复失败`, error))
  }

  private select(id?: string): FloatingTextPlayback[] {
    return [...this.shown].filter(([key]) => id === undefined || key === id).map(([, playback]) => playback)
  }
}
