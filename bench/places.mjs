import { fileURLToPath } from 'node:url'

/** A build of its own, so that measuring neither needs nor disturbs the one in dist. */
export const BENCH_PLAYER = fileURLToPath(new URL('../.bench/player', import.meta.url))
export const PLAYER_WITHOUT_ADD_ONS = fileURLToPath(new URL('../.bench/player-without-add-ons', import.meta.url))
/** A page that makes the canvases of a game and nothing else. */
export const BARE_CANVASES = fileURLToPath(new URL('../.bench/bare-canvases', import.meta.url))
export const LAST_RUN = fileURLToPath(new URL('../.bench/last.json', import.meta.url))
