import type { StageSprite } from '@engine/types/sprite'
import { Container } from 'pixi.js'
import { vi } from 'vitest'
import { fake } from './fake'

/** A still sprite with an empty display object labelled by its id. `dispose` is a spy. */
export function fakeSprite(id: string, members: Partial<StageSprite> = {}): StageSprite {
  return fake<StageSprite>({
    id,
    rawSprite: new Container({ label: id }),
    isMixVideoEffect: () => false,
    getCharacterPoseLayer: () => 0,
    dispose: vi.fn(),
    ...members,
  })
}
