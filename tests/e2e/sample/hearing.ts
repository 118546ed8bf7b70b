/*
 * Polls the listen sense until it is above 0.01 for sound or below 0.001 for silence; values
 * between the two satisfy neither.
 */
import { expect } from 'vitest'
import { type Game, PATIENCE } from './game'

const AUDIBLE = 0.01

export async function expectSound(game: Game): Promise<void> {
  await expect.poll(() => game.sense('listen'), PATIENCE).toBeGreaterThan(AUDIBLE)
}

export async function expectSilence(game: Game): Promise<void> {
  await expect.poll(() => game.sense('listen'), PATIENCE).toBeLessThan(AUDIBLE / 10)
}
