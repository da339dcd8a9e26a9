/*
 * Builds a severance statement from one employee's exit data and the legal tables. Notice days are
 * settled first because they push the contract's end forward, and that projected end drives the
 * 13th and the vacations. Earnings and taxes are then gathered into one list, from which advances,
 * pension and other debts are taken in turn, each limited by the balance left at that point. What
 * cannot be taken becomes a warning in an array shared by several steps. The FGTS fine and totals
 * are read off the finished list.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { diasEntre, ehDiaIso, type Mes, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualDe } from '@/folha/calculo/ganhos'
import { avisoDaPensaoDoDecimo, ehPensaoDoDecimo, irrfQueAPensaoAbate } from '@/folha/decimo/pensaoDoDecimo'
import { falaDePensao } from '@/folha/familia/pensao'
import {
  AVISO_MINIMO,
  diasDeAvisoPrevio,
  diasPorCumprir,
  mesDoPagamentoDaRescisao,
  prazoDePagamentoDaRescisao,
} from '@/folha/rescisao/prazos'
import {
  centavosDaVerba,
  desconto,
  type EntradaDaRescisao,
  provento,
  saldoDasVerbas,
  type TermoDeRescisao,
  type VerbaDoTermo,
} from '@/folha/rescisao/termo'
import {
  cortaAExperiencia,
  REGRAS_DOS_TIPOS_DE_DESLIGAMENTO,
  ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO,
  type TipoDeDesligamento,
} from '@/folha/rescisao/tiposDeDesligamento'
import { verbasDoMes } from '@/folha/rescisao/verbasDoMes'
import { emAvos } from '@/folha/salario/avosDoMes'
import { avisoDaTabelaDoInss, inssDoEmpregado } from '@/folha/tabelas/inss'
import {
  avisoDaTabelaDoIrrf,
  type DeducoesDaPessoa,
  fraseDoIrrfSomado,
  irrfDoPagamento,
  type OutroPagamentoNoMes,
} from '@/folha/tabelas/irrf'
import { frasesDoInssNoDecimo } from '../decimo/afastadaNoAno'
import {
  anoDaSaida,
  type Contrato,
  fonteDaBaseDoTermo,
  pelaMetade,
  verbaDoDecimo,
  verbasDasFeriasProporcionais,
  verbasDasFeriasVencidas,
} from './decimoEFerias'

/**
 * Só 30 dias se podem exigir em trabalho: os que o tempo de casa acrescenta são sempre pagos. Quem sai antes de os cumprir só perde
 * os que faltavam se foi por um emprego novo.
 */
function diasIndenizados({ admissao, desligamento, motivo, ...entrada }: EntradaDaRescisao): number {
  const { aviso, fracaoAviso } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo]
  // Only notice owed by the company can be indemnified as days; notice owed by the employee
  // becomes a discount in devidoPorQuemSai.
  if (aviso !== 'empresa') return 0
  const total = diasDeAvisoPrevio(admissao, desligamento, motivo)
  if (entrada.avisoTrabalhado !== true) return total
  // Days of the 30 left unserved, which the company need not pay when the employee was released
  // from them.
  const porPagar = entrada.avisoDispensado === true ? 0 : diasPorCumprir(entrada.dataDoAviso, desligamento)
  // Subtracts only the served part, scaled by the motive's fraction. With 36 days fully worked, 36
  // - 30 = 6 are paid; with half notice, 18 - 15 = 3. Days not served and not waived stay in the
  // paid total.
  return total - Math.floor((AVISO_MINIMO - porPagar) * fracaoAviso)
}

function indenizacaoDaExperiencia({ desligamento, fimDaExperiencia }: EntradaDaRescisao, porMes: number) {
  // A missing trial end, or one already past, counts as zero days instead of producing a negative
  // indemnity.
  const dias = Math.max(0, diasEntre(desligamento, fimDaExperiencia) ?? 0)
  return {
    referencia: `metade de ${pluralizar(dias, 'dia', 'dias')}`,
    centavos: emAvos(porMes, dias / 2),
    fonte: `A experiência iria até ${diaBr(fimDaExperiencia)}`,
  }
}

