import type { EngineSDKContext } from '@qev-studio/sdk'
import { prefersReducedMotion } from '../page/reduced-motion'
import { 可视化界面 } from './documents'
import { 写文字 } from './elements'
import { 等待可视化界面 } from './modal'

const CARD_MS = 780

export const twoDigits = (day: number) => String(day).padStart(2, '0')

/** Announces the next day, or with null the end of the schedule. The story goes on even if the card fails. */
export async function playDayTurn(context: EngineSDKContext, nextDay: number | null): Promise<void> {
  if (context.flow.isRestoring || prefersReducedMotion()) return
  const [caption, title] = nextDay === null ? ['八天日程结束', '试玩会'] : ['新的一天', `第 ${twoDigits(nextDay)} 天`]
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    await 等待可视化界面(
      context,
      可视化界面.翻页,
      (document) => {
        写文字(document, 'day-caption', caption)
        写文字(document, 'day-title', title)
        timer = setTimeout(() => void document.close(), CARD_MS)
      },
      { closeOnContextMenu: true },
    )
  } catch (error) {
    console.warn('[ferrowick] 日程转场无法显示', error)
  } finally {
    clearTimeout(timer)
  }
}
