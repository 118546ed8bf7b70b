import { fetchAllCode } from '../scripting/compiler/needed-code'

// Tests compile blocks at once, without the wait that goes before it in a game.
await fetchAllCode()
