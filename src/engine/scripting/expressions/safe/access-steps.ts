import type { CallExpression, Expression, MemberExpression, ObjectExpression } from '../parser'
import { describeBuiltin } from './builtin'
import { SAFE_GLOBALS } from './globals'
import {
  ALLOWED_METHOD_NAMES,
  assertReadable,
  checkMemberName,
  FORBIDDEN_MEMBER_NAMES,
  hasMember,
  readMember,
  refuseHostFunction,
  resolveMethod,
} from './members'
import { toText } from './operators'
import { SHORT_CIRCUIT, type Step, type StepCompiler } from './step'
import { UnsafeExpressionError } from './unsafe-expression-error'

export function compileMember(node: MemberExpression, compiler: StepCompiler): Step {
  const object = compiler.compile(node.object)
  const name = compileName(node.property, node.computed, compiler)
  const { optional } = node
  return (context) => {
    const owner = object(context)
    return endsChain(owner, optional) ? SHORT_CIRCUIT : readMember(owner, name(context))
  }
}

export function compileRecord(node: ObjectExpression, compiler: StepCompiler): Step {
  const entries: { key: Step<string>; value: Step }[] = []
  for (const property of node.properties) {
    if (property.type === 'SpreadElement') compiler.refuse('syntax', '...')
    else if (property.kind !== 'init' || property.method) compiler.refuse('function', 'method')
    else {
      const key = property.computed
        ? compileComputedName(property.key, compiler)
        : compileName(property.key, false, compiler)
      entries.push({ key, value: compiler.compile(property.value) })
    }
  }
  return (context) => Object.fromEntries(entries.map(({ key, value }) => [key(context), value(context)]))
}

export function compileCall(node: CallExpression, compiler: StepCompiler): Step {
  const { callee } = node
  if (callee.type === 'MemberExpression') return compileMethodCall(node, callee, compiler)
  if (callee.type === 'Identifier') {
    return callee.name === compiler.readHelper
      ? compileVariableRead(node, compiler)
      : compileFunctionCall(node, callee.name, compiler)
  }
  compiler.compile(callee)
  compileArguments(node, compiler)
  return compiler.refuse('call', '()')
}

function compileVariableRead(node: CallExpression, compiler: StepCompiler): Step {
  const [name, ...surplus] = node.arguments.map((argument) => compiler.compile(argument))
  if (!name || surplus.length > 0 || node.optional) return compiler.refuse('syntax', 'var()')
  return (context) => {
    const variableName = toText(name(context))
    return refuseHostFunction(context.read(variableName), variableName)
  }
}

function compileFunctionCall(node: CallExpression, name: string, compiler: StepCompiler): Step {
  if (isNeverCallable(name, compiler)) compiler.refuse('call', `${name}()`)
  const callee = compiler.compile(node.callee)
  const args = compileArguments(node, compiler)
  const { optional } = node
  return (context) => {
    const target = callee(context)
    if (endsChain(target, optional)) return SHORT_CIRCUIT
    const values = args(context)
    const invoke = describeBuiltin(target)?.invoke
    if (!invoke) throw new TypeError(`${name} is not a function`)
    return invoke(values)
  }
}

function isNeverCallable(name: string, compiler: StepCompiler): boolean {
  const parameter = compiler.parameterNamed(name)
  if (parameter) return parameter.fallbackGlobalName === undefined
  return SAFE_GLOBALS.has(name) && !describeBuiltin(SAFE_GLOBALS.get(name))?.invoke
}

function compileMethodCall(node: CallExpression, callee: MemberExpression, compiler: StepCompiler): Step {
  const object = compiler.compile(callee.object)
  const methodName = compileName(callee.property, callee.computed, compiler)
  const known = knownName(callee.property, callee.computed)
  if (known !== undefined && !FORBIDDEN_MEMBER_NAMES.has(known) && !ALLOWED_METHOD_NAMES.has(known)) {
    compiler.refuse('call', `.${known}()`)
  }
  const args = compileArguments(node, compiler)
  const isOptionalAccess = callee.optional
  const isOptionalCall = node.optional
  return (context) => {
    const receiver = object(context)
    if (endsChain(receiver, isOptionalAccess)) return SHORT_CIRCUIT
    const name = methodName(context)
    assertReadable(receiver, name)
    const method = resolveMethod(receiver, name)
    if (method) return method(args(context))
    if (isOptionalCall && !hasMember(receiver, name)) return SHORT_CIRCUIT
    throw new UnsafeExpressionError([{ code: 'call', detail: `.${name}()` }])
  }
}

function compileArguments(node: CallExpression, compiler: StepCompiler): Step<unknown[]> {
  const steps = node.arguments.map((argument) => compiler.compile(argument))
  return (context) => steps.map((step) => step(context))
}

function endsChain(value: unknown, optional: boolean): boolean {
  return value === SHORT_CIRCUIT || (optional && value == null)
}

function compileName(key: MemberExpression['property'], computed: boolean, compiler: StepCompiler): Step<string> {
  if (key.type === 'PrivateIdentifier') return compiler.refuse('syntax', '#private')
  const name = knownName(key, computed)
  if (name === undefined) return compileComputedName(key, compiler)
  return FORBIDDEN_MEMBER_NAMES.has(name) ? compiler.refuse('member', `.${name}`) : () => name
}

function compileComputedName(key: Expression, compiler: StepCompiler): Step<string> {
  const step = compiler.compile(key)
  // Converted once: the text that was checked is the text that is used.
  return (context) => checkMemberName(toText(step(context)))
}

function knownName(key: MemberExpression['property'], computed: boolean): string | undefined {
  if (key.type === 'Identifier' && !computed) return key.name
  return key.type === 'Literal' && !key.regex ? String(key.value) : undefined
}
