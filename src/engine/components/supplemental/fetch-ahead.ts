import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'

/** Fetches the code of the elements as soon as a style has them, so that none shows later than the text beside it. */
export async function fetchSupplementalCode({ document }: VisualUISupplementalProjection): Promise<void> {
  try {
    const [{ fetchWidgets }] = await Promise.all([
      import('@engine/ui/visual-ui/widgets/table'),
      import('@engine/ui/visual-ui/renderer/renderer'),
    ])
    await fetchWidgets(document.elements)
  } catch {
    // It is fetched again when the elements show, which also reports the failure.
  }
}
