import { readOneOf } from '@engine/content/read'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIGridMode } from '@engine/types/visual-ui-runtime'
import { defaultShellVisualUIBinding, visualUIBindingName } from '@engine/ui/visual-ui/document/names'

const SHELL_SAVE_PAGE = visualUIBindingName(defaultShellVisualUIBinding(INTERNAL_SYSTEM_SLOT.Save))

/**
 * Saves that are made on a page with a save grid show the game without it: as it was before the first of these pages
 * opened, until the last has closed.
 */
export class SavePicture {
  private readonly pages = new Set<string>()
  /** False for a picture that an extension has taken for its own page, and drops itself. */
  private isOwn = false

  constructor(private readonly engine: QEVEngine) {}

  /** Resolves once the page may show. */
  async keepFor(page: string): Promise<void> {
    // An opener with a picture of its own says "reuseSnapshot". Any other picture was left behind, and shows the past.
    if (page === SHELL_SAVE_PAGE && this.pages.size === 0) this.archive.clearGameSnapshot()
    this.pages.add(page)
    this.isOwn ||= !this.archive.hasGameSnapshot()
    await this.archive.ensureGameSnapshot()
  }

  release(page: string): void {
    if (!this.pages.delete(page) || this.pages.size > 0 || !this.isOwn) return
    this.isOwn = false
    this.archive.clearGameSnapshot()
  }

  private get archive() {
    return this.engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)
  }
}

export function hasGridToSaveIn({ elements }: Pick<VisualUIDocument, 'elements'>, gridMode: VisualUIGridMode): boolean {
  const isOrHolds = ({ type, props, children = [] }: VisualUIElement): boolean =>
    type === 'save-grid' ? readOneOf(props?.mode, ['save', 'load'], gridMode) === 'save' : children.some(isOrHolds)
  return elements.some(isOrHolds)
}
