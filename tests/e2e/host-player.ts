import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, vi } from 'vitest'
import { buildPlayerForHosts } from '../../scripts/hosts/build.mjs'
import { setUpPlayer } from './player'

/** As `setUpPlayer`, with a player built for the stand-in hosts. The folder is removed with the build in it. */
export function setUpHostPlayer(project: string) {
  const folder = mkdtempSync(join(tmpdir(), 'qev-hosts-'))
  const build = join(folder, 'player')
  beforeAll(async () => {
    // Else the build would take the test run's mode, and with it the libraries' development code.
    vi.stubEnv('NODE_ENV', 'production')
    await buildPlayerForHosts(build).finally(() => vi.unstubAllEnvs())
  })
  afterAll(() => rm(folder, { recursive: true }))
  return { openPlayer: setUpPlayer(project, build), folder }
}
