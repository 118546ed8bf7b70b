// @vitest-environment jsdom
import { converters } from '@engine/scripting/compiler/converters/table'
import { muteConsole } from '@engine/testing/probes/console'
import { afterAll, beforeAll, test } from 'vitest'
import { expectPlayingSkippingAndLoadingToAgree } from './compare'
import { type RandomProject, randomProject } from './project'
import { describeProject, shrink } from './shrink'
import { DIRECTING_CONVERTERS } from './stage-statements'

// More of them: FROM=1000 COUNT=200 npx vitest run --project unit random-stories
const FROM = Number(process.env.FROM ?? 1)
const COUNT = Number(process.env.COUNT ?? 12)
const SEEDS = Array.from({ length: COUNT }, (_, index) => FROM + index)

beforeAll(() => void Object.assign(converters, DIRECTING_CONVERTERS))
afterAll(() => {
  for (const type of Object.keys(DIRECTING_CONVERTERS)) Reflect.deleteProperty(converters, type)
})

/** A story that has lost all its blocks does not start, which is no difference. */
function differenceIn(project: RandomProject): Promise<Error | undefined> {
  return expectPlayingSkippingAndLoadingToAgree(project).then(
    () => undefined,
    (error: Error) => (error.message.includes('没有可执行的 OP 节点') ? undefined : error),
  )
}

test.each(SEEDS)('random story %i is the same played, skipped and loaded', { timeout: 600_000 }, async (seed) => {
  muteConsole('warn')
  const project = randomProject(seed)
  const difference = await differenceIn(project)
  if (!difference) return
  const smallest = await shrink(project, async (smaller) => (await differenceIn(smaller)) !== undefined)
  const error = (await differenceIn(smallest)) ?? difference
  error.message = `${error.message}\n${describeProject(smallest)}`
  throw error
})
