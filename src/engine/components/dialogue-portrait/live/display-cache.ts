import { getOrCreate } from '@engine/base/maps'
import { spinePortraitAssetKey } from '@engine/portraits/portrait-keys'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { PortraitDisplay } from '@engine/types/portrait-display'

/** The one on show and one other, so that two speakers who take turns are built once each. */
const CACHED_DISPLAYS = 2

interface PortraitDisplayHost {
  load(portrait: DialogueSpeakerPortrait): Promise<PortraitDisplay>
  present(display: PortraitDisplay, portrait: DialogueSpeakerPortrait): void
  onError(error: unknown): void
}

interface CacheEntry {
  display: PortraitDisplay
  presentationKey: string
}

/** The displays of the live speaker portrait. The portrait asked for last wins, whichever load ends first. */
export class PortraitDisplayCache {
  /** By identity, in the order of last use. */
  private readonly cache = new Map<string, CacheEntry>()
  private readonly pending = new Set<string>()
  /** A layered portrait's text holds all its poses, so it is made once for each record. */
  private readonly texts = new WeakMap<object, string>()
  private desired: DialogueSpeakerPortrait | undefined
  private activeKey: string | undefined
  private isDisposed = false

  constructor(private readonly host: PortraitDisplayHost) {}

  request(portrait: DialogueSpeakerPortrait): void {
    if (this.isDisposed) return
    this.desired = portrait
    const identity = this.identityOf(portrait)
    const entry = this.cache.get(identity)
    if (entry) this.activate(identity, entry, portrait)
    else if (!this.pending.has(identity)) void this.load(identity, portrait)
  }

  destroy(): void {
    this.isDisposed = true
    this.desired = undefined
    for (const { display } of this.cache.values()) display.destroy()
    this.cache.clear()
  }

  private async load(identity: string, portrait: DialogueSpeakerPortrait): Promise<void> {
    this.pending.add(identity)
    try {
      const display = await this.host.load(portrait)
      if (this.isDisposed) return display.destroy()
      const entry = { display, presentationKey: this.presentationKeyOf(portrait) }
      this.cache.set(identity, entry)
      // Another expression of the same skeleton may have been asked for meanwhile.
      const wanted = this.desiredAs(identity)
      if (wanted) this.activate(identity, entry, wanted)
      this.trimCache()
    } catch (error) {
      if (this.desiredAs(identity)) this.host.onError(error)
    } finally {
      this.pending.delete(identity)
    }
  }

  private activate(identity: string, entry: CacheEntry, portrait: DialogueSpeakerPortrait): void {
    try {
      const presentationKey = this.presentationKeyOf(portrait)
      if (presentationKey !== entry.presentationKey) {
        const isUpdated = portrait.spine && entry.display.updateSpinePresentation?.(portrait.spine)
        if (!isUpdated) throw new Error('无法更新对白头像的模型表情')
        entry.presentationKey = presentationKey
      }
      this.host.present(entry.display, portrait)
      this.activeKey = identity
      this.cache.delete(identity)
      this.cache.set(identity, entry)
    } catch (error) {
      this.host.onError(error)
    }
  }

  private trimCache(): void {
    for (const [identity, { display }] of this.cache) {
      if (this.cache.size <= CACHED_DISPLAYS) return
      if (identity === this.activeKey) continue
      this.cache.delete(identity)
      display.destroy()
    }
  }

  private desiredAs(identity: string): DialogueSpeakerPortrait | undefined {
    return this.desired && this.identityOf(this.desired) === identity ? this.desired : undefined
  }

  /** Portraits of one skeleton share a display, which changes its skin and animations in place. */
  private identityOf(portrait: DialogueSpeakerPortrait): string {
    const { differential, spine } = portrait
    if (!differential && spine) return `spine:${spinePortraitAssetKey(spine)}`
    return `${differential ? 'differential' : 'live2d'}:${this.presentationKeyOf(portrait)}`
  }

  private presentationKeyOf({ differential, spine, live2d }: DialogueSpeakerPortrait): string {
    const config = differential ?? spine ?? live2d
    return config ? getOrCreate(this.texts, config, () => JSON.stringify(config)) : ''
  }
}
