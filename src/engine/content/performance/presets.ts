import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import type { PerformanceProps, PortraitPerformancePreset, PortraitPresetSection } from '@engine/types/performance'
import { distinctBy, isFilledText } from '../members'
import { readJsonText } from '../optional-fields'
import { isOneOf, readList, readRecord, readTrimmed } from '../read'
import {
  PORTRAIT_PRESET_SECTIONS,
  PORTRAIT_STYLE_RULE_DEFAULT_PROPS,
  pickSetProps,
  portraitPresetKeys,
} from './style-rule-props'

export function normalizePortraitPerformancePresets(value: unknown): PortraitPerformancePreset[] {
  const presets = readList(value)
    .map(readRecord)
    .flatMap(({ id, name: rawName, section, props }) => {
      const name = readTrimmed(rawName)
      if (!isFilledText(id) || !name || !isOneOf(section, PORTRAIT_PRESET_SECTIONS) || !isRecord(props)) return []
      const usable = portraitPresetKeys(section).filter((key) =>
        isOfSameKind(props[key], PORTRAIT_STYLE_RULE_DEFAULT_PROPS[key]),
      )
      return { id, name, section, props: pickSetProps(props, usable) }
    })
  return distinctBy(presets, ({ id }) => id)
}

function isOfSameKind(value: unknown, model: unknown): boolean {
  return typeof model === 'number' ? isFiniteNumber(value) : typeof value === typeof model
}

/** Every field of the section, from the props or else its default. */
export function portraitPresetSnapshot(
  section: PortraitPresetSection,
  props: Readonly<PerformanceProps> | undefined,
): PerformanceProps {
  return Object.fromEntries(
    portraitPresetKeys(section).map((key) => [key, props?.[key] ?? PORTRAIT_STYLE_RULE_DEFAULT_PROPS[key]]),
  )
}

export function readPortraitPresetRefs(
  props: Readonly<PerformanceProps> | undefined,
): Partial<Record<PortraitPresetSection, string>> {
  const stored = readRecord(readJsonText(props?.performancePresetRefs))
  const refs: Partial<Record<PortraitPresetSection, string>> = {}
  for (const section of PORTRAIT_PRESET_SECTIONS) {
    const id = stored[section]
    if (isFilledText(id)) refs[section] = id
  }
  return refs
}

/** A referenced preset replaces its section whole: where it is silent the default holds, not the block's value. */
export function resolvePortraitPresetProps(
  props: Readonly<PerformanceProps> | undefined,
  presets: readonly PortraitPerformancePreset[] = [],
): PerformanceProps {
  const refs = readPortraitPresetRefs(props)
  const resolved = { ...props }
  for (const section of PORTRAIT_PRESET_SECTIONS) {
    const preset = presets.find((candidate) => candidate.id === refs[section] && candidate.section === section)
    if (preset) Object.assign(resolved, portraitPresetSnapshot(section, preset.props))
  }
  return resolved
}
