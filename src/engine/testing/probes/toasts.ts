/** The notices on the page, each with its glyph. */
export const shownToasts = () => [...document.querySelectorAll('.qev-toast')].map(({ textContent }) => textContent)
