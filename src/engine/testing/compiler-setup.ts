import { segmentCompiler } from '../scripting/compiler/needed-code'
import { expressionLanguage } from '../scripting/expressions/language'

// Tests compile blocks at once, without the wait that goes before it in a game.
await Promise.all([expressionLanguage.fetch(), segmentCompiler.fetch()])
