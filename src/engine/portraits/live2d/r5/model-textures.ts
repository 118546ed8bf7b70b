/*
 * Uploads the pictures when a context first asks for them and hands back the same textures while
 * that context keeps asking. A request from another context first deletes the old textures, then
 * uploads every picture again. The textures stand in the order of the images.
 */
import type { ModelImage } from '../model-images'

/** A model's images as textures of one context at a time. The images are kept for the context after a lost one. */
export class ModelTextures {
  private uploaded?: { gl: WebGLRenderingContext; textures: WebGLTexture[] }

  constructor(private readonly images: readonly ModelImage[]) {}

  in(gl: WebGLRenderingContext): readonly WebGLTexture[] {
    if (this.uploaded?.gl === gl) return this.uploaded.textures
    this.release()
    const textures: WebGLTexture[] = []
    this.uploaded = { gl, textures }
    for (const image of this.images) {
      const texture = gl.createTexture()
      if (!texture) throw new Error(`无法创建 Live2D 纹理：${image.address}`)
      textures.push(texture)
      upload(gl, texture, image)
    }
    return textures
  }

  release(): void {
    const { uploaded } = this
    this.uploaded = undefined
    for (const texture of uploaded?.textures ?? []) uploaded?.gl.deleteTexture(texture)
  }
}

function upload(gl: WebGLRenderingContext, texture: WebGLTexture, { image, needsPremultiplying }: ModelImage): void {
  gl.bindTexture(gl.TEXTURE_2D, texture)
  // This filter reads mip levels; without generateMipmap below, the texture would sample as black.
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR)
  // The flag is context state and outlasts this call, so each image sets its own.
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, needsPremultiplying)
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, image)
  gl.generateMipmap(gl.TEXTURE_2D)
  gl.bindTexture(gl.TEXTURE_2D, null)
}
