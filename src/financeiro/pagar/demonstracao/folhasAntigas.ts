/*
 * Extends the payroll expenses back to months before the first one in the acervo, using that first
 * month as a model. Each older month copies the model's lines for the postos whose contract was
 * invoiced then, at a slightly lower cost. Lines of taxes and benefits are merged into one expense
 * per month, company and category, divided among the postos. The 13th salary is added from the
 * recorded closings, or estimated from December's provisions. Provisions stay pending; the rest
 * goes through emDia.
 */
import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoMes } from '@/data/calendario/diasUteis'
import { mesBr } from '@/data/calendario/textos'
import type { Acervo } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, type LancamentoDaDespesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import type { Posto } from '@/escalas/tipos'
import type { Fatura } from '@/faturamento/tipos'
import { CATEGORIAS_DA_PONTE, ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { DECIMO_COM_LINHAS, type DecimoFechado, O_QUE_A_PARCELA_PAGA } from '@/folha/decimo/decimoFechado'
import { centroDeExemplo } from '../../plano/demonstracao'
import { emDia, lancada } from './historia'

const { encargos, vt, vr, beneficios, provisoes } = CATEGORIAS_DA_PONTE

type CabecalhoDoDecimo = Omit<DecimoFechado, 'linhas'>

/** O que saía numa guia só, dividida pelos postos. */
const GUIAS: Record<string, [descricao: string, dia: number]> = {
  [encargos]: ['INSS e FGTS da folha', 20],
  [vt]: ['Vale-transporte', 1],
  [vr]: ['Vale-refeição e alimentação', 1],
  [beneficios]: ['Assistência médica', 10],
}

const CUSTO_A_MENOS_POR_MES = 0.004
/** Do que se provisiona, com as férias e os encargos. */
const PARTE_DO_DECIMO = 0.4

const somar = (contas: readonly { valorCentavos: number }[]) => contas.reduce((soma, um) => soma + um.valorCentavos, 0)

/**
 * Expects at least one line, with all of them from the same month, company and category, since the
 * first one speaks for the group.
 */
function guia(mes: Mes, linhas: Despesa[]): Despesa {
  const { empresaId, categoriaId = '', postoId } = linhas[0]!
  const [descricao, dia] = GUIAS[categoriaId]!
  // The shares are the lines' own values, so they add up exactly to the total below. With a single
  // line no division is needed, and its postoId goes on the expense itself.
  const rateio = linhas.map(um => ({
    categoriaId,
    postoId: um.postoId!,
    centroCustoId: null,
    centavos: um.valorCentavos,
  }))
  // Day 1 marks what is paid in advance, due in the month itself; the other days fall in the
  // following month.
  return lancada(`guia-${categoriaId}-${empresaId}-${mes}`, {
    descricao: `${descricao} (${mesBr(mes)})`,
    empresaId,
    categoriaId,
    valorCentavos: somar(linhas),
    dataCompetencia: `${mes}-01`,
    dataVencimento: diaNoMes(dia === 1 ? mes : proximaCompetencia(mes), dia),
    ...(rateio.length > 1 ? { rateio } : { postoId }),
  })
}

/** O 13º sai do caixa, e não do resultado: cada mês já provisionou a sua parte. */
const pagamentoDoDecimo = (
  id: string,
  campos: Omit<LancamentoDaDespesa, 'categoriaId' | 'centroCustoId' | 'usoDaProvisao'>,
) => lancada(id, { ...campos, categoriaId: provisoes, centroCustoId: centroDeExemplo('pessoas'), usoDaProvisao: true })

/** O que cada fechamento pagou, no dia em que o pagou. */
const decimosFechados = (fechamentos: readonly CabecalhoDoDecimo[]): Despesa[] =>
  fechamentos.map(({ id, ano, parcela, empresaId, pagamentoEm, totais }) =>
    pagamentoDoDecimo(`decimo-${id}`, {
      descricao: `13º salário de ${ano}, ${parcela === 'primeira' ? '1ª' : '2ª'} parcela`,
      empresaId,
      valorCentavos: totais[O_QUE_A_PARCELA_PAGA[parcela]],
      dataCompetencia: pagamentoEm,
      dataVencimento: pagamentoEm,
    }),
  )

/** Dos anos que não se fecharam por aqui, só se sabe o que dezembro provisionou. */
function decimosEstimados(linhas: readonly Despesa[], fechados: readonly CabecalhoDoDecimo[]): Despesa[] {
  // Written as year and December so that it compares directly with competenciaFolha.
  const anosFechados = new Set(fechados.map(({ ano }) => `${ano}-12`))
  // Grouped by company and year. The year closes the key, so slice(-4) recovers it further down
  // even if the company id contains hyphens.
  const dezembros = agruparPor(
    linhas.filter(um => ehProvisaoDaFolha(um) && um.competenciaFolha!.endsWith('-12')),
    um => `${um.empresaId}-${um.competenciaFolha!.slice(0, 4)}`,
  )
  return [...dezembros].flatMap(([chave, doMes]) => {
    const { empresaId, dataCompetencia, competenciaFolha } = doMes[0]!
    if (anosFechados.has(competenciaFolha!)) return []
    // December's provision times twelve, of which 0.4 is taken as the 13th: 10,000.00 provisioned
    // gives 48,000.00.
    return pagamentoDoDecimo(`decimo-${chave}`, {
      descricao: `13º salário de ${chave.slice(-4)}`,
      empresaId,
      valorCentavos: Math.round(somar(doMes) * 12 * PARTE_DO_DECIMO),
      dataCompetencia,
      dataVencimento: diaNoMes(competenciaFolha!, 18),
    })
  })
}

/** Os meses de antes do primeiro fechamento repetem o custo dele, em cada posto que já faturava. */
export function folhasAntigas(meses: readonly Mes[], acervo: Acervo, hoje: Dia): Despesa[] {
  const daFolha = acervo<Despesa>('despesas').filter(um => um.origem === ORIGEM_DA_PONTE && um.empresaId)
  // Months are compared as year-month text, so the alphabetical order is the chronological one.
  // Without payroll expenses this is undefined, no month compares as earlier, and no old lines are
  // generated.
  const primeiro = daFolha.map(({ competenciaFolha }) => competenciaFolha!).sort()[0]!
  const molde = daFolha.filter(({ competenciaFolha }) => competenciaFolha === primeiro)
  const contratoDoPosto = new Map(acervo<Posto>('postos').map(({ id, contratoId }) => [id, contratoId]))
  const faturadas = agruparPor(acervo<Fatura>('faturas'), ({ competencia }) => competencia)
  const antigos = meses.filter(mes => mes < primeiro)
  const decimos = acervo<CabecalhoDoDecimo>(DECIMO_COM_LINHAS.colecao)

  const linhas = antigos.flatMap((mes, i) => {
    // Invoices without a contract are dropped here, so the empty text used below for a posto
    // without one never matches.
    const contratos = new Set((faturadas.get(mes) ?? []).flatMap(({ contratoId }) => contratoId || []))
    const dosPostos = molde.filter(({ postoId }) => postoId && contratos.has(contratoDoPosto.get(postoId) ?? ''))
    // The share of the model's posto cost that was already active in this month. It scales the
    // lines that belong to no posto: with 60,000.00 out of 100,000.00, they count for 0.6. The
    // model needs posto lines with a value, as their sum is the divisor.
    const tamanho = somar(dosPostos) / somar(molde.filter(({ postoId }) => postoId))
    // Cost rises month by month towards the model: with 20 old months, the oldest is at 0.92 and
    // the latest at 0.996. A line of 10,000.00 without a posto, at 0.92 and a share of 0.6,
    // becomes 5,520.00.
    const nivel = 1 - CUSTO_A_MENOS_POR_MES * (antigos.length - i)
    return [...dosPostos, ...molde.filter(({ postoId }) => !postoId)].map(linha => {
      const { id, descricao, postoId, categoriaId, empresaId, origem, versaoPonte, pessoas } = linha
      // The model's id has to contain its month, because swapping it is what keeps the copies' ids
      // distinct.
      return lancada(id.replace(primeiro, mes), {
        categoriaId,
        empresaId,
        origem,
        versaoPonte,
        competenciaFolha: mes,
        ...(postoId && { postoId, pessoas }),
        descricao: descricao!.replace(mesBr(primeiro), mesBr(mes)),
        valorCentavos: Math.round(linha.valorCentavos * nivel * (postoId ? 1 : tamanho)),
        dataCompetencia: `${mes}-01`,
        dataVencimento: `${proximaCompetencia(mes)}-05`,
      })
    })
  })
  const emGuia = ({ categoriaId = '' }: Despesa) => categoriaId in GUIAS
  // The key matches what guia expects of its lines: a single month, company and category.
  const guias = agruparPor(linhas.filter(emGuia), um => `${um.competenciaFolha} ${um.empresaId} ${um.categoriaId}`)
  // Closings paid before the first month of the history are left out, but the estimates receive
  // the full list, so a closed year is never estimated as well. Provisions skip emDia because they
  // are not money leaving the bank, and would otherwise receive a payment.
  return [
    ...linhas.filter(linha => !emGuia(linha)),
    ...[...guias.values()].map(daGuia => guia(daGuia[0]!.competenciaFolha!, daGuia)),
    ...decimosFechados(decimos.filter(({ pagamentoEm }) => pagamentoEm.slice(0, 7) >= meses[0]!)),
    ...decimosEstimados(linhas, decimos),
  ].map(conta => (ehProvisaoDaFolha(conta) ? conta : emDia(conta, hoje)))
}
