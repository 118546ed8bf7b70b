import { attempt } from '@engine/base/errors'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { log } from '../log'
import type { SegmentContent } from '../segment-content'

/** For a segment that is cut short. What the story or another segment is doing with the camera goes on. */
export function finishCameraMoves(content: SegmentContent, engine: QEVEngine): void {
  attempt(
    () => {
      const { camera } = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
      for (const node of content.runnableNodes()) camera.finishMotionsOf(node)
    },
    (error) => log.warn('补完进行中的镜头补间失败', error),
  )
}
