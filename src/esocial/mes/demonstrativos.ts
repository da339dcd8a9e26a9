/*
 * Turns closed payroll and 13th salary lines into the statements that eSocial periods are built
 * from, each with its items, net amount, payment date and pendencies. The conversion is split into
 * one deferred function per line, so a caller can run them gradually or all at once. Problems
 * found on the way don't stop it: they travel with the statement as pendencies. A second group of
 * functions decides who belongs to a period, given the terminations, and gathers by person what
 * was paid in a month.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { contaNoMes } from '@/cadastro/esocial/competencia'
import { ColetorDePendencias, type PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ReciboDeFeriasDoMes } from '@/folha/calculo/tipos'
import { linhasDoDemonstrativo } from '@/folha/contracheques/linhasDoDemonstrativo'
import {
  type DecimoFechado,
  type LinhaDoDecimoFechado,
  pagamentosDoDecimo,
  recebidoPelaParcela,
  saldoADescontarDoDecimo,
} from '@/folha/decimo/decimoFechado'
import { partesDoPagamento } from '@/folha/fechamento/partesDoPagamento'
import { itensDasFeriasNoMes } from '@/folha/ferias/itensDasFerias'
import type { FolhaFechada, LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import { VERBAS_DA_FOLHA } from '@/folha/verbas'
import { localDaCorrecao } from '../montagem/local'
import type { EntradaDoDesligamento } from '../pessoas/desligamento/desligamento'
import { NO_GOVERNO_OU_A_CAMINHO } from '../pessoas/vinculo'
import type { EventoEsocial } from '../tipos'
import type { EntradaDaRemuneracao } from './montarPeriodicos'
import { type Demonstrativo, ehAnual, type FechamentosDaEmpresa, type ItemDaFolha, mesDoPeriodo } from './periodo'
import { vaiNoS1200 } from './vaiNoS1200'

export const NO_FECHAMENTO = { tela: 'fechamento-folha' }

/**
 * Drops negative amounts as well as zeros. Zeros make no difference to the sum checked later, but
 * a dropped negative would show up there as a mismatch.
 */
export const comValor = (itens: ItemDaFolha[]) => itens.filter(({ vrRubrCentavos }) => vrRubrCentavos > 0)

/**
 * Adds the earnings, subtracts everything else and compares the result with the net to the
 * centavo. Earnings of 300000 and deductions of 33000 must give 267000; a net of 266999 already
 * blocks. Being reopened is a separate pendency, so one person can have both.
 */
function conferido(demonstrativo: Omit<Demonstrativo, 'pendencias'>, reaberta = false): Demonstrativo {
  const { funcionarioId, nome, itens, liquidoCentavos } = demonstrativo
  const coletor = new ColetorDePendencias({ funcionarioId })
  const soma = itens.reduce(
    (total, { verba, vrRubrCentavos }) =>
      total + vrRubrCentavos * (VERBAS_DA_FOLHA[verba].lado === 'provento' ? 1 : -1),
    0,
  )
  if (reaberta)
    coletor.impede('folha.pessoa_reaberta', `${nome}: a folha desta pessoa foi reaberta — feche de novo.`, {
      tela: 'prefolha',
    })
  if (soma !== liquidoCentavos)
    coletor.impede(
      'folha.soma_nao_fecha',
      `${nome}: as verbas somam ${formatarCentavos(soma)}, e o líquido pago foi ${formatarCentavos(liquidoCentavos)}.`,
      NO_FECHAMENTO,
    )
  return { ...demonstrativo, pendencias: coletor.lista }
}

export const pagasAntesDoMes = (dtPgto: Dia): string =>
  `As férias foram pagas em ${diaBr(dtPgto)}, antes do mês em que começam: esse pagamento não sai no S-1210 daqui — combine com o contador.`

