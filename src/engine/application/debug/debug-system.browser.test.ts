import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'
import { QEVEngineDebugSystem } from './debug-system'

function setUp() {
  const { engine } = createTestEngine({ parts: { EngineDebugSystem: (e) => new QEVEngineDebugSystem(e) } })
  return { engine, debug: engine.getSubSystem(QEVEngineSubSystem.EngineDebugSystem) }
}

test('controls are built when the panel opens, report edits by tag, and go with their builder', async () => {
  const { debug } = setUp()
  const changed = vi.fn()
  const remove = debug.addPanelBuilder((panel) => {
    const item = panel.createPaneDebugger('Snow', 'Weather')
    item
      .addBinding({ count: { label: 'Flakes', value: 5 } })
      .onChanged(changed)
      .addSeparator()
  })
  debug.addPanelBuilder((panel) => panel.tab().addButton({ title: 'Restart' }))
  expect(document.body.textContent).not.toContain('Flakes')

  await debug.open()
  const field = document.querySelector('input')
  if (field) field.value = '12'
  field?.dispatchEvent(new Event('change'))
  expect(changed.mock.calls).toEqual([['count', 12]])

  remove()
  expect(document.body.textContent).toContain('*默认Restart')
})

test('tabs are found by title, and a recreated one comes last and empty', async () => {
  const { debug } = setUp()
  await debug.open()
  let indexes: number[] = []
  debug.addPanelBuilder((panel) => {
    panel.tab('A').addButton({ title: 'Old' })
    panel.tab('A')
    panel.recreateTab('B')
    panel.recreateTab('A').selected = true
    indexes = [undefined, 'B', 'A', 'C'].map((title) => panel.getDebugTabIndex(title))
  })
  expect(indexes).toEqual([0, 1, 2, -1])
  expect(document.body.textContent).not.toContain('Old')
})

test('an engine destroyed while the kit loads leaves no panel', async () => {
  const { engine, debug } = setUp()
  const opening = debug.open()
  engine.destroy()
  await opening
  expect(document.body.textContent).not.toContain('*默认')
})
