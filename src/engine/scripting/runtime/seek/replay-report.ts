/*
 * Collects how long each node type took in a replay and prints the result to the console.
 * recordReplayTime folds one measurement at a time into a map that the caller owns;
 * printPerformanceReport later derives averages and shares from it, sorts by total time and hands
 * the rows to the small print helpers.
 */
import type { OPNode } from '@engine/types/operation'

/** The replay times of one node type, in milliseconds. */
interface SeekModeStatsEntry {
  opType: string
  count: number
  total: number
  min: number
  max: number
}

/** By type id. */
export type SeekModeStats = Map<string, SeekModeStatsEntry>

interface ReportRow extends SeekModeStatsEntry {
  type: string
  average: number
  /** Percent of the whole replay. */
  share: number
}

/**
 * The bottleneck heading spells out "Top 5" itself, so a change here must be made there too.
 */
const BOTTLENECK_COUNT = 5
const SLOW_AVERAGE_MS = 10
const FREQUENT_CALLS = 100
/**
 * Takes at least six calls to exceed, as the maximum is never more than the total. Five calls of 1
 * ms and one of 35 ms average 6.67 ms; five times that is 33.3 ms, so 35 is reported.
 */
const UNEVEN_MAX_TO_AVERAGE = 5

export function recordReplayTime(stats: SeekModeStats | undefined, node: OPNode, ms: number): void {
  // Without a map there is no entry either, and the optional set below does nothing: the time is
  // simply not recorded.
  const entry = stats?.get(node.type)
  if (!entry) {
    stats?.set(node.type, { opType: node.opType ?? node.type, count: 1, total: ms, min: ms, max: ms })
    return
  }
  // Changes the entry in place. The average is not kept, since total and count yield it when the
  // report is printed.
  entry.count++
  entry.total += ms
  entry.min = Math.min(entry.min, ms)
  entry.max = Math.max(entry.max, ms)
}

/** Tells an author which operations make loading slow. It needs the console's groups, tables and styles. */
export function printPerformanceReport(stats: SeekModeStats): void {
  const entries = [...stats]
  const total = entries.reduce((sum, [, entry]) => sum + entry.total, 0)
  const count = entries.reduce((sum, [, entry]) => sum + entry.count, 0)
  // Totals of 90 and 30 ms give shares of 75 and 25 percent. When no time was measured at all, the
  // share is 0 instead of a division by zero.
  const rows = entries
    .map(([type, entry]) => ({
      ...entry,
      type,
      average: entry.total / entry.count,
      share: total > 0 ? (entry.total / total) * 100 : 0,
    }))
    .sort((a, b) => b.total - a.total)
  const slowest = rows.slice(0, BOTTLENECK_COUNT)

  console.group('%c📊 Seek Mode Performance Report', 'color: #4CAF50; font-weight: bold; font-size: 14px')
  printHeading('📈 Summary', '#2196F3')
  console.log(`Total Nodes Processed: ${count}`)
  console.log(`Total Execution Time: ${total.toFixed(2)}ms`)
  console.log(`Average Time per Node: ${(total / count).toFixed(2)}ms`)
  console.log('')
  printHeading('🔍 Detailed Statistics (sorted by total time)', '#FF9800')
  console.table(rows.map(toTableRow))
  printHeading('⚠️ Performance Bottlenecks (Top 5)', '#F44336')
  slowest.forEach(printBottleneck)
  console.log('')
  printHeading('💡 Optimization Suggestions', '#9C27B0')
  slowest.forEach(printSuggestions)
  console.groupEnd()
}

function printHeading(text: string, color: string): void {
  console.log(`%c${text}`, `color: ${color}; font-weight: bold`)
}

function toTableRow(row: ReportRow) {
  return {
    'Node Type': row.type,
    'OP Type': row.opType,
    Count: row.count,
    'Total (ms)': row.total.toFixed(2),
    'Avg (ms)': row.average.toFixed(2),
    'Min (ms)': row.min.toFixed(2),
    'Max (ms)': row.max.toFixed(2),
    '% of Total': `${row.share.toFixed(1)}%`,
  }
}

function printBottleneck({ type, opType, total, share, count }: ReportRow, index: number): void {
  // The first style colours the type name, the second returns to the console's own colour.
  console.log(
    `${index + 1}. %c${type}%c (${opType}): ${total.toFixed(2)}ms (${share.toFixed(1)}%) - ${count} calls`,
    'color: #E91E63; font-weight: bold',
    'color: inherit',
  )
}

function printSuggestions({ type, average, count, max }: ReportRow): void {
  // The three checks are independent, so a type may get several suggestions or none. A value equal
  // to its limit is not reported.
  if (average > SLOW_AVERAGE_MS) console.log(`⚡ ${type}: High average execution time (${average.toFixed(2)}ms)`)
  if (count > FREQUENT_CALLS) console.log(`📦 ${type}: High frequency (${count} calls)`)
  if (max > average * UNEVEN_MAX_TO_AVERAGE) {
    console.log(`📊 ${type}: High variance (max: ${max.toFixed(2)}ms vs avg: ${average.toFixed(2)}ms)`)
  }
}
