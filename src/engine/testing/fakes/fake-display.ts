import { registerTextureResidency } from '@engine/application/assets/textures/texture-residency'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { Container, Texture, TextureSource } from 'pixi.js'
import { vi } from 'vitest'

/** A portrait display of 100 by 200 whose operations are spies. */
export function fakeDisplay(members: Partial<PortraitDisplay> = {}): PortraitDisplay {
  const displayObject = members.displayObject ?? new Container()
  return {
    displayObject,
    bounds: { x: -50, y: -200, width: 100, height: 200 },
    update: vi.fn(),
    setTint: vi.fn(),
    destroy: vi.fn(() => displayObject.destroy({ children: true })),
    ...members,
  }
}

/** A texture that counts its holders, and how often the last of them let go. */
export function countedTexture(width = 10, height = 20) {
  const texture = Object.assign(new Texture({ source: new TextureSource({ width, height }) }), { holders: 0, freed: 0 })
  registerTextureResidency(texture, {
    retain: () => void texture.holders++,
    release() {
      if (--texture.holders === 0) texture.freed++
    },
  })
  return texture
}
