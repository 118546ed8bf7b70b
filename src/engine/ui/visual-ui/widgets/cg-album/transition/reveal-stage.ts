import { createSyncRenderer } from '@engine/application/render/sync-renderer'
import { WebGLContextManager } from '@engine/application/render/webgl-context-manager'
import { releaseCanvas } from '@engine/base/images'
import type { TweenGroup } from '@engine/base/tweens'
import { runAdvancedSceneTransition } from '@engine/stage/transition/advanced-transition'
import { tweenProgress } from '@engine/stage/transition/tween-progress'
import type { AdvancedSceneTransitionMode, SceneTransitionOptions } from '@engine/types/scene'
import { Container, Sprite, Texture, type WebGLRenderer } from 'pixi.js'
import type { AlbumPictures } from './compositor'
import { openCanvas } from './frame-capture'

interface Reveal {
  mode: AdvancedSceneTransitionMode
  duration: number
  options: SceneTransitionOptions | undefined
  rule: HTMLImageElement | undefined
  tweenGroup: TweenGroup
}

/** Opaque where the picture is transparent, such as beside one that is narrower than the album. */
function outsideOf(picture: HTMLCanvasElement): HTMLCanvasElement {
  const pen = openCanvas(picture, 'CG album compositor unavailable')
  pen.fillRect(0, 0, picture.width, picture.height)
  pen.globalCompositeOperation = 'destination-out'
  pen.drawImage(picture, 0, 0)
  return pen.canvas
}

/** A stage of its own, on which the album's pictures change as scenes do. It takes one WebGL context. */
export class RevealStage {
  readonly canvas: HTMLCanvasElement
  private readonly contextId: number
  private readonly renderer: WebGLRenderer
  private readonly root = new Container()
  private readonly textures: Texture[] = []

  constructor(
    host: HTMLElement,
    private readonly pictures: AlbumPictures,
  ) {
    const { width, height } = pictures.from
    const contexts = WebGLContextManager.getInstance()
    const { canvas, id } = contexts.createOffscreenCanvas(host)
    this.canvas = canvas
    this.contextId = id
    try {
      this.renderer = createSyncRenderer({ canvas, width, height, resolution: 1, backgroundAlpha: 0, antialias: false })
      contexts.registerContext(id, this.renderer.gl, 'CGAlbumTransition')
    } catch (error) {
      contexts.destroyContext(id)
      throw error
    }
  }

  /** Ends with the tweens of the group, which the caller advances. */
  async play({ mode, duration, options, rule, tweenGroup }: Reveal): Promise<void> {
    const { width, height } = this.pictures.from
    const outgoing = this.addPicture(this.pictures.from)
    // No mode removes the old picture where the new one leaves it uncovered, and there it would vanish at the end.
    const outside = outsideOf(this.pictures.to)
    const eraser = this.addPicture(outside)
    eraser.blendMode = 'erase'
    const incoming = this.addPicture(this.pictures.to)
    const ruleTexture = rule && Texture.from(rule, true)
    const erase = tweenProgress({ duration, tweenGroup }, (progress) => {
      eraser.alpha = progress
    })
    const reveal = runAdvancedSceneTransition({
      mode,
      duration,
      options,
      tweenGroup,
      width,
      height,
      renderResolution: 1,
      container: this.root,
      oldSprites: [{ rawSprite: outgoing }, { rawSprite: eraser }],
      newSprites: [{ rawSprite: incoming }],
      ruleTexture,
    })
    try {
      await Promise.all([reveal, erase])
    } finally {
      releaseCanvas(outside)
      // The reveal's filter holds it until here, also when the stage is destroyed midway.
      ruleTexture?.destroy(true)
    }
  }

  render(): void {
    if (this.renderer.gl.isContextLost()) throw new Error('CG transition context lost')
    this.renderer.render({ container: this.root })
  }

  /** Waits for the graphics card, which would otherwise compile and load pictures during the first frames. */
  renderFirst(): void {
    this.render()
    const { gl } = this.renderer
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4))
  }

  destroy(): void {
    this.root.destroy({ children: true })
    for (const texture of this.textures) texture.destroy(true)
    this.renderer.destroy()
    WebGLContextManager.getInstance().destroyContext(this.contextId)
  }

  private addPicture(picture: HTMLCanvasElement): Sprite {
    const texture = Texture.from(picture, true)
    this.textures.push(texture)
    return this.root.addChild(new Sprite(texture))
  }
}
