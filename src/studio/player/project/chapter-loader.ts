import { isRecord } from '@engine/base/records'
import { withConditionIds, withoutUnusableEntries } from '@engine/content/chapter'
import { migrateLegacyChapterFile } from '@engine/content/performance/segment-migration'
import type { ChapterDocument } from '@engine/types/chapter'
import type { ChapterLoaderApi, UrlResolver } from '@engine/types/project'
import { type Fetch, fetchJson, pageFetch } from './fetch-file'

const DEFAULT_CACHED_CHAPTERS = 5

class ChapterLoadError extends Error {
  override readonly name = 'ChapterLoadError'
}

/** Fetches chapters, brings old ones up to date and keeps the few that were used last. */
export class ChapterLoader implements ChapterLoaderApi {
  /** From the least to the most recently used. */
  private readonly cache = new Map<string, ChapterDocument>()

  constructor(
    private readonly resolver: UrlResolver,
    private readonly maxCache = DEFAULT_CACHED_CHAPTERS,
    private readonly fetchImpl: Fetch = pageFetch,
  ) {}

  async load(chapterId: string): Promise<ChapterDocument> {
    const chapter = this.cache.get(chapterId) ?? (await this.fetchChapter(chapterId))
    this.put(chapterId, chapter)
    return chapter
  }

  put(chapterId: string, chapter: ChapterDocument): void {
    this.cache.delete(chapterId)
    const [oldestId] = this.cache.keys()
    if (oldestId !== undefined && this.cache.size >= this.maxCache) this.cache.delete(oldestId)
    this.cache.set(chapterId, chapter)
  }

  private async fetchChapter(chapterId: string): Promise<ChapterDocument> {
    const url = this.resolver.resolveChapter(chapterId)
    if (url === null) throw new ChapterLoadError(`未知章节：${chapterId}`)
    const chapter = await fetchJson<ChapterDocument>(this.fetchImpl, url, {
      error: ChapterLoadError,
      unreachable: (reason) => `章节加载失败：${url}（${reason}）`,
      unsuccessful: (status) => `章节 ${chapterId} HTTP ${status}`,
      notJson: `章节 ${chapterId} 不是合法 JSON`,
    })
    // Its members are read tolerantly, but a file that is no record would pass for an empty chapter or crash its reader.
    if (!isRecord(chapter)) throw new ChapterLoadError(`章节 ${chapterId} 不是合法的章节文件`)
    return migrateLegacyChapterFile(withConditionIds(withoutUnusableEntries(chapter), chapterId))
  }
}
