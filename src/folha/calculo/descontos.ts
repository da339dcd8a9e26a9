/*
 * Takes the month's deductions out of what a person earned, never taking more than the money at
 * hand, and records what did not fit for the following month. Two running balances carry the
 * state: one for salary, whose remainder is the base for INSS and income tax, and one for net pay,
 * which starts from that remainder plus earnings outside the INSS base. Each withdrawal lowers the
 * balance seen by the next, so the order of the steps decides which deductions are paid in full
 * and which are deferred.
 */
import { descontosDoMes, descontosForaDoRecibo } from '@/beneficios/perfis/descontosDoMes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { soma, somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { adiantamentoQuinzenalDoMes } from '../adiantamento/adiantamentoQuinzenal'
import { falaDePensao, separarAPensao } from '../familia/pensao'
import { descontosQueCabem } from '../ferias/recibo'
import { NATUREZAS_DO_LANCAMENTO, type VerbaZerada } from '../lancamentos/naturezas'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import { diaDePagamentoDoSalario } from '../parametros/diasDePagamento'
import { emAvos } from '../salario/avosDoMes'
import { deducoesDaFicha } from '../tabelas/deducoesDaFicha'
import { inssDoEmpregado } from '../tabelas/inss'
import { irrfDoPagamento } from '../tabelas/irrf'
import type { BeneficiosDaFolha } from './beneficiosDaFolha'
import { type GanhosDoMes, percentualDe, valorNosAvos } from './ganhos'
import type { OpcoesDoCalculo } from './opcoesDoCalculo'
import type { DescontoRecorrente, FeriasDoResultado, LancamentoAplicado, ResultadoDaFolha } from './tipos'

/** Do salário do mês, o que as sobras de meses anteriores não levam: as de um afastamento longo deixariam quem volta sem nada. */
const FICA_NA_MAO_PCT = 30

/** O dinheiro de que se desconta: nunca fica negativo, e guarda o que se pediu e não coube. */
function criarSaldo(inicial: number) {
  const saldo = {
    sobra: inicial,
    adiado: 0,
    // With deixando, part of the balance is out of reach: with 100 left, asking for 50 while
    // leaving 70 takes 30 and defers 20.
    tirar(pedido: number, deixando = 0): number {
      const coube = Math.min(pedido, Math.max(0, saldo.sobra - deixando))
      saldo.sobra -= coube
      saldo.adiado += pedido - coube
      return coube
    },
  }
  return saldo
}

/** O imposto de renda é do mês em que o dinheiro sai. */
export const mesDoPagamento = (config: ParametrosDoDp, empresaId: string, competencia: Mes): Mes =>
  diaDePagamentoDoSalario(config, empresaId, competencia)?.slice(0, 7) ?? proximaCompetencia(competencia)

export interface MesADescontar {
  config: ParametrosDoDp
  opcoes: OpcoesDoCalculo
  ganhos: GanhosDoMes
  lancamentos: readonly LancamentoDaConta[]
  beneficios: BeneficiosDaFolha
  salarioFamilia: number
}

type JaRetidoNoMes = Pick<ResultadoDaFolha, 'jaComplementado'> & {
  ferias?: Pick<FeriasDoResultado, 'baseInssCentavos' | 'inssRetidoCentavos'>
}

/** O INSS é um só no mês: a folha retém o que as férias e as complementares dele ainda não retiveram. */
export function inssDaFolha(
  baseInssCentavos: number,
  { ferias, jaComplementado }: JaRetidoNoMes,
  competencia: Mes,
  baseLegal: BaseParaCalculo,
) {
  // INSS is charged on the joint base because its rates rise with the amount; charging each
  // payment alone would use brackets that are too low.
  const base = baseInssCentavos + (ferias?.baseInssCentavos ?? 0) + (jaComplementado?.baseInssCentavos ?? 0)
  // If the joint base owes 500, of which complementary payrolls withheld 50 and holidays 200,
  // doMes is 450 and aReter is 250. Neither falls below zero, so excess withholding is not given
  // back here.
  const doMes = Math.max(0, inssDoEmpregado(base, competencia, baseLegal) - (jaComplementado?.inssCentavos ?? 0))
  return { doMes, aReter: Math.max(0, doMes - (ferias?.inssRetidoCentavos ?? 0)) }
}