/** O que o empregado deve por sair antes da hora. */
function devidoPorQuemSai(entrada: EntradaDaRescisao): VerbaDoTermo[] {
  // The two debts exclude each other: a trial cut short owes half the remaining days, while an
  // ordinary resignation owes the unserved notice. Both use the plain pay, without the average of
  // variable earnings.
  const { motivo, desligamento, avisoTrabalhado, indenizacaoDispensada, remuneracaoCentavos } = entrada
  if (motivo === 'experiencia-antecipada-empregado' && !indenizacaoDispensada)
    return desconto({
      id: 'art-480',
      rotulo: 'Indenização do art. 480',
      ...indenizacaoDaExperiencia(entrada, remuneracaoCentavos),
    })
  if (REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo].aviso !== 'empregado') return []
  if (entrada.avisoDispensado === true) return []
  // Notice that was not worked at all is owed in full, 30 days; when it was worked, only the days
  // still unserved are owed.
  const faltam = avisoTrabalhado === true ? diasPorCumprir(entrada.dataDoAviso, desligamento) : AVISO_MINIMO
  return desconto({
    id: 'aviso-desc',
    rotulo: 'Aviso prévio não cumprido',
    referencia: pluralizar(faltam, 'dia', 'dias'),
    centavos: emAvos(remuneracaoCentavos, faltam),
    fonte: 'CLT, art. 487 §2º',
  })
}

/**
 * Taxable amounts in cents, already net of the salary discounts, kept apart because month and 13th
 * go through the tables separately.
 */
interface Bases {
  mes: number
  decimo: number
}

/** O mês e o 13º se tributam cada um por si; o aviso e as férias indenizados, nunca. */
function impostos(entrada: EntradaDaRescisao, bases: Bases, mesDoPagamento: Mes, baseLegal: BaseParaCalculo) {
  const { desligamento, dependentes = 0, pensaoCentavos = 0, feriasNoMes, outrosPagamentos = [] } = entrada
  const deducoes: DeducoesDaPessoa = { dependentes, pensaoCentavos }
  // INSS follows the month of leaving, whereas the income tax below follows the month of payment.
  // The two can differ when someone leaves near the end of a month.
  const inssDe = (base: number) => inssDoEmpregado(base, desligamento.slice(0, 7), baseLegal)
  // The suffix keeps the ids of the two pairs distinct; 'inss-13' is later looked up by that id. A
  // zero tax yields no line.
  const sobre = (
    sufixo: string,
    deQue: string,
    brutoCentavos: number,
    inssCentavos: number,
    outros: readonly OutroPagamentoNoMes[] = [],
  ) => {
    const rendimento = { competencia: mesDoPagamento, brutoCentavos, inssCentavos, ...deducoes }
    const referencia = `sobre ${formatarCentavos(brutoCentavos)}`
    const irrf = irrfDoPagamento(rendimento, outros, baseLegal).centavos
    const fonte = outros.length ? fraseDoIrrfSomado(mesDoPagamento, outros) : ''
    return [
      ...desconto({ id: `inss${sufixo}`, rotulo: `INSS ${deQue}`, referencia, centavos: inssCentavos }),
      ...desconto({ id: `irrf${sufixo}`, rotulo: `IRRF ${deQue}`, referencia, fonte, centavos: irrf }),
    ]
  }
  const { baseInssCentavos: dasFerias = 0, inssRetidoCentavos = 0 } = feriasNoMes ?? {}
  // Vacation taken this month shares the INSS brackets with the salary, so the tax is computed on
  // the sum and what the vacation receipt withheld is subtracted. With no salary base there is
  // nothing to charge, and the floor prevents a negative tax.
  const inssDoMes = bases.mes ? Math.max(0, inssDe(bases.mes + dasFerias) - inssRetidoCentavos) : 0
  // Other payments of the same month are added only to the month's income tax; the 13th is taxed
  // alone.
  return [
    ...sobre('', 'do mês', bases.mes, inssDoMes, outrosPagamentos),
    ...sobre('-13', 'do 13º', bases.decimo, inssDe(bases.decimo)),
  ]
}

