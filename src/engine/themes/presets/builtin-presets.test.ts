import { expect, test } from 'vitest'
import { BUILTIN_PRESET_LIST, BUILTIN_PRESETS } from '../data/builtin-presets'

test('each preset is listed under its own id, with the recipe of its theme', () => {
  for (const preset of BUILTIN_PRESET_LIST) {
    expect(Object.entries(BUILTIN_PRESETS)).toContainEqual([preset.id, preset])
    expect(preset.visualRecipe.shellRecipe.id).toBe(preset.id)
  }
})

test('only the presets that bring pictures name a collection', () => {
  const bundles = BUILTIN_PRESET_LIST.filter(({ visualRecipe }) => 'assetBundle' in visualRecipe)
  expect(bundles.map(({ id }) => id)).toEqual(['travel', 'weave', 'spring-book', 'campus-notes'])
  expect(bundles.every(({ visualRecipe }) => visualRecipe.featured)).toBe(true)
})

test.each([
  ['scene-original', 'background: linear-gradient(180deg, transparent, rgba(25,38,43,.04) 32%, rgba(25,38,43,.16));'],
  ['axis-original', 'background: transparent;'],
  [
    'handwritten',
    'background: linear-gradient(180deg, rgba(90,62,48,0.72) 0%, rgba(70,46,34,0.78) 100%); border-radius: 20px 20px 0 0; box-shadow: 0 -4px 18px rgba(60,40,30,0.25), inset 0 1px 0 rgba(255,245,230,0.1);',
  ],
] as const)('the ground behind the lines of %s', (id, css) => {
  expect(BUILTIN_PRESETS[id].dialogueBox.styles?.dialogue?.background?.css).toContain(css)
})

test('the glyphs of a written box, as CSS', () => {
  expect(BUILTIN_PRESETS.sharp.dialogueBox.styles?.name_card?.text_styles).toMatchObject({
    letterSpacing: '0.03em',
    textShadow: '-1px 0 0 #000, 1px 0 0 #000, 0 -1px 0 #000, 0 1px 0 #000, 0 0 12px rgba(120,180,255,0.7)',
  })
})
