import { expect, test } from 'vitest'
import basePage from '../../../../internal-extensions/default-shell/ui/loading-screen.json'
import { classicLoadingScreen } from './loading-screen'

test('the classic loading screen is the base page with the selector ids that stored pages name', () => {
  const selectorIds = [
    'vui-206b87e8f31651a48a6c109c827630a4',
    'vui-1ac5cae3b09d5461aad8863476aaa338',
    'vui-0b05c89acbc756b5a265619597a67fa1',
  ]
  const elements = basePage.elements.map((element, index) => ({ ...element, selectorId: selectorIds[index] }))
  expect(classicLoadingScreen).toEqual({ ...basePage, elements, themePreset: 'classic', themeRecipeBase: { elements } })
})
