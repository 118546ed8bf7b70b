/*
 * Creates canvases for layers and tracks them, with their WebGL contexts, by numeric id in one
 * manager shared by the page. A canvas is recorded when it is made, its context is attached later
 * with `registerContext`, and `destroyContext` ends both. The id therefore has to travel with the
 * canvas, which the exported helper sees to.
 */
import { createLogger } from '@engine/base/log'

const log = createLogger()

type WebGLContext = WebGLRenderingContext | WebGL2RenderingContext

/** A canvas made by `createOffscreenCanvas`. */
export type LayerCanvas = HTMLCanvasElement & { __webglContextId?: number }

interface ContextRecord {
  canvas: HTMLCanvasElement
  createdAt: number
  context?: WebGLContext
  layer?: string
}

/** Accounts for the page's layer canvases: a page keeps only a few WebGL contexts, so each is given back at once. */
export class WebGLContextManager {
  private static instance: WebGLContextManager | undefined
  private readonly contexts = new Map<number, ContextRecord>()
  /**
   * Counts up and is never reset, so an id that has been destroyed cannot come to mean a newer
   * canvas.
   */
  private nextId = 1

  static getInstance(): WebGLContextManager {
    if (!WebGLContextManager.instance) {
      WebGLContextManager.instance = new WebGLContextManager()
      if (typeof window !== 'undefined') Object.assign(window, { __webglManager: WebGLContextManager.instance })
    }
    return WebGLContextManager.instance
  }

  createOffscreenCanvas(container: HTMLElement, layer?: string): { canvas: HTMLCanvasElement; id: number } {
    const canvas = document.createElement('canvas')
    Object.assign(canvas.style, { position: 'absolute', left: '0', top: '0', pointerEvents: 'none' })
    container.append(canvas)
    const id = this.nextId++
    this.contexts.set(id, { canvas, createdAt: Date.now(), layer })
    return { canvas, id }
  }

  registerContext(id: number, context: WebGLContext, layer?: string): void {
    const record = this.contexts.get(id)
    if (!record) {
      log.error(`❌ [WebGL Manager] 上下文 ID ${id} 不存在，无法注册`)
      return
    }
    record.context = context
    // A call without a layer name keeps the one given at creation.
    if (layer) record.layer = layer
  }

  destroyContext(id: number): void {
    const record = this.contexts.get(id)
    if (!record) {
      log.warn(`⚠️ [WebGL Manager] 上下文 ID ${id} 不存在`)
      return
    }
    // The record goes first: a second call for this id only warns, and an error during the release
    // leaves no entry behind.
    this.contexts.delete(id)
    try {
      // Dropping the references would leave the context alive until garbage collection. A canvas
      // whose context was never registered is just removed from the page.
      record.context?.getExtension('WEBGL_lose_context')?.loseContext()
      record.canvas.remove()
    } catch (error) {
      log.error(`❌ [WebGL Manager] 释放上下文 ${id} 时出错:`, error)
    }
  }

  destroyAll(): void {
    // Copied, because `destroyContext` deletes from the map during the loop.
    const ids = [...this.contexts.keys()]
    if (ids.length === 0) return
    for (const id of ids) this.destroyContext(id)
    log.debug(`🔥 [WebGL Manager] 已销毁 ${ids.length} 个上下文`)
  }

  getContextCount(): number {
    return this.contexts.size
  }

  getContextsInfo(): { id: number; layer: string | undefined; age: number }[] {
    return [...this.contexts].map(([id, { layer, createdAt }]) => ({ id, layer, age: Date.now() - createdAt }))
  }
}

/** Makes the canvas for a layer's `initLayer` inside its host element. */
export function createOffscreenCanvas(container: HTMLElement): LayerCanvas {
  const { canvas, id } = WebGLContextManager.getInstance().createOffscreenCanvas(container)
  // The caller gets only the canvas, so the id needed to register or destroy its context is put on
  // it.
  return Object.assign(canvas, { __webglContextId: id })
}
