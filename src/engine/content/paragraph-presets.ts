/** A look of the paragraph page that the default shell brings. */
interface ParagraphPreset {
  id: string
  /** The default shell's document that draws it. */
  fileName: string
  name: string
  description: string
}

const DEFAULT_SHELL_PARAGRAPH_PRESET: ParagraphPreset = {
  id: 'cinematic',
  fileName: 'paragraph',
  name: '默认样式',
  description: '保留原始的全屏暗幕、白色正文与灰色历史段落。',
}
export const DEFAULT_SHELL_PARAGRAPH_DEFAULT_PRESET_ID = DEFAULT_SHELL_PARAGRAPH_PRESET.id

const DEFAULT_SHELL_PARAGRAPH_PRESET_LIST: readonly ParagraphPreset[] = [
  DEFAULT_SHELL_PARAGRAPH_PRESET,
  {
    id: 'cinematic-centered',
    fileName: 'paragraph-cinematic-centered',
    name: '电影留白',
    description: '以全屏遮罩托起无框文字列，已读句轻柔上移渐隐，适合电影式独白与诗性片段。',
  },
  {
    id: 'literary',
    fileName: 'paragraph-literary',
    name: '书页叙事',
    description: '暖色纸页与舒展行距，已读句像墨迹沉入纸面，适合日记、书信和文学叙事。',
  },
  {
    id: 'sharp',
    fileName: 'paragraph-sharp',
    name: '冷光档案',
    description: '冷蓝档案面板与单侧光轨，已读句快速退为低亮记录，适合科幻、都市和悬疑题材。',
  },
  {
    id: 'handwritten',
    fileName: 'paragraph-handwritten',
    name: '暮色手账',
    description: '圆润暖色阅读卡，已读句带轻微柔化留影，适合日常、治愈与轻喜剧叙事。',
  },
]

export function getDefaultShellParagraphPreset(presetId: string): ParagraphPreset | undefined {
  return DEFAULT_SHELL_PARAGRAPH_PRESET_LIST.find(({ id }) => id === presetId)
}

/** The file name of the default shell's document for a preset. An unknown preset gets the default one's. */
export function paragraphPresetFileName(presetId = ''): string {
  return (getDefaultShellParagraphPreset(presetId) ?? DEFAULT_SHELL_PARAGRAPH_PRESET).fileName
}
