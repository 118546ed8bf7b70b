import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { PlayerManifest, UrlResolver } from '@engine/types/project'
import { type Fetch, fetchJson, PLAIN_FAILURES, pageFetch } from '../project/fetch-file'
import { loadMeta } from '../project/load-meta'
import { checkChapter } from './check-chapter'
import { checkManifest } from './check-manifest'
import { checkMeta } from './check-meta'
import { checkStory, type StoredChapter } from './check-story'
import { checkTranslations } from './check-translations'
import { readProjectNames } from './project-names'

const log = createLogger('[project-check]')

/**
 * Names in the console what a project's files ask for and the player passes over, such as a misspelt scene. It reads
 * the files as they are stored, since loading them makes them sound and drops the rest.
 */
export async function checkProject(
  { manifest, resolver }: { manifest: PlayerManifest; resolver: UrlResolver },
  fetchImpl: Fetch = pageFetch,
): Promise<void> {
  const meta = await loadMeta(resolver, fetchImpl)
  report('manifest.json', checkManifest(manifest))
  report('meta.json', checkMeta(meta))
  const names = readProjectNames(meta, manifest)
  const chapters: StoredChapter[] = []
  for (const { id, sourceId, file } of manifest.chapters) {
    const url = resolver.resolveChapter(id)
    if (url === null) continue
    const content = await fetchJson(fetchImpl, url, PLAIN_FAILURES).catch((error: unknown) => {
      report(file, [errorMessage(error)])
    })
    if (content === undefined) continue
    chapters.push({ id, sourceId, file, content })
    report(file, checkChapter(content, names))
  }
  // What is named may stand in the chapter that cannot be read.
  if (chapters.length < manifest.chapters.length) return
  for (const { file, text } of checkStory(chapters)) report(file, [text])
  const contents = chapters.map(({ content }) => content)
  report('meta.json', checkTranslations(meta, contents, names))
}

function report(file: string, findings: readonly string[]): void {
  for (const finding of findings) log.warn(`${file}：${finding}`)
}
