/*
 * Moves stored spring-book buttons from the CSS of an older generation to the current one. Each
 * row of the table names a container kind, the schema below which it applies and the old text for
 * each role. A button qualifies only if its stored text equals the old text exactly, so edited CSS
 * stays as it is.
 */
import { ownValue } from '@engine/base/records'
import { OLDER_SPRING_BOOK_CSS } from '../trees/spring-book-css'
import { adoptValues, matchRoles, type Upgrade } from './step'

interface OlderButtonCss {
  kind: 'input-content' | 'message-content'
  /**
   * Exclusive bound: 9 covers stored schemas up to 8.
   */
  belowSchema: number
  cssByRole: Readonly<Record<string, string>>
  /** This generation also stored the current text with a rule that suppressed the border. */
  suppressedBorder?: true
}

const { input8, input9, message5, message6 } = OLDER_SPRING_BOOK_CSS

/**
 * Rows overlap on purpose: an input container of schema 8 is tested against both input rows, one
 * of schema 9 only against the later one.
 */
const OLDER_BUTTON_CSS: readonly OlderButtonCss[] = [
  {
    kind: 'input-content',
    belowSchema: 9,
    cssByRole: { 'input-cancel': input8.cancel, 'input-confirm': input8.confirm },
    suppressedBorder: true,
  },
  {
    kind: 'message-content',
    belowSchema: 6,
    cssByRole: { 'message-cancel': message5.cancel, 'message-confirm': message5.confirm },
    suppressedBorder: true,
  },
  {
    kind: 'input-content',
    belowSchema: 10,
    cssByRole: { 'input-close': input9.close, 'input-cancel': input9.cancel, 'input-confirm': input9.confirm },
  },
  { kind: 'message-content', belowSchema: 7, cssByRole: { 'message-close': message6.close } },
]

/**
 * `$&` puts the matched text back, so `overflow: hidden; clip-path` becomes `overflow: hidden;
 * border: 0 !important; clip-path`. Only the first occurrence changes.
 */
function withSuppressedBorder(css: unknown): string | undefined {
  return typeof css === 'string' ? css.replace('overflow: hidden; ', '$&border: 0 !important; ') : undefined
}

/** Spring-book buttons whose CSS is still an older generation's take the current CSS and its hover border. */
export function upgradeSpringBookButtonCss(upgrade: Upgrade): void {
  if (upgrade.from !== 'spring-book') return
  for (const { kind, belowSchema, cssByRole, suppressedBorder } of OLDER_BUTTON_CSS) {
    if (kind !== upgrade.definition.kind || upgrade.storedSchema >= belowSchema) continue
    for (const { child, role, target } of matchRoles(upgrade)) {
      const older = ownValue(cssByRole, role)
      const stored = child.style?.customCss
      // A button without stored CSS must stop here, or an undefined target text would compare
      // equal to it in the next test.
      if (older === undefined || stored === undefined) continue
      if (stored !== older && !(suppressedBorder && stored === withSuppressedBorder(target.style.customCss))) continue
      adoptValues(child, target, 'style', ['customCss'])
      // Only hover keys that the target really has are passed on.
      adoptValues(
        child,
        target,
        'props',
        ['hoverBorderColor', 'hoverBorderWidth'].filter((key) => key in target.props),
      )
    }
  }
}
