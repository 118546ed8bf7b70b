import { QEVEngineSubSystem } from '@engine/types/engine'
import { log } from '../log'
import { collapseShownParagraphGroups } from '../planning/paragraph-groups'
import { buildPerformanceTerminalSteps } from '../planning/terminal-steps'
import type { PerformanceStart } from '../playing/live-run'
import type { PerformanceSegmentRun } from '../playing/segment-run'
import { applyTerminalSteps } from '../playing/terminal-state'
import { type PreviewMoment, type PreviewSound, selectPreviewSounds } from './moment'
import { PerformancePreroll } from './preroll'
import { selectPrerollCues } from './preroll-selection'

export interface PreviewPicture {
  /** Children that need not run any more. */
  applied: ReadonlySet<number>
  preroll: PerformancePreroll
  sounds: PreviewSound[]
}

/** Puts the stage into the state of one moment: what is over is applied at once, what moves is caught in its motion. */
export async function buildPreviewPicture(run: PerformanceSegmentRun, moment: PreviewMoment): Promise<PreviewPicture> {
  const { content } = run
  const cues = selectPrerollCues(content, moment)
  const sounds = selectPreviewSounds(content, moment)
  const moving = new Set(cues.map(({ index }) => index))
  const sounding = new Set(sounds.map(({ child }) => child))
  const passed = buildPerformanceTerminalSteps(content.plans, { until: moment.time, inclusive: moment.inclusive })
  const { steps, covered } = collapseShownParagraphGroups(
    passed.filter(({ cueIndex, nodeIndex }) => !moving.has(cueIndex) && !sounding.has(nodeIndex)),
    content,
  )
  await applyTerminalSteps(run, steps, { showsLastLine: true })
  const preroll = new PerformancePreroll(run)
  run.onEnd(() => preroll.release())
  await preroll.start(cues, moment.time)
  const applied = new Set([...steps.map(({ nodeIndex }) => nodeIndex), ...covered])
  return { applied, preroll, sounds }
}

/** For a preview that plays on from there. */
export async function preparePlayingPreview(run: PerformanceSegmentRun, time: number): Promise<PerformanceStart> {
  run.standAt(time)
  const { applied, preroll, sounds } = await buildPreviewPicture(run, { time, inclusive: false })
  return {
    time,
    preExecuted: new Set([...applied, ...sounds.map(({ child }) => child)]),
    preStarted: preroll.tasks,
    settle: () => preroll.settle({ waitsForFrames: false }),
    onReady() {
      preroll.release()
      startPreviewSounds(run, sounds, time)
    },
  }
}

function startPreviewSounds({ engine }: PerformanceSegmentRun, sounds: readonly PreviewSound[], time: number): void {
  const system = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  for (const { data, cueStart } of sounds) {
    try {
      system.startTrackForPreview(data, time - cueStart)
    } catch (error) {
      log.warn(`预览按时间线位置开播声音（${data.type}:${data.id}）失败`, error)
    }
  }
}
