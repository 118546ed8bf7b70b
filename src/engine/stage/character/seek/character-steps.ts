import { keysOf } from '@engine/base/records'
import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type { CharacterExpressionData, CharacterShowData, CharacterStyle } from '@engine/types/character'
import type { PortraitSources } from '@engine/types/portrait'
import type { BindingCameras } from '../character-stage'
import { isModelPortrait } from '../portrait-displays'
import { hasCharacterCustomPosition, hasExplicitSize } from '../pose/pose-request'

/** A request that fails when its picture cannot be loaded. An update needs the character on stage, hidden or not. */
export type PictureStep =
  { kind: 'show' | 'update'; data: CharacterShowData } | { kind: 'expression'; data: CharacterExpressionData }

/** One request of a replay to one character. */
export type CharacterStep =
  | PictureStep
  | { kind: 'style'; style: CharacterStyle }
  | { kind: 'visibility'; visible: boolean }
  | { kind: 'bind'; distance?: number }
  | { kind: 'destroy' }

/** Turns count through the requests to all characters. The cameras are those under which play would take the step. */
export type RecordedStep = CharacterStep & { turn: number; cameras: BindingCameras }

const LASTING_FIELDS = ['position', 'anchor', 'flipX', 'cameraBound', 'cameraDistance', 'initialStyle'] as const

/** The same for records that load or fail together. */
export function pictureKey(sources: PortraitSources): string {
  return isModelPortrait(sources) ? 'model' : JSON.stringify(portraitTexturePaths(sources))
}

export function leavesCamera(step: CharacterStep): boolean {
  if (step.kind === 'show' || step.kind === 'update') return step.data.cameraBound === false
  return step.kind === 'destroy'
}

/**
 * The records that have the last word on something, newest first. The end state is true only if they all load. Whatever
 * needs the character on stage depends on the show before it too.
 */
export function lastingRecords(steps: readonly CharacterStep[], wasPosed: boolean): PortraitSources[] {
  const isPosed = wasPosed || steps.some((step) => 'data' in step && setsPlaceByPose(step))
  const decided = new Set<string>()
  const lasting: PortraitSources[] = []
  for (const step of [...steps].reverse()) {
    const { size } = decided
    for (const matter of 'data' in step ? mattersOf(step, isPosed) : [step.kind]) decided.add(matter)
    if (decided.size === size) continue
    if ('data' in step) lasting.push(step.data)
    if (step.kind !== 'show') decided.delete('presence')
  }
  return lasting
}

function setsPlaceByPose({ kind, data }: PictureStep): boolean {
  return kind !== 'expression' && hasCharacterCustomPosition(data.pose)
}

function mattersOf({ kind, data }: PictureStep, isPosed: boolean): string[] {
  const record: CharacterShowData = data
  // Whether a posed character yields to a position that nobody chose depends on the shows before.
  const yields = isPosed && record.placementOrigin !== undefined
  return [
    'picture',
    ...(kind === 'show' ? ['presence'] : []),
    ...(kind === 'expression' ? [] : ['layout']),
    ...(hasExplicitSize(record) ? ['size'] : []),
    ...(hasExplicitSize(record) && kind !== 'expression' ? ['shown size'] : []),
    ...LASTING_FIELDS.filter((field) => record[field] !== undefined && !(yields && field === 'position')),
    ...keysOf(record.pose ?? {}).map((channel) => `pose.${channel}`),
  ]
}
