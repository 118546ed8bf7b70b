/*
 * Checks which pictures `askForFirstPictures` turns into links in the document head, given story
 * nodes and a table of smaller texture copies.
 */
import { fake } from '@engine/testing/fakes/fake'
import { createTestEngine } from '@engine/testing/test-engine'
import type { OPNode } from '@engine/types/operation'
import { expect, test } from 'vitest'
import { askForFirstPictures } from './first-pictures'

const sizes = { originalWidth: 100, originalHeight: 200, physicalWidth: 32, physicalHeight: 64 }
const entry = { sourceUrl: 'Tall.png', variantUrl: 'small.webp', ...sizes, sourceBytes: 1, variantBytes: 1 }

test('the first scene’s pictures are asked for ahead, but none that the device may take in a smaller copy', () => {
  // The empty first node is passed over and the second supplies the list, so `later.png` gets no
  // link. `sky.png` is listed twice but linked once, and `Tall.png` drops out because it has a
  // variant.
  const nodes = [[], ['sky.png', 'Tall.png', 'sky.png'], ['later.png']].map((uris) =>
    fake<OPNode>({ getPreloadURIs: () => uris }),
  )
  const config = createTestEngine().engine.getConfig()
  const androidTextureVariants = { version: 1, maxTextureSize: 64, variants: { 'Tall.png': entry } } as const
  askForFirstPictures(nodes, { ...config, androidTextureVariants })
  const asked = [...document.head.querySelectorAll('link')].map(({ href }) => new URL(href).pathname)
  expect(asked).toEqual(['/assets/sky.png'])
})
