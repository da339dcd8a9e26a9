/** `getRandomValues` existe também fora de HTTPS, ao contrário de `randomUUID`. */
export const hexadecimalAoAcaso = (bytes: number): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(bytes)), byte => byte.toString(16).padStart(2, '0')).join('')
