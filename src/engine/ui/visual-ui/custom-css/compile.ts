import { scalePixelLength } from '@engine/base/css-lengths'
import { getOrCreateRecent } from '@engine/base/maps'
import { positiveOr } from '@engine/base/numbers'
import { type CustomCssIssue, type CustomCssSheet, parseCustomCss } from './parse-sheet'
import { visualUICssScope } from './scope'

export const COMPILE_CACHE_LIMIT = 2000

/** Of all remembered reports together. A page has a new scope at every opening, and its CSS may embed pictures. */
const REMEMBERED_CHARACTERS = 4_000_000

interface CustomCssReport {
  readonly css: string
  /** What was refused and left out of `css`. */
  readonly issues: readonly CustomCssIssue[]
}

interface CustomCssOptions {
  /** Screen pixels per design pixel. */
  lengthScale?: number
}

const EMPTY_REPORT: CustomCssReport = Object.freeze({ css: '', issues: Object.freeze([]) })

/** By text alone: the cells of a list share their texts, and a resize changes only the scale. */
const sheets = new Map<string, CustomCssSheet>()

class RecentReports {
  /** By scope and scale, the least recently used first. */
  private readonly written = new Map<string, { sheet: CustomCssSheet; report: CustomCssReport }>()
  private characters = 0

  getOrWrite(sheet: CustomCssSheet, scope: string, scale: number): CustomCssReport {
    const key = `${scale}\0${scope}`
    const known = this.written.get(key)
    const report =
      known?.sheet === sheet
        ? known.report
        : Object.freeze({ css: writeSheet(sheet, scope, scale), issues: sheet.issues })
    this.forget(key)
    this.written.set(key, { sheet, report })
    this.characters += report.css.length
    for (const oldest of this.written.keys()) {
      const fits = this.written.size <= COMPILE_CACHE_LIMIT && this.characters <= REMEMBERED_CHARACTERS
      if (fits || oldest === key) break
      this.forget(oldest)
    }
    return report
  }

  private forget(key: string): void {
    this.characters -= this.written.get(key)?.report.css.length ?? 0
    this.written.delete(key)
  }
}

const reports = new RecentReports()

/**
 * An element's CSS, confined to the styled box of that id. The result belongs in a plain style element beside the box,
 * where asset readiness finds its images.
 */
export function compileVisualUICustomCss(
  elementId: string,
  css: string | null | undefined,
  options?: CustomCssOptions,
): string {
  return compileVisualUICustomCssForScope(visualUICssScope(elementId), css, options)
}

export function compileVisualUICustomCssForScope(
  scope: string,
  css: string | null | undefined,
  options?: CustomCssOptions,
): string {
  return compileVisualUICustomCssReportForScope(scope, css, options).css
}

/** Never throws. The same request returns the same report. */
export function compileVisualUICustomCssReportForScope(
  scope: string,
  css: string | null | undefined,
  { lengthScale }: CustomCssOptions = {},
): CustomCssReport {
  if (!css) return EMPTY_REPORT
  const sheet = getOrCreateRecent(sheets, COMPILE_CACHE_LIMIT, css, () => parseCustomCss(css))
  return reports.getOrWrite(sheet, scope, positiveOr(lengthScale, 1))
}

function writeSheet({ pieces, ownKeyframesNames }: CustomCssSheet, scope: string, scale: number): string {
  const texts = pieces.map((piece) => {
    if (typeof piece === 'string') return piece
    if (piece.kind === 'scope') return scope
    if (piece.kind === 'length') return scalePixelLength(piece.written, piece.pixels, scale)
    return ownKeyframesNames.get(piece.sharedName) ?? piece.sharedName
  })
  return texts.join('')
}
