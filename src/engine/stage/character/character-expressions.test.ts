import { createCharacterStage } from '@engine/testing/rigs/character-stage'
import type { CharacterShowData } from '@engine/types/character'
import { expect, test } from 'vitest'

const ANN: CharacterShowData = { id: 'ann', uri: 'calm.png', position: '(400,300)', heightRatio: 0.5, animated: false }

test.each([
  ['has no picture', { id: 'ann', uri: ' ' }, undefined],
  ['is for somebody who is not on stage', { id: 'bob', uri: 'sad.png' }, undefined],
  ['was aborted', { id: 'ann', uri: 'sad.png' }, AbortSignal.abort()],
])('an expression that %s is refused', async (_, expression, signal) => {
  const { characters, picture } = await createCharacterStage()
  await characters.showCharacter(ANN)
  expect(await characters.changeCharacterExpression(expression, signal)).toBe(false)
  expect(picture().ann?.uri).toBe('calm.png')
})

test('a posed character keeps its size and flip, whatever the expression says', async () => {
  const { characters, picture } = await createCharacterStage()
  await characters.showCharacter({ ...ANN, pose: { x: 50, flipX: true } })
  await characters.changeCharacterExpression({ id: 'ann', uri: 'sad.png', heightRatio: 1, flipX: false })
  expect(picture().ann).toMatchObject({ uri: 'sad.png', x: 960, scaleX: -5.4, scaleY: 5.4 })
})

test('a character that gets a custom place has the size of its last show there, not that of an expression', async () => {
  const { characters, picture } = await createCharacterStage()
  await characters.showCharacter(ANN)
  await characters.changeCharacterExpression({ id: 'ann', uri: 'sad.png', heightRatio: 1 })
  await characters.updateCharacter({ id: 'ann', uri: 'calm.png', pose: { x: 50 } })
  expect(picture().ann).toMatchObject({ x: 960, scaleY: 5.4 })
})

test('a prepared expression shows only when committed, and then outdates a show that is still loading', async () => {
  const { characters, picture, assets } = await createCharacterStage()
  await characters.showCharacter(ANN)
  const finishLoading = assets.delay('slow.png')
  const show = characters.showCharacter({ ...ANN, uri: 'slow.png' })
  const prepared = await characters.prepareCharacterExpression({ id: ' ann ', uri: 'sad.png' })
  expect(picture().ann?.uri).toBe('calm.png')
  expect(prepared && characters.commitCharacterExpression(prepared)).toBe(true)
  finishLoading()
  await show
  expect([picture().ann?.uri, assets.unreleased()]).toEqual(['sad.png', []])
})
