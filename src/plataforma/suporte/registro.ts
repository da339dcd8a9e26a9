import type { AcaoManual } from '@/data/trilha/registro'
import { type MotivoDado, textoDoAcessoDoSuporte } from './textos'

const ALVO = 'Acesso da Tarvo'
const COLECAO = 'acessos_do_suporte'
type PontaDaVisita = 'entrada' | 'saida'

const acaoDaVisita = (ponta: PontaDaVisita, resumo: string, em: number): AcaoManual => ({
  colecao: COLECAO,
  docId: `${ponta}-${em}`,
  alvo: ALVO,
  resumo,
})

export const acaoDaEntrada = (motivo: MotivoDado | null, em = Date.now()): AcaoManual =>
  acaoDaVisita('entrada', textoDoAcessoDoSuporte('entrada', motivo), em)

export const acaoDaSaida = (minutos: number | null, em = Date.now()): AcaoManual =>
  acaoDaVisita('saida', textoDoAcessoDoSuporte('saida', null, minutos), em)

interface Registro {
  alvo: string | null
  docId: string | null
}

/** O que marca o começo e o fim de uma visita; nulo no que a pessoa gravou dentro dela. */
export const pontaDaVisita = ({ alvo, docId }: Registro): PontaDaVisita | null =>
  alvo === ALVO ? (((docId ?? '').match(/^(?:entrada|saida)(?=-)/)?.[0] as PontaDaVisita | undefined) ?? null) : null