/** Desconta pela ordem até o limite, e diz o que ficou de fora. */
function ateOLimite(pedidos: readonly VerbaDoTermo[], limite: number, porque: string, avisos: string[]) {
  // A balance already below zero counts as nothing available, so no request can be granted a
  // negative amount.
  let sobra = Math.max(0, limite)
  return pedidos.flatMap(pedido => {
    // List order is priority. With a limit of 3,000.00, requests of 1,200.00 and 3,000.00 receive
    // 1,200.00 and 1,800.00, and the missing 1,200.00 is added to the caller's warnings. A request
    // reduced to zero leaves no line, only its warning.
    const centavos = Math.min(pedido.centavos, sobra)
    sobra -= centavos
    if (centavos < pedido.centavos)
      avisos.push(
        `"${pedido.rotulo}": ${formatarCentavos(pedido.centavos - centavos)} não foram descontados — ${porque}.`,
      )
    return desconto({ ...pedido, centavos })
  })
}

const SEM_LIQUIDO = 'não há líquido de onde tirar'

/** Antes de a experiência acabar, quem sai não deve nem recebe o aviso prévio. */
const NA_EXPERIENCIA: Partial<Record<TipoDeDesligamento, TipoDeDesligamento>> = {
  'sem-justa-causa': 'experiencia-antecipada-empregador',
  'pedido-demissao': 'experiencia-antecipada-empregado',
}

function avisoDoContratoATermo({ motivo, desligamento, fimDaExperiencia, fimDaAprendizagem }: EntradaDaRescisao) {
  const { aviso, multaPct } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo]
  // Checked before the trial rule and only for leaving on the exact last day; a motive that
  // already has neither notice nor fine needs no correction.
  if (fimDaAprendizagem === desligamento && (aviso !== 'nenhum' || multaPct > 0))
    return `A aprendizagem acaba em ${diaBr(desligamento)}, sem aviso prévio nem multa: o motivo da saída é "${ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO['termino-experiencia']}".`
  const cortada = NA_EXPERIENCIA[motivo]
  // ISO dates compare correctly as plain strings. Motives outside the map, a missing trial end and
  // a trial that has already ended give no warning.
  if (!cortada || !fimDaExperiencia || fimDaExperiencia < desligamento) return false
  const certo = fimDaExperiencia === desligamento ? 'termino-experiencia' : cortada
  return `A experiência vai até ${diaBr(fimDaExperiencia)}, e o termo conta com o aviso prévio de quem já passou dela. Se o contrato não o prevê, o motivo da saída é "${ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO[certo]}".`
}

/**
 * Each entry is either a sentence or a falsy value from a failed condition; the caller keeps the
 * strings, so conditions can be written inline in display order.
 */
