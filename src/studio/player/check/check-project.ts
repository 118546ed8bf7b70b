import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { PlayerManifest, UrlResolver } from '@engine/types/project'
import { type Fetch, fetchJson, PLAIN_FAILURES, pageFetch } from '../project/fetch-file'
import { loadMeta } from '../project/load-meta'
import { checkChapter } from './check-chapter'
import { checkManifest } from './check-manifest'
import { checkMeta } from './check-meta'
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
  const chapters: unknown[] = []
  for (const { id, file } of manifest.chapters) {
    const url = resolver.resolveChapter(id)
    if (url === null) continue
    const chapter = await fetchJson(fetchImpl, url, PLAIN_FAILURES).catch((error: unknown) => {
      report(file, [errorMessage(error)])
    })
    if (chapter === undefined) continue
    chapters.push(chapter)
    report(file, checkChapter(chapter, names))
  }
  // The blocks that they name may stand in the chapter that cannot be read.
  if (chapters.length === manifest.chapters.length) report('meta.json', checkTranslations(meta, chapters, names))
}

function report(file: string, findings: readonly string[]): void {
  for (const finding of findings) log.warn(`${file}：${finding}`)
}
