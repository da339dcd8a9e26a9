/*
 * Gathers what one person is paid in a given payment month from closed payrolls, complementary
 * payrolls and terminations, all reduced to the same shape of income, INSS and IRRF. One request
 * passes unchanged through three collectors, each of which keeps only what still stands and falls
 * in that month. Their results are concatenated without merging, so each entry keeps its own
 * origin text. A separate path adds up a person's complementary lines into the INSS base and the
 * INSS already withheld.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { type ComPassado, naData } from '@/data/passado/passado'
import { devolveImposto } from '../diferencas/devolucaoDoImposto'
import { ehSalario, pagaImposto } from '../diferencas/linhaDaComplementar'
import type { FolhaComplementar, LinhaDaComplementar } from '../diferencas/tipos'
import { type FolhaFechada, linhaDaPessoa } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import { mesDoPagamentoDaRescisao } from '../rescisao/prazos'
import type { Rescisao } from '../rescisao/rescisaoConfirmada'
import { centavosDaVerba, saldoDasVerbas } from '../rescisao/termo'
import { deducoesDaFicha, type FichaDoIrrf } from '../tabelas/deducoesDaFicha'
import type { OutroPagamentoNoMes } from '../tabelas/irrf'
import { rendimentosTributaveis } from './resultado'
import type { JaComplementado } from './tipos'

/** Tudo o que se tributa pela tabela do mês. As férias e o 13º têm cada um o seu imposto. */
export interface Pagamentos {
  /**
   * These lists may hold reopened, cancelled or unconfirmed items and other people's records; the
   * collectors filter them out.
   */
  fechadas: readonly FolhaFechada[]
  complementares: readonly FolhaComplementar[]
  rescisoes: readonly Rescisao[]
  /** Entre eles, os que devolvem o imposto destas folhas. */
  devolucoes?: readonly LancamentoDaPrevia[]
}

interface Pedido extends Pagamentos {
  /**
   * Compared with payment dates as a text prefix, so it must have their year-month form. It may
   * differ from the competencia of what is paid.
   */
  mesDoPagamento: Mes
  funcionarioId: string
  /** A lei só soma o que paga o mesmo empregador. */
  doMesmoEmpregador: (empresaId: string | null | undefined) => boolean
  /** Inteira, com os contratos anteriores: diz de que empresa é cada acerto. */
  ficha?: Funcionario
  /** Diz a pensão de cada mês: cada salário descontou a sua. */
  func: Partial<FichaDoIrrf> & ComPassado
}

/** O que se devolveu do imposto da folha, lançado noutra ou pago numa complementar, já não abate o dos outros pagamentos do mês. */
function devolvidoDaFolha({ devolucoes = [], complementares, funcionarioId }: Pedido, mes: Mes): number {
  // The month that counts is the one whose tax is returned, kept in referencia, and entries that
  // are not active are ignored.
  const lancadas = devolucoes.filter(
    ({ referencia, situacao, ...lancada }) =>
      lancada.funcionarioId === funcionarioId && referencia === mes && situacao === 'ativo',
  )
  // Matched by competencia and not by payment date, so a complementary paid in a later month still
  // counts against the folha it belongs to.
  const pagas = complementares
    .filter(({ competencia, canceladaEm }) => competencia === mes && !canceladaEm)
    .flatMap(({ linhas }) => linhas.flatMap(linha => (linha.funcionarioId === funcionarioId ? linha.verbas : [])))
  // One test picks the refunds out of both sources. When the sum is zero, dasFolhas leaves the
  // field out.
  return somaDe([...lancadas, ...pagas].filter(devolveImposto), ({ valorCentavos }) => valorCentavos)
}

function dasFolhas(pedido: Pedido): OutroPagamentoNoMes[] {
  const { fechadas, mesDoPagamento, funcionarioId, func, doMesmoEmpregador } = pedido
  return fechadas.flatMap(folha => {
    const { reabertaEm, competencia } = folha
    if (reabertaEm || !doMesmoEmpregador(folha.empresaId)) return []
    const r = linhaDaPessoa(folha, funcionarioId)?.r
    // The first early payment, if there is one, outranks the date of the folha: a folha dated for
    // June whose first pagoAntes date falls in May counts for May.
    const pagamentoEm = r?.pagoAntes?.[0]?.em ?? folha.pagamentoEm
    // Fechada sem o dia, paga-se no mês por que ela própria calculou o imposto.
    if (!r || !(pagamentoEm ?? r.competenciaIrrf).startsWith(mesDoPagamento)) return []
    const devolvidoCentavos = devolvidoDaFolha(pedido, competencia)
    // The tax goes out as the folha withheld it, with the refund beside it and not subtracted. The
    // pension is read from the ficha as it stood in the folha's own competencia, so a later change
    // does not alter it.
    return {
      rendimentosCentavos: rendimentosTributaveis(r),
      inssCentavos: r.inss,
      irrfCentavos: r.irrf,
      ...(devolvidoCentavos && { devolvidoCentavos }),
      pensaoCentavos: deducoesDaFicha(naData(func, diaDeReferencia(competencia))).pensaoCentavos,
      origem: `folha de ${mesBr(competencia)}${pagamentoEm ? ` paga em ${diaBr(pagamentoEm)}` : ''}`,
    }
  })
}

