import { isRecord } from '@engine/base/records'
import type { ScheduleDecision, ScheduleStrategyInput } from '@engine/types/schedule'
import type { EngineSDKContext } from '../api/context'

/** `reason` and `diagnostics` serve diagnostics only. */
export type ScheduleStrategyDecision = ScheduleDecision & { reason?: string; diagnostics?: unknown }

/** Chooses chapters for a project's schedule. `this` is a fresh instance of the class that declares it. */
export interface StrategyDefinition<Receiver = unknown> {
  /** Of a-z, 0-9 and "-"; a schedule names "EXTENSION/ID". The name of the static member in kebab case by default. */
  id?: string
  title: string
  description?: string
  /** Called when the schedule starts and after each chapter. */
  resolve(
    this: Receiver,
    context: EngineSDKContext,
    input: ScheduleStrategyInput,
  ): ScheduleStrategyDecision | Promise<ScheduleStrategyDecision>
}

export interface StrategyDeclaration extends StrategyDefinition {
  readonly declarationKind: 'schedule-strategy'
}

/** Declares a schedule strategy, as a static member of a module class. */
export function scheduleStrategy<Receiver = unknown>(definition: StrategyDefinition<Receiver>): StrategyDeclaration
export function scheduleStrategy(definition: StrategyDefinition): StrategyDeclaration {
  return { ...definition, declarationKind: 'schedule-strategy' }
}

export function isStrategyDeclaration(value: unknown): value is StrategyDeclaration {
  return isRecord(value) && value.declarationKind === 'schedule-strategy'
}
