/** A label with pointed ends, and a hairline just inside its edge. */
function ribbonCss(hairlineColor: string): string {
  const outline = 'polygon(7% 0, 93% 0, 100% 50%, 93% 100%, 7% 100%, 0 50%)'
  return [
    `overflow: hidden; clip-path: ${outline}; transition: filter 180ms ease;`,
    `&::before { content: ""; position: absolute; inset: 6px 9%; border-block: 1px solid ${hairlineColor}; pointer-events: none; }`,
    '&:hover { filter: brightness(1.06) saturate(1.1); }',
    // The clip path would cut off a focus ring outside the button.
    '&:focus-visible { outline: 2px solid currentColor; outline-offset: -12px; }',
  ].join(' ')
}

/** The custom CSS of the close, cancel and confirm buttons of spring-book input dialogs and message boxes. */
export const SPRING_BOOK_CLOSE_CSS =
  'transition: border-color 180ms ease, color 180ms ease; &:hover, &:focus-visible { color: #ef7f70 !important; }'
export const SPRING_BOOK_CANCEL_CSS = ribbonCss('rgba(94,118,146,.62)')
export const SPRING_BOOK_CONFIRM_CSS = ribbonCss('rgba(255,250,244,.72)')

const OLDER_RIBBON = 'clip-path: polygon(7% 0, 93% 0, 100% 50%, 93% 100%, 7% 100%, 0 50%);'

function olderRibbonCss(extra: string) {
  return {
    cancel: `${OLDER_RIBBON} ${extra}filter: drop-shadow(0 0 4px rgba(94,132,183,.52)) drop-shadow(0 5px 10px rgba(83,103,117,.15));`,
    confirm: `${OLDER_RIBBON} ${extra}filter: drop-shadow(0 0 4px rgba(231,124,105,.42)) drop-shadow(0 10px 18px rgba(183,102,91,.2));`,
  }
}

const TURNING_CLOSE_CSS =
  'transition: border-color 180ms ease, color 180ms ease, transform 260ms ease; &:hover { border-color: #e77c69; color: #e77c69; transform: rotate(90deg); }'

/**
 * Button CSS by the schema that stored it, for the upgrade to recognise. Only the second message generation and the
 * close button of the fifth are known to the letter. The other texts stand in for lost ones: a stored button whose
 * text matches none of them keeps its look.
 */
export const OLDER_SPRING_BOOK_CSS = {
  message2: olderRibbonCss(''),
  message3: olderRibbonCss('box-sizing: border-box; '),
  message4: olderRibbonCss('overflow: hidden; '),
  message5: { ...olderRibbonCss('overflow: hidden; border: 0; '), close: TURNING_CLOSE_CSS },
  message6: { close: TURNING_CLOSE_CSS },
  input8: olderRibbonCss('overflow: hidden; border: 0; '),
  input9: { ...olderRibbonCss('overflow: hidden; transition: filter 180ms ease; '), close: TURNING_CLOSE_CSS },
}
