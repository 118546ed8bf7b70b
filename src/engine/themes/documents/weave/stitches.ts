import { CURATED_SHELL_DESIGNS } from '../../data/curated-shell-designs'

const { accent } = CURATED_SHELL_DESIGNS.weave

export const STITCHES = `border-radius: 18px 8px; outline: 1px dashed ${accent}; outline-offset: -7px;`
export const NO_EFFECTS = 'box-shadow: none; text-shadow: none; filter: none; background-image: none;'

/** A dialog draws a panel of its own over the box that custom CSS styles. */
export const dialogCss = `
  ${NO_EFFECTS} ${STITCHES}
  & [data-visual-ui-smart] { ${STITCHES} border-radius: 18px 8px !important; }
`
