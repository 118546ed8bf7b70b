import { ParseMode } from '@engine/types/text-reveal'
import { createDialogueCameraTagRegex, createDialogueExpressionTagRegex, removeDialogueVoiceTags } from './inline-tags'
import { extractDialogueVariableNames } from './variable-references'

/** A regular expression, or a search that stays quick where one would follow every open tag to the end of the text. */
interface TagPattern {
  [Symbol.replace](text: string, replacement: string): string
}

interface TranslationRule {
  regex: TagPattern
  render_rule: string
  /** Without one, plain text loses whatever the rule matches. */
  erase_rule?: string
}

const COLOR_SPAN = '<span style="color:$1;-webkit-text-fill-color:$1">'
const SIZE_SPAN = '<span style="font-size: $1px;">'
const UNCHANGED = '$&'

const RUBY_START = '[rt='
const RUBY_END = '[/rt]'
const RUBY_TAG = /\[rt=([^\]]+)\](.+?)\[\/rt\]/gs

const RUBY: TagPattern = {
  [Symbol.replace](text, replacement) {
    let result = ''
    let done = 0
    let start = text.indexOf(RUBY_START)
    while (start >= 0) {
      const reading = start + RUBY_START.length
      const readingEnd = text.indexOf(']', reading)
      if (readingEnd > reading) {
        const baseEnd = text.indexOf(RUBY_END, readingEnd + 2)
        if (baseEnd < 0) break
        const end = baseEnd + RUBY_END.length
        result += text.slice(done, start) + text.slice(start, end).replace(RUBY_TAG, replacement)
        done = end
      } else if (readingEnd < 0) break
      start = text.indexOf(RUBY_START, Math.max(done, reading))
    }
    return result + text.slice(done)
  },
}

const rule = (regex: TagPattern, render_rule: string, erase_rule?: string): TranslationRule => ({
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
  rule({ [Symbol.replace]: removeDialogueVoiceTags }, ''),
  rule(RUBY, '<ruby>$2<rt>$1</rt></ruby>', '$2'),
  rule(/\[bgcolor=([A-Za-z\d#]+)\]/g, '<span style="background-color:$1; padding: 5px;">'),
  rule(/\[\/bgcolor\]/g, '</span>'),
  rule(/\[bg=([A-Za-z\d#]+)\]/g, '<span style="background-color:$1">'),
  rule(/\[\/bg\]/g, '</span>'),
]

/** Turns the bracket tags of an authored text into display markup or plain text. What is no tag stays as written. */
class DialogueContentParser {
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
