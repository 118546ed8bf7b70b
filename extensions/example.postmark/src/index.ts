import { Extension, extension, method } from '@qev-studio/sdk'

const STATISTIC = 'postmarks'
const ACHIEVEMENT = 'REGULAR'
const GOAL = 3

@extension({ id: 'postmark', label: 'Postmark' })
export class Postmark extends Extension {
  static stamp = method({
    title: 'Stamp a letter',
    schema: { variable: { type: 'string', label: 'The variable that takes the result', default: 'postmarks' } },
    async run({ steam, variables }, { variable }) {
      // No call rejects: without Steam each answers `ok: false`, and the story goes on.
      const count = await steam.stats.add(STATISTIC, 1)
      variables.set(variable, count.ok ? `已经有 ${count.data} 枚邮戳。` : '没有连接 Steam，邮戳不计数。')
      if (!count.ok) return
      if (count.data >= GOAL) await steam.achievements.unlock(ACHIEVEMENT)
      else await steam.achievements.showProgress(ACHIEVEMENT, count.data, GOAL)
    },
    // A load must not stamp again, and has restored the variable already.
    runImmediately() {},
  })
}
