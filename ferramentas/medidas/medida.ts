export interface Medida {
  nome: string
  /** O que se mede dividido pelo que serve de régua, na mesma máquina e no mesmo minuto. */
  valor: number
  limite: number
  /** De um limite que se sabe não ser cumprido: o que o impede, dito ao lado do número. */
  porQuePassa?: string
}

/** O que um `*.medida.ts` exporta como `medir`. */
export type Medir = () => Promise<Medida | Medida[]>

/** As primeiras voltas só aquecem. */
export const AQUECIMENTO = 2

export const mediana = (tempos: number[]): number => [...tempos].sort((a, b) => a - b)[Math.floor(tempos.length / 2)]!

export async function cronometrar(corpo: () => unknown): Promise<number> {
  const inicio = performance.now()
  await corpo()
  return performance.now() - inicio
}

/**
 * Os dois lados se alternam: o que a máquina fizer no meio do caminho pesa igual sobre os dois. `escoar` espera, fora do
 * cronômetro, o que um lado deixou por fazer e cairia no tempo do outro.
 */
export async function comparar(
  vezes: number,
  medido: () => unknown,
  regua: () => unknown,
  escoar?: () => unknown,
): Promise<number> {
  const tempos: [number[], number[]] = [[], []]
  for (let i = -AQUECIMENTO; i < vezes; i++) {
    for (const [lado, corpo] of [medido, regua].entries()) {
      const tempo = await cronometrar(corpo)
      if (i >= 0) tempos[lado]!.push(tempo)
      await escoar?.()
    }
  }
  return mediana(tempos[0]) / mediana(tempos[1])
}
