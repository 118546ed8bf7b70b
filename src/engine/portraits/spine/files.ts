import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { SpinePortraitConfig } from '@engine/types/portrait'
import { Texture } from 'pixi.js'
import { AtlasTexture, TextureAtlas, type TextureAtlasPage, TextureFilter } from './library'
import type { SpineTextureLeases } from './skeleton-cache'

const BINARY_SKELETON = /\.skel(?:[?#]|$)/i

/** A leased texture as an atlas page. The library's own class would make a second texture, which nobody releases. */
export class PageTexture extends AtlasTexture {
  constructor(readonly texture: Texture) {
    super(texture.source.resource)
  }

  setFilters(minFilter: TextureFilter, magFilter: TextureFilter): void {
    const { source } = this.texture
    source.scaleMode = magFilter === TextureFilter.Nearest ? 'nearest' : 'linear'
    source.autoGenerateMipmaps ||= minFilter !== TextureFilter.Nearest && minFilter !== TextureFilter.Linear
  }

  /** No region reaches beyond its page. */
  setWraps(): void {}

  /** The lease frees the texture. */
  dispose(): void {}
}

/** The path bound to a page: under its name, else under the only name that ends in the same file name. */
export function matchSpineAtlasPageTexture(pageName: string, paths: Record<string, string>): string | undefined {
  const normalize = (name: string) => name.trim().replaceAll('\\', '/')
  const fileName = (name: string) => normalize(name).split('/').at(-1)
  const entries = Object.entries(paths)
  const exact = entries.find(([name]) => normalize(name) === normalize(pageName))
  if (exact) return exact[1]
  const namesakes = entries.filter(([name]) => fileName(name) === fileName(pageName))
  return namesakes.length === 1 ? namesakes[0]?.[1] : undefined
}

/** Parses an atlas and gives every page its texture. */
export async function loadSpineAtlas(
  text: string,
  { textureAssetPaths }: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
  leases: SpineTextureLeases,
): Promise<TextureAtlas> {
  const atlas = new TextureAtlas(text)
  const loadPage = async (page: TextureAtlasPage) => {
    const path = matchSpineAtlasPageTexture(page.name, textureAssetPaths)
    if (!path) throw new Error(`Spine atlas 页面“${page.name}”没有绑定纹理资源`)
    const options = { maxTextureSizeCompatibility: false, premultipliedAlpha: page.pma }
    const texture = leases.hold(await assets.acquireTexture(path, options))
    if (texture === Texture.EMPTY || texture.destroyed) throw new Error(`Spine atlas 页面“${page.name}”纹理加载失败`)
    if (!(page.width > 0 && page.height > 0)) takeSizeFromTexture(page, texture)
    page.setTexture(new PageTexture(texture))
  }
  await Promise.all(atlas.pages.map(loadPage))
  return atlas
}

/** An atlas need not state a page's size, and the reader has then divided by zero. */
function takeSizeFromTexture(page: TextureAtlasPage, { width, height }: Texture): void {
  page.width = width
  page.height = height
  for (const region of page.regions) {
    const isRotated = region.degrees === 90
    region.u = region.x / width
    region.v = region.y / height
    region.u2 = (region.x + (isRotated ? region.height : region.width)) / width
    region.v2 = (region.y + (isRotated ? region.width : region.height)) / height
  }
}

interface SkeletonReaders<Data> {
  binary: { readSkeletonData(bytes: Uint8Array): Data }
  json: { readSkeletonData(text: string): Data }
}

/** A failure to fetch the file passes through; one to understand it is named as such. */
export async function readSpineSkeleton<Data>(
  { skeletonAssetPath: path, runtimeVersion }: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
  { binary, json }: SkeletonReaders<Data>,
): Promise<Data> {
  const file = await (BINARY_SKELETON.test(path) ? assets.toArrayBuffer(path) : assets.toPlainText(path))
  try {
    return typeof file === 'string' ? json.readSkeletonData(file) : binary.readSkeletonData(new Uint8Array(file))
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    throw new Error(`无法解析 Spine ${runtimeVersion} 骨骼数据：${reason}`, { cause: error })
  }
}

/** The version that a skeleton was exported for, when it names one and that is not the runtime's. */
export function foreignExportVersion(data: { version: string | null }, runtimeVersion: string): string | undefined {
  const found = data.version?.trim()
  return found && !found.startsWith(`${runtimeVersion}.`) ? found : undefined
}
