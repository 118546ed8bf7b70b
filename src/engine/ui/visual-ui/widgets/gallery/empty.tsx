import { readText } from '@engine/content/read'
import { usePageLook } from '../../contexts'
import { RoleText } from '../text/role-text'
import type { ControlProps } from '../widget'
import { usesShellCardColors } from './shell-card-colors'
import './gallery.css'

interface Props {
  /** The gallery, which may paint the roles "empty" and "emptyMark". */
  of: ControlProps
  text: string
  /** The corner radius of the gallery's cards. */
  radius: number
}

/** Shown in place of a gallery without entries. */
export function GalleryEmpty({ of, text, radius }: Props) {
  const look = usePageLook()
  const color = look.isDark ? undefined : 'rgba(71,90,101,0.72)'
  const { style } = of.el
  // Such a theme may have a light ground, on which the pale colour cannot be read.
  const textColor = (usesShellCardColors(style, look) && readText(style?.color)) || 'rgba(218,222,207,0.48)'
  return (
    <div className="vui-gallery-empty" style={{ borderRadius: radius, color }}>
      <RoleText of={of} textRole="emptyMark" color="rgba(227,166,75,0.55)" text="⌁" style={{ fontSize: 22 }} />
      <RoleText of={of} textRole="empty" pale color={textColor} text={text} />
    </div>
  )
}
