/*
 * Turns the estimated months of payroll into dated cash outflows, leaving out what is already paid
 * or launched. For each company and month it builds salaries and tax guides, takes from them what
 * the bridge's expenses have already settled, and then adds late differences, benefits and the
 * 13th salary. The period filter comes last, after the discounts, because these are consumed in
 * list order and an item outside the period must still use up its share. A month with payroll
 * launched by hand is skipped whole and reported instead. Amounts are integer centavos and dates
 * are text compared in order.
 */
import type { Beneficio } from '@/beneficios/compraDeBeneficio'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, idSemComplemento, mesDaFolha, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { normalizarTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import type { DiariaEnviada } from '@/folha/contas/diariasEnviadas'
import { pagamentosPorDia } from '@/folha/fechamento/partesDoPagamento'
import { pessoasDaFolha } from '@/folha/folhaFechada'
import { provisaoUsadaAMao } from '../../custoDaFolha/despesaDaFolha'
import { mesesComFolhaLancada } from '../../custoDaFolha/mesesSemFolha'
import { pagamentosDaDespesa, principalDoPagamento, saldoAPagar, valorDevidoDaDespesa } from '../../saldoDaDespesa'
import type { MovimentoDeCaixa } from '../movimentos'
import { abaterInssRetido, type InssRetido, previdenciaARecolher } from './abaterInssRetido'
import { pedidosDeBeneficioLancados } from './beneficiosDoMes'
import type { MesEstimado } from './estimarMeses'
import { type FechamentosDoDp, type FolhaJaFechada, folhaJaFechada } from './folhaJaFechada'

const { salario, encargos, provisoes, vt, vr } = CATEGORIAS_DA_PONTE
const DA_FOLHA = 'estimativa da folha — sem hora extra, falta ou afastamento do mês'
const DO_DECIMO = 'estimativa pelo salário de hoje, antes dos descontos e sem a média das variáveis'

/**
 * The amount may still be zero or negative and the date empty while the list is being built; the
 * last filter in projetarCompromissosDaFolha drops those.
 */
type Compromisso = [chave: string, descricao: string, data: Dia, centavos: number, categoriaId: string, nota: string]

/** O líquido de uma folha fechada já vem sem o adiantamento; o da estimativa, não. */
function salarios({ competencia, dias, folha }: MesEstimado, fechado: FolhaJaFechada): Compromisso[] {
  const mes = mesBr(competencia)
  const { dataPagamento = '', totalCentavos: adiantado = 0 } = fechado.adiantamento ?? {}
  const semOAdiantado = adiantado ? `${DA_FOLHA} · menos ${formatarCentavos(adiantado)} de adiantamento` : DA_FOLHA
  const pessoas = (fechado.folha && pessoasDaFolha(fechado.folha)) ?? folha.pessoas
  // A closed payroll may be paid on several days. The first day is the salary commitment here, and
  // the later ones are left to `diferencas`, so the two must keep splitting the same list in the
  // same way.
  const [primeiro] = fechado.folha ? pagamentosPorDia(fechado.folha, fechado.folha.pagamentoEm ?? dias.salario) : []
  // Without a closed payroll, an estimated net of 300000 with 120000 advanced leaves 180000 for
  // payday. Without an advance its date is empty and its amount zero, so that entry falls out in
  // the last filter.
  return [
    ['adiantamento', `Adiantamento de ${mes}`, dataPagamento, adiantado, salario, 'valor do adiantamento fechado'],
    [
      'salario',
      `Salários de ${mes} (${pessoas} pessoas)`,
      primeiro?.em ?? dias.salario,
      fechado.folha ? (primeiro?.centavos ?? 0) : folha.liquidoCentavos - adiantado,
      salario,
      fechado.folha ? 'líquido da folha fechada' : semOAdiantado,
    ],
  ]
}

/**
 * A folha que se fechou de novo depois de paga, com quem se registrou tarde ou recebe mais: o que faltava sai noutro dia, e tem contas só
 * suas ao lado das que já se pagaram.
 */
function diferencas({ competencia, dias }: MesEstimado, { folha }: FolhaJaFechada, doMes: readonly Despesa[]) {
  // Skips the first payment day, which `salarios` already covers. An estimated month has no closed
  // payroll and so no differences.
  const [, ...depois] = folha ? pagamentosPorDia(folha, folha.pagamentoEm ?? dias.salario) : []
  const complementos = doMes.filter(
    ({ id, origem, status }) => origem === ORIGEM_DA_PONTE && status !== 'Cancelada' && id !== idSemComplemento(id),
  )
  // A complement is a bridge expense whose id changes when idSemComplemento strips it. The length
  // test matters because `every` is true on an empty list: without it, a difference with no
  // complement yet would vanish as if paid.
  if (complementos.length && complementos.every(({ status }) => status === 'Pago')) return []
  return depois.map(
    ({ em, centavos }): Compromisso => [
      `diferenca-${em}`,
      `Salários de ${mesBr(competencia)}, o que faltava pagar`,
      em,
      centavos,
      salario,
      'líquido da folha fechada de novo',
    ],
  )
}

function guias({ competencia, empresaId, dias, folha }: MesEstimado, inssRetido: InssRetido): Compromisso[] {
  const mes = mesBr(competencia)
  // For example, with 500000 from the employer, 200000 from employees and 50000 of maternity pay,
  // the guide is 650000. A credit of 700000 then offsets 650000, leaves 50000 over, and the guide
  // comes to zero.
  const { abatido, sobra, confirmado } = abaterInssRetido(inssRetido, competencia, empresaId, folha)
  const notaDoInss = [
    DA_FOLHA,
    folha.maternidadeCentavos > 0 &&
      `menos ${formatarCentavos(folha.maternidadeCentavos)} de salário-maternidade, que ela devolve`,
    abatido > 0 && `abatidos ${formatarCentavos(abatido)} que os clientes ${confirmado ? 'retiveram' : 'devem reter'}`,
    sobra > 0 && `sobram ${formatarCentavos(sobra)} de crédito`,
  ]
  // Cannot go below zero, since the offset is capped at this same previdenciaARecolher value.
  const inss = previdenciaARecolher(folha) - abatido
  // IRRF has no field of its own: it is the total withheld from employees minus their INSS. It
  // goes under the salary category, so payments found there are taken from salaries first and from
  // IRRF afterwards.
  return [
    ['fgts', `FGTS de ${mes}`, dias.fgts, folha.fgtsCentavos, encargos, DA_FOLHA],
    ['inss', `INSS de ${mes}`, dias.inss, inss, encargos, notaDoInss.filter(Boolean).join(' · ')],
    [
      'irrf',
      `IRRF da folha de ${mes}`,
      dias.irrf,
      folha.retidoDoEmpregadoCentavos - folha.inssDoEmpregadoCentavos,
      salario,
      DA_FOLHA,
    ],
  ]
}

/** O pedido já lançado sai pelo Contas a Pagar, e toma o lugar da estimativa daquele vale. */
function vales({ competencia, dias, compra }: MesEstimado, doMes: readonly Despesa[]): Compromisso[] {
  const lancados = new Set(pedidosDeBeneficioLancados(doMes).map(({ beneficio }) => beneficio))
  const estimado = (beneficio: Beneficio, centavos: number) => (lancados.has(beneficio) ? 0 : centavos)
  const nota = 'estimativa da compra — o pedido ainda não foi lançado'
  const comTaxa = compra.taxaVT ? `${nota} · com ${formatarCentavos(compra.taxaVT)} de taxa das operadoras` : nota
  // VR and VA share one commitment but are replaced separately. With `vr` at 50000 and `va` at
  // 20000, a launched VA order still leaves 30000 of VR to project.
  const comida = estimado('VR', compra.vr - compra.va) + estimado('VA', compra.va)
  return [
    [
      'vt',
      `Vale-transporte de ${mesBr(competencia)}`,
      dias.beneficios,
      estimado('VT', compra.vt + compra.taxaVT),
      vt,
      comTaxa,
    ],
    ['vr', `Vale-refeição e alimentação de ${mesBr(competencia)}`, dias.beneficios, comida, vr, nota],
  ]
}

/**
 * What was settled is the amount due minus the balance, less the principal paid up to `dia`. With
 * 300000 due, 100000 still open and 120000 paid by the advance's date, 80000 counts. An empty
 * `dia` precedes any date, so without an advance everything settled counts.
 */
function pagoDepoisDe(despesa: Despesa, dia: Dia): number {
  const ateODia = pagamentosDaDespesa(despesa).filter(({ em }) => em <= dia)
  return Math.max(0, valorDevidoDaDespesa(despesa) - saldoAPagar(despesa) - somaDe(ateODia, principalDoPagamento))
}

/**
 * Expects text already normalised, in lower case and without accents. A bare 13 is not enough: "13
 * salario" and "parcela do 13" match, while "13 diarias" does not. The boundary after the "o"
 * keeps "13 operadores" out.
 */
const FALA_DO_DECIMO = /\b13\.? ?([º°]|o\b|salario)|\bdecimo[ -]terceiro\b|\bparcela (do )?13\b/

const ehDecimoLancadoAMao = (despesa: Despesa) =>
  provisaoUsadaAMao(despesa) && FALA_DO_DECIMO.test(normalizarTexto(despesa.descricao))

function decimoTerceiro({ competencia, dias, decimo }: MesEstimado, doMes: readonly Despesa[]): Compromisso[] {
  const ano = competencia.slice(0, 4)
  // The second instalment is the gross minus this rounded half, so the two always add up to the
  // gross: 300001 splits into 150001 and 150000.
  const metade = Math.round(decimo.brutoCentavos / 2)
  const nasFerias = decimo.nasFeriasCentavos
  // A running balance of 13th salary launched by hand, used up by the instalments in their order
  // below.
  let porDescontar = somaDe(doMes.filter(ehDecimoLancadoAMao), valorDevidoDaDespesa)
  const parcelas: Compromisso[] = [
    [
      'decimo-1',
      `13º salário de ${ano} — 1ª parcela`,
      dias.primeiraDoDecimo,
      metade - nasFerias,
      provisoes,
      nasFerias ? `${DO_DECIMO} · menos ${formatarCentavos(nasFerias)} que saem com as férias` : DO_DECIMO,
    ],
    [
      'decimo-2',
      `13º salário de ${ano} — 2ª parcela`,
      dias.segundaDoDecimo,
      decimo.brutoCentavos - metade,
      provisoes,
      DO_DECIMO,
    ],
    [
      'decimo-encargos',
      `INSS e FGTS do 13º de ${ano}`,
      dias.segundaDoDecimo,
      decimo.encargosCentavos,
      provisoes,
      DO_DECIMO,
    ],
  ]
  // Instalments without a date in this month go first, so that they don't consume the balance.
  // With 200000 launched and two instalments of 150000, the first drops to zero and the second to
  // 100000.
  return parcelas
    .filter(([, , data]) => data)
    .map(([chave, descricao, data, centavos, categoriaId, nota]) => {
      const lancado = Math.min(porDescontar, centavos)
      porDescontar -= lancado
      const descontado = lancado ? `${nota} · menos ${formatarCentavos(lancado)} já no Contas a Pagar` : nota
      return [chave, descricao, data, centavos - lancado, categoriaId, descontado]
    })
}

/**
 * O que as baixas do fechamento, inteiras ou em parte, já tiraram do saldo das contas não sai outra vez. As até o dia do
 * adiantamento são dele, e os salários já vêm sem ele.
 */
function semOJaPago(daFolha: readonly Compromisso[], doMes: readonly Despesa[], adiantadoEm: Dia): Compromisso[] {
  const porCategoria = agruparPor(
    doMes.filter(({ origem, status }) => origem === ORIGEM_DA_PONTE && status !== 'Cancelada'),
    ({ categoriaId }) => categoriaId,
  )
  // What is still to be discounted in each category. The map is changed as commitments are
  // visited, so one payment is not taken off twice and the order of `daFolha` decides who gets it
  // first.
  const porDescontar = new Map(
    [...porCategoria].map(([categoriaId, linhas]) => [
      categoriaId,
      somaDe(linhas, linha => pagoDepoisDe(linha, adiantadoEm)),
    ]),
  )
  return daFolha.flatMap(compromisso => {
    const [chave, descricao, data, centavos, categoriaId, nota] = compromisso
    // A de quem não tem posto é uma linha só, com tudo.
    const linhas = [categoriaId, CATEGORIA_DA_FOLHA_SEM_POSTO].flatMap(uma => porCategoria.get(uma) ?? [])
    // When every expense that could cover this commitment is paid, it is dropped even if the
    // estimate was higher. With no expenses at all it stays, hence the length test.
    if (linhas.length && linhas.every(({ status }) => status === 'Pago')) return []
    // The advance goes through whole, because payments up to its date were left out of the
    // balances.
    if (chave === 'adiantamento') return [compromisso]
    let falta = centavos
    // Uses the commitment's own category first and then the one for people without a post. Owing
    // 100000 with 80000 and 50000 available, it takes 80000 and 20000, leaving 30000 for the next
    // commitments.
    for (const uma of [categoriaId, CATEGORIA_DA_FOLHA_SEM_POSTO]) {
      // Clamping at zero stops a negative commitment from adding to the balance that later ones
      // draw on.
      const pago = Math.min(Math.max(0, falta), porDescontar.get(uma) ?? 0)
      porDescontar.set(uma, (porDescontar.get(uma) ?? 0) - pago)
      falta -= pago
    }
    const descontado = falta < centavos ? `${nota} · menos ${formatarCentavos(centavos - falta)} já pagos` : nota
    return [[chave, descricao, data, falta, categoriaId, descontado]]
  })
}

interface Pedido extends Periodo, FechamentosDoDp {
  meses: readonly MesEstimado[]
  despesas: readonly Despesa[]
  diarias?: readonly DiariaEnviada[]
  inssRetido: InssRetido
  empresaId?: string | null
  /**
   * Turns off the single-company treatment even when the months hold just one company.
   */
  soUmaParte?: boolean
  nomeDaEmpresa: (id: string) => string
}

/** O compromisso que venceu antes do período conta como pago. */
export function projetarCompromissosDaFolha({
  meses,
  despesas,
  diarias = [],
  inssRetido,
  empresaId,
  soUmaParte,
  nomeDaEmpresa,
  de,
  ate,
  ...fechamentos
}: Pedido) {
  // Counted over all the months received, before the company filter, so choosing one company on
  // screen does not make it pass for the only one.
  const unicaEmpresa = !soUmaParte && new Set(meses.map(mes => mes.empresaId)).size === 1
  const avisos = new Set<string>()
  const pulados: string[] = []
  const movimentos = meses
    .filter(mes => passaNaEmpresa(mes.empresaId, empresaId))
    .flatMap(mes => {
      const { competencia, folha } = mes
      const nome = nomeDaEmpresa(mes.empresaId)
      // An expense without a company enters the month of every company. For benefit orders the
      // month is the order's own, not the one mesDaFolha would give.
      const doMes = despesas.filter(
        uma =>
          (!uma.empresaId || uma.empresaId === mes.empresaId) &&
          (uma.beneficioPedido?.competencia ?? mesDaFolha(uma)) === competencia,
      )
      const fechado = folhaJaFechada(mes, fechamentos, unicaEmpresa)
      const daFolha = [...salarios(mes, fechado), ...guias(mes, inssRetido)]
      const compromissos = [
        ...semOJaPago(daFolha, doMes, fechado.adiantamento?.dataPagamento ?? ''),
        ...diferencas(mes, fechado, doMes),
        ...vales(mes, doMes),
        // O lançado sem empresa não se desconta a cada uma.
        ...decimoTerceiro(
          mes,
          doMes.filter(uma => uma.empresaId || unicaEmpresa),
        ),
      ].filter(([, , data, centavos]) => centavos > 0 && data >= de && data <= ate)
      const diariasDela = diarias.filter(({ empresaDaPessoa }) => passaNaEmpresa(empresaDaPessoa, mes.empresaId))
      // Tested only if something would be projected, so a month with nothing due in the period
      // gives no notice. Estimating beside a payroll launched by hand would count it twice, so the
      // month yields no movements.
      if (compromissos.length && mesesComFolhaLancada(doMes, diariasDela).has(competencia)) {
        pulados.push(
          `${nome}, ${mesBr(competencia)}: já há folha lançada à mão em Contas a Pagar — NADA da folha deste mês é estimado. Confira se ela foi lançada inteira.`,
        )
        return []
      }
      // The warnings are a set: the same people failing in several months produce the same
      // sentence, shown once.
      if (folha.ignorados.length)
        avisos.add(`Não consegui estimar a folha de ${folha.ignorados.join(', ')}: ficou fora da projeção.`)
      for (const motivo of folha.patronalEstimado) avisos.add(`${nome}: ${motivo}`)
      // The id joins company, month and key, so it stays the same between runs; `diferencas` puts
      // the date in its key to tell its entries apart.
      return compromissos.map(
        ([chave, descricao, data, valorCentavos, categoriaId, nota]): MovimentoDeCaixa => ({
          id: `folha-${mes.empresaId}-${competencia}-${chave}`,
          descricao: `${descricao} · ${nome}`,
          data,
          valorCentavos,
          categoriaId,
          nota,
          origem: 'folha',
          entrada: false,
          situacao: 'previsto',
        }),
      )
    })
  return { movimentos, pulados, avisos: [...pulados, ...avisos] }
}
