/*
 * Draws the button that marks one place on the map, with a label for what waits there. The visit
 * decides between cast portraits, an event tag and a plain icon, while the studio has its own icon
 * and wording. An unavailable pin is only marked with `aria-disabled`, so it still receives
 * clicks.
 */
import type { TownRole } from '../data/records'
import type { TownVisit } from '../schedule/records'
import { STUDIO, type TownPlace } from '../schedule/tables'

const HOUSE = 'm3 11 9-7 9 7M6 10v10h12V10m-8 10v-5h4v5'
const STAR = 'M12 5q1 6 7 7-6 1-7 7-1-6-7-7 6-1 7-7Z'

interface TownPinProps {
  place: TownPlace
  name: string
  visit?: TownVisit
  角色: readonly TownRole[]
  isHighlighted: boolean
  isAvailable: boolean
}

/** `MapGestures` hears its clicks. */
export function TownPin({ place, name, visit, 角色, isHighlighted, isAvailable }: TownPinProps) {
  const isStudio = place.id === STUDIO.id
  const hasStory = visit !== undefined && !visit.emptyVisit
  // Filtering the roles keeps their order and drops cast members who have no role. An empty result
  // brings back the icon.
  const cast = hasStory ? 角色.filter(({ id }) => visit.story?.cast.includes(id)) : []
  // Percentages become offsets from the map's centre: 50 gives 0 and 25 gives -0.25. The undefined
  // `left` gives the object one property that TypeScript knows from the style type; with custom
  // properties alone it would be rejected.
  const position = { left: undefined, '--fwk-pin-x': place.x / 100 - 0.5, '--fwk-pin-y': place.y / 100 - 0.5 }
  return (
    <button
      type="button"
      className="fwk-map-pin"
      style={position}
      data-place={place.id}
      data-highlighted={isHighlighted}
      aria-disabled={!isAvailable}
      aria-label={isStudio ? `回工作室 · ${name}` : describeVisit(name, visit, cast)}
      data-studio-user-content-aria-label=""
    >
      <span className="fwk-pin-head">
        {cast.map(({ id, 头像 }) => (
          <img key={id} src={头像} alt="" draggable={false} />
        ))}
        {cast.length === 0 && (
          <svg viewBox="0 0 24 24" aria-hidden>
            <path d={isStudio ? HOUSE : STAR} />
          </svg>
        )}
      </span>
      {isStudio && <span className="fwk-pin-owner">我的工作室</span>}
      {hasStory && <span className="fwk-pin-owner">今日事件</span>}
      <span className="fwk-pin-name" data-custom-name={name !== place.name} data-studio-user-content="">
        {name}
      </span>
    </button>
  )
}

function describeVisit(name: string, visit: TownVisit | undefined, cast: readonly TownRole[]): string {
  // No visit leaves the bare name, which is also what the editor's preview shows.
  if (!visit) return name
  if (visit.emptyVisit) return `${name} · 可前往看看`
  return [name, '今日事件', ...cast.map(({ 名称 }) => 名称)].join(' · ')
}