export function demonstrativosDasFerias(
  { competencia, fechadaEm }: Pick<FolhaFechada, 'competencia' | 'fechadaEm'>,
  pessoa: Pick<LinhaDaFolhaFechada, 'funcionarioId' | 'funcionarioNome'> & { recibos: readonly ReciboDeFeriasDoMes[] },
): Demonstrativo[] {
  const { funcionarioId, funcionarioNome: nome, recibos } = pessoa
  return recibos.flatMap((recibo): Demonstrativo[] => {
    // Handed to itensDasFeriasNoMes for its own pendencies, and added to below.
    const doRecibo: PendenciaDoEvento[] = []
    const {
      ideDmDev = '',
      itens = [],
      liquidoCentavos = 0,
      recibo: qual,
    } = itensDasFeriasNoMes(recibo, competencia, funcionarioId, doRecibo) ?? {}
    // The actual payment date wins over the limit date. A receipt in any other role has no date
    // here, so it never counts as paid in a month.
    const dtPgto = qual?.papel === 'pagamento' ? recibo.pagoEm || recibo.pagarAte : null
    // Compares year and month as text: paid on 2026-11-27 for a 2026-12 payroll, "2026-11" <
    // "2026-12" holds and the notice is added.
    if (dtPgto && dtPgto.slice(0, 7) < competencia)
      doRecibo.push({
        chave: 'ferias.pagas_no_mes_anterior',
        gravidade: 'atencao',
        funcionarioId,
        oQueFalta: pagasAntesDoMes(dtPgto),
      })
    // Where to fix it depends on the receipt: one that changed after the closing points to the
    // pre-payroll screen, the others to the vacation part of the person's record. It replaces any
    // place the pendency already had.
    const onde = recibo.mudouDepoisDeFechar ? { tela: 'prefolha' } : localDaCorrecao.ficha(funcionarioId, 'ferias')
    const pendencias = doRecibo.map(pendencia => ({ ...pendencia, onde, oQueFalta: `${nome}: ${pendencia.oQueFalta}` }))
    return [
      { funcionarioId, nome, perApur: competencia, ideDmDev, dtPgto, fechadaEm, itens, liquidoCentavos, pendencias },
    ]
  })
}

/**
 * The first part gives the main date. The list of payments exists only when there are two or more
 * parts, and then it includes the first one too, so a reader must use either the list or the
 * single date, not add them.
 */
const diasDoPagamento = ([primeira, ...outras]: ReturnType<typeof partesDoPagamento>) => ({
  dtPgto: primeira.em,
  ...(outras.length > 0 && {
    pagamentos: [primeira, ...outras].map(({ em, centavos }) => ({ dtPgto: em, liquidoCentavos: centavos })),
  }),
})

function daFolha(folha: FolhaFechada, linha: LinhaDaFolhaFechada): Demonstrativo[] {
  const { competencia, pagamentoEm, fechadaEm, pessoasReabertas } = folha
  const { funcionarioId, funcionarioNome: nome, r } = linha
  const { proventos, descontos } = linhasDoDemonstrativo(r, { separarHoraExtra: true })
  const itens = [...proventos, ...descontos].map(({ verba, codigo, centavos, contaComoSalario }) => ({
    verba: verba!,
    codRubr: codigo,
    vrRubrCentavos: centavos,
    ...(contaComoSalario && { contaComoSalario }),
  }))
  // Without a payment date the statement has dtPgto null: it still serves the remuneration but is
  // left out of demonstrativosPagos. The net is the whole amount, even when it was paid in several
  // parts.
  const mensal = {
    funcionarioId,
    nome,
    fechadaEm,
    perApur: competencia,
    ideDmDev: `FOLHA-${competencia}`,
    ...(pagamentoEm ? diasDoPagamento(partesDoPagamento(r.liquido, pagamentoEm, r)) : { dtPgto: null }),
    itens: comValor(itens),
    liquidoCentavos: r.liquido,
    baseFgtsDoAcidente: r.baseFgtsDoAcidente,
    salarioMaternidade: r.maternidade?.centavos,
  }
  // Vacations become statements of their own, with their own ids, and stay out of the sum checked
  // for the monthly one.
  const dasFerias = demonstrativosDasFerias(folha, { ...linha, recibos: r.ferias?.recibos ?? [] })
  return [conferido(mensal, pessoasReabertas?.includes(funcionarioId)), ...dasFerias]
}

