import { segmentWords, shouldKeepWordTogether } from './graphemes'
import { wrapCompletedDialogueInlineMotionGlyphs } from './inline-shake'
import { dialogueContentParser } from './markup'
import { joinPartedWords, keepMarksWithNeighbours } from './punctuation'
import { readablePart } from './readable-part'
import { removeSourceControls } from './source-controls'
import { createSpan, flowClass, isAtomicRevealElement, readMarkup, textRunsBelow, WORD_CLASS } from './text-nodes'
import './styles/markup.css'

/** The whole of an authored text, without its controls and without an element for every glyph. */
export function compileCompletedDialogueFragment(text: string): DocumentFragment {
  const fragment = readMarkup(dialogueContentParser.parse(readablePart(text)))
  joinPartedWords(fragment)
  keepMarksWithNeighbours(fragment)
  removeSourceControls(fragment)
  wrapDialogueWordsForStableLayout(fragment)
  boxAnnotations(fragment)
  wrapCompletedDialogueInlineMotionGlyphs(fragment)
  return fragment
}

/** Gives words the spans they have while revealing, so that lines break in the same places in both forms. */
function wrapDialogueWordsForStableLayout(root: Node): void {
  const wordClass = WORD_CLASS + flowClass(root)
  for (const run of textRunsBelow(root, (node) => !isAtomicRevealElement(node))) {
    const words = segmentWords(run.data)
    if (!words.some(shouldKeepWordTogether)) continue
    run.replaceWith(
      ...words.map((word) => (shouldKeepWordTogether(word) ? createSpan(wordClass, word.segment) : word.segment)),
    )
  }
}

/** An annotation wider than its base would reach over the neighbouring text, which it cannot do while revealing. */
function boxAnnotations(fragment: DocumentFragment): void {
  for (const ruby of fragment.querySelectorAll('ruby')) {
    const box = createSpan('typewriter-annotated')
    ruby.replaceWith(box)
    box.append(ruby)
  }
}
