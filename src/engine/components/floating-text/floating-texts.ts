import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { createDeferred } from '@engine/base/deferred'
import { onAbort } from '@engine/base/signals'
import type { FloatingTextRequest, FloatingTextsApi } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { FloatingTextUI } from './floating-text-ui'
import { FloatingTextPlayback } from './playback'

/** The texts that float over an engine's game view, by id. Each lives in a UI container of its own. */
export class FloatingTexts implements FloatingTextsApi {
  private readonly shown = new Map<string, FloatingTextPlayback>()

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

  requestExit(id?: string): void {
    for (const playback of this.select(id)) playback.requestExit()
  }

  close(id?: string): void {
    for (const playback of this.select(id)) playback.settle()
  }

  private select(id?: string): FloatingTextPlayback[] {
    return [...this.shown].filter(([key]) => id === undefined || key === id).map(([, playback]) => playback)
  }
}
