import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { unlessFailing } from '@engine/base/errors'

export const CANVAS_SIDE_PX = 1024

const ATTRIBUTES: WebGLContextAttributes = {
  alpha: true,
  antialias: true,
  premultipliedAlpha: true,
  preserveDrawingBuffer: true,
}
/** A device that has just lost its contexts is not asked for a new one on every frame. */
const RETRY_MS = 1000

export interface ContextLease {
  /** A lost context is replaced by a new one. Returns undefined while the device gives none. */
  current(): WebGLRenderingContext | undefined
  release(): void
}

/**
 * The one WebGL context in which all R5 models of the page are drawn. Browsers drop the oldest of about sixteen
 * contexts, and the oldest are the stage's own.
 */
class SharedContext {
  private readonly leases = new Set<ContextLease>()
  private opened?: { gl: WebGLRenderingContext; id: number }
  private retryAtMs = 0

  /** The context goes with the last lease. */
  lease(): ContextLease {
    this.open()
    const lease: ContextLease = {
      current: () => this.current(),
      release: () => {
        if (this.leases.delete(lease) && this.leases.size === 0) this.close()
      },
    }
    this.leases.add(lease)
    return lease
  }

  private current(): WebGLRenderingContext | undefined {
    if (this.opened && !this.opened.gl.isContextLost()) return this.opened.gl
    if (performance.now() < this.retryAtMs) return undefined
    const gl = unlessFailing(() => this.open())
    if (!gl) this.retryAtMs = performance.now() + RETRY_MS
    return gl
  }

  private open(): WebGLRenderingContext {
    if (this.opened && !this.opened.gl.isContextLost()) return this.opened.gl
    this.close()
    const manager = WebGLContextManager.getInstance()
    const { canvas, id } = manager.createOffscreenCanvas(document.createElement('div'), 'live2d')
    canvas.width = CANVAS_SIDE_PX
    canvas.height = CANVAS_SIDE_PX
    const gl = canvas.getContext('webgl2', ATTRIBUTES) ?? canvas.getContext('webgl', ATTRIBUTES)
    if (!gl) {
      manager.destroyContext(id)
      throw new Error('当前设备无法创建 Live2D 所需的 WebGL 画布')
    }
    manager.registerContext(id, gl)
    this.opened = { gl, id }
    return gl
  }

  private close(): void {
    if (this.opened) WebGLContextManager.getInstance().destroyContext(this.opened.id)
    this.opened = undefined
  }
}

export const sharedContext = new SharedContext()
