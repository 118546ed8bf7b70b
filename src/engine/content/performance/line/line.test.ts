import type { PerformanceProps } from '@engine/types/performance'
import { expect, test } from 'vitest'
import { DEFAULT_RULE, propsToRule } from '../speaking-rule'
import { LineBreath } from './line-breath'
import { LineFocus } from './line-focus'
import { LineRealCamera } from './line-real-camera'
import { LineStyles } from './line-styles'
import type { SpeakingStage } from './speaking-stage'

const REAL = { focusMotionEnabled: true, focusMotionCameraMode: 'real' }

function stageWith(props: PerformanceProps, more: Partial<SpeakingStage> = {}) {
  return {
    rule: propsToRule(props),
    hasInstalledRule: true,
    visibleIds: ['ann', 'bo', 'cy'],
    ownRuleOf: () => undefined,
    cameraDepthOf: (id: string) => (id === 'bo' ? 2 : undefined),
    ...more,
  }
}

test('before a rule is installed a line asks for nothing', () => {
  const stage = stageWith({}, { rule: DEFAULT_RULE, hasInstalledRule: false })
  const answers = [LineStyles, LineFocus, LineBreath, LineRealCamera].map((Part) => new Part(stage).forLine('ann'))
  expect(answers).toEqual([[], [], undefined, undefined])
})

test('styles go to the speaker first, and only to those who change', () => {
  const styles = new LineStyles(stageWith({}))
  const line = (speaker: string) => styles.forLine(speaker).map(({ state, characterIds }) => `${state} ${characterIds}`)
  expect(line('bo')).toEqual(['speaking bo', 'inactive ann,cy'])
  expect(line('bo')).toEqual([])
  expect(line('ann')).toEqual(['speaking ann', 'inactive bo'])
  expect(line('')).toEqual(['listening ann,bo,cy'])
  styles.forget('cy')
  expect(line('')).toEqual(['listening cy'])
})

test("a character's own speaking props replace the rule's whole", () => {
  const own: Record<string, PerformanceProps> = { ann: { speakingStateEnabled: false }, bo: { inactiveAlpha: 0.5 } }
  const stage = stageWith(
    { narrationState: 'keep', inactiveBlur: 3 },
    { ownRuleOf: (id) => own[id] && propsToRule(own[id]) },
  )
  expect(new LineStyles(stage).forLine('nobody')).toMatchObject([
    { characterIds: ['bo'], style: { alpha: 0.5, blur: 0 } },
    { characterIds: ['cy'], style: { alpha: 1, blur: 3 } },
  ])
  expect(new LineStyles(stage).forLine('')).toMatchObject([{ characterIds: ['bo'], state: 'listening' }])
})

test('the former speaker steps back, blocking, before the next steps forward', () => {
  const focus = new LineFocus(stageWith({ focusMotionEnabled: true, focusMotionWaitPreviousExit: true }))
  expect(focus.forLine('ann')).toMatchObject([{ characterIds: ['ann'], cameraCenterPosition: '(50%,50%)' }])
  expect(focus.forLine('ann')).toEqual([])
  expect(focus.forLine('bo')).toMatchObject([
    { characterIds: ['ann'], cameraMotion: 'none', centerStrength: 0, transition: { blocking: true } },
    { characterIds: ['bo'], cameraMotion: 'focus', focusDistance: 0.75, transition: { blocking: false } },
  ])
  focus.invalidate()
  expect(focus.forLine('bo').map(({ characterIds }) => characterIds)).toEqual([['ann', 'cy'], ['bo']])
})

test('narration zooms a turned camera on every line, and switching focus off returns it once', () => {
  const stage = stageWith({ focusMotionEnabled: true, focusMotionNarrationCameraZoom: 1.2 })
  const focus = new LineFocus(stage)
  expect(focus.forLine('')).toEqual([])
  focus.forLine('ann')
  const zoom = { characterIds: [], cameraMotion: 'none', cameraZoom: 1.2 }
  expect([...focus.forLine(''), ...focus.forLine('')]).toMatchObject([zoom, zoom])
  focus.forget('ann')
  stage.rule = propsToRule({})
  expect(focus.forLine('bo')).toMatchObject([{ characterIds: [], cameraMotion: 'clear' }])
  expect(focus.forLine('bo')).toEqual([])
})

test.each([
  [{ focusMotionEntryMode: 'afterEnter' }, [true, true]],
  [{ focusMotionEntryMode: 'afterEnter', portraitMotionSemanticsVersion: 2 }, [undefined, undefined]],
  [{ entryMotionWait: true, portraitMotionSemanticsVersion: 2 }, [true, undefined]],
])('waiting for the entry under %j', (props, expected) => {
  const [request] = new LineFocus(stageWith({ focusMotionEnabled: true, ...props })).forLine('ann')
  expect([request?.waitForCharacterEntry, request?.blockUntilCharacterEntry]).toEqual(expected)
})

test('the breath hears only of changes', () => {
  const stage = stageWith({ focusMotionBreathEnabled: true })
  const breath = new LineBreath(stage)
  expect(breath.forLine('ann')).toMatchObject({ config: { enabled: true, rotation: 0.3 }, speaking: true })
  expect(breath.forLine('bo')).toBeUndefined()
  expect(breath.forLine('')).toEqual({ speaking: false })
  stage.rule = propsToRule({})
  expect(breath.forLine('ann')).toEqual({ config: expect.objectContaining({ enabled: false }) })
})

test('the real camera is set up once and frames each line', () => {
  const shot = { size: 500, framing: -0.2, headroom: 0, approach: 1, aperture: 4 }
  const slots = [{ id: 'far', name: 'far', left: 70, top: 50, depth: 2.5, shot }]
  const staging = { scheme: { id: 'duo', name: 'duo', slots, camera: { duration: 250 } }, cast: { far: 'bo' } }
  const camera = new LineRealCamera(stageWith(REAL, { staging }))
  expect(camera.forLine('ann')).toMatchObject({
    configure: { enabled: true, stageDepth: 2.5, motion: { duration: 0.25 }, depths: { ann: 1, bo: 2, cy: 1 } },
    shot: { source: 'auto', shot: { subjectId: 'ann', size: 1.6 } },
  })
  expect(camera.forLine('bo')?.shot?.shot).toEqual({ ...shot, size: 100, subjectId: 'bo', framingMode: 'screen' })
  expect(camera.forLine('off-stage')).toEqual({ shot: { source: 'auto', keep: true } })
  expect(camera.forLine('')).toEqual({ shot: { source: 'auto' } })
})