function impostos({ config, opcoes, ganhos }: MesADescontar, baseInss: number, baseLegal: BaseParaCalculo) {
  const {
    competencia,
    feriasDaCompetencia: recibos = [],
    outrosPagamentos = [],
    jaComplementado,
    pagaComAAnterior,
  } = opcoes
  // Only each receipt's share in this month counts, since a holiday can run across two months.
  const jaRetidas = {
    baseInssCentavos: somaDe(recibos, recibo => recibo.baseInssNoMesCentavos),
    inssRetidoCentavos: somaDe(recibos, recibo => recibo.inssNoMesCentavos),
  }
  const { doMes: inssDoMesCentavos, aReter: inss } = inssDaFolha(
    baseInss,
    { ferias: jaRetidas, jaComplementado },
    competencia,
    baseLegal,
  )
  const deducoesDoIrrf = deducoesDaFicha(ganhos.ficha)
  // The bonus enters the income tax base but not the INSS one. The INSS deducted is what this
  // payroll still has to withhold, not the whole month's.
  const rendimento = {
    competencia: mesDoPagamento(config, opcoes.encargos.empresaId, competencia),
    brutoCentavos: baseInss + ganhos.lancado.premio,
    inssCentavos: inss,
    ...deducoesDoIrrf,
  }
  const imposto = irrfDoPagamento(rendimento, outrosPagamentos, baseLegal)
  const dias = somaDe(recibos, recibo => recibo.diasNoMes)
  const ferias: FeriasDoResultado = {
    recibos: [...recibos],
    ...jaRetidas,
    inssDoMesCentavos,
    dias,
  }
  // The optional fields are left out altogether when there is nothing to tell: spreading false
  // adds no key.
  return {
    inss,
    irrf: imposto.centavos,
    campos: {
      baseInssCentavos: baseInss,
      baseIrrfCentavos: imposto.baseCentavos,
      competenciaIrrf: rendimento.competencia,
      deducoesDoIrrf,
      ...(outrosPagamentos.length > 0 && { outrosPagamentos: [...outrosPagamentos] }),
      ...(jaComplementado && { jaComplementado }),
      ...(pagaComAAnterior && { pagaComAAnterior }),
      ...(recibos.length > 0 && { ferias }),
    },
  }
}

function descontosDaFicha({ config, opcoes, ganhos }: MesADescontar) {
  const { ficha, campos } = ganhos
  // A company not listed in patPorEmpresa counts as outside PAT.
  const daFicha = descontosDoMes(ficha, opcoes.competencia, campos.remuneracaoMensal, config.perfis, {
    avosDeVinculo: campos.avosDeVinculo,
    empresaNoPat: config.patPorEmpresa?.[opcoes.encargos.empresaId] === true,
  })
  // What the holiday receipts already deal with leaves the monthly list; the part that did not fit
  // there is added up and later joins descontoAdiado.
  const { itens, naoCoube } = descontosForaDoRecibo(daFicha.itens, opcoes.feriasDaCompetencia ?? [], opcoes.competencia)
  return { ...daFicha, itens, adiadoNasFerias: somaDe(naoCoube, ({ valorCentavos }) => valorCentavos) }
}

function quinzenal({ opcoes: { quinzenalPago }, ganhos }: MesADescontar, sobraCentavos: number) {
  // An advance already paid is deducted at the amount and percentage paid, whatever is left over
  // now.
  if (quinzenalPago) return { centavos: quinzenalPago.centavos, pctAplicado: quinzenalPago.pct, avisos: [] }
  return adiantamentoQuinzenalDoMes({
    pct: ganhos.ficha.adiantamentoQuinzenalPct ?? 0,
    baseProporcionalCentavos: emAvos(ganhos.salario ?? 0, ganhos.campos.avosDeVinculo),
    sobraCentavos,
  })
}

