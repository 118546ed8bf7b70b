// @vitest-environment jsdom
import { blockTypes } from '@engine/scripting/compiler/converters/table'
import { muteConsole } from '@engine/testing/probes/console'
import { afterAll, beforeAll, test, vi } from 'vitest'
import { expectPlayingSkippingAndLoadingToAgree } from './compare'
import { type RandomProject, randomProject } from './project'
import { describeProject, shrink } from './shrink'
import { DIRECTING_BLOCKS } from './stage-statements'

// More of them: FROM=1000 COUNT=200 npx vitest run --project unit random-stories
const FROM = Number(process.env.FROM ?? 1)
const COUNT = Number(process.env.COUNT ?? 12)
const SEEDS = Array.from({ length: COUNT }, (_, index) => FROM + index)

beforeAll(() => {
  Object.assign(blockTypes, DIRECTING_BLOCKS)
  // For the web addresses that the stories open.
  vi.stubGlobal('open', () => null)
})
afterAll(() => {
  vi.unstubAllGlobals()
  for (const type of Object.keys(DIRECTING_BLOCKS)) Reflect.deleteProperty(blockTypes, type)
})

function differenceIn(project: RandomProject): Promise<Error | undefined> {
  return expectPlayingSkippingAndLoadingToAgree(project).then(
    () => undefined,
    (error: Error) => error,
  )
}

/** A story that has been shrunk to nothing does not start, which is not the difference being looked for. */
async function stillDiffers(smaller: RandomProject): Promise<boolean> {
  const difference = await differenceIn(smaller)
  return difference !== undefined && !difference.message.includes('没有可执行的 OP 节点')
}

test.each(SEEDS)('random story %i is the same played, skipped and loaded', { timeout: 600_000 }, async (seed) => {
  muteConsole('warn')
  // A sprite animation may name what is not on stage.
  muteConsole('error')
  const project = randomProject(seed)
  const difference = await differenceIn(project)
  if (!difference) return
  const smallest = await shrink(project, stillDiffers)
  const error = (await differenceIn(smallest)) ?? difference
  error.message = `${error.message}\n${describeProject(smallest)}`
  throw error
})
