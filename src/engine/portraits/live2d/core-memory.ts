// The Core keeps all models in one heap. When a new model makes the heap grow, the Core replaces its buffer, and the
// typed views of the older models would go on reading the old one.

import { getOrCreate } from '@engine/base/maps'

const CORE_MODEL_MEMBERS = ['parameters', 'parts', 'drawables', 'offscreens', 'canvasinfo', 'renderOrders']
const FRAMEWORK_MODEL_MEMBERS = [
  '_parameterValues',
  '_partOpacities',
  '_offscreenOpacities',
  '_parameterMaximumValues',
  '_parameterMinimumValues',
]

interface FrameworkModel {
  getModel(): { parameters?: { values?: ArrayBufferView } }
}

/** Noted while the buffer is whole, because a view on a detached buffer reports offset and length 0. */
interface HeapView {
  viewOn(heap: ArrayBufferLike): unknown
  holders: { owner: object; key: string }[]
}

interface Resident {
  heap: ArrayBufferLike
  views: HeapView[]
}

/** The heap is the page's, like the Core. */
const residents = new Set<Resident>()

/** Call as soon as a model is made: the older models move to its heap. Returns the function that forgets the model. */
export function shareCubismCoreMemory(model: FrameworkModel): () => void {
  const heap = model.getModel().parameters?.values?.buffer
  if (!heap) return () => {}
  for (const resident of residents) if (resident.heap !== heap) rebindCubismCoreViews(resident, heap)
  const resident = { heap, views: findHeapViews(model, heap) }
  residents.add(resident)
  return () => residents.delete(resident)
}

function rebindCubismCoreViews(resident: Resident, heap: ArrayBufferLike): void {
  resident.heap = heap
  for (const { viewOn, holders } of resident.views) {
    const view = viewOn(heap)
    for (const { owner, key } of holders) Reflect.set(owner, key, view)
  }
}

function findHeapViews(model: FrameworkModel, heap: ArrayBufferLike): HeapView[] {
  const views = new Map<ArrayBufferView, HeapView>()
  const visited = new Set<object>()
  const walk = (owner: object, keys: string[]) => {
    for (const key of keys) {
      const value: unknown = Reflect.get(owner, key)
      if (ArrayBuffer.isView(value)) {
        if (value.buffer === heap) getOrCreate(views, value, () => noteView(value)).holders.push({ owner, key })
      } else if (typeof value === 'object' && value !== null && !visited.has(value)) {
        visited.add(value)
        walk(value, Object.keys(value))
      }
    }
  }
  walk(model.getModel(), CORE_MODEL_MEMBERS)
  walk(model, FRAMEWORK_MODEL_MEMBERS)
  return [...views.values()]
}

function noteView(view: ArrayBufferView): HeapView {
  const { constructor: View, byteOffset } = view
  const length = 'length' in view ? view.length : view.byteLength
  return { viewOn: (heap) => Reflect.construct(View, [heap, byteOffset, length]), holders: [] }
}
