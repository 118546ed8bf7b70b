/*
 * Turns untrusted data into a Live2D portrait config, with its controls and lip sync, or into
 * undefined when the core or model path is blank. Normalising a finished config again leaves it
 * equal.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord, ownValue } from '@engine/base/records'
import type { Live2DControls, Live2DPortraitConfig } from '@engine/types/portrait'
import { isFilledText, presentMembers, readEntries } from '../members'
import { readId, readList, readRecord, readText, readTrimmed } from '../read'
import { normalizeLive2DLipSync } from './live2d-lip-sync'

export function normalizeLive2DPortrait(value: unknown): Live2DPortraitConfig | undefined {
  const raw = readRecord(value)
  const coreAssetPath = readText(raw.coreAssetPath)
  const modelAssetPath = readText(raw.modelAssetPath)
  // Trimming serves only this test; the paths are kept untrimmed.
  if (!coreAssetPath.trim() || !modelAssetPath.trim()) return undefined
  // Absent members are left out, and loop is true unless it is exactly false.
  return presentMembers({
    coreAssetPath,
    modelAssetPath,
    fileAssetPaths: readEntries(raw.fileAssetPaths, (path, file) => (file && isFilledText(path) ? path : undefined)),
    motionName: typeof raw.motionName === 'string' ? raw.motionName : undefined,
    expressionName: readId(raw.expressionName) || undefined,
    controls: normalizeLive2DControls(raw.controls),
    loop: raw.loop !== false,
    lipSync: normalizeLive2DLipSync(raw.lipSync),
  })
}

export function normalizeLive2DControls(raw: unknown): Live2DControls | undefined {
  if (!isRecord(raw)) return undefined
  const expressionGroups = readEntries(raw.expressionGroups, (group, name) => (name && readTrimmed(group)) || undefined)
  const names = [...new Set(readList(raw.expressionNames).filter(isFilledText))]
  // One expression per group survives, the last listed: with smile and angry both in mood, angry
  // stays. Names without a group all stay.
  const isLastOfItsGroup = (name: string, index: number) => {
    // Own keys only, so an expression called constructor has no group by accident.
    const group = ownValue(expressionGroups, name)
    return !group || names.slice(index + 1).every((later) => ownValue(expressionGroups, later) !== group)
  }
  return {
    expressionGroups,
    expressionNames: names.filter(isLastOfItsGroup),
    parameterValues: readEntries(raw.parameterValues, (value, id) => (id && isFiniteNumber(value) ? value : undefined)),
  }
}
