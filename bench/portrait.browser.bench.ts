/*
 * Measures what a character built from stacked picture layers costs at three points: compiling its
 * lines, deforming the vertices of one layer under a mesh animation, and updating its display
 * frame by frame. The character data comes from richCharacter and the animation from swayingMesh,
 * so the tests work on the same shapes. Timings and counts go to report under fixed labels,
 * several samples at a time where they vary. Assertions beside the figures prove that the measured
 * work took place.
 */
import { normalizeDifferentialPortrait } from '@engine/content/portrait/differential'
import { deformPortraitMeshVertices } from '@engine/content/portrait/mesh/deform'
import { normalizePortraitMeshAnimation } from '@engine/content/portrait/mesh/record'
import { samplePortraitMeshLayers } from '@engine/content/portrait/mesh/sampling'
import { createDifferentialPortraitDisplay } from '@engine/portraits/runtimes'
import { FakeAssets } from '@engine/testing/fakes/fake-assets'
import type { CharacterRecord } from '@engine/types/character-record'
import type { OPNode } from '@engine/types/operation'
import { expect, onTestFinished, test } from 'vitest'
import { compile, sampleMeta, speak } from '../tests/stage/sample'
import { elapsedMs, msPerCall, report } from './figures'
import { retainedBytes } from './heap'

const LINES = 2_000
const EXPRESSIONS = 8
const VERTICES_PER_SIDE = 49

const times = <Item>(length: number, make: (index: number) => Item) => Array.from({ length }, (_, index) => make(index))

/** Four poses of twenty layers with eight pictures each. */
function richCharacter(): CharacterRecord {
  // Ids join pose, slot and option, while slot keys repeat from pose to pose. Pose 0, slot 19,
  // option 0 gives the id 0-19-0 and the path layers/0-19-0.png, which compileLines looks for
  // later.
  const layer = (pose: number, slot: number) => ({
    id: `${pose}-${slot}`,
    name: `slot-${slot}`,
    slotKey: `slot-${slot}`,
    defaultOptionId: `${pose}-${slot}-0`,
    options: times(EXPRESSIONS, (option) => {
      const id = `${pose}-${slot}-${option}`
      return { id, name: `variant-${option}`, assetPath: `layers/${id}.png` }
    }),
  })
  return {
    id: 'ann',
    name: 'Ann',
    differentialPortraitAssembly: { version: 1, defaultPoseId: 'pose-0' },
    differentialPortraitGroups: times(4, (pose) => ({
      id: `pose-${pose}`,
      width: 800,
      height: 1600,
      layers: times(20, (slot) => layer(pose, slot)),
    })),
    expressions: times(EXPRESSIONS, (face) => ({
      name: `face-${face}`,
      assetPath: '',
      presentation: { type: 'differential', groupId: 'pose-0', selections: { '0-1': `0-1-${face}` } },
    })),
  }
}

async function compileLines() {
  const meta = { ...sampleMeta(), characters: { characters: [richCharacter()] } }
  const blocks = times(LINES, (line) => speak('ann', `face-${line % EXPRESSIONS}`, 'center', `第${line}句。`))
  // Read after the blocks exist, so their memory falls outside the difference and the nodes are
  // what it counts.
  const bytesBefore = await retainedBytes()
  let nodes: OPNode[] = []
  const ms = await elapsedMs(() => {
    nodes = compile([blocks], meta)
  })
  const bytes = (await retainedBytes()) - bytesBefore
  // The expressions select an option for slot 1 only, so a path from slot 19 shows that the
  // compiled line also carries the default layers. Reading nodes here also keeps them reachable
  // during the second heap reading.
  expect(JSON.stringify(nodes.slice(-2).map(({ data }) => data))).toContain('layers/0-19-0.png')
  return { ms, bytes }
}

test('lines of a layered character', async () => {
  const runs = []
  for (let repeat = 0; repeat < 5; repeat++) runs.push(await compileLines())
  report('portrait: compile a layered line', 'ms', ...runs.map(({ ms }) => ms / LINES))
  report('portrait: memory of a layered line', 'kB', ...runs.map(({ bytes }) => bytes / LINES / 1e3))
})

function swayingMesh() {
  // The 200 points of a keyframe share one shift, which goes from 0.01 to 0.05 over the two
  // seconds of the loop.
  const keyframe = (timeMs: number, x: number) => ({ timeMs, points: times(200, () => ({ x, y: 0 })) })
  return normalizePortraitMeshAnimation({
    version: 1,
    width: 800,
    height: 1600,
    rect: { x: 0.1, y: 0.1, width: 0.8, height: 0.8 },
    falloff: 0.2,
    durationMs: 2000,
    loop: true,
    keyframes: [keyframe(0, 0.01), keyframe(2000, 0.05)],
  })
}

test('a layer under a mesh', () => {
  const mesh = swayingMesh()
  const last = VERTICES_PER_SIDE - 1
  // 49 rows of 49 columns make 2,401 points, flattened by two levels into 4,802 numbers as x, y
  // pairs. Both run from 0 to 1: column 24 of 48 gives 0.5.
  const vertices = Float32Array.from(
    times(VERTICES_PER_SIDE, (row) => times(VERTICES_PER_SIDE, (column) => [column / last, row / last])).flat(2),
  )
  const moved = new Float32Array(vertices.length)
  // The index counts from 0 in each sample, so 100 calls step from 0 to 1,584 ms and stay inside
  // the 2,000 ms loop. The output array is reused between frames.
  const frame = (index: number) =>
    deformPortraitMeshVertices(samplePortraitMeshLayers(mesh, index * 16), vertices, moved)
  report('portrait: deform 2,401 mesh points, per frame', 'ms', ...times(21, () => msPerCall(100, frame)))
  expect(moved).not.toEqual(vertices)
})

/**
 * Builds the first pose with a blink on slot 1, then spreads the changes last so that they win
 * over the pose's own fields. The display is destroyed when the calling test ends.
 */
async function layeredDisplay(changes: object) {
  const [pose] = richCharacter().differentialPortraitGroups ?? []
  const layers = pose?.layers.map((layer, slot) => (slot === 1 ? { ...layer, blink: { optionId: '0-1-7' } } : layer))
  const portrait = normalizeDifferentialPortrait({ ...pose, layers, ...changes })
  if (!portrait) throw new Error('The pose is no portrait.')
  const display = await createDifferentialPortraitDisplay(portrait, new FakeAssets().api)
  onTestFinished(() => display.destroy())
  return display
}

test('a layered character on stage', async () => {
  const blinking = await layeredDisplay({})
  // 600 updates of a sixtieth of a second simulate ten seconds without waiting for them. An update
  // that returns true counts as a draw.
  const changes = times(600, () => blinking.update(1 / 60)).filter(Boolean)
  report('portrait: draws in 10 s of a character that only blinks', 'draws', changes.length)

  const warped = await layeredDisplay({ meshAnimation: swayingMesh() })
  report(
    'portrait: twenty warped layers, script per frame',
    'ms',
    ...times(21, () => msPerCall(100, () => warped.update(1 / 60))),
  )
  expect(warped.update(1 / 60)).toBe(true)
})
