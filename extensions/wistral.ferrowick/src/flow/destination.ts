import type { EngineSDKContext, ScheduleStrategyDecision, ScheduleStrategyInput } from '@qev-studio/sdk'
import { chapterForDestination } from '../schedule/chapters'
import { ROUTE_VARIABLE, STUDIO } from '../schedule/tables'
import { 打开场景帷幕 } from '../screens/curtain'

/** Where the story goes after the chapter that runs. "done" ends it. */
type Destination = 'map' | 'studio' | 'ending' | 'done'

const EARLIER_STUDIO_CHAPTER = '工作室'

export function setDestination({ variables }: EngineSDKContext, destination: Destination): void {
  variables.set(ROUTE_VARIABLE, destination)
}

/** Names the chapter that the last choice leads to. Chapters never name the next one themselves. */
export async function resolveDestination(
  context: EngineSDKContext,
  { chapters }: ScheduleStrategyInput,
): Promise<ScheduleStrategyDecision> {
  const route = context.variables.get(ROUTE_VARIABLE)
  const destination = String(route ?? '')
  const chapterName = chapterForDestination(destination)
  const named = (name: string | undefined) => chapters.find((chapter) => name !== undefined && chapter.name === name)
  const chapter = named(chapterName) ?? (destination === STUDIO.id ? named(EARLIER_STUDIO_CHAPTER) : undefined)
  if (chapter) return { kind: 'chapter', chapterId: chapter.id, diagnostics: { destination: route } }

  await 打开场景帷幕(context)
  if (destination === 'done') return { kind: 'end' }
  return { kind: 'end', reason: `调度找不到章节：${chapterName ?? destination}` }
}
