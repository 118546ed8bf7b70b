import { readTrimmed } from '@engine/content/read'
import type { BlockConverter } from '@engine/types/chapter'
import { OPEnterAutoPlay, OPExitAutoPlay } from '../../operations/flow/auto-play'
import { OPEndChapter } from '../../operations/flow/end-chapter'
import { OPReturnToEntry } from '../../operations/flow/return-to-entry'
import { OPStopBackgroundPerformance } from '../../operations/flow/stop-background-performance'

export const convertEndChapter: BlockConverter = () => new OPEndChapter()

export const convertReturnToEntry: BlockConverter = () => new OPReturnToEntry()

export const convertEnterAutoPlay: BlockConverter = ({ props }) =>
  new OPEnterAutoPlay({ allowInterrupt: props?.allowInterrupt !== 'false' })

export const convertExitAutoPlay: BlockConverter = () => new OPExitAutoPlay()

export const convertStopBackgroundPerformance: BlockConverter = ({ props }) => {
  const segmentId = readTrimmed(props?.segmentId)
  return new OPStopBackgroundPerformance(segmentId ? { segmentId } : {})
}
