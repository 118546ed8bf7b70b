/*
 * Turns layer inputs into stage layers and publishes them as the snapshot's scene. A normal change
 * moves the layers shown so far to `leavingLayers`, where they stay until `finalizeLeave` names
 * them; a seek drops them at once. The state lives in the bus alone, so each write starts from its
 * current snapshot.
 */
import { createLogger } from '@engine/base/log'
import { readLooseNumber } from '@engine/content/read'
import type { SceneMouseParallax } from '@engine/types/scene'
import type { StageLayer, StageLayerInput, StageTransform } from '@engine/types/stage'
import type { SnapshotBus } from './snapshot-bus'

const log = createLogger('[applySceneLayers]')

const DEFAULT_TRANSFORM: Readonly<StageTransform> = { x: 0, y: 0, scaleX: 1, scaleY: 1, alpha: 1 }
/**
 * Takes exactly two parts, neither of which may hold a comma.
 */
const LAYER_OFFSET = /^\(([^,]+),([^,)]+)\)$/

/** Writes the snapshot's `scene`. */
export class SceneLayerSubsystem {
  constructor(private readonly bus: SnapshotBus) {}

  applyScene(sceneId: string | undefined, inputs: readonly StageLayerInput[], parallax?: SceneMouseParallax): void {
    const { id, layers, leavingLayers } = this.bus.get().scene
    // The published scene will carry the new id, so a leaving layer has to note the scene it came
    // from. An owner that is already set stays.
    const replaced = layers.map((layer) => ({ ...layer, ownerSceneId: layer.ownerSceneId ?? id }))
    this.publishScene(sceneId, inputs, [...leavingLayers, ...replaced], parallax)
  }

  replaceSceneForSeek(
    sceneId: string | undefined,
    inputs: readonly StageLayerInput[],
    parallax?: SceneMouseParallax,
  ): void {
    this.publishScene(sceneId, inputs, [], parallax)
  }

  /**
   * Only leaving layers are dropped; a current layer with the same id stays. Ids that match
   * nothing cause no new generation.
   */
  finalizeLeave(layerIds: readonly string[]): void {
    const { scene } = this.bus.get()
    const leavingLayers = scene.leavingLayers.filter((layer) => !layerIds.includes(layer.id))
    if (leavingLayers.length !== scene.leavingLayers.length) this.bus.publish({ scene: { ...scene, leavingLayers } })
  }

  private publishScene(
    id: string | undefined,
    inputs: readonly StageLayerInput[],
    leavingLayers: readonly StageLayer[],
    parallax: SceneMouseParallax | undefined,
  ): void {
    const layers = inputs.map(createStageLayer)
    // The scene is replaced whole, so leaving out `parallax` also ends the previous scene's
    // parallax. The copy keeps later changes to the caller's object out of the snapshot.
    this.bus.publish({ scene: { id, layers, leavingLayers, ...(parallax && { mouseParallax: { ...parallax } }) } })
  }
}

function createStageLayer({ id, assetPath, distance, offset }: StageLayerInput): StageLayer {
  // Written as `> 0` so that NaN fails along with zero and negative distances.
  const isUsable = distance > 0
  if (!isUsable) log.warn(`layer "${id}" has invalid distance=${distance}, coerced to 1`)
  return {
    id,
    assetPath,
    distance: isUsable ? distance : 1,
    transform: { ...DEFAULT_TRANSFORM },
    ...(offset !== undefined && parseLayerOffset(offset)),
  }
}

/** Reads "(10%, -5%)". The numbers are percentages with or without the sign. */
function parseLayerOffset(text: string) {
  const [, x = '', y = ''] = LAYER_OFFSET.exec(text) ?? []
  // Trimming comes first, because the sign is removed only at the very end: " -5% " becomes "-5%"
  // and then "-5".
  const percent = (part: string) => readLooseNumber(part.trim().replace(/%$/, ''), 0)
  return { offsetXPercent: percent(x), offsetYPercent: percent(y) }
}
