import { unlessFailing } from '@engine/base/errors'
import { isFiniteNumber } from '@engine/base/numbers'
import { isOneOf, readList, readRecord } from '@engine/content/read'
import { parseJsonBytes } from './in-memory-resources'

const CURVE_TARGETS = ['Model', 'Parameter', 'PartOpacity']
/** By segment type: linear, Bezier, stepped, inverse stepped. A segment is its type and two numbers for each point. */
const POINTS_OF_SEGMENT = [1, 3, 1, 1]

const isPositive = (value: unknown) => isFiniteNumber(value) && value > 0

/** Returns undefined when a curve is malformed. */
function countCurves(curves: readonly unknown[]) {
  const counts = { CurveCount: curves.length, TotalPointCount: curves.length, TotalSegmentCount: 0 }
  for (const { Segments, Target, Id } of curves.map(readRecord)) {
    const numbers = readList(Segments)
    if (numbers.length < 5 || !numbers.every(isFiniteNumber)) return undefined
    if (!isOneOf(Target, CURVE_TARGETS) || typeof Id !== 'string') return undefined
    for (let position = 2; position < numbers.length; ) {
      const points = POINTS_OF_SEGMENT[Number(numbers[position])]
      if (points === undefined) return undefined
      position += 1 + 2 * points
      if (position > numbers.length) return undefined
      counts.TotalPointCount += points
      counts.TotalSegmentCount++
    }
  }
  return counts
}

/**
 * The framework sizes its buffers by the counts in a motion's header, which some exporters get wrong.
 * Anything but a well-formed motion with wrong counts is returned as it is.
 */
export function repairLive2DMotionCounts(reference: string, bytes: ArrayBuffer): ArrayBuffer {
  if (!/\.motion3\.json$/i.test(reference)) return bytes
  const motion = readRecord(unlessFailing(() => parseJsonBytes(bytes)))
  const meta = readRecord(motion.Meta)
  if (motion.Version !== 3 || !Array.isArray(motion.Curves)) return bytes
  if (!isPositive(meta.Duration) || !isPositive(meta.Fps)) return bytes

  const counts = countCurves(motion.Curves)
  if (!counts || Object.entries(counts).every(([field, count]) => meta[field] === count)) return bytes
  return new TextEncoder().encode(JSON.stringify({ ...motion, Meta: { ...meta, ...counts } })).buffer
}
