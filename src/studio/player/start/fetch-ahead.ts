import { pageCopier } from '@engine/application/thumbnail/html-capture'
import { whenIdle } from '@engine/base/idle'
import { importChecked } from '@engine/base/late-code'
import { sleep } from '@engine/base/signals'
import { fetchDocumentRuntime } from '@engine/extension-host/screens/documents'
import { segmentCompiler } from '@engine/scripting/compiler/needed-code'
import { expressionLanguage } from '@engine/scripting/expressions/language'
import { graphSourceCode } from '@engine/scripting/flow/schedule/graph-source-code'
import { stageClipCode } from '@engine/stage/animation/stage-clip-code'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import { hasDefaultShell, type OpenProject } from './project'

/** When no file has arrived for this long, the title stands, or the story has what it needs. */
const QUIET_MS = 2_000
/** While a player reads fast, each line may bring its own voice and pictures. */
const LONGEST_WAIT_MS = 10_000

/**
 * Brings the code into the page that any chapter, save or system screen of the game may need. From then on neither a lost
 * network nor an update of the game can take it away. What does not come now is fetched when it is used.
 */
export async function fetchCodeAhead(engine: QEVEngine, project: OpenProject): Promise<void> {
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  await untilNetworkIsQuiet()
  const screens = hasDefaultShell(project) ? await codeOfScreens(project.dataSource).catch(() => []) : []
  // A chapter may have a graph of its own, too.
  const chapters = [graphSourceCode, expressionLanguage, segmentCompiler, stageClipCode].map(
    (code) => () => code.fetch(),
  )
  for (const fetchCode of [...screens, ...chapters]) {
    await new Promise<void>((resolve) => whenIdle(resolve))
    if (engine.isDestroyed()) return
    await assets.fetchAhead<unknown>(fetchCode).catch(() => {})
  }
}

async function untilNetworkIsQuiet(): Promise<void> {
  const countArrivals = () => performance.getEntriesByType('resource').length
  let known = -1
  for (let waitedMs = 0; waitedMs < LONGEST_WAIT_MS && countArrivals() > known; waitedMs += QUIET_MS) {
    known = countArrivals()
    await sleep(QUIET_MS)
  }
}

/** The theme itself came with the toolbar. */
async function codeOfScreens(dataSource: ManifestDataSource): Promise<(() => Promise<unknown>)[]> {
  const { FETCHED_WIDGETS, hasShellLayouts, importLayouts } = await fetchDocumentRuntime()
  const layouts = hasShellLayouts(dataSource.getDefaultShellThemePresetId?.())
    ? [importLayouts, importCustomTemplates]
    : []
  return [...FETCHED_WIDGETS.map(({ fetchCode }) => fetchCode), () => pageCopier.fetch(), ...layouts]
}

const importCustomTemplates = () => importChecked(() => import('@engine/themes/apply/custom-templates'))
