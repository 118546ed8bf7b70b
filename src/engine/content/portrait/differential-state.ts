/*
 * Decides which option each layer shows by combining the posed portrait, the previous portrait and
 * the game's variables. An assembly is first turned into a concrete pose; then persistent layers
 * take over their previous choice, and variable rules are applied last. The result carries both
 * baseSelections, the choices before the rules, and selections, the choices after them. Layers
 * listed as explicit skip both carrying over and rules.
 */
import { unlessFailing } from '@engine/base/errors'
import { getOrCreate } from '@engine/base/maps'
import { ownValue } from '@engine/base/records'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type {
  CharacterAssemblyState,
  DifferentialPortraitConfig,
  DifferentialPortraitLayer,
  DifferentialVariableRule,
} from '@engine/types/portrait'
import { normalizeDifferentialPortrait } from './differential'
import { isLayerChoice } from './differential-pose'
import { materializeDifferentialPortraitAssembly } from './materialize'

type SubSystems = Pick<QEVEngine, 'getSubSystem'>

/** Settles what every layer shows. Variable rules change `selections` only, so their choices never carry over. */
export function resolveDifferentialPortraitState(
  given: DifferentialPortraitConfig,
  previous?: DifferentialPortraitConfig,
  variables: Readonly<Record<string, unknown>> = {},
  remembered?: CharacterAssemblyState,
): DifferentialPortraitConfig | undefined {
  return chooseOptions(materializeDifferentialPortraitAssembly(given, previous, remembered), previous, variables)
}

function chooseOptions(
  posed: DifferentialPortraitConfig,
  previous: DifferentialPortraitConfig | undefined,
  variables: Readonly<Record<string, unknown>>,
): DifferentialPortraitConfig | undefined {
  // Normalising again gives a new record with a selection for each layer, whatever the pose step
  // produced.
  const portrait = normalizeDifferentialPortrait(posed)
  if (!portrait) return undefined
  const openLayers = portrait.layers.filter((layer) => !portrait.explicitLayerIds.includes(layer.id))

  // Starts from the choices before the rules where they are known; otherwise a rule's earlier
  // result would pass for a real choice.
  const choices = new Map(Object.entries(portrait.baseSelections ?? portrait.selections))
  for (const layer of openLayers) {
    const carried = layer.persistent && previous?.id === portrait.id ? previousChoice(previous, layer) : undefined
    // With nothing carried the value is undefined, which is no layer choice, so the starting
    // choice stands. A carried null passes and keeps the layer hidden.
    if (isLayerChoice(layer, carried)) choices.set(layer.id, carried)
  }
  // This snapshot must be taken between the two loops: earlier it would miss carried choices,
  // later it would include those of the rules.
  const baseSelections = Object.fromEntries(choices)

  for (const layer of openLayers) {
    // The first rule that holds wins, so the order of the rules matters.
    const rule = layer.variableRules?.find((candidate) => holds(candidate, ownValue(variables, candidate.variable)))
    if (rule) choices.set(layer.id, rule.optionId)
  }
  return { ...portrait, selections: Object.fromEntries(choices), baseSelections }
}

function previousChoice(previous: DifferentialPortraitConfig, layer: DifferentialPortraitLayer) {
  // A layer that the previous portrait did not select has nothing to carry, even if baseSelections
  // mentions it.
  if (ownValue(previous.selections, layer.id) === undefined) return undefined
  return ownValue(previous.baseSelections ?? previous.selections, layer.id)
}

function holds({ operator, value: wanted }: DifferentialVariableRule, value: unknown): boolean {
  // An unset variable satisfies no rule, not even 'ne'.
  if (value === undefined) return false
  if (operator === 'eq') return value === wanted
  if (operator === 'ne') return value !== wanted
  // Ordering needs numbers on both sides and converts nothing, so '5' is not greater than 3.
  if (typeof value !== 'number' || typeof wanted !== 'number') return false
  if (operator === 'gt') return value > wanted
  if (operator === 'gte') return value >= wanted
  // Any operator not named above is compared as less than or equal.
  return operator === 'lt' ? value < wanted : value <= wanted
}

/**
 * Keyed by the identity of the layers array, so the names are gathered once per array. Changing
 * the rules inside an array already seen would not be noticed.
 */
const variableNamesOfLayers = new WeakMap<readonly DifferentialPortraitLayer[], string[]>()

/** The current value of every variable that the portrait's rules name. */
export function differentialPortraitVariables(
  engine: SubSystems,
  { layers }: DifferentialPortraitConfig,
): Record<string, unknown> {
  const names = getOrCreate(variableNamesOfLayers, layers, () => [
    ...new Set(layers.flatMap((layer) => layer.variableRules ?? []).map((rule) => rule.variable)),
  ])
  // A portrait is still shown, with its defaults, by an engine that lacks a sub-system or is being torn down.
  const variables = unlessFailing(() => engine.getSubSystem(QEVEngineSubSystem.VariableSystem))
  // Without a variable system each name maps to undefined, so no rule holds and the choices made
  // before the rules remain.
  return Object.fromEntries(names.map((name) => [name, variables?.getValue(name)]))
}

/** Resolves a portrait against the running game: its variables and what it remembers of the character. */
export function resolveRuntimeDifferentialPortrait(
  engine: SubSystems,
  portrait: DifferentialPortraitConfig | undefined,
  previous?: DifferentialPortraitConfig,
  remembered?: CharacterAssemblyState,
): DifferentialPortraitConfig | undefined {
  if (!portrait) return undefined
  // The engine is asked only when the caller passes no memory of its own.
  const memory = remembered ?? recallAssembly(engine, portrait)
  // The pose decides which rules there are, so it is settled before the variables are read.
  const posed = materializeDifferentialPortraitAssembly(portrait, previous, memory)
  return chooseOptions(posed, previous, differentialPortraitVariables(engine, posed))
}

function recallAssembly(engine: SubSystems, { assembly }: DifferentialPortraitConfig) {
  if (!assembly) return undefined
  // A failure here counts as remembering nothing, and the pose is then chosen without it.
  return unlessFailing(() =>
    engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).getDifferentialPortraitAssemblyState(assembly.characterId),
  )
}
