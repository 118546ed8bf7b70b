import { galleryOrderScope } from '@qev-studio/sdk'
import { type GalleryComponent, toast, useSetting } from '@qev-studio/studio-ui'
import { useMemo } from 'react'
import { isRecord } from '../gallery-screen/unlock-lists'
import { isOrderItem, KIND_ORDER_KEYS, type OrderItem, SOURCE_ORDERS_KEY } from './order'
import { useGalleryOrderStrings } from './use-strings'

interface SavedOrder {
  /** Undefined while the gallery has no source. Equal to the kind for the default shell's own lists. */
  scope: string | undefined
  items: readonly OrderItem[]
  /** An empty list clears the order: the game then shows the entries as they were unlocked. */
  save(items: readonly OrderItem[]): void
}

/** The stored order of a gallery, under the scope by which the game looks it up. */
export function useSavedOrder({ kind, sharedSource, slotSource }: GalleryComponent): SavedOrder {
  const strings = useGalleryOrderStrings()
  const [kindOrder, setKindOrder] = useSetting(KIND_ORDER_KEYS[kind])
  const [sourceOrders, setSourceOrders] = useSetting(SOURCE_ORDERS_KEY)
  const scope = galleryOrderScope(kind, sharedSource, slotSource)

  const items = useMemo(() => {
    const isOfScope = (item: unknown) => isRecord(item) && item.scope === scope
    return (scope === kind ? listOf(kindOrder) : listOf(sourceOrders).filter(isOfScope)).filter(isOrderItem)
  }, [kind, scope, kindOrder, sourceOrders])

  function write(order: readonly OrderItem[]): boolean {
    if (scope === kind) return setKindOrder(order.length > 0 ? order : undefined)
    const ofOthers = listOf(sourceOrders).filter((item) => !isRecord(item) || item.scope !== scope)
    return setSourceOrders([...ofOthers, ...order.map((item) => ({ scope, ...item }))])
  }

  function save(order: readonly OrderItem[]): void {
    if (scope !== undefined && !write(order)) toast({ title: strings.failed, type: 'error' })
  }

  return { scope, items, save }
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])
