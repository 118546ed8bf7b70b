import { positiveOr } from '@engine/base/numbers'
import { log } from './log'

interface PreviewSilenceHold {
  /** Set once the hold was released and only lingers. */
  linger?: ReturnType<typeof setTimeout>
}

/** Whether everything is silent: the player muted the game, or a preview holds it silent. */
export class OutputSilence {
  private muted = false
  private readonly previewHolds = new Set<PreviewSilenceHold>()

  constructor(private readonly onChange: () => void) {}

  get isMuted(): boolean {
    return this.muted
  }

  get isHeldByPreview(): boolean {
    return this.previewHolds.size > 0
  }

  get isActive(): boolean {
    return this.isMuted || this.isHeldByPreview
  }

  setMuted(muted: boolean): void {
    this.muted = Boolean(muted)
    log.debug(`🔇 [音频系统] 实例静音: ${muted ? '开启' : '关闭'}`)
    this.onChange()
  }

  holdForPreview(): (options?: { lingerMs?: number }) => void {
    const hold: PreviewSilenceHold = {}
    this.previewHolds.add(hold)
    this.onChange()
    return (options) => {
      if (!this.previewHolds.has(hold) || hold.linger) return
      const lingerMs = positiveOr(options?.lingerMs, 0)
      if (lingerMs > 0) hold.linger = setTimeout(() => this.drop(hold), lingerMs)
      else this.drop(hold)
    }
  }

  endLingering(): void {
    for (const hold of this.previewHolds) {
      if (hold.linger) this.drop(hold)
    }
  }

  forgetPreviews(): void {
    for (const { linger } of this.previewHolds) clearTimeout(linger)
    this.previewHolds.clear()
  }

  private drop(hold: PreviewSilenceHold): void {
    clearTimeout(hold.linger)
    this.previewHolds.delete(hold)
    this.onChange()
  }
}
