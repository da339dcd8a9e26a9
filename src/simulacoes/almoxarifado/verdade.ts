/** O que mudou num lugar, e o que dele dizem os papéis: quem tira sem escrever muda só o primeiro. */
export interface Passo {
  em: number
  foi: number
  escrito: number
  /** Alguém contou depois: o que daqui em diante se escreva dele já lá está. */
  contado?: true
}

const emMilesimos = (quantidade: number) => Math.round(quantidade * 1000) / 1000

const somar = (passos: readonly Passo[], quanto: (passo: Passo) => number) =>
  emMilesimos(passos.reduce((soma, passo) => soma + quanto(passo), 0))

/** O que há em cada lugar (uma prateleira, as mãos de alguém), e o que dele se pode saber pelos papéis e pelas contagens. */
export function criarVerdade() {
  const lugares = new Map<string, Passo[]>()
  const passosDe = (lugar: string, ate = Number.POSITIVE_INFINITY) =>
    (lugares.get(lugar) ?? []).filter(({ em }) => em <= ate)
  const mover = (lugar: string, foi: number, escrito = foi, em = Date.now()): Passo => {
    const passo = { em, foi, escrito }
    lugares.set(lugar, [...passosDe(lugar), passo])
    return passo
  }
  return {
    mover,
    /** Chegou o papel que faltava, ou corrigiu-se o que estava errado. */
    escrever(passo: Passo) {
      if (!passo.contado) passo.escrito = passo.foi
    },
    ha: (lugar: string, ate?: number) => somar(passosDe(lugar, ate), ({ foi }) => foi),
    consta: (lugar: string) => somar(passosDe(lugar), ({ escrito }) => escrito),
    /** O que falta, ou sobra, na prateleira por conta do que ninguém escreveu. */
    porExplicar: (lugar: string, ate: number) => somar(passosDe(lugar, ate), ({ foi, escrito }) => foi - escrito),
    /** A contagem que se concluiu: passa a constar o que ela achou, ainda que se tenha contado mal. */
    contar(lugar: string, em: number, achado: number) {
      const engano = emMilesimos(achado - somar(passosDe(lugar, em), ({ foi }) => foi))
      for (const passo of passosDe(lugar, em)) Object.assign(passo, { escrito: passo.foi, contado: true })
      if (engano) mover(lugar, 0, engano, em)
    },
  }
}

export type Verdade = ReturnType<typeof criarVerdade>
