import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { applyThemeOnDemand } from '@engine/themes/theme-on-demand'
import { DEFAULT_SHELL_EXTENSION_ID, type VisualUILoader } from '@engine/types/extension'
import type { MessageMode } from '@engine/types/system-slots'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import {
  enforceVisualUIMessageMode,
  parseVisualUIMessageVariantName,
} from '@engine/ui/visual-ui/document/message-variants'
import {
  defaultShellVisualUIName,
  getDefaultShellVisualUISlots,
  parseVisualUIName,
} from '@engine/ui/visual-ui/document/names'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'

const log = createLogger('[UIExtensionHost]')

/** The default shell's system screens and paragraph pages wear the project's theme; no other document does. */
function isDefaultShellThemeableVisualUIName(name: string): boolean {
  const fileName = defaultShellFileName(name)
  if (!fileName) return false
  const base = parseVisualUIMessageVariantName(fileName)?.baseFileName ?? fileName
  return servesSlot(base) || base === 'paragraph' || base.startsWith('paragraph-')
}

/**
 * Wraps a loader so that themeable documents come parsed and themed, and a missing alert or confirm box is made from
 * the plain one. The theme is asked for at every load, since a story may change it.
 */
export function createDefaultShellThemedVisualUILoader(
  load: VisualUILoader,
  getThemeId: () => string | null | undefined,
  applyTheme = applyThemeOnDemand,
): VisualUILoader {
  // By raw document, since a screen that opens again has not changed.
  const themedDocuments = new Map<unknown, Map<string, Promise<VisualUIDocument>>>()

  function themeOnce(raw: unknown, name: string, themeId: string, forcedMode?: MessageMode): Promise<VisualUIDocument> {
    const known = getOrCreate(themedDocuments, raw, () => new Map())
    const key = [themeId, forcedMode].join()
    return getOrCreate(known, key, () => {
      const parsed = parse(raw, name)
      const themed = applyTheme(forcedMode ? withMessageMode(parsed, forcedMode) : parsed, themeId)
      themed.catch(() => known.delete(key))
      return themed
    })
  }

  const makeMessageVariant: VisualUILoader = async (name, options) => {
    const variant = parseVisualUIMessageVariantName(defaultShellFileName(name) ?? '')
    if (!variant || !servesSlot(variant.baseFileName)) return undefined
    const themeId = getThemeId()
    if (!themeId) return undefined
    const baseName = defaultShellVisualUIName(variant.baseFileName)
    const base = await load(baseName, options).catch(() => undefined)
    if (isNothing(base)) return undefined
    return themeOnce(base, baseName, themeId, variant.mode)
  }

  return async (name, options) => {
    let raw: unknown
    try {
      raw = await load(name, options)
    } catch (error) {
      const variant = await makeMessageVariant(name, options)
      if (variant) return variant
      throw error
    }
    if (isNothing(raw)) return (await makeMessageVariant(name, options)) ?? raw
    const themeId = isDefaultShellThemeableVisualUIName(name) && getThemeId()
    return themeId ? themeOnce(raw, name, themeId) : raw
  }
}

function defaultShellFileName(name: string): string | undefined {
  const parsed = parseVisualUIName(name)
  return parsed?.extensionId === DEFAULT_SHELL_EXTENSION_ID ? parsed.fileName : undefined
}

function servesSlot(fileName: string): boolean {
  return getDefaultShellVisualUISlots(fileName).length > 0
}

function withMessageMode(document: VisualUIDocument, mode: MessageMode): VisualUIDocument {
  const { themeRecipeBase } = document
  return {
    ...enforceVisualUIMessageMode(document, mode),
    // Else the theme would take the forced mode for an edit of the author's.
    ...(themeRecipeBase && { themeRecipeBase: enforceVisualUIMessageMode(themeRecipeBase, mode) }),
  }
}

/** Whoever opens the page gets it parsed, and so without what there was to say about the stored one. */
function parse(raw: unknown, sourceName: string): VisualUIDocument {
  const { document, warnings } = parseVisualUIDocument(raw, { sourceName })
  for (const warning of warnings) log.warn(`${sourceName}: ${warning}`)
  return document
}

function isNothing(value: unknown): boolean {
  return value === undefined || value === null
}
