export interface Medida {
  nome: string
  /** O que se mede dividido pelo que serve de régua, na mesma máquina e no mesmo minuto. */
  valor: number
  limite: number
  unidade?: string
}

/** As primeiras voltas só aquecem. */
export const AQUECIMENTO = 2

export const mediana = (tempos: number[]): number => [...tempos].sort((a, b) => a - b)[Math.floor(tempos.length / 2)]!

async function cronometrar(corpo: () => Promise<unknown>): Promise<number> {
  const inicio = performance.now()
  await corpo()
  return performance.now() - inicio
}

/** Os dois lados se alternam: o que a máquina fizer no meio do caminho pesa igual sobre os dois. */
export async function comparar(
  vezes: number,
  medido: () => Promise<unknown>,
  regua: () => Promise<unknown>,
): Promise<number> {
  const tempos: [number[], number[]] = [[], []]
  for (let i = -AQUECIMENTO; i < vezes; i++) {
    const [a, b] = [await cronometrar(medido), await cronometrar(regua)]
    if (i < 0) continue
    tempos[0].push(a)
    tempos[1].push(b)
  }
  return mediana(tempos[0]) / mediana(tempos[1])
}
