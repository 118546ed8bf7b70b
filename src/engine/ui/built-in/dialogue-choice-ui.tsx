import { focusEngineElement } from '@engine/application/input/focus'
import { hasCoarsePointer } from '@engine/base/coarse-pointer'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ChoiceV2Config } from '@engine/types/slot-styles'
import type { CustomSlotSystemApi } from '@engine/types/slots'
import type { ChoiceViewProps, UIObject, UIRenderResult } from '@engine/types/ui'
import { useLayoutEffect, useRef, useState } from 'react'
import { UIButton } from '../components/button'
import { ChoiceRichText } from '../components/choice-rich-text'
import { useEngine } from '../engine-context'
import { UIBase } from '../ui-base'
import { backgroundRules, resolveItemSpacing, resolvePairSize, textRules } from './slot-rules'
import { useSlotStyle } from './use-slot-style'
import './dialogue-choice-ui.css'

type Props = ChoiceViewProps & { context: UIObject }

const requestStyle = (slots: CustomSlotSystemApi) => slots.useChoiceSlotV2()

/** The last resort of a choice, when no screen serves the Choice slot. */
export class UIBuiltin_Choices extends UIBase<ChoiceViewProps> {
  render(): UIRenderResult<ChoiceViewProps> {
    return { component: UIDialogueChoice, props: this.data }
  }
}

function UIDialogueChoice(props: Props) {
  const style = useSlotStyle(requestStyle)
  return style ? <ChoiceList {...props} style={style} /> : null
}

function ChoiceList(props: Props & { style: ChoiceV2Config }) {
  const { id, choices, context, style } = props
  const engine = useEngine()
  const listRef = useRef<HTMLDivElement>(null)
  // To a player who taps, a focus ring would look like an answer already chosen.
  const [showsFocus, setShowsFocus] = useState(() => !hasCoarsePointer())
  // The container looked for something to focus before the style had arrived. With the draw: later, it would take the
  // focus back from a player who has moved it meanwhile.
  useLayoutEffect(() => {
    focusEngineElement(listRef.current?.querySelector<HTMLElement>('button[aria-disabled="false"]'))
  }, [])

  const viewport = engine.getUIViewport()
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  const { states } = style.appearance
  const { item, arrangement } = style.layout
  const itemSize = resolvePairSize(item.size, viewport)
  const spacing = resolveItemSpacing(item.spacing, viewport)
  const rulesOf = (valid: boolean) => [
    backgroundRules(states[valid ? 'default' : 'disabled'].background, viewport, (uri) => assets.getURL(uri)),
    textRules(states.default.text),
    states.default.text.extra_css,
  ]

  const select = (choice: { text: string }, position: number) => {
    if (!context.isActive()) return
    props.onChoiceSelected?.(id, choice, position)
    if (context.isActive()) context.close()
  }

  return (
    <div
      ref={listRef}
      className="choice-container"
      data-shows-focus={showsFocus}
      style={{ display: arrangement.centering ? 'flex' : 'block' }}
    >
      {choices.map((choice, position) => {
        const valid = props.isItemValid?.(id, choice, position) ?? true
        const marginBottom = position < choices.length - 1 ? spacing : undefined
        const box = { width: itemSize.width, minHeight: itemSize.height, marginBottom }
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and two options may read the same
          <div key={position} className="choice-item" style={box}>
            <UIButton
              style={rulesOf(valid)}
              aria-disabled={!valid}
              onKeyUp={() => setShowsFocus(true)}
              onClick={valid ? () => select(choice, position) : undefined}
            >
              <ChoiceRichText text={choice.text} />
            </UIButton>
          </div>
        )
      })}
    </div>
  )
}
