import type { ComponentProps } from 'react'
import { AuthoredCss, useCssScope } from '../text/authored-css'
import './button.css'

interface Props extends Omit<ComponentProps<'button'>, 'style' | 'className' | 'type'> {
  /** CSS laid over the default look, later texts over earlier ones. A faulty text spoils only itself. */
  style?: readonly (string | undefined)[]
}

export function UIButton({ style = [], ...button }: Props) {
  const { attributes, selector } = useCssScope()
  return (
    <>
      {[...new Set(style)].map((css) => css && <AuthoredCss key={css} selector={selector} css={css} />)}
      <button type="button" className="ui-button" {...attributes} {...button} />
    </>
  )
}
