/*
 * Turns authored filter records into filter objects and puts them on, or takes them off, the
 * sprites that share an id. Adding and removing both go through one lookup that warns about a
 * missing sprite and carries on with the rest. Apart from a few basic types, filters come from a
 * module fetched on demand, so loadSpecialFilters must have finished before one of them is built.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import { createLogger } from '@engine/base/log'
import { isRecord } from '@engine/base/records'
import { readNumeric, readText } from '@engine/content/read'
import { QEVObjectType, QEVSpriteFilterType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import type {
  FilterSystemApi,
  SpriteFilter,
  SpriteFilterMaskConfig,
  SpriteFilterOptions,
  SpriteFilterRecord,
  SpriteFilterRemoval,
  StageSprite,
} from '@engine/types/sprite'
import { MaskedSpriteFilter } from './masked-sprite-filter'
import type * as specialFilters from './special-filters'
import { AdjustmentSpriteFilter, KawaseBlurSpriteFilter } from './sprite-filters'

const log = createLogger()

type TargetLayer = 'Scene' | 'NormalCharacter'

const BOTH_LAYERS: readonly TargetLayer[] = ['Scene', 'NormalCharacter']

/**
 * Undefined means that the type names neither layer. The callers differ on it: addFilter then
 * takes both layers, removeFilter none.
 */
function layersOf(spriteType: SpriteFilterRemoval['sprite_type']): readonly TargetLayer[] | undefined {
  if (spriteType === 'all') return BOTH_LAYERS
  const objectType = readNumeric(spriteType)
  if (objectType === QEVObjectType.SceneLayer) return ['Scene']
  return objectType === QEVObjectType.Character ? ['NormalCharacter'] : undefined
}

/**
 * A mask without a usable rect becomes an empty config, which hides the overlay. The sprite then
 * shows no filtering at all, rather than a filter over its whole picture.
 */
function readMaskConfig(mask: unknown): SpriteFilterMaskConfig {
  if (!isRecord(mask) || !isRecord(mask.rect)) return {}
  return { rect: { position: readText(mask.rect.position), size: readText(mask.rect.size) } }
}

/** Puts authored filters on scene layers and characters. A sprite has at most one of each type from here. */
export class QEVFilterSystem extends QEVEngineSystem implements FilterSystemApi {
  private special?: typeof specialFilters

  async loadSpecialFilters(): Promise<void> {
    this.special ??= await import('./special-filters')
  }

  /**
   * The mask is split off here, so the inner filter gets only its own options. The result is
   * undefined when the type builds nothing.
   */
  createFilterInstance(
    type: QEVSpriteFilterType,
    sprite: StageSprite,
    { mask, ...options }: SpriteFilterOptions = {},
  ): SpriteFilter | undefined {
    const filter = this.buildFilter(type, sprite, options)
    return filter && mask ? new MaskedSpriteFilter(filter, sprite, readMaskConfig(mask)) : filter
  }

  addFilter(targetId: string, record: SpriteFilterRecord, sceneId?: string): void {
    const { filter_type: type, config, mask_config: mask } = record
    for (const sprite of this.findSprites(
      'AddFilter',
      layersOf(record.sprite_type) ?? BOTH_LAYERS,
      targetId,
      sceneId,
    )) {
      // Removing first keeps one filter per type on the sprite. It also happens when nothing is
      // built afterwards.
      sprite.removeFilter(type)
      const filter = this.createFilterInstance(type, sprite, { ...config, ...(mask && { mask }) })
      if (filter) sprite.addFilter(filter)
    }
  }

  removeFilter(targetId: string, record: SpriteFilterRemoval, sceneId?: string): void {
    for (const sprite of this.findSprites('RemoveFilter', layersOf(record.sprite_type) ?? [], targetId, sceneId)) {
      if (record.filter_type) sprite.removeFilter(record.filter_type)
      else sprite.clearFilters()
    }
  }

  private buildFilter(
    type: QEVSpriteFilterType,
    sprite: StageSprite,
    options: SpriteFilterOptions,
  ): SpriteFilter | undefined {
    if (type === QEVSpriteFilterType.None) return undefined
    if (type === QEVSpriteFilterType.Adjustment) return new AdjustmentSpriteFilter(options)
    if (type === QEVSpriteFilterType.KawaseBlur) return new KawaseBlurSpriteFilter(options)
    // The basic types are handled above, so they work without the fetched module.
    if (!this.special) throw new Error(`Sprite filter type ${type} needs loadSpecialFilters() first.`)
    return this.special.buildSpecialFilter(type, sprite, options)
  }

  private findSprites(action: string, layers: readonly TargetLayer[], id: string, sceneId?: string): StageSprite[] {
    return layers.flatMap((layer) => {
      // Scene layers are registered per scene: id 'a' in scene 'elsewhere' becomes
      // QEV_ENGINE_SPRITE_a_IN_elsewhere. An empty scene id counts as missing and falls back to
      // the default scene. Characters ignore the scene.
      const spriteId = layer === 'Scene' ? QEV_SPRITE_ID_WITH_SCENE(sceneId || QEV_DEFAULT_SCENE_ID, id) : id
      const sprite = this.application.getRenderLayer(layer).getSprite(spriteId)
      if (!sprite) log.warn(`[${action}] Sprite ${spriteId} not found`)
      // flatMap drops the empty list, so the result holds only sprites that were found.
      return sprite ?? []
    })
  }
}
