// Texts that a widget chooses by its state. An element's prop of the same name replaces each.

export const DEFAULT_VISUAL_UI_MUSIC_GALLERY_DYNAMIC_TEXT = {
  untitledTrackText: '未命名曲目',
  unknownArtistText: '未知艺术家',
  playerIdleTitle: '选择一首音乐',
  playerIdleDescription: '从列表中选择曲目播放',
  playerMissingDescription: '暂无曲目介绍',
  playerPlayingStatusText: '正在播放',
  playerStandbyStatusText: '等待播放',
  playerPlayText: '▶',
  playerPauseText: 'Ⅱ',
} as const

/** The short label above the title, for each tone of message. */
export const DEFAULT_VISUAL_UI_MESSAGE_BOX_DYNAMIC_TEXT = {
  infoEyebrowText: '提示',
  successEyebrowText: '完成',
  warningEyebrowText: '注意',
  dangerEyebrowText: '警告',
} as const
