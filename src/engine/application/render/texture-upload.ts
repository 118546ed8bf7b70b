import { createLogger } from '@engine/base/log'
import { yieldToEventLoop } from '@engine/base/signals'
import type { Texture, WebGLRenderer } from 'pixi.js'
import { isUsableTexture } from './usable-texture'

const log = createLogger('⚠️ [渲染层]')

const UPLOAD_TIMEOUT_MS = 2000

function needsUpload(renderer: WebGLRenderer, texture: Texture | null | undefined): texture is Texture {
  return isUsableTexture(texture) && !texture.source._gpuData[renderer.uid]
}

/**
 * Uploads one texture at a time, since a large one blocks the thread for several frames. Never rejects: what is
 * left over goes up when it is first drawn.
 */
export async function uploadTextures(
  renderer: WebGLRenderer,
  textures: readonly (Texture | null | undefined)[],
  layer: { name: string; isAlive(): boolean },
): Promise<void> {
  const pending = textures.filter((texture) => needsUpload(renderer, texture))
  const describe = () => ({ layer: layer.name, count: pending.length, contextLost: renderer.gl.isContextLost() })
  const deadline = performance.now() + UPLOAD_TIMEOUT_MS
  try {
    for (const [index, texture] of pending.entries()) {
      if (index > 0) await yieldToEventLoop()
      if (!layer.isAlive()) return
      if (performance.now() > deadline) return log.warn('GPU 纹理预上传超时，回退首次绘制上传', describe())
      if (needsUpload(renderer, texture)) renderer.texture.initSource(texture.source)
    }
  } catch (error) {
    log.warn('GPU 纹理预上传失败，回退首次绘制上传', { ...describe(), error })
  }
}
