import { segmentWords, shouldKeepWordTogether } from './graphemes'
import { wrapCompletedDialogueInlineMotionGlyphs } from './inline-shake'
import { removeDialogueCameraTags, removeDialogueExpressionTags } from './inline-tags'
import { dialogueContentParser } from './markup'
import { DIALOGUE_WAIT_CONTROL_REGEX } from './source-controls'
import { createSpan, isAtomicRevealElement, readMarkup, textRunsBelow, WORD_CLASS } from './text-nodes'
import './styles/markup.css'

/** The whole of an authored text, without its controls and without an element for every glyph. */
export function compileCompletedDialogueFragment(text: string): DocumentFragment {
  const fragment = readMarkup(dialogueContentParser.parse(text))
  for (const run of textRunsBelow(fragment)) {
    run.data = removeDialogueCameraTags(removeDialogueExpressionTags(run.data)).replace(DIALOGUE_WAIT_CONTROL_REGEX, '')
  }
  wrapDialogueWordsForStableLayout(fragment)
  wrapCompletedDialogueInlineMotionGlyphs(fragment)
  return fragment
}

/** Gives words the spans they have while revealing, so that lines break in the same places in both forms. */
export function wrapDialogueWordsForStableLayout(root: Node): void {
  for (const run of textRunsBelow(root, (node) => !isAtomicRevealElement(node))) {
    const words = segmentWords(run.data)
    if (!words.some(shouldKeepWordTogether)) continue
    run.replaceWith(
      ...words.map((word) => (shouldKeepWordTogether(word) ? createSpan(WORD_CLASS, word.segment) : word.segment)),
    )
  }
}
