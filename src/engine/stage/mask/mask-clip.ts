import { attachFilter, detachFilter } from '@engine/application/render/filter-list'
import type { TextureAcquisition } from '@engine/types/assets'
import type { QEVEngine } from '@engine/types/engine'
import type { RenderLayerApi } from '@engine/types/render'
import type { StageMaskDefinition } from '@engine/types/stage-mask'
import { type ClipObject, isSprite, resolveClipTargets } from './clip-targets'
import { StageMaskFilter } from './stage-mask-filter'

/** One clip mask on the stage: a filter on each of its targets, and the hold on its image. */
export class MaskClip {
  private readonly attachments = new Map<ClipObject, { filter: StageMaskFilter; layer: RenderLayerApi }>()
  private image?: TextureAcquisition

  constructor(
    private readonly engine: QEVEngine,
    private definition: StageMaskDefinition,
  ) {}

  /** The hold on that picture, when this mask has it already. */
  imageFor(path: string): TextureAcquisition | undefined {
    return this.definition.image === path && !this.image?.texture.destroyed ? this.image : undefined
  }

  /** Takes the hold on `image` over. The filters of targets that stay are kept. */
  replace(definition: StageMaskDefinition, image: TextureAcquisition | undefined): void {
    const previous = this.image
    this.image = image
    this.draw(definition)
    this.refresh()
    if (previous !== image) previous?.release()
  }

  /** Writes the definition, as it stands at a moment of its fade, into the filters. */
  draw(definition = this.definition): void {
    const wasCutting = this.definition.opacity > 0
    this.definition = definition
    for (const { filter, layer } of this.attachments.values()) this.write(filter, layer)
    if (!wasCutting) this.refresh()
  }

  /** Attaches to the targets that stand now, and lets go of all others. */
  refresh(): void {
    const targets = this.definition.opacity > 0 ? resolveClipTargets(this.engine, this.definition) : undefined
    for (const [object, { layer }] of this.attachments) {
      if (!targets || !(targets.has(object) || isLeaving(object, layer))) this.detach(object)
    }
    for (const [object, layer] of targets ?? []) if (!this.attachments.has(object)) this.attach(object, layer)
  }

  destroy(): void {
    for (const object of this.attachments.keys()) this.detach(object)
    this.image?.release()
  }

  private get filterKey(): string {
    return `stage-mask:${this.definition.id}`
  }

  private attach(object: ClipObject, layer: RenderLayerApi): void {
    const filter = new StageMaskFilter()
    this.attachments.set(object, { filter, layer })
    this.write(filter, layer)
    if (isSprite(object)) object.setExternalFilter(this.filterKey, filter)
    else attachFilter(object, filter)
  }

  private detach(object: ClipObject): void {
    const attachment = this.attachments.get(object)
    if (!attachment) return
    const { filter, layer } = attachment
    this.attachments.delete(object)
    if (isSprite(object)) object.removeExternalFilter(this.filterKey, filter)
    else detachFilter(object, filter)
    filter.destroy()
    layer.requestRender()
  }

  private write(filter: StageMaskFilter, layer: RenderLayerApi): void {
    filter.updateDefinition(this.definition, this.engine.getConfig(), this.image?.texture)
    filter.resolution = layer.getEffectResolution()
    layer.requestRender()
  }
}

/** A scene that gives way to itself hands its ids to the new sprites, but stays drawn and cut during the transition. */
function isLeaving(object: ClipObject, layer: RenderLayerApi): boolean {
  return isSprite(object) && layer.getSprite(object.id) !== object && object.rawSprite.parent !== null
}
