import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import { datasDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { comAsLinhasLidas } from '@/folha/calculo/registrosDaFolha'
import {
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  type LinhaDoDecimoFechado,
  type ParcelaDoDecimo,
  primeiroDiaDoDecimo,
  recebidoPelaParcela,
} from '@/folha/decimo/decimoFechado'
import type { Ferias } from '../tipos'

/** Uma parcela do 13º que a pessoa já recebeu, ou que está fechada para se lhe pagar. */
export interface ParcelaJaPaga {
  ano: number
  parcela: ParcelaDoDecimo
  em: Dia
}

export type LinhaDoDecimoDaPessoa = LinhaGuardada<LinhaDoDecimoFechado> & { id: string }
export type CabecalhoDoDecimo = Omit<DecimoFechado, 'linhas'> & Cabecalho

export const buscaDasLinhasDoDecimo = (funcionarioId: string): Busca => ({
  colecao: DECIMO_COM_LINHAS.linhas,
  filtros: [['funcionarioId', '==', funcionarioId]],
})

export const buscaDosDecimosDas = (linhas: readonly LinhaDoDecimoDaPessoa[]): Busca => ({
  colecao: DECIMO_COM_LINHAS.colecao,
  filtros: [[CAMPO_ID, 'in', [...new Set(linhas.map(({ registroId }) => registroId))]]],
})

export const parcelasJaPagas = (
  decimos: readonly CabecalhoDoDecimo[],
  guardadas: readonly LinhaDoDecimoDaPessoa[],
  hoje: Dia,
): ParcelaJaPaga[] =>
  comAsLinhasLidas(decimos, guardadas).flatMap(decimo => {
    const { ano, parcela, situacao, linhas } = decimo
    const em = primeiroDiaDoDecimo(decimo)
    // Reaberta depois de paga, quem a recebeu fica com a linha que tinha.
    const vale = situacao === 'fechada' || em <= hoje
    const pagou = linhas.some(linha => parcela === 'anual' || recebidoPelaParcela(parcela, linha) > 0)
    return vale && pagou ? { ano, parcela, em } : []
  })

/**
 * Por que umas férias já não adiantam o 13º. As que se pagaram antes da 1ª parcela, e só depois se registram, contam o que houve: o
 * 13º completo ainda abate as duas.
 */
export function porqueNaoAdianta(
  pagas: readonly ParcelaJaPaga[],
  { inicio, pagoEm }: Pick<Ferias, 'inicio' | 'pagoEm'>,
  admissao: Dia | null | undefined,
  hoje: Dia,
): string | null {
  const ano = inicio.slice(0, 4)
  const dia = pagoEm || datasDasFerias(inicio, 1).pagarAteISO
  const paga = pagas.find(
    um =>
      String(um.ano) === ano && um.em >= (admissao ?? '') && (um.parcela === 'anual' || um.em <= dia || um.em > hoje),
  )
  if (!paga) return null
  return `${paga.parcela === 'anual' ? 'O 13º' : 'A 1ª parcela do 13º'} de ${ano} já se paga à parte, em ${diaBr(paga.em)}.`
}
