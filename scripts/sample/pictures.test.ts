import { existsSync, readFileSync } from 'node:fs'
import { differentialCompilationPatch } from '@engine/content/character/block-patch'
import { resolveDifferentialPortraitState } from '@engine/content/portrait/differential-state'
import { resolveExpressionDifferentialPortrait } from '@engine/content/portrait/expression-portrait'
import { hasEnabledPortraitMesh } from '@engine/content/portrait/mesh/record'
import type { PlayerManifest } from '@engine/types/project'
import type { ProjectMeta } from '@engine/types/project-meta'
import { expect, test } from 'vitest'
import { ASSETS_FOLDER } from './manifest.mjs'

const read = (file: string) => readFileSync(new URL(file, ASSETS_FOLDER), 'utf8')
const meta: ProjectMeta = JSON.parse(read('meta.json'))
const manifest: PlayerManifest = JSON.parse(read('manifest.json'))

function resolve(characterId: string, props: { expression: string }) {
  const character = meta.characters?.characters?.find(({ id }) => id === characterId)
  const expression = character?.expressions.find(({ name }) => name === props.expression)
  const given = resolveExpressionDifferentialPortrait(
    character,
    expression,
    '',
    differentialCompilationPatch(character, props),
  )
  const layered = given && resolveDifferentialPortraitState(given)
  const parts = layered?.layers.map(({ id, options }) => options.find((option) => option.id === layered.selections[id]))
  return { layered, files: (parts ?? [expression]).map((part) => part?.assetPath) }
}

test.each([
  ['mio', 'calm'],
  ['mio', 'smile'],
  ['mio', 'sad'],
  ['tang', 'calm'],
  ['tang', 'laugh'],
  ['tang', 'surprised'],
])('%s, %s, is one still picture', (id, expression) => {
  expect(resolve(id, { expression }).files).toEqual([`images/${id}/${expression}.webp`])
})

test.each([
  ['as authored', {}, 'letter-sweater', 'smile', 'ornament-star'],
  ['under the skin preset', { skin: 'night-wind' }, 'letter-scarf', 'smile', 'ornament-ribbon'],
  ['in the other pose', { differentialPoseId: 'standing' }, 'standing-sweater', 'smile', 'ornament-star'],
  ['with another face', { differentialAppearance: { face: 'sad' } }, 'letter-sweater', 'sad', 'ornament-star'],
])('the layered portrait %s stacks its parts and sways its hair', (_, props, outfit, mood, ornament) => {
  const { layered, files } = resolve('mio', { expression: 'letter', ...props })
  expect(files).toEqual(
    ['hair-back', outfit, 'head-bare', `face-${mood}`, `eyes-${mood}`, `mouth-${mood}`, ornament].map(
      (part) => `images/mio/parts/${part}.webp`,
    ),
  )
  const meshed = layered?.layers.filter(({ id }) => hasEnabledPortraitMesh(layered.partMeshAnimations?.[id]))
  expect(meshed?.map(({ name }) => name)).toEqual(['hair'])
})

test('every picture that a scene or a character names is listed, and exists with its small copy', () => {
  const named = new Set(JSON.stringify([meta.scenes, meta.characters]).match(/(?<="assetPath":")[^"]+/g))
  const listed = Object.values(manifest.assets).map(({ file }) => file)
  expect(named.size).toBeGreaterThan(0)
  for (const file of named) {
    expect(listed).toContain(file)
    for (const copy of [file, manifest.galleryThumbnails?.variants[file] ?? `no small copy of ${file}`]) {
      expect(existsSync(new URL(copy, ASSETS_FOLDER)), copy).toBe(true)
    }
  }
})
