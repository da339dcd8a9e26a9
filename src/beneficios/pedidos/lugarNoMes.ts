/*
 * Gathers what the purchase calculation needs to know about one person in one month: post,
 * schedule, calendar, leave and occurrences. It picks the schedule that applied in the month,
 * finds the post from it, and uses the person's postings to settle the post for each day. People
 * without entries get empty lists.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { lotacaoDoMes, postoPorDia, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import { postoDeCadaDia } from '@/escalas/jornada/postoDeCadaDia'
import { diasSemLotacao } from '@/ponto/frequencia/diasSemLotacao'
import type { OpcoesDaCompra } from '../compraDeBeneficio'
import type { BaseDoPedido } from './baseDoPedido'

/** Pela escala que valia no mês, ainda que já encerrada. Quem não teve nenhuma fica no posto em que foi comprado. */
export function lugarNoMes(
  base: BaseDoPedido,
  func: Funcionario,
  competencia: Mes,
  postoDaCompra?: string | null,
): OpcoesDaCompra {
  const { postosById, regua } = base.noMes(competencia)
  const lotacoes = base.escalas.get(func.id) ?? []
  const escala = lotacaoDoMes(lotacoes, func, competencia) ?? null
  // The post of the purchase is used only when there is no schedule at all. A schedule without a
  // post does not fall back to it.
  const postoId = (escala ? escala.postoId : postoDaCompra) ?? ''
  const posto = postosById.get(postoId) ?? null
  const { calendarios } = base
  // Taken on the last day of the month. If it is missing, the calendar below uses the post found
  // above.
  const postoNoDia = postoPorDia(lotacoes, func, ultimoDiaDoMes(competencia))
  const postosQuePedem = postosDoDia(lotacoes, func)
  return {
    competencia,
    escala,
    semLotacao: diasSemLotacao(lotacoes, competencia, () => []),
    zeradas: base.zeradasPorPessoa.get(func.id),
    posto,
    postoEm: postoDeCadaDia({ calendarios, postos: postosById, postoId, postoNoDia, postosQuePedem }),
    regua,
    calendario: calendarios.vivido(postoNoDia ?? posto?.id, postosQuePedem),
    ferias: base.feriasPorPessoa.get(func.id) ?? [],
    ocorrencias: base.ocorrPorPessoa.get(func.id) ?? [],
  }
}
