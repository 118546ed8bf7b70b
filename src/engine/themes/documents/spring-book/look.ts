/** For the round close button of a page. */
export const CLOSE_CSS =
  'font-weight: 200; transition: border-color 180ms ease, color 180ms ease, transform 260ms ease; &:hover { border-color: #e77c69; color: #e77c69; transform: rotate(90deg); }'
