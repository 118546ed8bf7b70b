import { QEVEngineSystem } from '@engine/application/engine-system'
import { ReactiveStore } from '@engine/base/reactive-store'
import { sleep } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { EngineMaskState, LoadingMaskCustomUI, MaskSystemApi } from '@engine/types/ui'

const DEFAULT_FADE_DURATION = 500
const DEFAULT_COLOR = '#000000'
/** Seeks that follow each other closely stay under one mask instead of flickering. */
const SEEK_HIDE_DELAY_MS = 600

const INITIAL_ENGINE_MASK_STATE: Readonly<EngineMaskState> = {
  isVisible: false,
  fadeDuration: 0,
  color: DEFAULT_COLOR,
  loadingCustomUI: null,
  loadingProgress: 0,
  isInLoading: false,
  isLoadingMaskFeatureEnabled: false,
}

/** The plane of colour above everything: it covers seeks, and fades the view out and in on request. */
export class EngineMaskSystem extends QEVEngineSystem implements MaskSystemApi {
  readonly store = new ReactiveStore<EngineMaskState>({ ...INITIAL_ENGINE_MASK_STATE })
  private coversSeeks = true
  private pendingSeekMaskHide: ReturnType<typeof setTimeout> | undefined

  override initialize(): void {
    if (this.application.getConfig().autoShowSeekLoadingMask === false) this.coversSeeks = false
    this.set({
      isInLoading: false,
      isLoadingMaskFeatureEnabled: true,
      loadingCustomUI: null,
      fadeDuration: DEFAULT_FADE_DURATION,
    })
    this.onSeek('seek-start', () => this.setSeekCovered(true))
    this.onSeek('seek-abort', () => this.setSeekCovered(false))
    this.onSeek('seek-end', () => this.uncoverSoon())
    this.scripting.on('progressChange', {
      key: this,
      callback: (loadingProgress) => {
        if (this.coversSeeks) this.set({ loadingProgress })
      },
    })
  }

  override destroy(): void {
    clearTimeout(this.pendingSeekMaskHide)
    for (const event of ['seek-start', 'seek-abort', 'seek-end', 'progressChange'] as const) {
      this.scripting.off(event, this)
    }
  }

  setIsLoadingMaskFeatureEnabled(enabled: boolean): void {
    this.coversSeeks = enabled
  }

  setEnableLoadingMask(enabled: boolean): void {
    this.set({ isLoadingMaskFeatureEnabled: enabled })
  }

  setLoadingMaskCustomUI(ui: LoadingMaskCustomUI | null): void {
    this.set({ loadingCustomUI: ui })
  }

  setFadeDuration(durationMs: number): void {
    this.set({ fadeDuration: durationMs })
  }

  getLoadingProgress(): number {
    return this.store.state.loadingProgress
  }

  showMask(color = DEFAULT_COLOR, durationMs = DEFAULT_FADE_DURATION): Promise<void> {
    return this.fade(true, color, durationMs)
  }

  hideMask(color = DEFAULT_COLOR, durationMs = DEFAULT_FADE_DURATION): Promise<void> {
    return this.fade(false, color, durationMs)
  }

  private get scripting() {
    return this.application.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  }

  /** A performance segment that is replayed to its end is never covered. */
  private onSeek(event: 'seek-start' | 'seek-abort' | 'seek-end', react: () => void): void {
    this.scripting.on(event, {
      key: this,
      callback: () => {
        if (this.scripting.getActiveSeekPurpose() !== 'performance-terminal') react()
      },
    })
  }

  private setSeekCovered(covered: boolean): void {
    clearTimeout(this.pendingSeekMaskHide)
    if (this.coversSeeks) this.set({ isInLoading: covered, isVisible: covered })
  }

  private uncoverSoon(): void {
    if (!this.coversSeeks) return
    clearTimeout(this.pendingSeekMaskHide)
    this.pendingSeekMaskHide = setTimeout(() => this.set({ isInLoading: false, isVisible: false }), SEEK_HIDE_DELAY_MS)
  }

  /** Timed by a plain timer, like the CSS transition it waits for: a paused performance holds neither. */
  private fade(isVisible: boolean, color: string, fadeDuration: number): Promise<void> {
    // The mask is the caller's now, and must not lift because a seek has ended just before.
    clearTimeout(this.pendingSeekMaskHide)
    this.set({ fadeDuration, color, isVisible, isInLoading: false })
    return sleep(fadeDuration)
  }

  private set(changes: Partial<EngineMaskState>): void {
    this.store.update((draft) => Object.assign(draft, changes))
  }
}
