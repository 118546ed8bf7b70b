import type { EngineSDKContext } from '@qev-studio/sdk'
import type { DayEntry, ScheduledEvent } from '../schedule/records'
import { 生成事件日程 } from './draw'
import { 读取事件候选 } from './event-rules'
import { 读取出场角色 } from './roles'

type ScheduleContext = Parameters<typeof 读取出场角色>[0] & Pick<EngineSDKContext, 'story'>

/** Event fragments that were moved to other chapters, with the id of the event rule that names each now. */
const 已迁移片段规则: ReadonlyMap<string, string> = new Map([
  ['frag-e2829620-986e-41a9-9287-23a876bc1e89', '4993a91b-ed3d-4e44-b1f5-b043326b69c3'],
  ['frag-5b16e6d6-523a-4b5b-a1dd-26d67945a846', '4993a91b-ed3d-4e44-b1f5-b043326b69c3'],
  ['frag-11cced7d-4a67-4cff-9e89-b7b4eb3934f5', '9dab31ce-31d6-4d34-85da-bc07b3d12ef6'],
])

/** Draws the events of all days of a new game. Rejects when a chapter cannot be loaded. */
export async function 读取事件日程(context: ScheduleContext, seed: number): Promise<ScheduledEvent[][]> {
  const [rules, roles] = await Promise.all([读取事件候选(context), 读取出场角色(context)])
  const named = new Set(rules.map(({ 片段 }) => 片段.chapterId))
  const listed = context.story.listChapters().filter(({ id, disabled }) => !disabled && named.has(id))
  const loaded = await Promise.all(listed.map(async ({ id }) => ({ id, chapter: await context.story.getChapter(id) })))
  const chapters = new Map(loaded.flatMap(({ id, chapter }) => (chapter ? [[id, chapter] as const] : [])))
  return 生成事件日程({ seed, rules, roles, chapters })
}

/** Points the events of a save to fragments that have moved since. Returns the same list when none has. */
export async function 更新已排事件引用(
  context: Pick<EngineSDKContext, 'database'>,
  days: readonly DayEntry[],
): Promise<readonly DayEntry[]> {
  const events = days.flatMap((entry) => entry ?? [])
  if (!events.some(({ story }) => story && 已迁移片段规则.has(story.fragmentId))) return days
  const rules = new Map((await 读取事件候选(context)).map((rule) => [rule.id, rule]))
  const repoint = (event: ScheduledEvent): ScheduledEvent => {
    const rule = event.story && rules.get(已迁移片段规则.get(event.story.fragmentId) ?? '')
    return event.story && rule ? { ...event, story: { ...event.story, ...rule.片段 } } : event
  }
  return days.map((entry) => {
    if (!entry) return entry
    return 'location' in entry ? repoint(entry) : entry.map(repoint)
  })
}
