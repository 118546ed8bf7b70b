import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const ROOT = new URL('..', import.meta.url)
const FOLDERS = ['src', 'scripts', 'docs', 'tests', 'bench', 'extensions']
const PATH = /`([\w.@-]+(?:\/[\w.@-]+)+\/?|[\w-]+\.(?:tsx?|mjs|css|md|json))`/g
/** A row of the map, whose first cell names folders of the one in its table's heading. */
const ROW = /^\| (`[^|]+`) \|/
const HEADING = /^\| `(src\/[\w/-]+\/)` \|/

test('ARCHITECTURE.md names no file or folder that has moved', () => {
  const files = FOLDERS.flatMap((folder) =>
    readdirSync(new URL(folder, ROOT), { recursive: true, encoding: 'utf8' }).map(
      (file) => `${folder}/${file.replaceAll('\\', '/')}`,
    ),
  )
  const isThere = (path: string, folder = '') =>
    files.some((file) => file.startsWith(folder) && `/${file}/`.includes(`/${path}/`))
  const text = readFileSync(new URL('ARCHITECTURE.md', ROOT), 'utf8')
  const missing = Array.from(text.matchAll(PATH), ([, path = '']) => path.replace(/\/$/, '')).filter(
    (path) => !isThere(path),
  )

  let folder = ''
  for (const line of text.split('\n')) {
    const heading = HEADING.exec(line)
    if (heading || line === '') folder = heading?.[1] ?? ''
    else if (folder) {
      const names = Array.from(ROW.exec(line)?.[1]?.matchAll(/`([^`]+)`/g) ?? [], ([, name = '']) => name)
      missing.push(...names.filter((name) => !isThere(name, folder)).map((name) => folder + name))
    }
  }
  expect(missing).toEqual([])
})
