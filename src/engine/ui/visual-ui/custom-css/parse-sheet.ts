import { cssPixelValue } from '@engine/base/css-lengths'
import { type CssToken, isCssTrivia, splitCssTokens, tokenizeVisualUICss, trimCssTokens } from '@engine/base/css-tokens'
import { deepFreeze } from '@engine/base/records'
import { sha256Hash } from '@engine/base/sha256'
import { customKeyframesName, findAnimationNames } from './animation-names'
import { type Block, parseItems, type Tokens } from './items'
import { hasExternalResource, hasGlobalSelector } from './limits'

export interface CustomCssIssue {
  readonly code: 'malformed' | 'unsupported-at-rule' | 'nested-rule' | 'global-selector' | 'external-resource'
  /** Offsets of the refused text in the source. */
  readonly start: number
  readonly end: number
}

/** Finished text, or a gap that is filled when the sheet is written for a scope and a scale. */
type Piece =
  | string
  | { kind: 'scope' }
  | { kind: 'length'; pixels: number; written: string }
  | { kind: 'animation-name'; sharedName: string }

export interface CustomCssSheet {
  pieces: readonly Piece[]
  /** By shared name, for the keyframes that this text defines. */
  ownKeyframesNames: ReadonlyMap<string, string>
  issues: readonly CustomCssIssue[]
}

const SCOPE: Piece = { kind: 'scope' }
const TEXT_HASH_LENGTH = 10

/** Sorts an author's CSS into what may reach the page and what is refused. */
export function parseCustomCss(css: string): CustomCssSheet {
  // Browsers make this replacement before they tokenize; without it they would see other tokens than were checked.
  return new SheetParser(css.replaceAll('\0', '\ufffd')).parse()
}

class SheetParser {
  private readonly issues: CustomCssIssue[] = []
  private readonly ownKeyframesNames = new Map<string, string>()

  constructor(private readonly source: string) {}

  parse(): CustomCssSheet {
    const { items, malformed } = parseItems(tokenizeVisualUICss(this.source))
    const bareRuns: Piece[][] = []
    const rules: Piece[][] = []
    for (const item of items) {
      if (item.kind === 'block') rules.push(this.block(item))
      else bareRuns.push(this.declarations(item.tokens))
    }
    if (malformed) this.refuse('malformed', malformed)
    const bare = join(bareRuns, ' ')
    if (bare.length > 0) rules.unshift([SCOPE, ' { ', ...bare, ' }'])
    return { pieces: join(rules, '\n'), ownKeyframesNames: this.ownKeyframesNames, issues: deepFreeze(this.issues) }
  }

  private block(block: Block): Piece[] {
    const prelude = trimCssTokens(block.prelude)
    const [first] = prelude
    if (first?.type === 'at-keyword') {
      const isKeyframes = first.value.toLowerCase() === 'keyframes'
      return isKeyframes ? this.keyframes(block, prelude) : this.refuse('unsupported-at-rule', prelude)
    }
    const selectors = first ? splitCssTokens(prelude, ',').map((part) => this.selector(trimCssTokens(part))) : [[SCOPE]]
    const selectorList = join(selectors, ', ')
    return selectorList.length > 0 ? this.rule(selectorList, block) : []
  }

  private selector(tokens: Tokens): Piece[] {
    const [first] = tokens
    if (!first) return []
    if (hasGlobalSelector(tokens)) return this.refuse('global-selector', tokens)
    if (!isAmpersand(first)) return [SCOPE, ' ', ...tokens.map((token) => this.copy(token))]
    return tokens.map((token) => (isAmpersand(token) ? SCOPE : this.copy(token)))
  }

  private rule(selector: Piece[], { tokens, body }: Block): Piece[] {
    if (body.some(({ type }) => type === '{')) return this.refuse('nested-rule', tokens)
    return [...selector, ' { ', ...this.declarations(body), ' }']
  }

  /**
   * Keyframes are global to the page, and two texts may define one name differently. So the text's own references use
   * a name with its hash, and the shared name is defined as well, for elements that only refer to it.
   */
  private keyframes(block: Block, prelude: Tokens): Piece[] {
    const [, name, surplus] = prelude.filter((token) => !isCssTrivia(token))
    if (surplus || (name?.type !== 'ident' && name?.type !== 'string')) {
      return this.refuse('unsupported-at-rule', prelude)
    }
    const { items, malformed } = parseItems(block.body)
    if (malformed) return this.refuse('malformed', block.tokens)

    const steps = items.map((item) => {
      if (item.kind === 'declarations') return this.declarations(item.tokens)
      const offsets = trimCssTokens(item.prelude).map((token) => this.copy(token))
      return this.rule(offsets, item)
    })
    const sharedName = customKeyframesName(name.value)
    const ownName = `${sharedName}__${sha256Hash(this.source).slice(0, TEXT_HASH_LENGTH)}`
    this.ownKeyframesNames.set(sharedName, ownName)
    const define = (as: string) => [`@keyframes ${as} { `, ...join(steps, ' '), ' }']
    return [...define(ownName), '\n', ...define(sharedName)]
  }

  private declarations(tokens: Tokens): Piece[] {
    const kept = splitCssTokens(tokens, ';').map((part) => this.declaration(trimCssTokens(part)))
    return join(kept, ' ')
  }

  private declaration(tokens: Tokens): Piece[] {
    const [first] = tokens
    if (!first) return []
    if (first.type === 'at-keyword') return this.refuse('unsupported-at-rule', tokens)
    if (hasExternalResource(tokens)) return this.refuse('external-resource', tokens)
    // An open string or bracket would swallow the rules written after it.
    if (parseItems(tokens).malformed) return this.refuse('malformed', tokens)
    const names = findAnimationNames(tokens)
    const pieces = tokens.map(
      (token): Piece =>
        names.includes(token)
          ? { kind: 'animation-name', sharedName: customKeyframesName(token.value) }
          : this.copy(token),
    )
    // The blank ends an escape that the source leaves open, which would otherwise take the semicolon.
    return [...pieces, this.source.endsWith('\\', tokens.at(-1)?.end) ? ' ;' : ';']
  }

  private copy(token: CssToken): Piece {
    // A comment still separates tokens, but an unfinished one must not run on into the next rule.
    if (token.type === 'comment') return '/**/'
    const written = this.source.slice(token.start, token.end)
    const pixels = cssPixelValue(this.source, token)
    return pixels === undefined ? written : { kind: 'length', pixels, written }
  }

  private refuse(code: CustomCssIssue['code'], tokens: Tokens): Piece[] {
    const trimmed = trimCssTokens(tokens)
    this.issues.push({ code, start: trimmed[0]?.start ?? 0, end: trimmed.at(-1)?.end ?? 0 })
    return []
  }
}

function isAmpersand({ type, value }: CssToken): boolean {
  return type === 'delim' && value === '&'
}

/** Empty runs, which stand for what was refused, get no separator. */
function join(runs: readonly Piece[][], separator: string): Piece[] {
  return runs.filter((run) => run.length > 0).flatMap((run, index) => (index > 0 ? [separator, ...run] : run))
}
