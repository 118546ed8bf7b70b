/*
 * Draws the text that takes the place of a gallery, inside the themed root that its layouts use;
 * curated themes have a root and markup of their own.
 */
import { type CuratedShellThemeId, isCuratedShellThemeId } from '@engine/themes/data/curated-shell-designs'
import { curatedLayoutRoot } from './curated-style'
import type { ShellLayoutThemeId } from './layout-theme'
import { selectedLayoutRoot } from './selected-style'

interface Props<ThemeId = ShellLayoutThemeId> {
  themeId: ThemeId
  text: string
}

export function SelectedShellGalleryEmpty({ themeId, text }: Props) {
  if (isCuratedShellThemeId(themeId)) return <CuratedShellGalleryEmpty themeId={themeId} text={text} />
  // The attribute stands after the spread because it must replace the composition name that
  // selectedLayoutRoot puts under the same key.
  return (
    <div {...selectedLayoutRoot(themeId)} data-visual-ui-shell-layout="empty">
      <div className="shell-gallery-empty">
        <span aria-hidden>—</span>
        <p>{text}</p>
      </div>
    </div>
  )
}

function CuratedShellGalleryEmpty({ themeId, text }: Props<CuratedShellThemeId>) {
  return (
    <div {...curatedLayoutRoot(themeId)}>
      <p className="curated-gallery-empty">{text}</p>
    </div>
  )
}
