/*
 * Checks the portrait and the expressions that remain in force once every tag of a line has been
 * carried out. The fixtures describe one character with three persistent layers, and each portrait
 * made by changing sets just one of them explicitly. The tests mix such portraits between the line
 * before, the line's opening portrait and its tags, then read what survives.
 */
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { catConfig } from '@engine/testing/fixtures/spine'
import { createLineStage } from '@engine/testing/rigs/line-stage'
import { expect, test } from 'vitest'
import { resolveFinalInlineExpressionState } from './inline-expressions'

const options = ['plain', 'changed'].map((id) => ({ id, assetPath: `${id}.png` }))
const layers = ['hat', 'eyes', 'mouth'].map((id) => ({ id, options, defaultOptionId: 'plain', persistent: true }))

function changing(layerId: string) {
  const differential = normalizeDifferentialPortrait({
    id: 'ann-layers',
    layers,
    selections: { [layerId]: 'changed' },
    explicitLayerIds: [layerId],
  })
  return { id: 'ann', uri: '', expression: '', differential }
}

const TAGS = { wink: changing('eyes'), smile: changing('mouth') }
const LINE = { text: '[expression=wink]Hi[expression=smile]', speakerPortrait: changing('eyes') }

test.each([
  ['in the box alone', {}],
  ['in the box and on stage', TAGS],
])('lasting layers of the line before and of every tag add up %s', (_, inlineExpressionChanges) => {
  const { engine, box } = createLineStage()
  // The line before contributes the hat, the opening portrait the eyes and the smile tag the
  // mouth, so all three end as changed only if no step drops the layers gathered earlier.
  box.deferred = changing('hat')
  const line = { ...LINE, inlineExpressionChanges, inlineSpeakerPortraits: TAGS }
  const { portrait, expressions } = resolveFinalInlineExpressionState(engine, line)

  expect(portrait?.differential?.selections).toEqual({ hat: 'changed', eyes: 'changed', mouth: 'changed' })
  expect(portrait?.differentialStateResolved).toBe(true)
  // Box and stage share the layer set id, so the stage expression must end with the very layers of
  // the box.
  expect(expressions.map((change) => change.differential)).toEqual(
    inlineExpressionChanges === TAGS ? [portrait?.differential] : [],
  )
})

// Null empties the box and undefined leaves it alone, so the two must not be confused.
test.each([
  ['a last tag that removes the portrait', { inlineSpeakerPortraits: { ...TAGS, smile: null } }, null],
  ['a line that keeps the portrait', { inlineSpeakerPortraits: TAGS, preserveSpeakerPortrait: true }, undefined],
  ['a tag that the line does not know', { text: '[expression=constructor]', inlineSpeakerPortraits: TAGS }, undefined],
])('the portrait after %s', (_, data, expected) => {
  expect(resolveFinalInlineExpressionState(createLineStage().engine, { ...LINE, ...data }).portrait).toBe(expected)
})

test('a tag changes a model that has no cover picture', () => {
  // The empty uri alone would not count as a picture; the spine entry is what lets the change
  // through for both stage and box.
  const wave = { id: 'ann', uri: '', expression: 'wave', spine: catConfig('4.3', { animationName: 'wave' }) }
  const line = { text: '[expression=wave]', inlineExpressionChanges: { wave }, inlineSpeakerPortraits: { wave } }
  const state = resolveFinalInlineExpressionState(createLineStage().engine, line)
  expect(state).toMatchObject({ expressions: [wave], portrait: { spine: wave.spine } })
})
