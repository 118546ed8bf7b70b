import { lerp, positiveOr } from '@engine/base/numbers'
import { log } from './log'
import type { SoundPlayer } from './state'

export const PLAYER_SETTLE_TIMEOUT_MS = 3000
export const PLAYER_SETTLE_POLL_MS = 20

export interface Fade {
  from: number
  to: number
  durationMs: number
}

export function isPlayerTransient({ audio }: SoundPlayer): boolean {
  return !audio.loaded || audio.starting
}

export function cancelSettleWaiter(player: SoundPlayer): void {
  clearInterval(player.settleWaiter)
  player.settleWaiter = undefined
}

/** A player has one waiter: a newer one, or giving the player up, drops the older without a call. */
export function whenPlayerSettled(player: SoundPlayer, onSettled: () => void, onTimeout?: () => void): void {
  cancelSettleWaiter(player)
  const deadline = performance.now() + PLAYER_SETTLE_TIMEOUT_MS
  player.settleWaiter = setInterval(() => {
    if (!isPlayerTransient(player)) {
      cancelSettleWaiter(player)
      onSettled()
    } else if (performance.now() > deadline) {
      cancelSettleWaiter(player)
      log.warn(`⚠️ [音频系统] 音轨 ${player.formattedId} 迟迟没有开始播放，放弃等待中的操作`)
      onTimeout?.()
    }
  }, PLAYER_SETTLE_POLL_MS)
}

/** The time a start takes counts as part of the fade, so that the fade ends when the author meant it to. */
export function fadeInAfterPlay(player: SoundPlayer, { from, to, durationMs }: Fade, target: () => number): void {
  const { audio } = player
  if (!isPlayerTransient(player)) {
    audio.fade(from, to, durationMs)
    return
  }
  const askedAt = performance.now()
  whenPlayerSettled(
    player,
    () => {
      const elapsedMs = performance.now() - askedAt
      if (elapsedMs >= durationMs) audio.setVolume(target())
      else audio.fade(lerp(from, to, elapsedMs / durationMs), target(), durationMs - elapsedMs)
    },
    () => audio.setVolume(target()),
  )
}

/** For a loaded player. An offset beyond the file wraps in a loop and otherwise lands at the end. */
export function seekPlayerToOffset({ audio }: SoundPlayer, offsetMs: number): void {
  const { durationMs, loop } = audio
  if (durationMs <= 0) return
  const requestedMs = positiveOr(offsetMs, 0)
  const positionMs = loop ? requestedMs % durationMs : Math.min(requestedMs, durationMs)
  audio.seek(positionMs)
  log.debug(() => {
    const [position, requested, duration] = [positionMs, requestedMs, durationMs].map((ms) => (ms / 1000).toFixed(2))
    return `⏩ [音频系统] 定位到文件内偏移 ${position}s (请求 ${requested}s, 文件时长 ${duration}s, 循环取模: ${loop})`
  })
}
