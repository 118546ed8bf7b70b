/*
 * Reads a model's expression files into lists of parameter changes and applies the chosen ones to
 * live parameters. setControls resolves names and ids once into a flat list of writes, which apply
 * then runs through in order.
 */
import { clamp, isFiniteNumber } from '@engine/base/numbers'
import { readList, readRecord, readText } from '@engine/content/read'
import type { Live2DControls } from '@engine/types/portrait'
import type { Live2DModelSettings } from './in-memory-model'
import { readLive2DControlFile } from './in-memory-resources'
import type { Live2DParameter, Live2DParameters } from './parameters'

interface ExpressionEntry {
  id: string
  value: number
  blend: string
}

/** By name. */
export type Live2DExpressions = ReadonlyMap<string, readonly ExpressionEntry[]>

/**
 * One file whose reading rejects fails the whole call. If a name occurs twice, the later entry
 * wins.
 */
export async function readLive2DExpressions(settings: Live2DModelSettings): Promise<Live2DExpressions> {
  const read = async (name: string, file: string) =>
    [name, readEntries(await readLive2DControlFile(new URL(file, settings.url).href))] as const
  const reads = readList(readRecord(settings.FileReferences).Expressions)
    .map(readRecord)
    .flatMap(({ Name, File }) => (readText(Name) && readText(File) ? read(readText(Name), readText(File)) : []))
  return new Map(await Promise.all(reads))
}

function readEntries(expression: unknown): ExpressionEntry[] {
  return readList(readRecord(expression).Parameters)
    .map(readRecord)
    .flatMap(({ Id, Value, Blend }) =>
      typeof Id === 'string' && isFiniteNumber(Value) ? { id: Id, value: Value, blend: readText(Blend) } : [],
    )
}

/**
 * Any blend other than the exact words "Overwrite" and "Multiply" adds, including a missing one.
 */
function blended(current: number, value: number, blend: string): number {
  if (blend === 'Overwrite') return value
  return blend === 'Multiply' ? current * value : current + value
}

/** Lays an author's expressions and fixed values over whatever the motions have written. */
export class Live2DControlsApplier {
  private writes: (ExpressionEntry & { parameter: Live2DParameter })[] = []

  constructor(
    private readonly parameters: Live2DParameters,
    private readonly expressions: Live2DExpressions,
  ) {}

  setControls(controls: Live2DControls | undefined): void {
    const overlays = (controls?.expressionNames ?? []).flatMap((name) => this.expressions.get(name) ?? [])
    const fixed = Object.entries(controls?.parameterValues ?? {}).map(([id, value]) => ({
      id,
      value,
      blend: 'Overwrite',
    }))
    // Fixed values come last, so they override the expressions. Ids the model lacks are dropped.
    this.writes = [...overlays, ...fixed].flatMap((entry) => {
      const parameter = this.parameters.get(entry.id)
      return parameter ? { ...entry, parameter } : []
    })
  }

  /**
   * Each write starts from the current value, so additions pile up if nothing resets the parameter
   * between calls: adding 3 to 2 gives 5, then 8. Clamping after each write means that the next
   * one blends with the clamped value.
   */
  apply(): void {
    for (const { parameter, value, blend } of this.writes) {
      parameter.value = clamp(blended(parameter.value, value, blend), parameter.min, parameter.max)
    }
  }
}
