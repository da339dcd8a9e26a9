/*
 * Turns the cost sheets into what each contract should cost and earn in a given month. Lost sheets
 * are dropped, one is chosen for each posto, and the postos open in the month are grouped by
 * contract and summed. A contract with no usable sheet gives no entry, rather than a promise of
 * zero.
 */
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { inteiroPositivo } from '@/data/texto/numeros'
import { abertosNoMes } from '@/financeiro/margens/abertosNoMes'
import type { PromessaDaPlanilha } from '@/financeiro/margens/margemPorContrato'
import { noFimDoPeriodo, type PostoDaMargem } from '@/financeiro/margens/movimentoDoPeriodo'
import { positivo } from '../precos/precoPosto'
import { type CalculoDaPlanilha, calcularPlanilha } from './planilhaCusto'
import { planilhaDeCadaPosto } from './planilhaDeCadaPosto'
import type { PlanilhaDeCusto } from './tipos'

/** O que se compra antes do primeiro dia e se paga ao longo dos meses. */
const implantacao = ({ insumos = [] }: PlanilhaDeCusto, { pessoas }: CalculoDaPlanilha): number =>
  insumos.reduce((soma, { aquisicaoCentavos, vidaUtilMeses, quantidade, por }) => {
    // A missing quantity counts as one: a 60,000 vest per person, for 2 people, makes 120,000.
    const unidades = Math.max(1, positivo(quantidade)) * (por === 'pessoa' ? pessoas : 1)
    return soma + (positivo(vidaUtilMeses) ? Math.round(inteiroPositivo(aquisicaoCentavos) * unidades) : 0)
  }, 0)

/** O custo e o preço prometidos de cada contrato: a soma dos postos abertos no mês, sem a planilha que se perdeu. */
export function promessasDasPlanilhas(
  planilhas: readonly PlanilhaDeCusto[],
  postos: readonly PostoDaMargem[],
  mes: Mes,
): PromessaDaPlanilha[] {
  // Filtered before choosing: a lost sheet has the lowest weight but would still win where it is
  // the only one.
  const doPosto = planilhaDeCadaPosto(planilhas.filter(({ status }) => status !== 'Perdida'))
  // Postos without a contract gather under the empty key, which is discarded below.
  const porContrato = agruparPor(noFimDoPeriodo(postos, mes), ({ contratoId }) => contratoId ?? '')
  return [...porContrato].flatMap(([contratoId, postosDele]) => {
    const doContrato = abertosNoMes(postosDele, mes)
    const feitas = doContrato.flatMap(({ id }) => doPosto.get(id) ?? [])
    if (!contratoId || !feitas.length) return []
    const contas = feitas.map(planilha => ({ planilha, calculo: calcularPlanilha(planilha) }))
    const somar = (valor: (conta: (typeof contas)[number]) => number) =>
      contas.reduce((soma, conta) => soma + valor(conta), 0)
    // Each posto gives at most one sheet, so the difference in lengths is the number of postos
    // without one.
    return {
      contratoId,
      custoMensalCentavos: somar(({ calculo }) => calculo.custoTotalCentavos),
      precoMensalCentavos: somar(({ calculo }) => calculo.totalCentavos),
      implantacaoCentavos: somar(({ planilha, calculo }) => implantacao(planilha, calculo)),
      postosSemPlanilha: doContrato.length - feitas.length,
    }
  })
}