function avisosDoContrato(entrada: EntradaDaRescisao, retemPensao: boolean): (string | false | undefined)[] {
  const { motivo, desligamento, fimDaExperiencia, fgts, pensaoCentavos = 0, feriasVencidas = [] } = entrada
  const { multaPct } = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo]
  // Tests for undefined, not for null: a null end still marks the person as an apprentice.
  const ehAprendiz = entrada.fimDaAprendizagem !== undefined
  const fimDoContrato = entrada.fimDaAprendizagem ?? fimDaExperiencia
  // The warning built from these runs from the first item's start to the last item's end, so it
  // relies on the list being in date order.
  const deAntes = feriasVencidas.filter(({ deAntesDoSistema }) => deAntesDoSistema)
  return [
    cortaAExperiencia(motivo) &&
      !(fimDaExperiencia && fimDaExperiencia > desligamento) &&
      'A ficha não tem experiência que passe do dia da saída: a indenização pelos dias que faltavam saiu zero.',
    motivo === 'termino-experiencia' &&
      fimDoContrato !== desligamento &&
      `O último dia não é o do fim da ${ehAprendiz ? 'aprendizagem' : 'experiência'}${fimDoContrato ? ` (${diaBr(fimDoContrato)})` : ', que a ficha não tem'}: confira o motivo da saída.`,
    avisoDoContratoATermo(entrada),
    faltouNoAviso(entrada) &&
      'Quem cumpre o aviso pode escolher não vir 7 dias seguidos, sem perder o salário deles (CLT, art. 488). Se as faltas são desses dias, ponha-os antes como "Ausência abonada".',
    feriasVencidas.some(({ emDobro }) => emDobro) &&
      'Há férias pagas em dobro por terem passado do prazo. Se foram gozadas e não estão no sistema, lance-as na ficha antes de pagar.',
    deAntes.length > 0 &&
      `As férias de ${diaBr(deAntes[0]!.de)} a ${diaBr(deAntes.at(-1)!.ate)} são de antes de a pessoa estar neste sistema. Se já foram tiradas, diga na aba Férias desde quando há dias em aberto.`,
    entrada.decimoAnualJaFechado && `O 13º de ${desligamento.slice(0, 4)} já foi fechado e não entra neste termo.`,
    multaPct > 0 &&
      fgts?.estimado &&
      `A multa do FGTS é uma ESTIMATIVA, sobre um saldo de ${formatarCentavos(fgts.saldoCentavos)}: vale o saldo do extrato para fins rescisórios.`,
    pensaoCentavos > 0 &&
      !retemPensao &&
      'A pensão alimentícia reduziu a base do IRRF, mas não foi retida: confira a decisão judicial.',
  ]
}

/** Uma pensão só, e dois impostos que ela abate: do 13º tira-se a que o diz, ou a que passa da do mês. */
function avisoDaPensaoNoDecimo(
  entrada: EntradaDaRescisao,
  verbas: readonly VerbaDoTermo[],
  baseLegal: BaseParaCalculo,
): string[] {
  // Needs the finished list, since it looks for pension lines already withheld and reads the 13th
  // and its INSS by id.
  const { pensaoCentavos = 0, dependentes = 0, pensaoNaFolha, desligamento, pagamentoEm } = entrada
  const retidas = verbas.filter(verba => verba.tipo === 'desconto' && ehPensao(verba))
  const doDecimo = retidas.some(({ rotulo, referencia }) => ehPensaoDoDecimo(rotulo, referencia))
  // Stops if a line names the 13th, or if more was withheld than the month's pension. With 600.00
  // due, two lines of 600.00 exceed it; if payroll already took the month's, the threshold is zero
  // and a single line is enough.
  if (doDecimo || somaDe(retidas, ({ centavos }) => centavos) > (pensaoNaFolha ? 0 : pensaoCentavos)) return []
  const decimo = {
    competencia: mesDoPagamentoDaRescisao(desligamento, pagamentoEm),
    brutoCentavos: centavosDaVerba({ verbas }, 'decimo'),
    inssCentavos: centavosDaVerba({ verbas }, 'inss-13'),
    dependentes,
    pensaoCentavos,
  }
  const abatido = irrfQueAPensaoAbate(decimo, baseLegal)
  return abatido > 0 ? [avisoDaPensaoDoDecimo(abatido)] : []
}

const ehPensao = ({ rotulo, referencia }: VerbaDoTermo) => falaDePensao(rotulo, referencia)

/** Quem é avisado pela empresa trabalha duas horas a menos por dia, ou deixa de vir sete dias: a escolha é da pessoa. */
const faltouNoAviso = ({ motivo, avisoTrabalhado, variaveisDoMes }: EntradaDaRescisao): boolean =>
  motivo === 'sem-justa-causa' && avisoTrabalhado === true && !!variaveisDoMes?.faltas

/**
 * Lacks the payment deadline, which the caller adds because it may be known even when nothing else
 * can be computed.
 */
