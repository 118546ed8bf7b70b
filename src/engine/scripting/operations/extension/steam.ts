/*
 * Sends achievements and authored actions to Steam without letting it stop the story. An action is
 * turned into a request, the answer is awaited within a time limit and within the run, and only a
 * statistic that was read is written to a variable. Failures in the adapter are caught and logged
 * in one place, so callers see undefined.
 */
import { createLogger } from '@engine/base/log'
import { isFiniteNumber } from '@engine/base/numbers'
import { untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineAdapters, QEVEngineSubSystem } from '@engine/types/engine'
import { type OPCompletion, type OPNodeData, OPType } from '@engine/types/operation'
import type { SteamAdapter, SteamRequest, SteamResponse } from '@engine/types/steam'
import { logFailure } from '../failures'
import { OPNodeBase } from '../node-base'
import { type SteamActionData, steamStoryRequest } from './steam-request'

const log = createLogger('[Steam]')

/** The story waits this long for Steam, though the adapter itself is more patient. */
const ANSWER_LIMIT_MS = 3000

/** A player who skips has still got there; a replay only passes what was reported the first time. */
abstract class SteamNode<Data extends OPNodeData> extends OPNodeBase<Data> {
  override runImmediately(): void {}

  override skip(engine: QEVEngine): OPCompletion {
    // A skipped 'stat.get' therefore still waits for its answer and writes its variable.
    return this.run(engine)
  }
}

interface UnlockSteamAchievementData {
  apiName: string
}

export class OPUnlockSteamAchievement extends SteamNode<UnlockSteamAchievementData> {
  constructor(data: UnlockSteamAchievementData) {
    super(OPType.OP_UnlockSteamAchievement, data)
  }

  run(engine: QEVEngine): void {
    const apiName = this.data.apiName.trim()
    // Not awaited: the story goes on at once, and callSteam catches a failure, so no rejection is
    // left unhandled.
    if (apiName) void callSteam(engine, (steam) => steam.unlockAchievement(apiName))
  }
}

export class OPSteamAction extends SteamNode<SteamActionData> {
  constructor(data: SteamActionData) {
    super(OPType.OP_SteamAction, data)
  }

  async run(engine: QEVEngine): Promise<void> {
    const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    const request = steamStoryRequest(this.data, (name) => variables.getValue(name))
    if (!request) return
    const runOver = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunOverSignal()
    // The end of the run ends the wait too, so a load need not sit out the time limit.
    const answer = await untilAborted(answerInTime(engine, request), runOver)

    const resultVariable = this.data.resultVariable?.trim()
    // After a load the variables belong to another game.
    if (runOver.aborted || !resultVariable || request.type !== 'stat.get') return
    // An answer of 'ok' with 7 stores 7; a failed, late or non-numeric answer stores 0, so the
    // variable gets a number in each case.
    const value = answer?.status === 'ok' && isFiniteNumber(answer.data) ? answer.data : 0
    await logFailure(`[OPSteamAction] 结果变量 "${resultVariable}" 写入失败`, () =>
      variables.setValue(resultVariable, value),
    )
  }
}

/** Returns undefined when Steam is absent or fails. */
async function callSteam<Answer>(
  engine: QEVEngine,
  call: (steam: SteamAdapter) => Promise<Answer>,
): Promise<Answer | undefined> {
  try {
    const steam = engine.getAdapter(QEVEngineAdapters.Steam)
    // The await has to stay inside the try, or a rejected call would pass the catch by.
    return steam && (await call(steam))
  } catch (error) {
    log.debug('请求失败，已忽略', error)
    return undefined
  }
}

async function answerInTime(engine: QEVEngine, request: SteamRequest): Promise<SteamResponse | undefined> {
  const timeLimit = new AbortController()
  const timer = setTimeout(() => timeLimit.abort(), ANSWER_LIMIT_MS)
  // When time runs out the wait gives undefined, while the request itself is not cancelled.
  const answer = await untilAborted(
    callSteam(engine, (steam) => steam.request(request)),
    timeLimit.signal,
  )
  // Reached after failures too, since callSteam turns them into undefined, so no timer is left
  // running.
  clearTimeout(timer)
  return answer
}
