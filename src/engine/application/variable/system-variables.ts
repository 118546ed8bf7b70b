/*
 * Lists the variables that the engine itself maintains, with their initial values and scopes, and
 * advances its counters. The counting functions read the present value, add one and write it back
 * through setSystemValue. They keep no state of their own, so the totals live entirely in the
 * variable system.
 */
import {
  CURRENT_SPEAKER_VARIABLE,
  I18N_LANGUAGE_COUNT_VARIABLE_NAME,
  I18N_VARIABLE_NAME,
  I18N_VOICE_LANGUAGE_COUNT_VARIABLE_NAME,
  I18N_VOICE_VARIABLE_NAME,
  LOAD_COUNT_VARIABLE,
  PLAY_DAYS_VARIABLE,
  PLAY_TIME_VARIABLE,
  RESOURCE_LOADING_PERCENTAGE_VARIABLE,
  type VariablePersistence,
  type VariableSystemApi,
} from '@engine/types/variables'

const SECONDS_PER_DAY = 86_400

/** Those without a scope are transient. */
export const SYSTEM_VARIABLES: readonly { name: string; initial: unknown; scope?: VariablePersistence }[] = [
  { name: LOAD_COUNT_VARIABLE, initial: 0, scope: 'slot' },
  { name: PLAY_TIME_VARIABLE, initial: 0, scope: 'shared' },
  { name: PLAY_DAYS_VARIABLE, initial: 0, scope: 'shared' },
  { name: I18N_VARIABLE_NAME, initial: '', scope: 'shared' },
  { name: I18N_VOICE_VARIABLE_NAME, initial: '', scope: 'shared' },
  { name: I18N_LANGUAGE_COUNT_VARIABLE_NAME, initial: 1 },
  { name: I18N_VOICE_LANGUAGE_COUNT_VARIABLE_NAME, initial: 1 },
  { name: RESOURCE_LOADING_PERCENTAGE_VARIABLE, initial: 0 },
  { name: CURRENT_SPEAKER_VARIABLE, initial: '' },
]

type SystemWriter = Pick<VariableSystemApi, 'getValue' | 'setSystemValue'>

/**
 * Expects one call for each second played. The days are derived from the new total: 86,399 becomes
 * 86,400 and gives day 1, while anything below gives 0.
 */
export function countPlayedSecond(variables: SystemWriter): void {
  const seconds = increment(variables, PLAY_TIME_VARIABLE)
  variables.setSystemValue(PLAY_DAYS_VARIABLE, Math.floor(seconds / SECONDS_PER_DAY))
}

export function countArchiveLoad(variables: SystemWriter): void {
  increment(variables, LOAD_COUNT_VARIABLE)
}

function increment(variables: SystemWriter, name: string): number {
  const current = variables.getValue(name)
  // A value that is not a number counts as 0, so the counter restarts at 1.
  const next = (typeof current === 'number' ? current : 0) + 1
  variables.setSystemValue(name, next)
  return next
}