/** A 1ª parcela vai na remuneração do mês em que foi paga; o 13º completo tem o seu próprio período. */
function doDecimo(decimo: DecimoFechado, linha: LinhaDoDecimoFechado): Demonstrativo[] {
  const { ano, parcela, pagamentoEm, fechadaEm } = decimo
  const { funcionarioId, nome, primeiraParcelaCentavos: adiantado } = linha
  const comum = { funcionarioId, nome, fechadaEm }
  if (parcela === 'primeira') {
    // O que se recebeu, ainda que se fechasse de novo por menos: é isso que o 13º completo desconta, também da base do FGTS.
    const partes = partesDoPagamento(recebidoPelaParcela(parcela, linha), pagamentoEm, linha)
    // Parts paid in the same month are added together. With 50000 on 2026-11-30 and 20000 on
    // 2026-12-10 there are two statements, for 2026-11 and 2026-12, both with the id
    // ADIANT13-2026. Since the only item is the net itself, the sum closes whenever the amount is
    // positive.
    return [...agruparPor(partes, ({ em }) => em.slice(0, 7))].map(([perApur, doMes]) => {
      const liquidoCentavos = somaDe(doMes, ({ centavos }) => centavos)
      return conferido({
        ...comum,
        perApur,
        dtPgto: doMes[0]!.em,
        ideDmDev: `ADIANT13-${ano}`,
        liquidoCentavos,
        itens: comValor([{ verba: 'adiantamentoDecimo', vrRubrCentavos: liquidoCentavos }]),
      })
    })
  }
  // The period is the bare year, such as 2026, and that is what marks it as annual. The net is the
  // second instalment, so the first one has to appear as a deduction: 300000 gross, less 150000
  // advanced, 30000 of INSS and 10000 of IRRF, must match a second instalment of 110000.
  return [
    conferido({
      ...comum,
      ...diasDoPagamento(pagamentosDoDecimo(decimo, linha)),
      perApur: String(ano),
      ideDmDev: `DECIMO-${ano}`,
      liquidoCentavos: linha.segundaParcelaCentavos,
      salarioMaternidade: linha.maternidadeCentavos,
      itens: comValor([
        { verba: 'decimoTerceiro', vrRubrCentavos: linha.brutoCentavos },
        { verba: 'saldoDevedorDoDecimo', vrRubrCentavos: saldoADescontarDoDecimo(linha) },
        { verba: 'descontoAdiantamentoDecimoAnual', vrRubrCentavos: adiantado },
        { verba: 'inssDecimo', vrRubrCentavos: linha.inssCentavos },
        { verba: 'irrfDecimo', vrRubrCentavos: linha.irrfCentavos },
      ]),
    }),
  ]
}

/**
 * Written by declaradasAntesDaSaida and looked up by vaiNoPeriodo; both must build it here for the
 * lookup to match.
 */
const chaveNoPeriodo = (funcionarioId: string | undefined, perApur: string | undefined) => `${funcionarioId} ${perApur}`

