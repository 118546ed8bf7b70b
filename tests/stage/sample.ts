import { createPerformanceCarry } from '@engine/content/performance/carry'
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { OPAnimateSprite } from '@engine/scripting/operations/stage/animate-sprite'
import { block } from '@engine/testing/fixtures/blocks'
import type { AnimatedProperties } from '@engine/types/animation'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { QEVObjectType } from '@engine/types/kinds'
import type { OPNode } from '@engine/types/operation'
import type { ProjectMeta } from '@engine/types/project-meta'
import metaText from '../../samples/demo/assets/meta.json?raw'
import { createManifestDataSource } from '../../src/studio/player/project/data-source'

/** The test server offers the whole repository. */
export const ASSETS_SERVER = '/samples/demo/assets/'

export const sampleMeta = (): ProjectMeta => JSON.parse(metaText)

export const say = (text: string): ChapterBlock => ({ type: 'narration', content: [{ type: 'text', text }] })

/** A line that brings its speaker on stage. */
export const speak = (characterId: string, expression: string, position: string, text: string): ChapterBlock => ({
  type: 'dialogue',
  props: { characterId, expression, position, showCharacter: true, entryMotionPreset: 'classic' },
  content: [{ type: 'text', text }],
})

export const scene = (props: BlockProps) =>
  block('scene', { transitionMode: 'crossfade', transitionDuration: '120', autoAddToGallery: 'false', ...props })

export const show = (characterId: string, expression: string, position: string, props?: BlockProps) =>
  block('showCharacter', { characterId, expression, position, motionPreset: 'classic', ...props })

export const sound = (soundType: 'BGM' | 'SE', uri: string, props?: BlockProps) =>
  block('sound', { soundType, uri, loop: 'true', autoAddToGallery: 'false', ...props })

export const animate = (id: string, properties: AnimatedProperties, sceneId?: string) =>
  new OPAnimateSprite(
    id,
    sceneId ? QEVObjectType.SceneLayer : QEVObjectType.Character,
    { to: { duration: 100, properties }, waitForComplete: true },
    sceneId,
  )

/** Runs of chapter blocks, and between them operations that no block stands for. */
export type Story = readonly (ChapterBlock[] | OPNode)[]

export function compile(story: Story, meta = sampleMeta()): OPNode[] {
  const context = { dataSource: createManifestDataSource(meta), performanceCarry: createPerformanceCarry() }
  return story.flatMap((piece) => (Array.isArray(piece) ? convertBlocksToOPNodes(piece, context) : piece))
}
