/*
 * Turns the blocks for chapter endings, auto-play and background performances into one operation
 * apiece, and declares how these blocks take part in a performance. A converter builds its
 * operation directly from the props, so nothing is shared between calls and the order of calls is
 * free. Apart from the stop of a background performance, which counts as a momentary part, the
 * block types are refused in segments.
 */
import { readTrimmed } from '@engine/content/read'
import type { BlockConverter } from '@engine/types/chapter'
import { OPEnterAutoPlay, OPExitAutoPlay } from '../../operations/flow/auto-play'
import { OPEndChapter } from '../../operations/flow/end-chapter'
import { OPReturnToEntry } from '../../operations/flow/return-to-entry'
import { OPStopBackgroundPerformance } from '../../operations/flow/stop-background-performance'
import type { BlockType } from '../block-type'
import { MOMENTARY_PART, refusedInSegments } from '../performance/part'

const convertEndChapter: BlockConverter = () => new OPEndChapter()

const convertReturnToEntry: BlockConverter = () => new OPReturnToEntry()

/**
 * Interrupting stays allowed unless the prop is exactly the text 'false', so a block without the
 * prop gives true.
 */
const convertEnterAutoPlay: BlockConverter = ({ props }) =>
  new OPEnterAutoPlay({ allowInterrupt: props?.allowInterrupt !== 'false' })

const convertExitAutoPlay: BlockConverter = () => new OPExitAutoPlay()

const convertStopBackgroundPerformance: BlockConverter = ({ props }) => {
  const segmentId = readTrimmed(props?.segmentId)
  // A blank or absent id leaves the member out instead of passing an empty segmentId on.
  return new OPStopBackgroundPerformance(segmentId ? { segmentId } : {})
}

export const endChapter: BlockType = { convert: convertEndChapter, performance: refusedInSegments('flow') }

export const returnToEntry: BlockType = { convert: convertReturnToEntry, performance: refusedInSegments('flow') }

export const enterAutoPlay: BlockType = { convert: convertEnterAutoPlay, performance: refusedInSegments('auto-play') }

export const exitAutoPlay: BlockType = { convert: convertExitAutoPlay, performance: refusedInSegments('auto-play') }

export const stopBackgroundPerformance: BlockType = {
  convert: convertStopBackgroundPerformance,
  performance: MOMENTARY_PART,
}
