/*
 * Draws the chosen entry of a glossary, or a notice when there is none, and below an entry a
 * button that calls an extension. The entry's values are masked for locked entries first and then
 * go either into the detail template or, where there is none, into a built-in layout. Texts of the
 * built-in layout come from the record itself, while its picture uses the fetchable form. The
 * button reads the entry directly, so it checks the lock again.
 */
import type { ReactNode } from 'react'
import { VisualUISmartTemplateProjection } from '../../projection/projection'
import { fadeColor } from '../../styles/fade-color'
import { visualUIGlossaryTemplateRole } from '../../templates/lists/glossary'
import { inkOn } from '../../templates/lists/glossary-colors'
import { materializeVisualUIGlossaryTemplateElement } from '../../templates/lists/materialize-glossary'
import { RecordImage } from '../record-list/record-image'
import { RoleText } from '../text/role-text'
import { keepTextsInBox } from '../text/text-in-box'
import { type GlossaryDesign, shownValues } from './design'
import type { GlossaryEntry } from './entries'

const BODY_ROLE = 'detail-body'
/**
 * Kept outside the component, so the projection receives the same set at each render.
 */
const BODY_ROLES: ReadonlySet<string> = new Set([BODY_ROLE])

interface Props {
  design: GlossaryDesign
  /** Absent when the chosen category shows nothing. */
  entry: GlossaryEntry | undefined
  /** The entry's place in the visible list, from 0. */
  index: number
}

export function EntryDetail({ design, entry, index }: Props) {
  // The entrance class is set only at runtime, so an editor or preview shows the entry without it.
  const { glossary, interactive } = design
  return (
    <div className={`vui-glossary-detail ${interactive ? 'vui-glossary-detail-entering' : ''}`}>
      {entry ? (
        <>
          <DetailContent design={design} entry={entry} index={index} />
          {glossary.actionTarget && <ActionButton design={design} entry={entry} />}
        </>
      ) : (
        <div className="vui-glossary-nothing">
          <RoleText of={design} textRole="empty" pale color="rgba(245,245,247,0.4)" text={glossary.emptyText} />
        </div>
      )}
    </div>
  )
}

function DetailContent({ design, entry, index }: Props & { entry: GlossaryEntry }) {
  // The open entry counts as selected and read whatever the list says, so a template part that
  // depends on these states has fixed values here.
  const values = { ...shownValues(design, entry), index, selected: true, unread: false }
  const template = design.templates.detail
  // The template replaces the built-in layout completely. Its headings are shrunk to fit their
  // boxes, while the body keeps its size and gets a scrolling wrapper, as its text may be far
  // longer than its box.
  if (template) {
    // Nowhere else could the player read the whole title.
    const shrinkHeading = keepTextsInBox(template, ['detail-category', 'detail-title', 'detail-subtitle'], 'shrink')
    return (
      <div className="vui-glossary-detail-content">
        <VisualUISmartTemplateProjection
          canvas={template.canvas}
          elements={template.elements.map((part) => materializeVisualUIGlossaryTemplateElement(part, values))}
          roleOf={visualUIGlossaryTemplateRole}
          renderTemplateElement={design.renderTemplateElement}
          interactiveRoles={BODY_ROLES}
          renderRole={(role, element, node) =>
            role === BODY_ROLE ? (
              <div className="vui-fill vui-glossary-scrolling-text">{node}</div>
            ) : (
              shrinkHeading(role, element, node)
            )
          }
        />
      </div>
    )
  }

  // Decides the order of the markup: a portrait picture comes before the text, in the other
  // layouts it follows.
  const isPortrait = design.glossary.detailLayout === 'portrait'
  const text = (
    <div className="vui-glossary-column">
      <DetailHeader design={design} values={values} />
      <div className="vui-glossary-detail-body">
        <RoleText of={design} textRole="detailBody" color={fadeColor(values.textColor, 0.88)} text={values.body} />
      </div>
    </div>
  )
  // Uses the fetchable image, not the record's own value. The fallback is for an image that cannot
  // be shown: portrait keeps its frame and puts a notice there, while the other layouts leave out
  // the frame when the image is empty and pass no fallback.
  const picture = (fallback: ReactNode) => (
    <div className="vui-glossary-picture">
      <RecordImage of={design} image={values.fetchable.image} fallback={fallback} />
    </div>
  )
  return (
    <div className={`vui-glossary-detail-content vui-glossary-detail-${design.glossary.detailLayout}`}>
      {isPortrait && picture(<div className="vui-fill vui-glossary-no-picture">NO IMAGE</div>)}
      {text}
      {!isPortrait && values.fetchable.image && picture(null)}
    </div>
  )
}

/**
 * An empty category or subtitle takes its whole wrapper with it, so no bare border or gap remains.
 * The title needs no such check, because the values give a no-break space for a blank one.
 */
function DetailHeader({ design, values }: { design: GlossaryDesign; values: ReturnType<typeof shownValues> }) {
  const { category, title, subtitle, accent, textColor } = values
  return (
    <>
      {category && (
        <div
          className="vui-glossary-category"
          style={{ borderColor: fadeColor(accent, 1 / 3), background: fadeColor(accent, 0.08) }}
        >
          <RoleText of={design} textRole="detailCategory" color={accent} text={category} />
        </div>
      )}
      <div className="vui-glossary-title">
        <RoleText of={design} textRole="detailTitle" color={textColor} text={title} />
      </div>
      {subtitle && (
        <div className="vui-glossary-subtitle">
          <RoleText of={design} textRole="detailSubtitle" color={fadeColor(textColor, 0.55)} text={subtitle} />
        </div>
      )}
      <div className="vui-glossary-line" />
    </>
  )
}

/**
 * Drawn only where the glossary names an action target, so the call always has one.
 */
function ActionButton({ design, entry }: { design: GlossaryDesign; entry: GlossaryEntry }) {
  const { glossary, services, accent, interactive } = design
  // Each of the three can block the action alone: a view that is not running, a locked entry, or
  // an enabling field that is not true. A disabled button fires no click, so the handler does not
  // repeat the check.
  const disabled = !interactive || !entry.unlocked || !entry.actionEnabled
  function run(): void {
    // The source is written last and wins if the configured parameter has the same name. With the
    // parameter "id", the value 7 and the source "ext:slot" this becomes
    // {"id":7,"__visualUIDataSource":"ext:slot"}; the number stays a number.
    const parameters = { [glossary.actionParamName]: entry.actionValue, __visualUIDataSource: entry.dataSource }
    services.dispatch({ type: 'ext.call', target: glossary.actionTarget, paramsJson: JSON.stringify(parameters) })
  }
  return (
    <button
      type="button"
      className="vui-glossary-action"
      disabled={disabled}
      onClick={run}
      style={{
        borderColor: fadeColor(accent, 0.6),
        boxShadow: disabled ? undefined : `0 8px 24px ${fadeColor(accent, 0.14)}`,
      }}
    >
      <RoleText of={design} textRole="action" color={inkOn(accent)} text={glossary.actionLabel} />
    </button>
  )
}
