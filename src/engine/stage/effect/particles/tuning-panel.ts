import { unlessFailing } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import type { DebugFolder, DebugPanel } from '@engine/types/debug'
import type { ParticleEffectOptions, ParticlePresetKey } from '@engine/types/effects'
import { type ControlFolder, createAllParams, getRandomParams, live, numberControl } from './tuning-controls'

const log = createLogger('[粒子系统]')

const DEFAULT_DEBUG_TAB_KEY = '[粒子系统]'
const FADE_MS = { min: 0, max: 1000, step: 1 }

const PRESET_CHOICES: Record<string, ParticlePresetKey | ''> = {
  无: '',
  小雪: 'LIGHT_SNOW',
  中雪: 'MODERATE_SNOW',
  暴雪: 'HEAVY_SNOW',
  小雨: 'LIGHT_RAIN',
  中雨: 'MODERATE_RAIN',
  暴雨: 'HEAVY_RAIN',
  落叶: 'FALLEN_LEAVES',
  萤火虫: 'FIREFLY',
}

export interface TunableParticles {
  readonly options: ParticleEffectOptions
  readonly fadeInDuration: number
  setFadeDurations(durations: { inMs?: number; outMs?: number }): void
  fadeOut(): void
  /** Starts anew; given options become the effect's own record. */
  regenerateParticleEffect(options?: ParticleEffectOptions): void
}

/** Adds the controls of one running effect to the debug panel. Nothing they do reaches the project. */
export function createDebugger(panel: DebugPanel, effect: TunableParticles, shownPreset = ''): void {
  function replaceOptions(options: ParticleEffectOptions, preset?: string): void {
    effect.regenerateParticleEffect(options)
    // The control that was used is still handling its event, and must outlive that.
    queueMicrotask(() => {
      const freshTab = panel.recreateTab(DEFAULT_DEBUG_TAB_KEY)
      createDebugger(panel, effect, preset)
      freshTab.selected = true
    })
  }

  async function importOptions(): Promise<void> {
    const text = await navigator.clipboard.readText()
    if (unlessFailing(() => JSON.parse(text)) === undefined) alert('无效的JSON格式')
    else replaceOptions(resolveParticleEffectOptions('LIGHT_SNOW', text))
  }

  const exportOptions = async () => navigator.clipboard.writeText(JSON.stringify(effect.options, null, 2))
  const warnOfClipboard = (error: unknown) => log.warn('无法使用剪贴板', error)

  const tab = panel.tab(DEFAULT_DEBUG_TAB_KEY)
  tab.addChoice({ label: '预设特效', options: PRESET_CHOICES, value: shownPreset }, (preset) => {
    if (preset) replaceOptions(resolveParticleEffectOptions(preset), preset)
  })
  tab.addButton({ title: '随机特效' }).on('click', () => replaceOptions(getRandomParams(effect.options)))
  tab.addSeparator()
  tab.addButton({ title: '导出到剪贴板' }).on('click', () => void exportOptions().catch(warnOfClipboard))
  tab.addButton({ title: '从剪贴板导入' }).on('click', () => void importOptions().catch(warnOfClipboard))

  const fades = addFolder(panel, effect, createFadeInOutParams(effect))
  fades.addButton({ title: '重新淡入' }).on('click', () => effect.regenerateParticleEffect())
  fades.addButton({ title: '开始淡出' }).on('click', () => effect.fadeOut())
  for (const folder of createAllParams(effect.options)) addFolder(panel, effect, folder)
}

function createFadeInOutParams(effect: TunableParticles): ControlFolder {
  return {
    title: '粒子淡入淡出',
    controls: {
      fadeInDuration: numberControl('粒子淡入时间', effect.fadeInDuration, FADE_MS, (inMs) =>
        effect.setFadeDurations({ inMs }),
      ),
      fadeOutDuration: live(numberControl('粒子淡出时间', 0, FADE_MS, (outMs) => effect.setFadeDurations({ outMs }))),
    },
  }
}

function addFolder(
  panel: DebugPanel,
  effect: TunableParticles,
  { title, isCollapsed, controls }: ControlFolder,
): DebugFolder {
  const parameters = Object.fromEntries(Object.entries(controls).map(([tag, { parameter }]) => [tag, parameter]))
  const folder = panel
    .createPaneDebugger(title, DEFAULT_DEBUG_TAB_KEY)
    .addBinding(parameters)
    .onChanged((tag, value) => {
      controls[tag]?.write(value)
      if (!controls[tag]?.isLive) effect.regenerateParticleEffect()
    })
  folder.expanded = !isCollapsed
  return folder
}
