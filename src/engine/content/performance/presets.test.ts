import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizePortraitPerformancePresets, resolvePortraitPresetProps } from './presets'

const authored = [
  { id: 'soft', name: 'bad', section: 'lighting', props: {} },
  {
    id: 'soft',
    name: ' Soft ',
    section: 'speaking',
    props: { othersState: 'listening', speakingScale: '2', stateCamera: 'real' },
  },
  { id: 'soft', name: 'Again', section: 'motion', props: {} },
  { id: 'quick', name: 'Quick', section: 'motion', props: { entryMotionDuration: 80 } },
]
const presets = normalizePortraitPerformancePresets(authored)

test('an empty record gives the defaults, provided it names itself and its section', () => {
  const bare = { id: 'plain', name: 'Plain', section: 'motion', props: {} }
  expect(normalizePortraitPerformancePresets([{}, bare])).toStrictEqual([bare])
})

test('normalising twice changes nothing', () => {
  const once = normalizePortraitPerformancePresets(authored)
  expect(once).toHaveLength(2)
  expect(normalizePortraitPerformancePresets(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizePortraitPerformancePresets, authored)).toEqual([])
})

test('presets keep the first of an id and the usable fields of their section', () => {
  expect(presets).toHaveLength(2)
  expect(presets[0]).toEqual({ id: 'soft', name: 'Soft', section: 'speaking', props: { othersState: 'listening' } })
})

test.each([
  ['{"motion":"quick"}', true],
  ['{"motion":"soft"}', false],
  ['not json', false],
])('references %s replace the motion section: %s', (performancePresetRefs, exitMotionWait) => {
  const props = resolvePortraitPresetProps({ performancePresetRefs, exitMotionWait: false }, presets)
  expect(props.exitMotionWait).toBe(exitMotionWait)
})
