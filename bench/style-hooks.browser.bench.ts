import { addDialogueStyleHook, applyDialogueStyleHooksToV2 } from '@engine/components/dialogue-box/style/style-hooks'
import { createTestEngine } from '@engine/testing/test-engine'
import { DEFAULT_DIALOGUE_BOX_V2_CONFIG } from '@engine/ui/built-in/default-styles'
import { test } from 'vitest'
import { msPerCall, report } from './figures'

const CALLS = 2000
const ROUNDS = 5

test('a style hook that colours some speakers', () => {
  const { engine } = createTestEngine()
  addDialogueStyleHook(engine, ({ name }) =>
    name ? { styles: { name_card: { text_styles: { color: name } } } } : null,
  )
  // Every request brings a style of its own, as in the game.
  const styles = [0, 1].map(() => structuredClone(DEFAULT_DIALOGUE_BOX_V2_CONFIG))
  const timeRequests = (nameAt: (index: number) => string) =>
    msPerCall(CALLS, (index) => {
      applyDialogueStyleHooksToV2(engine, { name: nameAt(index) }, styles[index % 2] ?? DEFAULT_DIALOGUE_BOX_V2_CONFIG)
    })
  const rounds = Array.from({ length: ROUNDS }, () => ({
    firstMs: timeRequests((index) => (index % 2 ? 'red' : 'blue')),
    secondMs: timeRequests(() => 'red'),
    untouchedMs: timeRequests(() => ''),
  }))
  report('style hook: a line that it changes', 'ms', ...rounds.map(({ firstMs }) => firstMs))
  report('style hook: second request, over the first', 'x', ...rounds.map((round) => round.secondMs / round.firstMs))
  report(
    'style hook: line left alone, over a changed one',
    'x',
    ...rounds.map((round) => round.untouchedMs / round.firstMs),
  )
})
