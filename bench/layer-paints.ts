/*
 * Measures repaints of one element's compositor layer through a Chrome DevTools session on the
 * page. Layer reports keep a map up to date; the element is matched to its layer once, and its
 * paint count is read before and after a wait. The result is the difference.
 */
import type { CDPSession } from 'playwright'
import type { BrowserCommand } from 'vitest/node'

declare module 'vitest/browser' {
  interface BrowserCommands {
    countLayerPaints(className: string, durationMs: number): Promise<number>
  }
}

interface Layer {
  layerId: string
  backendNodeId?: number
  paintCount: number
}

/**
 * Counts how often the browser paints the layer of the element with this class. It runs beside the page, because the
 * tests' own connection to the browser passes on no events.
 */
export const countLayerPaints: BrowserCommand<[className: string, durationMs: number]> = async (
  { context, page },
  className,
  durationMs,
) => {
  const session = await context.newCDPSession(page)
  const layers = new Map<string, Layer>()
  session.on('LayerTree.layerTreeDidChange', ({ layers: changed = [] }) => {
    for (const layer of changed) layers.set(layer.layerId, layer)
  })
  // Registered before LayerTree is enabled, so that the first report cannot slip past; without it
  // the map could still be empty when the layer is looked up.
  const listed = new Promise((resolve) => session.once('LayerTree.layerTreeDidChange', resolve))
  await session.send('DOM.enable')
  await session.send('LayerTree.enable')
  await listed
  const layerId = await findLayer(session, [...layers.values()], className)
  // A missing entry gives NaN, which carries into the result instead of passing for zero paints.
  const before = layers.get(layerId)?.paintCount ?? Number.NaN
  await new Promise((resolve) => setTimeout(resolve, durationMs))
  const after = layers.get(layerId)?.paintCount ?? Number.NaN
  await session.detach()
  return after - before
}

async function findLayer(session: CDPSession, layers: readonly Layer[], className: string): Promise<string> {
  for (const { layerId, backendNodeId } of layers) {
    if (!backendNodeId) continue
    const { node } = await session.send('DOM.describeNode', { backendNodeId })
    // DevTools lists attributes flat, as name, value, name, value, so className has to equal the
    // whole class attribute: "a" does not match class="a b".
    if (node.attributes?.includes(className)) return layerId
  }
  throw new Error(`No element with the class ${className} has a layer of its own.`)
}
