/*
 * Checks that a layered portrait never counts as a still picture of its speaker, while a plain one
 * with a path does.
 */
import { expect, test } from 'vitest'
import { normalizeDifferentialPortrait } from './differential'
import { hasDialoguePortraitStaticFallback } from './speaker-portrait'

test('one part of a layered portrait does not stand in for the speaker, as a whole picture does', () => {
  const layers = [{ id: 'hair', options: [{ id: 'long', assetPath: 'back-hair.png' }] }]
  const differential = normalizeDifferentialPortrait({ id: 'ann', width: 8, height: 8, layers })
  // The path is not blank here, so `differential` alone makes the answer false.
  expect(hasDialoguePortraitStaticFallback({ uri: 'back-hair.png', expression: 'calm', differential })).toBe(false)
  expect(hasDialoguePortraitStaticFallback({ uri: 'ann.png', expression: 'calm' })).toBe(true)
})
