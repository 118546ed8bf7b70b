// The renderer library reads the user agent while it is imported, and Node has a `navigator` only from version 21 on.
if (!('navigator' in globalThis)) Reflect.set(globalThis, 'navigator', { userAgent: 'node' })
