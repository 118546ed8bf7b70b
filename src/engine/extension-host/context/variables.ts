import { cloneSessionVariableValue } from '@engine/application/variable/session-value'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { useCallback } from 'react'
import type { VariablesAPI } from '../../../sdk/api/flow'
import type { ContextEvents } from './events'
import { useReading } from './use-reading'

export function createVariablesAPI(engine: QEVEngine, events: ContextEvents): VariablesAPI {
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  // A method may add to a list in place and set it again. Only a copy shows the screen that it has changed.
  const copyOf = (name: string) => cloneSessionVariableValue(variables.getValue(name))
  return {
    get: (name) => variables.getValue(name),
    set: (name, value) => variables.setValue(name, value),
    useValue: (name) => [
      useReading(events.source('variable:changed'), () => copyOf(name), name),
      useCallback((value) => variables.setValue(name, value), [name]),
    ],
  }
}
