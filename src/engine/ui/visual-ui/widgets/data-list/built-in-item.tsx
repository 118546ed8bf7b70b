// An item of a list whose template has no elements.
import { RecordImage } from '../record-list/record-image'
import { RoleText } from '../text/role-text'
import type { DataListDesign } from './design'

const TITLE_COLOR = 'rgba(245,245,247,0.9)'
const SUBTITLE_COLOR = 'rgba(245,245,247,0.5)'

interface Props {
  design: DataListDesign
  title: string
  subtitle: string
  image: string
}

/**
 * The row layout leaves the image out; the others keep its box and give `RecordImage` a
 * placeholder as fallback. Whether the subtitle line exists depends on the list's `subtitleField`,
 * not on this item's text, so items with an empty subtitle still line up with their neighbours.
 */
export function BuiltInItem({ design, title, subtitle, image }: Props) {
  const { layout, subtitleField } = design.list
  // A blank keeps the height of the line.
  const line = (text: string) => text || '\u00a0'
  // `line` turns an empty title into a non-breaking space, since an empty text would let the line
  // collapse.
  return (
    <div className={`vui-fill vui-data-list-${layout}`}>
      {layout !== 'row' && (
        <div className="vui-data-list-image">
          <RecordImage of={design} image={image} fallback={<div className="vui-fill vui-data-list-no-image" />} />
        </div>
      )}
      <div className="vui-data-list-text">
        <RoleText of={design} textRole="title" pale color={TITLE_COLOR} text={line(title)} />
        {subtitleField && (
          <div className="vui-data-list-subtitle">
            <RoleText of={design} textRole="subtitle" pale color={SUBTITLE_COLOR} text={line(subtitle)} />
          </div>
        )}
      </div>
    </div>
  )
}
