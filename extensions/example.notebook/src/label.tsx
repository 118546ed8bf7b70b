/*
 * Shows a character's name on a rounded strip that follows the character on the stage. The
 * extension passes the character id from its settings to the view, which asks the extension
 * context for the placement and the name, and draws nothing while there is no visible placement.
 */
import { Extension, extension, settings, useExtensionContext } from '@qev-studio/sdk'
import type { CSSProperties } from 'react'

const LABEL_STYLE: CSSProperties = {
  position: 'absolute',
  translate: '-50% -50%',
  padding: '6px 24px',
  borderRadius: 24,
  background: '#f6efdd',
  color: '#3b3024',
  fontSize: 30,
  whiteSpace: 'nowrap',
}

/** A name over a character's head. A chapter shows it as "example.notebook/label", with `interactable` "false". */
@extension({ id: 'label', label: 'Name label' })
export class Label extends Extension {
  static override settings = settings((field) => ({ character: field.character('Follows') }))

  override render() {
    return { component: NameLabel, props: { characterId: String(this.context.settings.get('character') ?? '') } }
  }
}

function NameLabel({ characterId }: { characterId: string }) {
  const { character } = useExtensionContext()
  const placement = character.useStagePlacement(characterId)
  if (!placement?.visible) return null
  const { localBounds, transform, opacity } = placement
  // The placement names its translation tx and ty, while DOMMatrix reads e and f. The point is the
  // top centre of the bounds.
  const { x, y } = DOMMatrix.fromMatrix({ ...transform, e: transform.tx, f: transform.ty }).transformPoint({
    x: localBounds.x + localBounds.width / 2,
    y: localBounds.y,
  })
  return (
    <div style={{ ...LABEL_STYLE, left: x, top: y, opacity }} data-studio-user-content="">
      {character.get(characterId)?.name}
    </div>
  )
}
