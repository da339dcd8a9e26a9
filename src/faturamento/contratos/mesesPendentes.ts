/*
 * Lists the months, from the current one back, in which a contract has no live invoice, each with
 * the forecast invoice that could be created or the reason it cannot. Every month is planned on
 * its own by planejarFaturamentoRecorrente, with this contract as the single entry, and then
 * passes a series of barriers whose order decides which reason is shown. Nothing is stored here:
 * the result is a proposal for the caller.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Mes, somarMeses } from '@/data/calendario/dias'
import type { Ator } from '@/sessao/permissoes/ator'
import { contratosCobradosAqui } from '../emitir/inicioDoFaturamento'
import { faturasVivasDoContratoNoMes, podeMexerNoFaturamento, type Travas } from '../fechamento/travaFaturamento'
import type { Contrato, Fatura } from '../tipos'
import { alcancaOContrato } from './alcancaOContrato'
import { ativoNaVigencia, vigenciaPorAcertar } from './contratoSituacao'
import {
  type EntradaDoFaturamentoRecorrente,
  idLivreDaFaturaAutomatica,
  type MotivoDePulo,
  planejarFaturamentoRecorrente,
} from './faturamentoRecorrente'

/**
 * The current month comes on top of these, so 25 are looked at: from 2027-03 back to 2025-03.
 */
export const MESES_PARA_TRAS = 24

export const NOUTRO_SISTEMA =
  'a empresa cobrou este mês noutro sistema — se não foi assim, mude o início do faturamento em Faturamento → Fechamento do mês'

/**
 * For these reasons the month disappears from the list instead of showing as blocked.
 */
const NADA_A_COBRAR: readonly MotivoDePulo[] = ['contrato-inativo', 'fora-da-vigencia', 'vigencia-ilegivel']

export interface DadosDosMesesPendentes
  extends Pick<EntradaDoFaturamentoRecorrente, 'medicoes' | 'clientes' | 'calendarioUtil' | 'hoje' | 'reter'> {
  /** Já passado por `contratoAteOEncerramento`. */
  contrato: Contrato
  faturas: readonly Fatura[]
  travas: Travas
  /** Quem só alcança alguns não recebe as faturas dos outros: os meses deles pareceriam por faturar. */
  quem?: Ator | null
}

/** Traz a prevista que se criaria, ou o que a impede. */
export type MesPendente = { competencia: Mes; prevista?: Fatura; impedimento?: string }

/**
 * Do mais novo ao mais antigo. Quem escolhe o mês fatura também com o automático desligado, depois de cancelar, ou depois de
 * o contrato encerrar.
 */
export function mesesPendentes(dados: DadosDosMesesPendentes, baseLegal?: BaseParaCalculo): MesPendente[] {
  const { contrato, faturas, travas, quem, ...resto } = dados
  // The real invoices go in as historico and faturas stays empty, so the planner does not take
  // them as this month's; the filter on live invoices below does that check. The emptied
  // faturamento drops the contract's own billing settings.
  const entrada = {
    ...resto,
    contratos: [{ ...ativoNaVigencia(contrato), faturamento: {} }],
    faturas: [],
    historico: faturas,
  }
  // Depends on today and not on the month, so when there is something to settle it blocks each
  // month that gets that far.
  const porAcertar = vigenciaPorAcertar(contrato, resto.hoje)
  const ids = faturas.map(({ id }) => id)
  return Array.from({ length: MESES_PARA_TRAS + 1 }, (_, i) => somarMeses(resto.hoje, -i).slice(0, 7))
    .filter(competencia => !quem || alcancaOContrato(quem, contrato, competencia))
    .filter(competencia => !faturasVivasDoContratoNoMes(faturas, contrato.id, competencia).length)
    .flatMap((competencia): MesPendente[] => {
      const { criar, pulados } = planejarFaturamentoRecorrente({ ...entrada, competencia }, baseLegal)
      const planejada = criar[0]
      const pulo = pulados[0]
      // Must come before the barriers, or months with nothing to charge would be listed as closed
      // or billed elsewhere.
      if (pulo && NADA_A_COBRAR.includes(pulo.motivo)) return []
      if (!podeMexerNoFaturamento({ ...travas, acao: 'criar', competencia }).ok)
        return [{ competencia, impedimento: 'o mês está fechado' }]
      if (!contratosCobradosAqui([contrato], competencia, travas.cfgFat).length)
        return [{ competencia, impedimento: NOUTRO_SISTEMA }]
      if (porAcertar) return [{ competencia, impedimento: porAcertar }]
      // The planner's own reason comes last; without one, the month is still listed, with no text.
      if (!planejada) return [{ competencia, impedimento: pulo?.texto }]
      // The planner did not get the existing ids as such, so the id is chosen again against all of
      // them, cancelled invoices included.
      return [{ competencia, prevista: { ...planejada, id: idLivreDaFaturaAutomatica(contrato.id, competencia, ids) } }]
    })
}
