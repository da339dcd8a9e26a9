export const alternar = (lista: readonly string[], item: string): string[] =>
  lista.includes(item) ? lista.filter(i => i !== item) : [...lista, item]

export const sem = (lista: readonly string[], tirados: readonly string[]): string[] => {
  const fora = new Set(tirados)
  return lista.filter(i => !fora.has(i))
}
