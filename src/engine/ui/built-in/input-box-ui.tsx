import { createLogger } from '@engine/base/log'
import type { SlotTextStyleV2 } from '@engine/types/slot-styles'
import type { CustomSlotSystemApi } from '@engine/types/slots'
import type { InputBoxContext, UIRenderResult } from '@engine/types/ui'
import { type CSSProperties, useRef, useState } from 'react'
import { shadowsToCssString } from '../text/text-shadow'
import { USER_CONTENT } from '../text/user-content'
import { UIBase } from '../ui-base'
import { Card, CardButton, CardField } from './card'
import { useSlotStyle } from './use-slot-style'

const log = createLogger('[UI系统]')

interface Props {
  inputBoxContext: InputBoxContext
}

const requestStyle = (slots: CustomSlotSystemApi) => slots.useInputBoxSlotV2()

/** The view of an input block that names no variable. */
export class UIBultin_InputBox extends UIBase<Props> {
  render(): UIRenderResult<Props> {
    return { component: UIInputBox, props: this.data }
  }
}

function UIInputBox({ inputBoxContext: input }: Props) {
  const [text, setText] = useState(input.default_value)
  const [refusal, setRefusal] = useState(input.errorMessage)
  const isSubmitting = useRef(false)
  const style = useSlotStyle(requestStyle)
  if (!style) return null

  const edit = (value: string) => {
    setText(value)
    setRefusal('')
    input.setValue(value)
  }

  const submit = async () => {
    if (isSubmitting.current || !input.onInputValidated()) return
    isSubmitting.current = true
    await input.onInputSubmitted().catch((error) => log.error('提交输入失败:', error))
    isSubmitting.current = false
    setRefusal(input.errorMessage)
  }

  const { title, description, input: field, button } = style.appearance
  const fieldStyle = { ...paint(field.states.default.text), '--card-placeholder': field.placeholder.color }
  return (
    <Card title={input.title} titleStyle={{ fontSize: title.text.font_size }} data-qev-input-dialog="">
      <p
        className="built-in-card-description"
        style={{ ...paint(description.text), lineHeight: description.text.line_height }}
        {...USER_CONTENT}
      >
        {input.description}
      </p>
      <CardField
        value={text}
        placeholder={input.placeholder}
        aria-label={input.title}
        style={fieldStyle}
        refusal={refusal}
        onEdit={edit}
        onSubmit={submit}
      />
      <CardButton
        disabled={!input.onInputValidated()}
        style={{ ...paint(button.states.default.text), color: undefined }}
        onClick={submit}
        {...(input.buttonText ? USER_CONTENT : null)}
      >
        {input.buttonText || '确定'}
      </CardButton>
    </Card>
  )
}

function paint({ font_size, color, shadows }: SlotTextStyleV2): CSSProperties {
  return { fontSize: font_size, color, textShadow: shadowsToCssString(shadows) }
}
