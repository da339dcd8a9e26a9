/** Números ao acaso que saem iguais para a mesma semente, em qualquer máquina. */
export function criarSorteio(semente: string) {
  let estado = 2_166_136_261
  for (const letra of semente) estado = Math.imul(estado ^ letra.charCodeAt(0), 16_777_619)
  const numero = (): number => {
    estado = (estado + 0x6d2b79f5) | 0
    let t = Math.imul(estado ^ (estado >>> 15), 1 | estado)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    // The unsigned shift and the division by 2 to the 32nd keep the result from 0 up to, but not
    // including, 1.
    return ((t ^ (t >>> 14)) >>> 0) / 4_294_967_296
  }
  // Both ends can come out: inteiro(0, 9) gives ten possible values.
  const inteiro = (de: number, ate: number): number => de + Math.floor(numero() * (ate - de + 1))
  return {
    inteiro,
    chance: (probabilidade: number): boolean => numero() < probabilidade,
    // An empty list gives undefined, despite the type.
    um: <T>(lista: readonly T[]): T => lista[inteiro(0, lista.length - 1)]!,
    digitos: (quantos: number): string => Array.from({ length: quantos }, () => inteiro(0, 9)).join(''),
  }
}

export type Sorteio = ReturnType<typeof criarSorteio>
