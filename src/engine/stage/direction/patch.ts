/** A copy of the record in which each of `fields` takes the patch's value, if the patch has one. */
export function applyPatch<State extends object>(
  state: State,
  patch: NoInfer<Partial<State>>,
  fields: readonly (keyof State)[],
): State {
  const patched = { ...state }
  for (const field of fields) {
    const value = patch[field]
    if (value !== undefined) patched[field] = value
  }
  return patched
}
