import type { TextureResidencyController } from '@engine/types/sprite'
import type { Texture } from 'pixi.js'

const controllers = new WeakMap<Texture, TextureResidencyController>()

export function registerTextureResidency(texture: Texture, controller: TextureResidencyController): void {
  controllers.set(texture, controller)
}

export function unregisterTextureResidency(texture: Texture, controller: TextureResidencyController): void {
  if (controllers.get(texture) === controller) controllers.delete(texture)
}

/** Keeps the texture from being freed until the returned function is called. Calling it again does nothing. */
export function retainTextureResidency(texture: Texture): () => void {
  let controller = controllers.get(texture)
  controller?.retain()
  return () => {
    const held = controller
    controller = undefined
    held?.release()
  }
}
