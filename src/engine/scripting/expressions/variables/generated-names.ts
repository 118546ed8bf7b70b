const READ_HELPER = '__wtrReadVariable'
const VALUE_PARAMETER = '__wtrConditionValue'
const GLOBAL_PARAMETER = '__wtrConditionGlobal'

export interface ParameterBinding {
  /** The identifier in the rewritten text. */
  parameter: string
  variableName: string
  fallbackGlobalName?: string
}

/** Hands out the identifiers through which one text reads its variables, none of which occurs in that text. */
export class GeneratedNames {
  readonly readHelper: string
  private readonly variables = new Set<string>()
  private readonly values = new Map<string, string>()
  private readonly globals = new Map<string, string>()
  private readonly bare = new Set<string>()

  constructor(private readonly text: string) {
    let name = READ_HELPER
    for (let suffix = 1; text.includes(name); suffix++) name = READ_HELPER + suffix
    this.readHelper = name
  }

  /** In order of first appearance. */
  get variableNames(): string[] {
    return [...this.variables]
  }

  get parameterBindings(): ParameterBinding[] {
    return [
      ...[...this.values].map(([variableName, parameter]) => ({ parameter, variableName })),
      ...[...this.globals].map(([name, parameter]) => ({ parameter, variableName: name, fallbackGlobalName: name })),
      ...[...this.bare].map((name) => ({ parameter: name, variableName: name })),
    ]
  }

  noteRead(variableName: string): void {
    this.variables.add(variableName)
  }

  readCall(variableName: string): string {
    this.noteRead(variableName)
    return `${this.readHelper}(${JSON.stringify(variableName)})`
  }

  valueParameter(variableName: string): string {
    return this.parameter(this.values, VALUE_PARAMETER, variableName)
  }

  /** The variable of that name while it holds a value, else the safe global. */
  globalParameter(name: string): string {
    return this.parameter(this.globals, GLOBAL_PARAMETER, name)
  }

  bareParameter(variableName: string): string {
    this.noteRead(variableName)
    this.bare.add(variableName)
    return variableName
  }

  private parameter(made: Map<string, string>, prefix: string, variableName: string): string {
    const known = made.get(variableName)
    if (known) return known
    let name = prefix + made.size
    while (this.text.includes(name)) name += '_'
    made.set(variableName, name)
    this.noteRead(variableName)
    return name
  }
}
