import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { lotacaoDoMes, postoPorDia, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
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
  const posto = postosById.get((escala ? escala.postoId : postoDaCompra) ?? '') ?? null
  return {
    competencia,
    escala,
    semLotacao: diasSemLotacao(lotacoes, competencia, () => []),
    zeradas: base.zeradasPorPessoa.get(func.id),
    posto,
    regua,
    calendario: base.calendarios.vivido(
      postoPorDia(lotacoes, func, ultimoDiaDoMes(competencia)) ?? posto?.id,
      postosDoDia(lotacoes, func),
    ),
    ferias: base.feriasPorPessoa.get(func.id) ?? [],
    ocorrencias: base.ocorrPorPessoa.get(func.id) ?? [],
  }
}
