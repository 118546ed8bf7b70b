import { keysOf } from '@engine/base/records'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { DESTROY_ORDER, INITIALIZE_ORDER } from './engine-parts'

const missingFrom = (order: readonly string[]) =>
  keysOf(QEVEngineSubSystem).filter((subSystem) => !order.includes(subSystem))

test('every sub-system has its turn when an engine starts and ends', () => {
  // The debug panel is initialised last, over the game view. The stage director has nothing to set up or free.
  expect(missingFrom(INITIALIZE_ORDER)).toEqual(['EngineDebugSystem', 'StageDirector'])
  expect(missingFrom(DESTROY_ORDER.map(([subSystem]) => subSystem))).toEqual(['StageDirector'])
})
