const INICIOS = [
  ['image/jpeg', [0xff, 0xd8, 0xff]],
  ['image/png', [0x89, 0x50, 0x4e, 0x47]],
  ['application/pdf', [0x25, 0x50, 0x44, 0x46]],
] as const

/** Pelos primeiros bytes: o nome do arquivo diz o que quiser. Nulo, se não é foto nem PDF. */
export const tipoPelosBytes = (bytes: Uint8Array): (typeof INICIOS)[number][0] | null =>
  INICIOS.find(([, inicio]) => inicio.every((byte, i) => bytes[i] === byte))?.[0] ?? null