/** Os descontos, um a um e sempre nesta ordem, enquanto houver de onde tirar: os impostos, a pensão, e só depois os outros. */
export function descontar(mes: MesADescontar, baseLegal: BaseParaCalculo) {
  const { opcoes, ganhos, lancamentos, beneficios } = mes
  const aplicados = new Map<LancamentoDaConta, number>()
  const ehPensao = ({ rubrica, descricao }: LancamentoDaConta) => falaDePensao(rubrica?.nome, descricao)
  // An entry is recorded in aplicados even when only part of it, or nothing, could be taken. That
  // stops the second 'liquido' pass from charging again the pension entries handled in the first.
  const aplicar = (efeito: string, de: ReturnType<typeof criarSaldo>, soPensao = false) => {
    for (const lancamento of lancamentos) {
      const natureza = NATUREZAS_DO_LANCAMENTO[lancamento.natureza]
      const serve = !aplicados.has(lancamento) && (!soPensao || ehPensao(lancamento))
      if (serve && natureza.lado === 'desconto' && natureza.efeito === efeito)
        aplicados.set(lancamento, de.tirar(lancamento.valorCentavos))
    }
  }
  const zerou = (verba: VerbaZerada) => lancamentos.some(({ verbaZerada }) => verbaZerada === verba)

  // The absence deduction is capped at ganhos.fixo and comes off before the balance is created, so
  // an excess is dropped and not deferred.
  const descontoFaltas = Math.min(ganhos.fixo, emAvos(ganhos.campos.remuneracaoMensal, opcoes.faltas ?? 0))
  const salario = criarSaldo(ganhos.salarial - descontoFaltas)
  // These entries must come before the taxes, because they reduce the base on which INSS and
  // income tax are charged.
  aplicar('salario', salario)
  const devido = impostos(mes, salario.sobra, baseLegal)

  // Bonus, net earnings and family allowance join only now, after the INSS base has been read from
  // the salary balance.
  const liquido = criarSaldo(
    salario.sobra + ganhos.lancado.premio + ganhos.lancado.liquidoProvento + mes.salarioFamilia,
  )
  const inss = liquido.tirar(devido.inss)
  const irrf = liquido.tirar(devido.irrf)

  const daFicha = descontosDaFicha(mes)
  const pedidos = daFicha.itens.map(
    ({ descricao, referencia, valorCentavos, verba }): DescontoRecorrente => ({
      descricao,
      referencia,
      valorCentavos,
      ...(verba && { verba }),
    }),
  )
  // The items that fit must be chosen before the balance moves. The full sum is then requested so
  // that the shortfall is recorded: with 100 left and items of 80 and 50, 100 is taken and 30
  // deferred.
  const descontarDaFicha = (quais: readonly DescontoRecorrente[]) => {
    const cabem = descontosQueCabem(liquido.sobra, quais)
    liquido.tirar(somaDe(quais, ({ valorCentavos }) => valorCentavos))
    return cabem
  }
  const [pensoes, outrosDaFicha] = separarAPensao(pedidos)
  aplicar('liquido', liquido, true)
  const pensao = descontarDaFicha(pensoes)
  const ficaNaMao = percentualDe(ganhos.campos.salarioBase, FICA_NA_MAO_PCT)
  const doMesAnterior = opcoes.adiadoDoMesAnteriorCentavos ?? 0
  // Overdue pension is a part of the carried amount, not an addition to it: of 500 carried with
  // 200 of pension, 200 leave here and the other 300 wait for the end.
  const pensaoDevida = Math.min(doMesAnterior, opcoes.pensaoAtrasadaCentavos ?? 0)
  const doVale = (vale: 'vt' | 'vr' | 'va', verba: VerbaZerada) =>
    zerou(verba) ? 0 : beneficios[vale].descontoCentavos
  const vales = { vt: doVale('vt', 'descontoVT'), vr: doVale('vr', 'descontoVR'), va: doVale('va', 'descontoVA') }
  const quinzenalDoMes = (sobraCentavos: number) =>
    zerou('adiantamentoQuinzenal') ? null : quinzenal(mes, sobraCentavos)
  // An estimate of what this month's remaining deductions will ask for, made before any of them is
  // taken. Pension entries are left out because they have already been withdrawn.
  const outrosDoMes = soma([
    ...Object.values(vales),
    ...[...ganhos.lancado.liquidoDesconto.filter(um => !ehPensao(um)), ...outrosDaFicha].map(um => um.valorCentavos),
    quinzenalDoMes(liquido.sobra)?.centavos ?? 0,
  ])
  // A pensão atrasada sai antes dos outros descontos, e não deixa na mão menos do que deixaria se saísse depois deles.
  const semAtrasados = Math.min(ficaNaMao, Math.max(0, liquido.sobra - outrosDoMes))
  const pensaoAtrasada = liquido.tirar(pensaoDevida, ficaNaMao)
  // With 1000 left, 850 of other deductions and a floor of 300, the person would keep 150 without
  // arrears. After 200 of overdue pension, those 150 are set aside, the others find 650 and defer
  // 200, and 150 still remain. Without arrears nothing is set aside.
  const guardado = pensaoAtrasada && semAtrasados
  liquido.sobra -= guardado

  // The order matters when money is short: transport is served first, then vr, then va.
  const [descontoVT, soRefeicao, descontoVA] = [
    liquido.tirar(vales.vt),
    liquido.tirar(vales.vr),
    liquido.tirar(vales.va),
  ]
  aplicar('liquido', liquido)

  const resto = descontarDaFicha(outrosDaFicha)
  // The money set aside still counts when working out the advance, but the withdrawal can only
  // reach what lies outside it. It returns to the balance right after.
  const adiantamento = quinzenalDoMes(liquido.sobra + guardado)
  const adiantamentoQuinzenal = liquido.tirar(adiantamento?.centavos ?? 0)
  liquido.sobra += guardado
  const adiantamentoQueNaoCoube = (adiantamento?.centavos ?? 0) - adiantamentoQuinzenal
  // The rest of the carried amount comes after the month's own deductions and respects the floor
  // of 30% of the base salary; what stays behind is deferred again.
  const descontoDoMesAnterior = pensaoAtrasada + liquido.tirar(doMesAnterior - pensaoDevida, ficaNaMao)
  const descontoAnteriorQueNaoCoube = doMesAnterior - descontoDoMesAnterior
  const outros = liquido.tirar(opcoes.adiantamentosCentavos ?? 0)

  const adiantamentos = pensao.total + resto.total + adiantamentoQuinzenal + descontoDoMesAnterior + outros
  // Here descontoVR already includes descontoVA, which is why the total of descontos adds only the
  // first; adding both would count va twice.
  const descontoVR = soRefeicao + descontoVA
  const lancados = somaDe([...aplicados.values()], centavos => centavos)
  // Three sources feed the deferred amount: entries that did not fit in the salary, those that did
  // not fit in the net pay, and the leftovers from holiday receipts.
  const descontoAdiado = salario.adiado + liquido.adiado + daFicha.adiadoNasFerias
  const avisoDaPensao = `Do desconto do mês anterior, ${formatarCentavos(pensaoAtrasada)} são de pensão alimentícia: entregue-os a quem a recebe.`
  const avisoDoAdiado = `${formatarCentavos(descontoAdiado)} de descontos não couberam no líquido e ficam para o mês seguinte.`
  // In lancamentos, valorCentavos is what was really taken, even when that is 0, and
  // pedidoCentavos keeps the amount asked for. Entries that were not deducted, such as earnings,
  // fall back to their value in proportion to avosPagos.
  return {
    /** A parte da pessoa em cada vale, tenha ou não cabido neste mês. */
    vales,
    pctDoAdiantamento: adiantamento?.pctAplicado ?? 0,
    custoDosOutrosBeneficios: daFicha.outros?.custoEmpresaCentavos ?? 0,
    avisos: [
      ...daFicha.avisos,
      ...(adiantamento?.avisos ?? []),
      ...(pensaoAtrasada ? [avisoDaPensao] : []),
      ...(descontoAdiado ? [avisoDoAdiado] : []),
    ],
    campos: {
      ...devido.campos,
      inss,
      irrf,
      descontoVT,
      descontoVR,
      descontoVA,
      descontoFaltas,
      descontosRecorrentes: [...pensao.coube, ...resto.coube],
      ...(descontoAdiado > 0 && { descontosQueNaoCouberam: [...pensao.naoCoube, ...resto.naoCoube] }),
      adiantamentoQuinzenal,
      ...(adiantamentoQueNaoCoube > 0 && { adiantamentoQueNaoCoube }),
      descontoDoMesAnterior,
      ...(descontoAnteriorQueNaoCoube > 0 && { descontoAnteriorQueNaoCoube }),
      adiantamentos,
      descontoAdiado,
      ...(pensaoDevida > pensaoAtrasada && { pensaoAtrasada: pensaoDevida - pensaoAtrasada }),
      descontos: inss + irrf + descontoVT + descontoVR + descontoFaltas + adiantamentos + lancados,
      liquido: liquido.sobra,
      lancamentos: lancamentos.map(
        (lancamento): LancamentoAplicado => ({
          ...lancamento,
          valorCentavos: aplicados.get(lancamento) ?? valorNosAvos(lancamento, ganhos.campos.avosPagos),
          pedidoCentavos: lancamento.valorCentavos,
        }),
      ),
    },
  }
}

/**
 * Derived from the return value, so a field changed there changes this type for whoever uses it.
 */
export type DescontosDoMes = ReturnType<typeof descontar>