/** Por ela se acha, numa folha paga, o acerto que se somou. */
export const origemDaRescisao = ({ dtDeslig }: Pick<Rescisao, 'dtDeslig'>): string => `rescisão de ${diaBr(dtDeslig)}`

export const origemDaComplementar = ({
  numero,
  competencia,
  pagamentoEm,
}: Pick<FolhaComplementar, 'numero' | 'competencia' | 'pagamentoEm'>): string =>
  `complementar nº ${numero} de ${mesBr(competencia)} paga em ${diaBr(pagamentoEm)}`

/**
 * The predicate decides which total comes out. If a line has 10000 that passes both tests and 5000
 * that passes only pagaImposto, the taxable income is 15000 and the INSS base 10000.
 */
const somaDasVerbas = ({ verbas }: LinhaDaComplementar, quais: typeof ehSalario) =>
  somaDe(verbas.filter(quais), ({ valorCentavos }) => valorCentavos)

function dasComplementares(pedido: Pedido): OutroPagamentoNoMes[] {
  const { complementares, mesDoPagamento, funcionarioId, doMesmoEmpregador } = pedido
  return complementares.flatMap(complementar => {
    const { canceladaEm, pagamentoEm, linhas, empresaId } = complementar
    const vale = !canceladaEm && pagamentoEm.startsWith(mesDoPagamento) && doMesmoEmpregador(empresaId)
    // False when the complementary does not count and undefined when the person is not in it; both
    // end in the empty return below. Only the first matching line is read.
    const linha = vale && linhas.find(linha => linha.funcionarioId === funcionarioId)
    if (!linha) return []
    // No refund is reported here: devolvidoDaFolha takes it from these same verbas and sets it
    // against the folha of that competencia.
    return {
      rendimentosCentavos: somaDasVerbas(linha, pagaImposto),
      inssCentavos: linha.inssCentavos,
      irrfCentavos: linha.irrfCentavos,
      origem: origemDaComplementar(complementar),
    }
  })
}

function dasRescisoes(pedido: Pedido): OutroPagamentoNoMes[] {
  const { rescisoes, mesDoPagamento, funcionarioId, doMesmoEmpregador, ficha } = pedido
  return rescisoes.flatMap(rescisao => {
    const { termo, origem, dtDeslig } = rescisao
    if (rescisao.funcionarioId !== funcionarioId || rescisao.situacao !== 'confirmada') return []
    // The dismissal date alone does not settle the month; the payment date recorded in the
    // calculation also goes into it.
    if (mesDoPagamentoDaRescisao(dtDeslig, origem.calculo.pagamentoEm) !== mesDoPagamento) return []
    // The employer is the one of the contract held in the month of dismissal, since the person may
    // have another contract by now. Without the ficha this check is skipped.
    if (ficha && !doMesmoEmpregador(noContratoDoMes(ficha, dtDeslig.slice(0, 7)).empresaId)) return []
    // Only verbas of a salary nature enter the income. A calculation that recorded no pension
    // counts as zero.
    return {
      rendimentosCentavos: saldoDasVerbas(termo.verbas.filter(({ natureza }) => natureza === 'salarial')),
      inssCentavos: centavosDaVerba(termo, 'inss'),
      irrfCentavos: centavosDaVerba(termo, 'irrf'),
      pensaoCentavos: origem.calculo.pensaoCentavos ?? 0,
      origem: origemDaRescisao(rescisao),
    }
  })
}

export const outrosPagamentosNoMes = (pedido: Pedido): OutroPagamentoNoMes[] => [
  ...dasFolhas(pedido),
  ...dasComplementares(pedido),
  ...dasRescisoes(pedido),
]

/**
 * The base uses ehSalario, not the income tax test, so it can differ from the income that
 * dasComplementares reports for the same lines.
 */
export const somaDasComplementares = (linhas: readonly LinhaDaComplementar[]): JaComplementado => ({
  baseInssCentavos: somaDe(linhas, linha => somaDasVerbas(linha, ehSalario)),
  inssCentavos: somaDe(linhas, ({ inssCentavos }) => inssCentavos),
})

export function jaComplementado(
  doMes: readonly FolhaComplementar[],
  funcionarioId: string,
): JaComplementado | undefined {
  // Payment month and employer are not checked here, so the caller must pass only the
  // complementaries that should count. Two valid ones with INSS of 1100 and 550 give 1650; a
  // cancelled one adds nothing.
  const linhas = doMes
    .filter(({ canceladaEm }) => !canceladaEm)
    .flatMap(({ linhas }) => linhas.filter(linha => linha.funcionarioId === funcionarioId))
  // Undefined, and not a pair of zeros, tells that the person had no complementary.
  return linhas.length ? somaDasComplementares(linhas) : undefined
}
