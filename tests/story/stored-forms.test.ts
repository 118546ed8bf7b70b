// @vitest-environment jsdom
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { OPDialogue } from '@engine/scripting/operations/dialogue/dialogue'
import { block } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import { READ_CONTENT_TABLE } from '@engine/types/datastore'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import type { Game } from './game'
import { launch } from './launch'
import { filesOf, oneChapter } from './random/project'

// What players of released games have stored. A value here may only be added to: whoever changes one loses it for them.

const say = (text: string) => textBlock('narration', text)

async function readIds({ engine }: Game): Promise<string[]> {
  const rows = await engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem).getAll(READ_CONTENT_TABLE)
  return rows.map(({ id }) => id)
}

test('texts stay read', async () => {
  const segment = [block('performanceStart'), say('Thunder.'), block('performanceEnd')]
  const game = await launch(
    filesOf(
      oneChapter(
        [
          say('It [b]rains[/b].'),
          textBlock('dialogue', 'Come in!', { characterId: 'ann' }),
          block('callFragment', { fragmentId: 'called' }),
          textBlock('storyParagraph', 'A page.'),
          textBlock('floatingText', 'Plop.', { duration: '10' }),
          ...segment,
          say('Then, silence.'),
        ],
        [say('Within.'), ...segment],
      ),
      'stored',
    ),
  )
  const { scripting } = game
  scripting.unsafe_appendOPNodes([new OPDialogue({ text: 'One more.' })])
  while (game.text !== 'Then, silence.') await game.advance()
  for (const chapterId of ['c0', undefined]) {
    const called = scripting.callFragment('phone', convertBlocksToOPNodes([say('A call.'), ...segment]), { chapterId })
    await game.settle()
    await game.advance()
    await called
  }
  while (!game.isOver) await game.advance()
  expect(await readIds(game)).toEqual([
    'content_0_6f58a7623963538dbefa38678f970b43c50f6b65b49eff214bc0ba31c8cbc536',
    'content_1_49915e0d7d4b402e3017d010bc1c0e83cac6c797d6c16e66340fe3268693a6a1184aada3fec9a846f7b9a19f7db23c03f51394fc5873e65d2fe4154d82b19687',
    '_c192c85c62338ce6e7f2f1690f6dfe94bdd3bebc81e4bca2812a16cd5bb1a1ba',
    'performance-segment:called1_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_performance-segment:called1_called1_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'content_3_a3e9598afcbb780b8762059736913dd2a711b19723fe6194f1a76c3fba9f9785',
    'floating-text-v1_a050061a9817aa258e3a2c9a1a018063eba8f45ce14d6939f8b142619aa7a3b6',
    'main_6_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_main_6_main5_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'content_7_e2ce8dba6ae7c74b85d30dd34b19dbfa44b8922b3943de47dd724e9327013dc6',
    'fragment_c0_phone_0_2dc099f8443b2addaa2a7667257377fb3a8c119abbc764f7b9492780f19c2fa5',
    'fragment_c0_phone_1_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_fragment_c0_phone_1_performance-segment:fragment:1_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'fragment_project_phone_0_2dc099f8443b2addaa2a7667257377fb3a8c119abbc764f7b9492780f19c2fa5',
    'fragment_project_phone_1_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_fragment_project_phone_1_performance-segment:fragment:1_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'unsafe_xbc0cs_0_805c04ed6bb57d8eb57b394af4c9f702e5b04f6937c4726702c3c011a28a9c05',
  ])
})
