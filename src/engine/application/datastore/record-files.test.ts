import { spawn } from 'node:child_process'
import { once } from 'node:events'
import * as fs from 'node:fs/promises'
import { tmpdir } from 'node:os'
import * as path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { expect, onTestFinished, test } from 'vitest'

const FILE_NAME = '1.save'
/** Long enough to reach the disk in many pieces. */
const LENGTH = 8_000_000
const MOST_KILLS = 60

async function buildWriter(outDir: string): Promise<string> {
  await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    resolve: { tsconfigPaths: true },
    build: {
      ssr: fileURLToPath(new URL('../../testing/fixtures/endless-writer.ts', import.meta.url)),
      outDir,
      rolldownOptions: { output: { entryFileNames: 'writer.mjs' } },
    },
  })
  return path.join(outDir, 'writer.mjs')
}

async function killWhileWriting(writer: string, folder: string, delayMs: number): Promise<void> {
  const child = spawn(process.execPath, [writer, folder, FILE_NAME, `${LENGTH}`], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  onTestFinished(() => void child.kill('SIGKILL'))
  const exited = once(child, 'exit')
  await Promise.race([once(child.stdout, 'data'), exited])
  await sleep(delayMs)
  child.kill('SIGKILL')
  await exited
  expect(child.killed).toBe(true)
}

test('a process killed in mid-write leaves the old file or the new one', async () => {
  const root = await fs.mkdtemp(path.join(tmpdir(), 'qev-killed-write-'))
  onTestFinished(() => fs.rm(root, { recursive: true }))
  const writer = await buildWriter(path.join(root, 'writer'))
  const wholeTexts = ['a'.repeat(LENGTH), 'b'.repeat(LENGTH)]

  // Where a kill lands is chance, so it is repeated until a temporary file shows that a write was cut in two.
  let wasCutShort = false
  for (let kill = 0; kill < MOST_KILLS && !wasCutShort; kill++) {
    const folder = path.join(root, `${kill}`)
    await killWhileWriting(writer, folder, 2 + 3 * kill)

    const text = await fs.readFile(path.join(folder, FILE_NAME), 'utf8')
    expect(wholeTexts.includes(text), `a file of ${text.length} characters`).toBe(true)
    for (const name of await fs.readdir(folder)) {
      const { size } = await fs.stat(path.join(folder, name))
      wasCutShort ||= size > 0 && size < LENGTH
    }
    await fs.rm(folder, { recursive: true })
  }
  expect(wasCutShort).toBe(true)
})