const SEM_TERMO = {
  verbas: [],
  proventosCentavos: 0,
  descontosCentavos: 0,
  liquidoCentavos: 0,
  multaFgtsCentavos: 0,
  dataProjetada: '',
  avisos: ['Sem a admissão e um último dia depois dela não há o que calcular.'],
  direitos: [],
}

/**
 * The order of steps matters: each group of discounts is limited by the balance of the lines
 * pushed before it, so moving a block changes who gets paid when money runs short.
 */
export function calcularRescisao(entrada: EntradaDaRescisao, baseLegal: BaseParaCalculo): TermoDeRescisao {
  const { admissao, desligamento, motivo, remuneracaoCentavos, mediaCentavos = 0, fgts } = entrada
  const { pagarAteISO } = prazoDePagamentoDaRescisao(desligamento)
  const regra = REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[motivo]
  // Format is checked before the dates are compared, since string comparison only means something
  // for valid ISO days. An unknown motive ends here too.
  if (!regra?.direito || !ehDiaIso(admissao) || !ehDiaIso(desligamento) || desligamento < admissao)
    return { ...SEM_TERMO, pagarAteISO }

  const avisos: string[] = []
  const dias = diasIndenizados(entrada)
  // Carries the pay with the average included and the projected end. The 13th and vacations use
  // these, so 36 notice days after 20 October count up to 25 November.
  const contrato: Contrato = {
    ...entrada,
    base: remuneracaoCentavos + mediaCentavos,
    fim: somarDias(desligamento, dias),
  }
  // Also appends its own warnings to the array passed in.
  const doMes = verbasDoMes(entrada, avisos)
  // Discounts taken from net pay rather than salary. They are held back here and join the capped
  // debts later, so they neither reduce the tax bases nor escape the cap.
  const ehCompensacao = ({ tipo, natureza }: VerbaDoTermo) => tipo === 'desconto' && natureza === 'liquido'
  const aviso = provento({
    id: 'aviso',
    rotulo: 'Aviso prévio indenizado',
    centavos: emAvos(contrato.base, dias),
    referencia: pluralizar(dias, 'dia', 'dias') + pelaMetade(regra.fracaoAviso),
    fonte: fonteDaBaseDoTermo(entrada),
  })
  const decimo = verbaDoDecimo(contrato)
  // Balances are signed: absences and salary discounts lower the month's base, while the
  // indemnified notice and vacations are in neither base.
  const bases = {
    mes: saldoDasVerbas(doMes.filter(({ natureza }) => natureza === 'salarial')),
    decimo: saldoDasVerbas(decimo),
  }
  const mesDoPagamento = mesDoPagamentoDaRescisao(desligamento, entrada.pagamentoEm)
  const verbas = [
    ...doMes.filter(verba => !ehCompensacao(verba)),
    ...aviso,
    ...(motivo === 'experiencia-antecipada-empregador'
      ? provento({
          id: 'art-479',
          rotulo: 'Indenização do art. 479',
          ...indenizacaoDaExperiencia(entrada, contrato.base),
        })
      : []),
    ...decimo,
    ...verbasDasFeriasVencidas(contrato),
    ...verbasDasFeriasProporcionais(contrato),
    ...impostos(entrada, bases, mesDoPagamento, baseLegal),
  ]

  // O que se adiantou do que o termo paga abate-se inteiro (do 13º, a Lei 4.749, art. 3º): não conta no teto das compensações.
  const adiantado = entrada.decimoAnualJaFechado ? 0 : (entrada.decimoJaPagoCentavos ?? 0)
  const doDecimo = desconto({ id: 'decimo-adiant', rotulo: '13º já adiantado', centavos: adiantado })
  // Fechado de novo sem a pessoa, este já não se declara: o FGTS é o do 13º do termo, inteiro.
  const doCompleto = desconto({
    id: 'decimo-pago',
    rotulo: '13º completo já pago',
    centavos: entrada.decimoPagoDepoisCentavos ?? 0,
  })
  const dasFeriasPagas = desconto({
    id: 'ferias-pagas',
    rotulo: 'Férias já pagas, de dias que não chegaram',
    centavos: entrada.feriasPagasPorGozarCentavos ?? 0,
  })
  // The balance is read before the push takes effect, so the limit is earnings less taxes.
  verbas.push(
    ...ateOLimite([...doDecimo, ...doCompleto, ...dasFeriasPagas], saldoDasVerbas(verbas), SEM_LIQUIDO, avisos),
  )
  // Order sets priority under the limits: the listed discounts, then those moved out of the
  // month's lines, then what the employee owes for leaving.
  const compensacoes = [
    ...(entrada.descontos ?? []).flatMap((item, i) => desconto({ id: `desc-${i}`, ...item })),
    ...doMes.filter(ehCompensacao),
    ...devidoPorQuemSai(entrada),
  ]
  // A pensão é de quem vive dela, e não uma dívida com a empresa: sai primeiro, e fora do teto.
  verbas.push(...ateOLimite(compensacoes.filter(ehPensao), saldoDasVerbas(verbas), SEM_LIQUIDO, avisos))
  const outras = compensacoes.filter(verba => !ehPensao(verba))
  // Applies two limits in sequence, one month's pay and then the remaining balance, each reporting
  // its own shortfall. A 1,200.00 voucher against 185.00 of net pay passes the first whole and
  // loses 1,015.00 in the second.
  const noTeto = ateOLimite(outras, contrato.base, 'passam de uma remuneração (art. 477 §5º)', avisos)
  verbas.push(...ateOLimite(noTeto, saldoDasVerbas(verbas), SEM_LIQUIDO, avisos))

  // As férias gozadas neste mês também se depositam nele, e o saldo do extrato ainda não as tem.
  const dasFerias = entrada.feriasNoMes?.baseInssCentavos ?? 0
  // The FGTS base adds the notice, which is not taxed, and counts only the part of the 13th not
  // advanced, never below zero. In the veteran's case, 8% of 8,350.00 is 668.00, added to the
  // 8,000.00 balance before the fine's percentage.
  const deposito = percentualDe(
    bases.mes + dasFerias + saldoDasVerbas(aviso) + Math.max(0, bases.decimo - adiantado),
    fgts?.pct ?? 0,
  )
  const proventos = verbas.filter(v => v.tipo === 'provento')
  const descontos = verbas.filter(v => v.tipo === 'desconto')
  const proventosCentavos = saldoDasVerbas(proventos)
  const liquidoCentavos = saldoDasVerbas(verbas)
  // Pension counts as withheld if payroll did it or if some of it fitted in this statement; one
  // cut to zero has no line and still triggers the warning.
  const retemPensao = entrada.pensaoNaFolha === true || descontos.some(ehPensao)
  const dasTabelas = [
    avisoDaTabelaDoInss(desligamento.slice(0, 7), baseLegal),
    avisoDaTabelaDoIrrf(mesDoPagamento, baseLegal),
  ]
  // Discounts are derived as earnings minus net, so the three totals always agree. The projected
  // date stays empty when no notice is indemnified, even though the contract's end is then simply
  // the leaving day.
  return {
    verbas: [...proventos, ...descontos],
    proventosCentavos,
    descontosCentavos: proventosCentavos - liquidoCentavos,
    liquidoCentavos,
    pagarAteISO,
    multaFgtsCentavos: percentualDe((fgts?.saldoCentavos ?? 0) + deposito, regra.multaPct),
    dataProjetada: dias ? contrato.fim : '',
    avisos: [
      ...avisos,
      ...(regra.fracao13 && !entrada.decimoAnualJaFechado ? frasesDoInssNoDecimo(anoDaSaida(contrato)) : []),
      ...avisosDoContrato(entrada, retemPensao),
      ...avisoDaPensaoNoDecimo(entrada, verbas, baseLegal),
      ...dasTabelas,
    ].filter(aviso => typeof aviso === 'string'),
    direitos: [
      regra.direito,
      ...(dias ? [`Com o aviso indenizado, a saída na carteira de trabalho é ${diaBr(contrato.fim)}.`] : []),
    ],
  }
}
