/** Os números que descrevem um rosto: `Float32Array` ao sair do motor, lista simples quando guardados. */
export type Descritor = ArrayLike<number>

export const TAMANHO_DO_DESCRITOR = 128

export const ehDescritor = (valor: unknown): valor is number[] =>
  Array.isArray(valor) && valor.length === TAMANHO_DO_DESCRITOR && valor.every(Number.isFinite)

export function faceDistance(a: Descritor, b: Descritor): number {
  const n = Math.min(a.length, b.length)
  let soma = 0
  for (let i = 0; i < n; i++) {
    const diferenca = a[i]! - b[i]!
    soma += diferenca * diferenca
  }
  return Math.sqrt(soma)
}

/** Com quatro casas, o rosto ocupa 1 kB em vez de 2,6 e a distância erra em 0,0004. */
export const descritorParaGravar = (descritor: Descritor): number[] =>
  Array.from(descritor, valor => Math.round(valor * 10_000) / 10_000 || 0)

export const emTresCasas = (medida: number): number => Math.round(medida * 1000) / 1000
