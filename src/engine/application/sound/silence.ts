import { positiveOr } from '@engine/base/numbers'
import { log } from './log'
import { syncAllOutputs, syncPlayerOutput } from './loudness'
import type { PreviewSilenceHold, SoundState } from './state'

function syncOutputSilence(state: SoundState): void {
  syncAllOutputs(state, '[音频系统] 设置实例静音失败: ')
}

export function muteAll(state: SoundState, muted: boolean): void {
  const wasMuted = state.globallyMuted
  state.globallyMuted = Boolean(muted)
  log.debug(`🔇 [音频系统] 实例静音: ${muted ? '开启' : '关闭'}`)
  syncOutputSilence(state)
  if (state.globallyMuted !== wasMuted) state.emitter.emit('global-mute-changed', state.globallyMuted)
}

export function setMutePlayer(state: SoundState, formattedId: string, muted: boolean): void {
  const player = state.players.get(formattedId)
  if (!player) {
    log.warn(`⚠️ [音频系统] 播放器 ${formattedId} 不存在，无法设置静音`)
    return
  }
  log.debug('🔇 [音频系统] 设置播放器静音状态', { 播放器ID: formattedId, 静音: muted })
  player.individuallyMuted = muted
  syncPlayerOutput(state, player)
}

export function holdPreviewSilence(state: SoundState): (options?: { lingerMs?: number }) => void {
  const holds = state.previewSilenceHolds
  const hold: PreviewSilenceHold = {}
  holds.add(hold)
  syncOutputSilence(state)
  return (options) => {
    if (!holds.has(hold) || hold.linger) return
    const lingerMs = positiveOr(options?.lingerMs, 0)
    if (lingerMs > 0 && !state.destroyed) hold.linger = setTimeout(() => dropPreviewSilence(state, hold), lingerMs)
    else dropPreviewSilence(state, hold)
  }
}

export function endLingeringPreviewSilence(state: SoundState): void {
  for (const hold of state.previewSilenceHolds) {
    if (hold.linger) dropPreviewSilence(state, hold)
  }
}

function dropPreviewSilence(state: SoundState, hold: PreviewSilenceHold): void {
  clearTimeout(hold.linger)
  state.previewSilenceHolds.delete(hold)
  syncOutputSilence(state)
}
