/*
 * Shows a title in place of missing content, with an optional explanation and, if `onClear` is
 * given, a button to clear the search; the `status` role lets screen readers announce it.
 */
import { Button } from '@qev-studio/studio-ui'
import { useGalleryOrderStrings } from './use-strings'

interface OrderStatusMessageProps {
  title: string
  description?: string
  /** Offers to clear the search. */
  onClear?(): void
}

export function OrderStatusMessage({ title, description, onClear }: OrderStatusMessageProps) {
  const { clearSearch } = useGalleryOrderStrings()
  return (
    <div className="gallery-order-status" role="status">
      <strong>{title}</strong>
      {description && <p>{description}</p>}
      {onClear && <Button onClick={onClear}>{clearSearch}</Button>}
    </div>
  )
}
