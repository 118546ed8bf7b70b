import { readdirSync, readFileSync } from 'node:fs'
import type { ChapterDocument } from '@engine/types/chapter'
import { expect, test, vi } from 'vitest'
import { expressionLanguage } from '../expressions/language'
import { convertBlocksToOPNodes } from './compile'
import { fetchNeededCode, segmentCompiler } from './needed-code'

const SAMPLES = new URL('../../../../samples/', import.meta.url)

test('what a chapter of the samples uses while it is compiled was fetched before, and only that', async () => {
  const used = new Set<string>()
  const chapterFiles = readdirSync(SAMPLES, { recursive: true, encoding: 'utf8' }).filter((file) =>
    /chapters.[^/\\]+\.json$/.test(file),
  )
  for (const file of chapterFiles) {
    const { fragments }: ChapterDocument = JSON.parse(readFileSync(new URL(file, SAMPLES), 'utf8'))
    const modules = Object.entries({ expressionLanguage, segmentCompiler }).map(([name, module]) => ({
      name,
      fetch: vi.spyOn(module, 'fetch'),
      get: vi.spyOn(module, 'get'),
    }))
    await fetchNeededCode(fragments)
    for (const { id, blocks } of fragments) convertBlocksToOPNodes(blocks, { fragments, currentFragmentId: id })
    for (const { name, fetch, get } of modules) {
      expect(fetch.mock.calls.length > 0, `${name} for ${file}`).toBe(get.mock.calls.length > 0)
      used.add(`${name} ${get.mock.calls.length > 0}`)
    }
    vi.restoreAllMocks()
  }
  expect(used.size, 'some chapters use each module, and others do not').toBe(4)
})
