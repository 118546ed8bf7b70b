import { ParseMode } from '@engine/types/text-reveal'
import { createDialogueCameraTagRegex, createDialogueExpressionTagRegex } from './inline-tags'
import { extractDialogueVariableNames } from './variable-references'

interface TranslationRule {
  regex: RegExp
  render_rule: string
  /** Without one, plain text loses whatever the rule matches. */
  erase_rule?: string
}

const COLOR_SPAN = '<span style="color:$1;-webkit-text-fill-color:$1">'
const SIZE_SPAN = '<span style="font-size: $1px;">'
const UNCHANGED = '$&'

const rule = (regex: RegExp, render_rule: string, erase_rule?: string): TranslationRule => ({
  regex,
  render_rule,
  erase_rule,
})

// Each rule works on the result of those before it. Read records hold digests of the plain text, so neither the
// order nor the patterns may change. Lines can hold text that a player typed: a value that lands in an attribute
// must never admit a double quote or a bracket.
const RULES: readonly TranslationRule[] = [
  rule(/\n/g, '<br>'),
  rule(/\[color=([A-Za-z\d#]+)\]/g, COLOR_SPAN),
  rule(/\[\/color\]/g, '</span>'),
  rule(/\[c=([A-Za-z\d#]+)\]/g, COLOR_SPAN),
  rule(/\[\/c\]/g, '</span>'),
  rule(/\[bold\]/g, '<bold>'),
  rule(/\[\/bold\]/g, '</bold>'),
  rule(/\[b\]/g, '<b>'),
  rule(/\[\/b\]/g, '</b>'),
  rule(/\[italic\]/g, '<i>'),
  rule(/\[\/italic\]/g, '</i>'),
  rule(/\[i\]/g, '<i>'),
  rule(/\[\/i\]/g, '</i>'),
  rule(/\[del\]/g, '<del>'),
  rule(/\[\/del\]/g, '</del>'),
  rule(/\[shake=(\d+)\]/g, '<span data-dialogue-inline-motion="shake" data-dialogue-inline-motion-iterations="$1">'),
  rule(/\[shake\]/g, '<span data-dialogue-inline-motion="shake">'),
  rule(/\[\/shake\]/g, '</span>'),
  rule(/\[size=(\d+)\]/g, SIZE_SPAN),
  rule(/\[\/size\]/g, '</span>'),
  rule(/\[s=(\d+)\]/g, SIZE_SPAN),
  rule(/\[\/s\]/g, '</span>'),
  rule(/\[link=([\w.!~*'()%-]+)\]/g, '<button type="button" class="dialogue-hyperlink" data-dialogue-hyperlink="$1">'),
  rule(/\[\/link\]/g, '</button>'),
  rule(/\[br\]/g, '<br>', '\n'),
  rule(/\[wait=(\d+)\]/g, '[wait time="$1"]'),
  rule(/\[wait\]/g, UNCHANGED),
  rule(createDialogueCameraTagRegex(), UNCHANGED),
  rule(createDialogueExpressionTagRegex(), UNCHANGED),
  rule(/\[voice=[^\]]*\]/g, ''),
  rule(/\[rt=([^\]]+)\](.+?)\[\/rt\]/gs, '<ruby>$2<rt>$1</rt></ruby>', '$2'),
  rule(/\[bgcolor=([A-Za-z\d#]+)\]/g, '<span style="background-color:$1; padding: 5px;">'),
  rule(/\[\/bgcolor\]/g, '</span>'),
  rule(/\[bg=([A-Za-z\d#]+)\]/g, '<span style="background-color:$1">'),
  rule(/\[\/bg\]/g, '</span>'),
]

/** Turns the bracket tags of an authored text into display markup or plain text. What is no tag stays as written. */
export class DialogueContentParser {
  readonly translations = RULES

  parse(text: string | null | undefined, mode: ParseMode = ParseMode.HTML): string {
    if (!text) return ''
    const isDisplay = mode === ParseMode.HTML
    let result = text.replace(/\r\n?/g, '\n')
    if (isDisplay) result = result.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
    for (const { regex, render_rule, erase_rule = '' } of this.translations) {
      result = result.replace(regex, isDisplay ? render_rule : erase_rule)
    }
    return result
  }

  /** The names of the variables that the text refers to. */
  parseDynamicContent(text: string): string[] {
    return extractDialogueVariableNames(text)
  }
}

export const dialogueContentParser = new DialogueContentParser()
