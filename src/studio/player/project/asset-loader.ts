import type { AssetLoaderApi, UrlResolver } from '@engine/types/project'
import { type Fetch, fetchFile, pageFetch } from './fetch-file'

class AssetLoadError extends Error {
  override readonly name = 'AssetLoadError'
}

/** The addresses and bytes of assets, by hash. */
export class AssetLoader implements AssetLoaderApi {
  constructor(
    private readonly resolver: UrlResolver,
    private readonly fetchImpl: Fetch = pageFetch,
  ) {}

  resolve(hash: string): string {
    const url = this.resolver.resolveAsset(hash)
    if (url === null) throw new AssetLoadError(`未知资源 hash：${hash}`)
    return url
  }

  async preload(hash: string): Promise<ArrayBuffer> {
    const url = this.resolve(hash)
    return fetchFile(this.fetchImpl, url, {
      error: AssetLoadError,
      unreachable: (reason) => `资源加载失败：${url}（${reason}）`,
      unsuccessful: (status) => `资源加载失败：${url} HTTP ${status}`,
    })
  }
}
