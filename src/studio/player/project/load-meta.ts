/*
 * Fetches the project's metadata from the address the resolver gives, reporting each kind of fetch
 * failure as a MetaLoadError with its own message.
 */
import type { UrlResolver } from '@engine/types/project'
import type { ProjectMeta } from '@engine/types/project-meta'
import { type Fetch, fetchJson, pageFetch } from './fetch-file'

class MetaLoadError extends Error {
  override readonly name = 'MetaLoadError'
}

export async function loadMeta(resolver: UrlResolver, fetchImpl: Fetch = pageFetch): Promise<ProjectMeta> {
  const url = resolver.resolveMeta()
  const meta = await fetchJson<ProjectMeta | null>(fetchImpl, url, {
    error: MetaLoadError,
    unreachable: (reason) => `meta.json 加载失败：${url}（${reason}）`,
    unsuccessful: (status) => `meta.json HTTP ${status}`,
    notJson: 'meta.json 不是合法 JSON',
  })
  // A file that holds the JSON value null counts as empty metadata, not as a failure.
  return meta ?? {}
}
