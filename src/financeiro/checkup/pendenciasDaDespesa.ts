/*
 * Decides what is missing in one conta, given the day, the closed months, the empresas, the plano
 * and the caixas. Two independent windows rule the answer: classification is asked while the
 * competência is in review, and conciliação and comprovante while the payment is recent. The
 * option todas lifts both windows, though the paid checks still need a conta with status Pago.
 */
import { empresasDoMes } from '@/cadastro/empresas/empresasAtivas'
import type { Empresa } from '@/cadastro/tipos'
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { type Dia, ehDiaIso, type Mes, somarDias } from '@/data/calendario/dias'
import {
  competenciaDaDespesa,
  type Despesa,
  ehDaEquipeDosEventos,
  ORIGEM_DO_PEDIDO_DE_BENEFICIO,
} from '@/data/lancamentos/despesa'
import { type ContaFinanceira, ehCaixa } from '../contas/tipos'
import { saidasDaDespesa } from '../demonstrativos/dinheiroDosTitulos'
import { categoriaDaLinha } from '../plano/classificacao'
import type { CategoriaFinanceira } from '../plano/planoDeContas'

export const PENDENCIAS = {
  'sem-categoria': 'Sem categoria',
  'sem-empresa': 'Sem empresa',
  'sem-centro-de-custo': 'Custo sem posto nem centro',
  'pago-sem-conciliacao': 'Paga sem conciliação',
  'sem-anexo': 'Paga sem comprovante',
} as const

export type PendenciaDaDespesa = keyof typeof PENDENCIAS

export interface ContextoDasPendencias {
  hoje: Dia
  fechadoAte?: string | null
  /** Todas, com o que já foram: a conta sem empresa é um problema se no mês dela havia mais de uma. */
  empresas: readonly Pick<Empresa, 'ativo' | 'anteriores'>[]
  categorias: readonly CategoriaFinanceira[]
  /** As contas que são um caixa em dinheiro: o que sai delas nunca vem num extrato. */
  caixas?: ReadonlySet<string>
  /** Quem escolheu um período quer tudo o que falta nele, como os relatórios contam, e não só o que pede atenção hoje. */
  todas?: boolean
}

export const idsDosCaixas = (contas: readonly ContaFinanceira[]): ReadonlySet<string> =>
  new Set(contas.filter(ehCaixa).map(({ id }) => id))

function saiuSoDosCaixas(despesa: Despesa, caixas: ContextoDasPendencias['caixas']): boolean {
  const saidas = saidasDaDespesa(despesa)
  // The length check matters because every is true on an empty list, and a conta without saídas
  // would pass as paid in cash. One saída from a bank is enough to require conciliação.
  return saidas.length > 0 && saidas.every(({ contaBancariaId = '' }) => caixas?.has(contaBancariaId))
}

const DIAS_EM_REVISAO = 90
const DIAS_DO_PAGAMENTO_RECENTE = 60

/**
 * Cuts to the whole month: 90 days before 2025-06-15 is 2025-03-17, so a conta of 2025-03-01 is in
 * review too.
 */
export const primeiroMesEmRevisao = (hoje: Dia): Mes => somarDias(hoje, -DIAS_EM_REVISAO).slice(0, 7)

export function pendenciasDaDespesa(despesa: Despesa, contexto: ContextoDasPendencias): PendenciaDaDespesa[] {
  const { hoje, fechadoAte, empresas, categorias, caixas, todas = false } = contexto
  // Without a valid day no window can be computed, so nothing is reported rather than everything.
  if (despesa.status === 'Cancelada' || !ehDiaIso(hoje)) return []
  const mes = competenciaDaDespesa(despesa)?.slice(0, 7) ?? ''
  // A conta with no competência has mes empty, which sorts before any month: it is in review just
  // when todas is set.
  const emRevisao = todas || (mes >= primeiroMesEmRevisao(hoje) && !competenciaFechada(mes, fechadoAte))
  const pagaHaPouco =
    despesa.status === 'Pago' && (todas || (despesa.dataPagamento ?? '') >= somarDias(hoje, -DIAS_DO_PAGAMENTO_RECENTE))
  const categoriaId = categoriaDaLinha(despesa)
  // A conta born from a pedido de benefício, or belonging to the equipe dos eventos, is not asked
  // for a posto or centro de custo.
  const semDestino =
    !despesa.postoId &&
    !despesa.centroCustoId &&
    despesa.origem !== ORIGEM_DO_PEDIDO_DE_BENEFICIO &&
    !ehDaEquipeDosEventos(despesa)
  const ehCusto = categorias.some(({ id, grupo }) => id === categoriaId && grupo === 'custo-operacional')
  const tem: Record<PendenciaDaDespesa, boolean> = {
    'sem-categoria': emRevisao && !categoriaId,
    'sem-empresa': emRevisao && !despesa.empresaId && empresasDoMes(empresas, mes || hoje.slice(0, 7)).length > 1,
    'sem-centro-de-custo': emRevisao && semDestino && (todas || ehCusto),
    'pago-sem-conciliacao': pagaHaPouco && !despesa.conciliacao && !saiuSoDosCaixas(despesa, caixas),
    'sem-anexo': pagaHaPouco && !despesa.anexoUrl && !despesa.origemCampo,
  }
  // The codes come out in the order the keys are written above, which the tests rely on.
  return (Object.keys(tem) as PendenciaDaDespesa[]).filter(codigo => tem[codigo])
}