/** Os S-1200 do mês da saída que o governo recebeu antes dela: o desligamento não repete o que eles dizem. */
export function declaradasAntesDaSaida(eventos: readonly EventoEsocial[]): Set<string> {
  // Person and statement id of what the terminations that still count already carry for the month.
  const pelaSaida = new Set(
    eventos
      .filter(evento => evento.codigo === 'S-2299' && contaNoMes(evento))
      .flatMap(({ referencia, entrada }) =>
        ((entrada as Partial<EntradaDoDesligamento> | undefined)?.doMes ?? []).map(
          ({ ideDmDev }) => `${referencia?.funcionarioId} ${ideDmDev}`,
        ),
      ),
  )
  // True when the termination repeats none of the statements of this S-1200. A single shared id
  // rules the event out, and so does an entry without a list of statements.
  const soNele = ({ referencia, entrada }: EventoEsocial) =>
    (entrada as Partial<EntradaDaRemuneracao> | undefined)?.demonstrativos?.every(
      ({ ideDmDev }) => !pelaSaida.has(`${referencia?.funcionarioId} ${ideDmDev}`),
    )
  return new Set(
    eventos
      .filter(e => e.codigo === 'S-1200' && NO_GOVERNO_OU_A_CAMINHO.includes(e.situacao) && soNele(e))
      .map(({ referencia, competencia }) => chaveNoPeriodo(referencia?.funcionarioId, competencia)),
  )
}

/** Quem sai em dezembro, depois de receber o 13º, ainda o tem declarado. */
export function vaiNoPeriodo(guardada: Funcionario, perApur: string, declaradas?: ReadonlySet<string>) {
  const mes = mesDoPeriodo(perApur)
  const ficha = noContratoDoMes(guardada, mes)
  // If the period was declared before the termination, the person is judged as active and without
  // a leaving date, so the termination doesn't take them out of a period already sent. Without the
  // set, the record is used as it is.
  const jaFoi = declaradas?.has(chaveNoPeriodo(ficha.id, perApur))
  return vaiNoS1200(
    jaFoi ? { ...ficha, status: SITUACAO_ATIVO, desligamentoEm: '' } : ficha,
    mes,
    ehAnual(perApur) ? `${perApur}-11` : mes,
  )
}

/** Uma conta para cada linha fechada, para quem precisa fazê-las aos poucos. */
export const contasDosDemonstrativos = ({ folhas, decimos = [] }: Pick<FechamentosDaEmpresa, 'folhas' | 'decimos'>) => [
  ...folhas.flatMap(folha => folha.linhas.map(linha => () => daFolha(folha, linha))),
  ...decimos.flatMap(decimo => decimo.linhas.map(linha => () => doDecimo(decimo, linha))),
]

/**
 * Statements already computed are reused instead of being made again, but they pass through the
 * same filter. One without items stays if it has a pendency to show or an accident FGTS base to
 * declare.
 */
export const todosOsDemonstrativos = (fechamentos: FechamentosDaEmpresa): Demonstrativo[] =>
  (fechamentos.demonstrativos ?? contasDosDemonstrativos(fechamentos).flatMap(fazer => fazer())).filter(
    ({ itens, pendencias, baseFgtsDoAcidente }) => itens.length || pendencias.length || baseFgtsDoAcidente,
  )

/** Por pessoa, o que se pagou no mês a quem vai no S-1200. */
export function demonstrativosPagos(fechamentos: FechamentosDaEmpresa, mesDoPagamento: string) {
  const comVerbas = todosOsDemonstrativos(fechamentos).filter(({ itens }) => itens.length)
  // As verbas vão com o primeiro dia: com o da diferença, o imposto e o plano de saúde contariam outra vez.
  const cadaDia = comVerbas.flatMap(
    um => um.pagamentos?.map((pagamento, vez) => ({ ...um, ...pagamento, itens: vez ? [] : um.itens })) ?? um,
  )
  // Runs after a payment in parts has been split into one entry per day. A difference paid in the
  // following month is thus counted in that month, with its own amount and no items.
  const pagos = cadaDia.filter(({ dtPgto, perApur, funcionarioId }) => {
    if (!dtPgto?.startsWith(mesDoPagamento)) return false
    const ficha = fechamentos.pessoas.get(funcionarioId)
    // Someone whose record isn't found is kept, so the payment doesn't vanish from the month.
    return !ficha || vaiNoPeriodo(ficha, perApur, fechamentos.declaradas).vai
  })
  return agruparPor(pagos, ({ funcionarioId }) => funcionarioId)
}
