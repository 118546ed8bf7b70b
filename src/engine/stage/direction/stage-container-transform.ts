/*
 * Merges named shares of a pose into one transform per render layer and writes it to that layer's
 * offscreen container. A share comes in through setStageContainerPoses, is stored under its name,
 * and the sum is then composed afresh from the shares held. The stage size is read at each write,
 * so a new size takes effect with the next share that is set or removed.
 */
import type { Size } from '@engine/base/coordinates'
import { perEngine } from '@engine/base/per-engine'
import { type QEVEngine, QEVRenderLayers } from '@engine/types/engine'

const STAGE_CONTAINER_LAYERS = [QEVRenderLayers.Scene, QEVRenderLayers.NormalCharacter] as const

type StageContainerLayer = (typeof STAGE_CONTAINER_LAYERS)[number]
type ContributionName = 'cameraTilt' | 'breath'
type Contribution = Record<StageContainerLayer, StageContainerPose>

/** In stage pixels and radians. Scale and rotation act about the middle of the stage. */
export interface StageContainerPose {
  x: number
  y: number
  scale: number
  rotation: number
}

/** The only writer of the transform of the containers in which scene layers and characters stand. */
class StageContainerTransform {
  private readonly contributions = new Map<ContributionName, Contribution>()

  constructor(private readonly engine: QEVEngine) {}

  /**
   * Undefined removes the share. Removing a name that has none returns early, so no render is
   * requested.
   */
  set(name: ContributionName, contribution: Contribution | undefined): void {
    if (contribution) this.contributions.set(name, contribution)
    else if (!this.contributions.delete(name)) return
    this.write()
  }

  private write(): void {
    const { width, height } = resolveStageContainerSize(this.engine)
    // On a 1920 by 1080 stage the pivot is (960, 540), and adding it to the position again keeps a
    // neutral pose where it was. With no share left both go back to zero.
    const [pivotX, pivotY] = this.contributions.size > 0 ? [width / 2, height / 2] : [0, 0]
    for (const key of STAGE_CONTAINER_LAYERS) {
      const layer = this.engine.getRenderLayer(key)
      const container = layer.getOffscreenContainer()
      if (!container) continue
      const { x, y, scale, rotation } = this.compose(key)
      container.pivot.set(pivotX, pivotY)
      container.position.set(pivotX + x, pivotY + y)
      container.scale.set(scale)
      container.rotation = rotation
      layer.requestRender()
    }
  }

  private compose(key: StageContainerLayer): StageContainerPose {
    const sum = { x: 0, y: 0, scale: 1, rotation: 0 }
    for (const contribution of this.contributions.values()) {
      const pose = contribution[key]
      sum.x += pose.x
      sum.y += pose.y
      // Scales multiply from 1 while the rest adds up from 0, so shares of 1.5 and 2 give 3.
      sum.scale *= pose.scale
      sum.rotation += pose.rotation
    }
    return sum
  }
}

const transformOf = perEngine((engine: QEVEngine) => new StageContainerTransform(engine))

/** Sets the named share of the stage's pose, or takes it away. */
export function setStageContainerPoses(
  engine: QEVEngine,
  name: ContributionName,
  contribution: Contribution | undefined,
): void {
  transformOf(engine).set(name, contribution)
}

export function resolveStageContainerSize(engine: QEVEngine): Size {
  // An area without width or height would put the pivot on an edge, so the configured size is used
  // instead.
  const area = engine.getRenderLayer(QEVRenderLayers.Scene).getFilterContainer()?.filterArea
  return area && area.width > 0 && area.height > 0 ? area : engine.getConfig()
}
