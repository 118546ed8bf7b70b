/*
 * Turns stored data of unknown shape into a flow graph. normalizeChapterFlowGraph checks the
 * version, reads nodes and edges, and adds the optional parts only where they are present and
 * usable. readFlowNodes and readFlowEdges are also called by the validator, which therefore sees
 * the same coerced fields. Apart from the version, bad content is not reported here.
 */
import type { UnknownRecord } from '@engine/base/records'
import { readId, readList, readRecord, readStrictNumber, readText } from '@engine/content/read'
import type { ChapterFlowEdge, ChapterFlowGraph, ChapterFlowNode } from '@engine/types/schedule'
import { isCursorPosition } from '../../runtime/restore/archived-cursor'
import { flowError } from '../flow-error'
import { normalizeChapterFlowGroups, normalizeLayoutPresets } from './normalize-layout'

/** Gives every field its shape and default. Whether the graph can be walked is for the validator to say. */
export function normalizeChapterFlowGraph(value: unknown): ChapterFlowGraph {
  const stored = readRecord(value)
  // A missing version counts as 1. Any other value, null and the text '1' included, throws before
  // a node is read.
  if (stored.version !== undefined && stored.version !== 1) throw flowError('unsupported-version')

  const nodes = readFlowNodes(stored.nodes)
  const graph: ChapterFlowGraph = { version: 1, nodes, edges: readFlowEdges(stored.edges) }
  const legacyExtension = readLegacyExtension(stored.legacyExtension)
  if (legacyExtension) graph.legacyExtension = legacyExtension
  if (Array.isArray(stored.layoutPresets)) graph.layoutPresets = normalizeLayoutPresets(stored.layoutPresets)
  // Groups need the nodes already read: their ids decide membership, and their coordinates supply
  // a default position.
  if (Array.isArray(stored.groups)) graph.groups = normalizeChapterFlowGroups(stored.groups, nodes)
  return graph
}

/** A kind, logic or operator that this version does not know stays as stored, so that the validator can name it. */
export function readFlowNodes(stored: unknown): ChapterFlowNode[]
/**
 * Callers see ChapterFlowNode[], while the body promises only objects, because a node of unknown
 * kind passes through and fits no member of that type.
 */
export function readFlowNodes(stored: unknown): object[] {
  // The stored fields are spread first so that the coerced ones replace them. Fields not named
  // here survive unchanged.
  return readRecords(stored).map((node) => ({
    ...node,
    id: readId(node.id),
    kind: readText(node.kind),
    x: readStrictNumber(node.x, 0),
    y: readStrictNumber(node.y, 0),
    ...readFieldsOfKind(node),
  }))
}

export function readFlowEdges(stored: unknown): ChapterFlowEdge[] {
  return readRecords(stored).map((edge) => ({
    ...edge,
    id: readId(edge.id),
    source: readId(edge.source),
    port: readText(edge.port),
    target: readId(edge.target),
  }))
}

function readFieldsOfKind(node: Readonly<UnknownRecord>): UnknownRecord {
  switch (node.kind) {
    case 'chapter':
      return { chapterId: readId(node.chapterId) }
    case 'extension':
      return {
        strategyTarget: readText(node.strategyTarget),
        chapterIds: readList(node.chapterIds).map(readId),
        ...(node.schedulerId !== undefined && { schedulerId: readText(node.schedulerId) }),
      }
    case 'condition':
      // Only a missing or null logic becomes 'and'. A stored 'xor' is kept, and findNodeFaults
      // reports it as invalid-condition-logic.
      return { logic: node.logic ?? 'and', conditions: readRecords(node.conditions).map(readCondition) }
    case 'choice':
      return { options: readRecords(node.options).map(readOption) }
    case 'code':
      return { expression: readText(node.expression) }
    case 'set':
      // A missing value becomes null, while false, 0 and '' are kept, which || would have
      // replaced.
      return { variable: readText(node.variable), value: node.value ?? null }
    default:
      return {}
  }
}

function readCondition(stored: Readonly<UnknownRecord>): UnknownRecord {
  const { variable, operator, value = null } = stored
  return { ...stored, variable: readText(variable), operator: readText(operator), value }
}

function readOption(stored: Readonly<UnknownRecord>): UnknownRecord {
  return { ...stored, id: readId(stored.id), text: readText(stored.text) }
}

function readLegacyExtension(value: unknown): ChapterFlowGraph['legacyExtension'] {
  const stored = readRecord(value)
  const nodeId = readId(stored.nodeId)
  const strategyTarget = readText(stored.strategyTarget)
  const { entryChapterCount } = stored
  // All three fields must be usable, or the whole record is dropped. Trimming serves the blank
  // test only; the ids are returned untrimmed.
  if (!nodeId.trim() || !strategyTarget.trim() || !isCursorPosition(entryChapterCount)) return undefined
  return { nodeId, strategyTarget, entryChapterCount }
}

function readRecords(stored: unknown): Readonly<UnknownRecord>[] {
  return readList(stored).map(readRecord)
}
