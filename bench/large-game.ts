import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { encodePng } from '../scripts/png.mjs'
import { block } from '../src/engine/testing/fixtures/blocks'
import { say } from '../tests/stage/sample'

const PICTURE = { width: 1920, height: 1080 }
/** Drawing in software is slow, and how large the pictures are drawn changes nothing about what they take. */
const STAGE = { width: 480, height: 270 }

export const lineOf = (scene: number) => `第${scene}号灯塔到了。`
export const pictureOf = (scene: number) => `images/lighthouse-${scene}.png`

/** Writes a game without a schedule: a title, then one picture and one line in every scene, in chapters of equal length. */
export function writeLargeGame(folder: string, size: { chapters: number; scenesInChapter: number }): void {
  const { chapters, scenesInChapter } = size
  const write = (path: string, content: unknown) =>
    writeFileSync(join(folder, path), Buffer.isBuffer(content) ? content : JSON.stringify(content))
  mkdirSync(join(folder, 'assets/images'), { recursive: true })
  const scenes = Array.from({ length: chapters * scenesInChapter }, (_, index) => index + 1)
  const ids = Array.from({ length: chapters }, (_, index) => `chapter-${index + 1}`)

  // Small as a file, and in memory as large as any picture of its size.
  const picture = encodePng(new Uint8Array(PICTURE.width * PICTURE.height * 3).fill(90), PICTURE.width, PICTURE.height)
  for (const scene of scenes) write(`assets/${pictureOf(scene)}`, picture)

  for (const [index, id] of ids.entries()) {
    const own = scenes.slice(index * scenesInChapter, (index + 1) * scenesInChapter)
    const title = block('showExtensionUI', { target: 'slot:internal.system.title', modal: true })
    const blocks = own.flatMap((scene) => [
      block('scene', { sceneId: String(scene), transitionDuration: '0', waitForComplete: 'true' }),
      ...(scene === 1 ? [title] : []),
      say(lineOf(scene)),
    ])
    write(`assets/${id}.json`, {
      id,
      fragments: [{ id: 'main', blocks: blocks.map((entry, place) => ({ ...entry, id: `${id}-${place}` })) }],
    })
  }
  write('assets/manifest.json', {
    version: 1,
    gameId: 'bench.large',
    entryChapter: ids[0],
    chapters: ids.map((id) => ({ id, name: id, file: `${id}.json` })),
    assets: {},
    meta: { file: 'meta.json' },
  })
  write('assets/meta.json', {
    scenes: {
      scenes: scenes.map((scene) => ({
        id: String(scene),
        layers: [{ id: String(scene), assetPath: pictureOf(scene), distance: 1 }],
      })),
    },
  })
  write('config.json', {
    version: 1,
    title: 'Large game',
    gameId: 'bench.large',
    assetsUrl: './assets/',
    resolution: STAGE,
    graphicsRendering: { antialias: false },
  })
}
