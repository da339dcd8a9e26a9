const MINUTO = 60_000
const DIA = 24 * 60 * MINUTO

export interface LimitesDaInatividade {
  avisaEmMs: number
  saiEmMs: number
}

type Aparelho = 'compartilhado' | 'pessoal'
const aparelhoDe = (compartilhado: boolean): Aparelho => (compartilhado ? 'compartilhado' : 'pessoal')

/** No telefone da própria pessoa não há a quem avisar: um mês sem abrir o portal já é outra história. */
const LIMITES: Record<Aparelho, LimitesDaInatividade> = {
  compartilhado: { avisaEmMs: 4 * MINUTO, saiEmMs: 5 * MINUTO },
  pessoal: { avisaEmMs: 30 * DIA, saiEmMs: 30 * DIA },
}
export const limitesDoAparelho = (compartilhado: boolean): LimitesDaInatividade => LIMITES[aparelhoDe(compartilhado)]

export type VereditoDaInatividade = 'segue' | 'avisa' | 'sai'

export const vereditoDaInatividade = (
  paradoMs: number,
  { avisaEmMs, saiEmMs }: LimitesDaInatividade,
): VereditoDaInatividade => (paradoMs >= saiEmMs ? 'sai' : paradoMs >= avisaEmMs ? 'avisa' : 'segue')

const chave = (compartilhado: boolean) => `portal:atividade:${aparelhoDe(compartilhado)}`

/** A última vez em que alguém mexeu no portal, nesta aba ou noutra; 0 sem marca que sirva. */
export function ultimaMarca(compartilhado: boolean): number {
  try {
    const marca = Number(localStorage.getItem(chave(compartilhado)))
    // No futuro, foi o relógio do aparelho que mudou.
    return marca > 0 && marca <= Date.now() ? marca : 0
  } catch {
    return 0
  }
}

export function marcarAtividade(compartilhado: boolean): void {
  try {
    localStorage.setItem(chave(compartilhado), String(Date.now()))
  } catch {
    // Sem onde guardar, vale o que a página lembra.
  }
}

const GRACA_MS = 15 * MINUTO
let gracaAte = 0

/** Quem abriu uma página de fora, para assinar um documento, não está parado enquanto está nela. */
export const darGraca = (): void => {
  gracaAte = Date.now() + GRACA_MS
}
export const gracaDaInatividade = (): number => gracaAte
export const gastarGraca = (): void => {
  gracaAte = 0
}
