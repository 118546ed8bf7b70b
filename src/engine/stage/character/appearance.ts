import { isUsableTexture } from '@engine/application/render/usable-texture'
import { normalizePortraitSequence } from '@engine/content/portrait/sequence'
import type { TextureAcquisition } from '@engine/types/assets'
import type { PortraitSequenceConfig, PortraitSources } from '@engine/types/portrait'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import type { StageSprite } from '@engine/types/sprite'
import type { Texture } from 'pixi.js'
import type { CharacterStage } from './character-stage'
import { isDynamicPortrait, preparePortraitDisplay, TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI } from './portrait-displays'

/** What a sprite is about to show, loaded. A sprite claims its textures itself, so `release` is right in every case. */
export class Appearance {
  constructor(
    /** One for each acquisition. */
    private readonly addresses: readonly string[],
    private readonly acquisitions: readonly TextureAcquisition[],
    private readonly sequence?: PortraitSequenceConfig,
    private display?: PortraitDisplay,
  ) {}

  get textures(): Texture[] {
    return this.acquisitions.map(({ texture }) => texture)
  }

  assertUsable(): void {
    const { textures } = this
    const failed = this.addresses.find((_, index) => !isUsableTexture(textures[index]))
    if (failed !== undefined) throw new Error(`[QEVCharacterController] 角色纹理加载失败: ${failed}`)
  }

  installOn(sprite: StageSprite): void {
    const { textures, sequence, display } = this
    if (display) {
      sprite.setDynamicDisplay(display)
      this.display = undefined
    } else if (sequence && textures.length > 1) {
      sprite.setPortraitSequence(textures, sequence)
    } else {
      sprite.clearPortraitSequence()
      if (textures[0]) sprite.texture = textures[0]
    }
  }

  /** Also destroys a display that no sprite has taken. May be called again. */
  release(): void {
    const { display } = this
    this.display = undefined
    for (const acquisition of this.acquisitions) acquisition.release()
    display?.destroy()
  }
}

/** Loads, checks and uploads. Returns undefined when the request went stale; the caller releases any other answer. */
export async function loadAppearance(
  stage: CharacterStage,
  id: string,
  sources: PortraitSources & { uri: string },
  isStale: () => boolean,
): Promise<Appearance | undefined> {
  const appearance = await (isDynamicPortrait(sources)
    ? acquireDynamic(stage, id, sources)
    : acquireStill(stage, sources))
  let isHandedOver = false
  try {
    if (isStale()) return undefined
    appearance.assertUsable()
    // A seek uploads only the pictures it ends with.
    if (!stage.isInSeek()) await stage.layer.prepareTextures(appearance.textures)
    isHandedOver = !isStale()
    return isHandedOver ? appearance : undefined
  } finally {
    if (!isHandedOver) appearance.release()
  }
}

async function acquireStill({ assets }: CharacterStage, sources: PortraitSources & { uri: string }) {
  const sequence = normalizePortraitSequence(sources.sequence, sources.uri)
  if (sequence) return new Appearance(sequence.frames, await assets.acquireTextures(sequence.frames), sequence)
  return new Appearance([sources.uri], [await assets.acquireTexture(sources.uri)])
}

async function acquireDynamic(stage: CharacterStage, id: string, sources: PortraitSources): Promise<Appearance> {
  const [placeholder, display] = await Promise.allSettled([
    stage.assets.acquireTexture(TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI),
    preparePortraitDisplay(stage, id, sources),
  ])
  if (placeholder.status === 'rejected') {
    if (display.status === 'fulfilled') display.value?.destroy()
    throw placeholder.reason
  }
  if (display.status === 'rejected') {
    placeholder.value.release()
    throw display.reason
  }
  return new Appearance([TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI], [placeholder.value], undefined, display.value)
}
