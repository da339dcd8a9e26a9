/*
 * Turns a calculated month into the list of findings shown before closing: what blocks it, what
 * deserves a caveat and what is a mere note. Each exported finder reads the payroll context, many
 * of them also the calculated people, and returns findings made of a level, a stable key, the
 * cases and a text. Checks on people run in slices through a shared collector, which gathers a
 * list of texts per check; those lists then become findings in a fixed order. Simple per-person
 * checks sit in a table, while those needing lookups across posts, schedules or agreements are
 * written inside the main finder. Nothing here changes the calculation.
 */
import { saldosDescontadosAMais } from '@/afastamentos/decimo/saldosDoDecimo'
import { periodosAfastada } from '@/afastamentos/ferias/afastada'
import { lancamentosNoTermo } from '@/afastamentos/rescisao/verbasDoMes'
import { oQueFaltaDizer } from '@/beneficios/oQueFaltaDizer'
import { parametrosDoPedidoBeneficio } from '@/beneficios/parametros/parametrosDoPedidoBeneficio'
import { contaNoMes, normalizarSituacao, SITUACAO_AFASTADO, SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import { ehAprendiz, ehEmpregado } from '@/cadastro/vinculo'
import { parteDoPiso, pisosDaFolha } from '@/convencoes/pisosDaFolha'
import { desdeQuandoOsPisosSaoDeAntes } from '@/convencoes/regua/pisosDeAntes'
import { casoNaRegua, criarMemoria, reguaDaPessoa } from '@/convencoes/regua/reguaDaPessoa'
import type { EnquadramentoNaData, MotivoDoEnquadramento } from '@/convencoes/regua/tipos'
import { fechouNumDia } from '@/data/calendario/calendarioDoPosto'
import { type Dia, mesAnterior, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaEMes, duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { emFatias } from '@/data/trabalho/emFatias'
import { ausenciasDaEscalaPorDia } from '@/escalas/conferir/ausencias'
import { datasDoPeriodo, diasAbonados } from '@/escalas/jornada/ausenciasPorDia'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { jornadasNaoCabemNuma, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import { primeiroDiaDoAdiantamento } from '../adiantamento/adiantamentosPagos'
import { DESLIGADO_SEM_DATA, type MesCalculado, type PessoaSemConta } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { comAsLinhasLidas } from '../calculo/registrosDaFolha'
import { itensDosLancamentos, pensaoDescontada, pensaoPedida, somasFecham } from '../calculo/resultado'
import { empresaDeOrigem } from '../contrato/empresaDeOrigem'
import { mudancasDoCampo, valeDesde } from '../contrato/vigenciaContratual'
import { avisoDaTabelaDoSalarioFamilia, tabelaDoSalarioFamilia } from '../familia/salarioFamilia'
import { mesesReabertosOuNuncaFechados } from '../fechamento/mesesDaFolha'
import { porPagarNaReaberta } from '../fechamento/planoDoFechamento'
import { folhaFechadaVigente } from '../folhaFechada'
import { horasJaPagas } from '../lancamentos/horasJaPagas'
import { horasDosLancamentos } from '../lancamentos/lancamentosDoMes'
import { rotuloDoLancamento, textoDaQuantia } from '../lancamentos/textos'
import { avisoDaTabelaDoInss } from '../tabelas/inss'
import { avisoDaTabelaDoIrrf } from '../tabelas/irrf'
import { avisoDoSalarioMinimo, salarioMinimoDaCompetencia, salarioMinimoEstimado } from '../tabelas/salarioMinimo'
import { type AchadoDoCheckup, achado, ressalvaEmTexto } from './checkupDaFolha'
import { faltasPorFaltaDeBatida, semNenhumTurno } from './faltasPorFaltaDeBatida'
import { folhaSemNinguem } from './passosDoMes'
import { recebeOQueSeVendeu } from './riscoPorPagar'

/**
 * True when the record or the calculation already explains the absence: a status other than
 * active, or fractions of the month spent on holiday or leave. The checks for a missing schedule
 * and for a month without shifts use it to leave such people out.
 */
const foraPorMotivoRegistrado = ({ func, r }: PessoaDaPrevia): boolean =>
  normalizarSituacao(func.status) !== SITUACAO_ATIVO || r.avosFerias + r.avosDeAfastamento > 0

/** A ficha diz "Afastado", mas ninguém zerou a escala: o salário sai inteiro. O da licença-maternidade é mesmo para sair. */
export const afastadoComSalario = ({ func, r, apuracao }: PessoaDaPrevia): boolean =>
  normalizarSituacao(func.status) === SITUACAO_AFASTADO &&
  !r.avosDeAfastamento &&
  !r.maternidade &&
  !apuracao.diasTrabalhados

/** Ninguém paga salário à pessoa neste mês, por um afastamento: não há de onde descontar. */
const semDiaPago = ({ r }: PessoaDaPrevia): boolean => r.avosDeAfastamento > 0 && !r.avosPagos

/**
 * Do que ficou por descontar num mês sem salário, o que ainda se podia ter encerrado: o que já vinha de trás, e o adiantamento que a
 * pessoa recebeu, são devidos.
 */
function descontosSemSalario(pessoa: PessoaDaPrevia): number {
  // Returns centavos, and zero means there is nothing to report, so the same function serves as
  // the test and as the amount shown in the table below.
  const { r, adiadoDoMesAnteriorCentavos } = pessoa
  if (!r.descontoAdiado || !semDiaPago(pessoa)) return 0
  // What came from the previous month and was still not taken in this one. With 30000 carried in
  // and 10000 deducted now, 20000 is old debt; if 50000 is being postponed and 5000 of it is an
  // advance that did not fit, the result is 50000 - 20000 - 5000 = 25000.
  const deTras = adiadoDoMesAnteriorCentavos - r.descontoDoMesAnterior
  // The floor at zero matters because the old debt and the advance together may exceed what is
  // postponed, and a negative number would be truthy and raise a finding.
  return Math.max(0, r.descontoAdiado - deTras - (r.adiantamentoQueNaoCoube ?? 0))
}

/** A pensão da ficha só abate o imposto de renda: quem a retém é um desconto com esse nome. */
export const pensaoSemDesconto = (pessoa: PessoaDaPrevia): boolean =>
  !!pessoa.func.pensaoAlimenticiaCentavos && !pensaoDescontada(pessoa.r) && !semDiaPago(pessoa)

/** Quem muda a pensão num lado só, o da ficha ou o do desconto, fica com o imposto de outro valor. */
export const pensaoDeOutroValor = ({ r }: PessoaDaPrevia): boolean =>
  pensaoDescontada(r) > 0 && pensaoPedida(r) !== r.deducoesDoIrrf.pensaoCentavos

/**
 * Zero minutes gives an empty text, which the callers filter out so that no stray separator or
 * colon remains.
 */
const jaLancadas = (minutos: number, deQue: string): string =>
  minutos ? `já se lançaram ${duracaoEmHoras(minutos)} de ${deQue}` : ''

/** "8h00 em 17/10 e 6h00 em 24/10": o que se lança à mão. Se o que já se lançou são estas horas, só quem o fez o sabe. */
export function horasEmFolga({ apuracao, r }: PessoaDaPrevia): string {
  // A day off worked without a known duration is listed by its date alone, not as zero hours.
  const dias = apuracao.folgasTrabalhadas.map(({ data, minutos }) =>
    minutos ? `${duracaoEmHoras(minutos)} em ${diaEMes(data)}` : diaEMes(data),
  )
  // Ordinary overtime and that of Sundays and holidays are added together, since the text speaks
  // of "hora extra" without telling them apart. Its aim is to let the reader compare what was
  // entered with the days listed.
  const { extraComum, extraDomFer } = horasDosLancamentos(r.lancamentos)
  return [emLista(dias), jaLancadas(extraComum + extraDomFer, 'hora extra')].filter(Boolean).join('; ')
}

const noturnoLancado = ({ r }: PessoaDaPrevia): string =>
  jaLancadas(horasDosLancamentos(r.lancamentos).noturno, 'adicional noturno')

/** "2h00 de hora extra lançadas, e 2h05 no ponto". */
export const horasEmDobro = (pessoa: PessoaDaPrevia): string =>
  emLista(
    horasJaPagas(pessoa).map(
      ({ deQue, lancadas, tambem }) => `${duracaoEmHoras(lancadas)} de ${deQue} lançadas, e ${tambem}`,
    ),
  )

/**
 * One row of the table of per-person checks. The test may return a count, a text or an object, as
 * its truthiness is what counts: 0, an empty string, null and undefined mean no case. The optional
 * last function adds a detail after the person's name.
 */
type Conferencia = [
  nivel: AchadoDoCheckup['nivel'],
  chave: string,
  tem: (pessoa: PessoaDaPrevia) => unknown,
  oQue: string,
  quanto?: (pessoa: PessoaDaPrevia) => string,
]

/**
 * Rows appear in the checkup in this order, and the key of a row also indexes its collected cases,
 * so two rows must not share one. The text follows "pessoa" or "pessoas" and therefore has to read
 * well after both. Where two rows could describe the same situation, one excludes the other: a
 * postponed discount is a plain note unless the check for months without salary already reports
 * it.
 */
const DE_CADA_PESSOA: readonly Conferencia[] = [
  ['impede', 'sem-salario', p => !p.salarioContratualCentavos, 'sem salário na ficha'],
  ['impede', 'somas', p => !somasFecham(p.r), 'com uma conta cujas somas não fecham'],
  [
    'impede',
    'adicional-sem-base',
    p => p.adicionalSemBase,
    'com insalubridade devida e sem base para calculá-la em Parâmetros DP',
  ],
  [
    'ressalva',
    'sem-jornada',
    p => !p.apuracao.apuravel && !foraPorMotivoRegistrado(p),
    'sem escala que deixe apurar as faltas',
  ],
  [
    'ressalva',
    'batida-faltando',
    p => p.apuracao.diasComBatidaFaltando.length,
    'com batida faltando: o turno aberto não paga extra nem noturno',
  ],
  [
    'ressalva',
    'meio-intervalo',
    p => p.apuracao.diasDeMeioIntervalo.length,
    'com o intervalo batido pela metade: o almoço conta como trabalhado, e pode sair como hora extra',
  ],
  [
    'ressalva',
    'dias-antes-do-relogio',
    p => p.apuracao.semBatidasAntesDoRelogio.length,
    'com dias de trabalho sem batidas neste sistema: o adicional noturno e as horas extras deles não estão na conta. Importe as batidas do relógio antigo',
  ],
  [
    'ressalva',
    'noites-sem-batidas',
    p => p.apuracao.noitesSemBatidas.length,
    'com noites dadas por trabalhadas sem horário: o adicional noturno delas não está na conta. Digite as batidas, ou lance as horas na pessoa',
    noturnoLancado,
  ],
  [
    'ressalva',
    'falta-com-batidas',
    p => p.apuracao.faltasComBatidas.length,
    'com falta lançada num dia que tem batidas',
  ],
  [
    'ressalva',
    'folga-trabalhada',
    p => p.apuracao.folgasTrabalhadas.length,
    'com turno em dia de folga: a conta só paga o que passa da jornada, e o resto se lança à mão',
    horasEmFolga,
  ],
  [
    'ressalva',
    'horas-em-dobro',
    horasEmDobro,
    'com horas lançadas à mão e também no ponto, numa diária ou numa folga trocada: se são as mesmas, cancele o lançamento, ou pagam-se duas vezes',
    horasEmDobro,
  ],
  [
    'ressalva',
    'ponto-em-dia-zerado',
    p => p.diasComPontoSemSalario.length,
    'com ponto num dia de escala zerada que não se paga: se foi trabalho, mude o período',
  ],
  ['ressalva', 'afastamento-pendente', p => p.pendenciaDoAfastamento, 'com afastamento à espera de uma resposta do DP'],
  [
    'ressalva',
    'inss-sem-zerar',
    p => p.doInssSemZerarDesde,
    'com dias de afastamento que já são do INSS e ainda saem no salário: acerte-os em Ausências, na ficha',
    p => `desde ${diaEMes(p.doInssSemZerarDesde ?? '')}`,
  ],
  [
    'ressalva',
    'pensao-sem-desconto',
    pensaoSemDesconto,
    'com pensão alimentícia na ficha e nenhum desconto dela no mês',
  ],
  [
    'ressalva',
    'pensao-de-outro-valor',
    pensaoDeOutroValor,
    'com um desconto de pensão que não é o da ficha: o imposto de renda abate a da ficha',
  ],
  [
    'ressalva',
    'adiantamento-sem-fechar',
    p => p.adiantamentoPresumido,
    'com o adiantamento descontado pelo percentual da ficha, sem registro de que foi pago: feche o adiantamento do mês',
  ],
  ['ressalva', 'afastado-com-salario', afastadoComSalario, 'com a ficha em "Afastado" e o salário inteiro'],
  [
    'ressalva',
    'ferias-estimadas',
    p => p.r.ferias?.recibos.some(({ pago }) => !pago),
    'com férias no mês e o recibo ainda não pago',
  ],
  ['ressalva', 'va-fora-da-ficha', p => p.vaForaDaFichaCentavos, 'sem o vale-alimentação que a convenção manda dar'],
  [
    'ressalva',
    'descontos-sem-salario',
    descontosSemSalario,
    'com descontos que ficam para o primeiro salário: se o INSS ou a própria pessoa os paga, encerre-os enquanto dura o afastamento',
    p => formatarCentavos(descontosSemSalario(p)),
  ],
  [
    'nota',
    'desconto-adiado',
    p => p.r.descontoAdiado && !descontosSemSalario(p),
    'com desconto que não coube e passa para o mês seguinte',
  ],
]

/** O que se diz de uma pessoa; nulo, se não há nada a dizer. */
type Caso = (pessoa: PessoaDaPrevia) => string | null

/** Uma pessoa de cada vez: passar por milhares de contas a cada conferência é o que mais demoraria. */
async function reunirCasos<Chave extends string>(
  pessoas: readonly PessoaDaPrevia[],
  conferencias: Record<Chave, Caso>,
) {
  // The keys are read once, and their order is the order in which the checks run on each person.
  const chaves = Object.keys(conferencias) as Chave[]
  // Every check gets its array beforehand, so one that finds nobody yields an empty list and not
  // undefined.
  const casos = Object.fromEntries(chaves.map(chave => [chave, []])) as unknown as Record<Chave, string[]>
  // The people are the outer loop and the checks the inner one: a single pass covers the whole
  // record. Cases keep the order of the people as long as the slices are processed in sequence.
  await emFatias(pessoas, pessoa => {
    for (const chave of chaves) {
      const caso = conferencias[chave](pessoa)
      // Null alone means "nothing to say"; the comparison is strict, so a check must not return an
      // empty text to signal that.
      if (caso !== null) casos[chave].push(caso)
    }
  })
  return casos
}

/**
 * Adapts a truthy test to the null-or-text form the collector expects. A person named Ana with the
 * detail "desde 03/05" gives "Ana: desde 03/05"; when the detail is missing or empty, the filter
 * leaves just "Ana", with no colon.
 */
const seTem =
  (tem: (pessoa: PessoaDaPrevia) => unknown, quanto?: (pessoa: PessoaDaPrevia) => string): Caso =>
  pessoa =>
    tem(pessoa) ? [pessoa.func.nome, quanto?.(pessoa)].filter(Boolean).join(': ') : null

/**
 * An empty list of days becomes null, so the collector skips the person instead of listing a name
 * with nothing after it.
 */
const comOsDias = (nome: string, dias: readonly Dia[]): string | null =>
  dias.length ? `${nome}: ${dias.map(diaEMes).join(', ')}` : null

const comMotivo = ({ func, motivo }: PessoaSemConta) => `${func.nome}: ${motivo}`

/** Os que um termo confirmado da pessoa já paga ou desconta. */
export const lancadosNoTermo = ({ rescisoes }: ContextoDaFolha, funcionarioId: string): string[] =>
  (rescisoes.get(funcionarioId) ?? []).flatMap(lancamentosNoTermo)

/** Os que nem a folha nem um termo pagam ou descontam, de quem sai neste mês ou já tinha saído. */
function lancamentosPorAcertar(contexto: ContextoDaFolha, saidas: readonly PessoaDaPrevia[]): string[] {
  // Joins two groups: those leaving in this month, taken from the calculation, and those already
  // gone, whose entries have to be read from the context because the calculation does not include
  // them.
  const { competencia, funcionarios, hoje, lancamentos } = contexto
  // Quem saiu antes do mês nem aparece na folha dele: o que já se tinha lançado ficaria por pagar, e ninguém veria.
  const jaTinhamSaido = funcionarios.flatMap(func => {
    const doMes = lancamentos.get(func.id)
    // Whoever still counts in the month is skipped here, as their entries are handled by the
    // calculation or by the list of departures. Without this test the same entry could be listed
    // twice.
    if (!doMes || contaNoMes(func, competencia, hoje)) return []
    // These come raw from the context, so cancelled entries and those of other months have to be
    // removed here.
    return { func, seus: doMes.filter(um => um.situacao === 'ativo' && um.competencia === competencia) }
  })
  // Diz-se o que se lançou, e não o que dele caberia no líquido de um mês que não se paga.
  const deQuemSai = saidas.map(({ func, r }) => ({
    func,
    seus: r.lancamentos
      // O que conta como salário está no saldo dele, que o termo paga.
      .filter(({ contaComoSalario }) => !contaComoSalario)
      .map(lancado => ({ ...lancado, valorCentavos: lancado.pedidoCentavos })),
  }))
  return [...deQuemSai, ...jaTinhamSaido].flatMap(({ func, seus }) => {
    // An entry that a termination document already settles is matched by its id and left out. What
    // remains is described by its own text or, when that is empty, by the label of its type, with
    // the amount in brackets.
    const noTermo = lancadosNoTermo(contexto, func.id)
    const quais = seus
      .filter(({ id }) => !noTermo.includes(id))
      .map(lancado => `${lancado.descricao || rotuloDoLancamento(lancado)} (${textoDaQuantia(lancado)})`)
    // The empty array makes flatMap drop the person altogether when everything was settled.
    return quais.length ? `${func.nome}: ${emLista(quais)}` : []
  })
}

/** A que ninguém decide não conta: quem foi ao enterro do pai ficaria com uma falta. De um dia já abonado, nada falta decidir. */
function diasPorAprovar({ ponto, competencia }: ContextoDaFolha, funcionarioId: string): Dia[] {
  // Gives the days of this month that depend on an undecided absence, in date order.
  const ausencias = ponto.ocorrencias.get(funcionarioId) ?? []
  const pendentes = ausencias.filter(({ aprovacao }) => aprovacao === 'pendente')
  // With nothing pending there is no need to work out the excused days, which matters because this
  // runs for everyone in the month.
  if (!pendentes.length) return []
  const abonados = diasAbonados(ausencias)
  // An absence may run across months, so its days are cut to this one by prefix: for 2025-10, the
  // day 2025-09-30 goes and 2025-10-01 stays. Days are ISO texts, so a plain sort is
  // chronological.
  return [...ausenciasDaEscalaPorDia(pendentes).keys()]
    .filter(dia => dia.startsWith(competencia) && !abonados.has(dia))
    .sort()
}

/**
 * Gathers all findings about people. The facts shared by several checks (floors, agreements,
 * closed posts, minimum wage) are prepared first, then the collector runs over the people, and the
 * final list sets the order on screen. It is asynchronous because the passes over the people are
 * sliced.
 */
export async function achadosDasPessoas(
  contexto: ContextoDaFolha,
  { pessoas, saidas, falhas, deFora }: MesCalculado,
): Promise<AchadoDoCheckup[]> {
  // Most findings here differ between singular and plural only in the first word, so the rest of
  // the sentence is written once and must suit both.
  const deGente = (nivel: AchadoDoCheckup['nivel'], chave: string, casos: string[], oQue: string) =>
    achado(nivel, chave, casos, `pessoa ${oQue}`, `pessoas ${oQue}`)
  // Searches the whole staff and not the people of this calculation, since somebody without a
  // company belongs to no company's payroll and would otherwise go unnoticed.
  const semEmpresa = [...contexto.quadro.values()].filter(
    ficha => contexto.semEmpresa(ficha) && ehEmpregado(ficha) && contaNoMes(ficha, contexto.competencia, contexto.hoje),
  )
  const ultimoDia = ultimoDiaDoMes(contexto.competencia)
  // Reduces each person to what the floor and agreement checks need. A missing salary becomes 0
  // here; the row "sem-salario" is the one that reports it. The dates of the raises are those on
  // which each salary change takes effect.
  const comSalario = await emFatias(
    pessoas,
    ({ func, empresaId, postoId, salarioContratualCentavos, horasPorSemana }) => ({
      nome: func.nome,
      cargo: func.cargo,
      empresaId,
      vinculo: func.vinculo,
      horasPorSemana,
      enquadramentoSindical: func.enquadramentoSindical,
      aumentos: mudancasDoCampo(func, 'salarioCentavos').map(mudanca => valeDesde(mudanca, 'salarioCentavos')),
      posto: contexto.postos.get(postoId ?? '') ?? null,
      salarioCentavos: salarioContratualCentavos ?? 0,
    }),
  )
  const abaixoDoPiso = pisosDaFolha(comSalario, contexto).abaixo.map(
    ({ nome, pisoCentavos }) => `${nome} (piso de ${formatarCentavos(pisoCentavos)})`,
  )
  const { competencia, baseLegal, config, convencoes, regua } = contexto
  // Finding the agreement that applies is remembered per case, so people who share the same case
  // key on the same day also share one lookup. Anything that changes the outcome has to be part of
  // that key.
  const lembrar = criarMemoria<EnquadramentoNaData | undefined>()
  const dia1 = `${competencia}-01`
  const enquadramentoDe = (pessoa: (typeof comSalario)[number]) => {
    const { posto } = pessoa
    return lembrar(casoNaRegua(pessoa, posto?.id, dia1), () =>
      reguaDaPessoa({ config, convencoes, regua, pessoa, posto }, competencia)?.enquadramento(dia1),
    )
  }
  // Groups by the reason attached to the agreement lookup. Three of those reasons (expired, none,
  // ambiguous) become findings further down, and a reason nobody has reads as an empty list.
  const naRegua = agruparPor(comSalario, pessoa => enquadramentoDe(pessoa)?.motivo)
  const comOsPisosDeAntes = comSalario.filter(pessoa => {
    // Reported when the new agreement still carries the old floors and the person has had no raise
    // since. With a start of 2025-03-01, a raise effective that same day clears the person, while
    // one of 2025-02-28 does not. Dates compare correctly as texts because they are ISO.
    // Apprentices are left out.
    const desde = desdeQuandoOsPisosSaoDeAntes(enquadramentoDe(pessoa), convencoes)
    return desde && !ehAprendiz(pessoa) && !pessoa.aumentos.some(dia => dia >= desde)
  })
  const nomesNaRegua = (motivo: MotivoDoEnquadramento) => (naRegua.get(motivo) ?? []).map(({ nome }) => nome)
  // The legal minimum of the month wins whenever the table has it. Otherwise the larger of the
  // typed value and the estimate is used: with 150000 typed and 152000 estimated, the check runs
  // against 152000, so a stale typed value cannot lower the bar.
  const minimoCentavos =
    salarioMinimoDaCompetencia(competencia, baseLegal) ||
    Math.max(contexto.config.risco?.salarioMinimoCentavos ?? 0, salarioMinimoEstimado(competencia, baseLegal))
  // Posts are judged on the last day of the month, so one that closed midway through it counts as
  // closed.
  const fechados = new Set([...contexto.postos].flatMap(([id, posto]) => (fechouNumDia(posto, ultimoDia) ? id : [])))
  // A person without a post becomes an empty key, which is treated as not closed.
  const fechou = (id: string | null) => fechados.has(id ?? '')
  // Seven days starting at the month's last day, so each weekday is tested once; for October 2025
  // that is 31 October to 6 November.
  const umaSemana = datasDoPeriodo(ultimoDia, somarDias(ultimoDia, 6))
  const emPostoFechado = ({ func, postoId }: PessoaDaPrevia) => {
    // With no closed post there is nothing to look up, and people who are not active are left out
    // because their absence from the post is expected.
    if (!fechados.size || normalizarSituacao(func.status) !== SITUACAO_ATIVO) return false
    const pedem = postosDoDia(contexto.escalas.get(func.id) ?? [], func)
    // Without a per-day rule of posts, the person's single post decides.
    if (!pedem) return fechou(postoId)
    // De quem está em vários, basta um dia da semana em que só a pede o que fechou.
    return umaSemana.some(dia => {
      // Take someone assigned to A, closed, and B, open. A day that asks for both does not count,
      // as B still needs the person; a day that asks for A alone does. A day that asks for no post
      // falls back on the main one, which also avoids `every` being true for an empty list.
      const doDia = pedem(dia)
      return doDia.length ? doDia.every(fechou) : fechou(postoId)
    })
  }
  const mesInteiro = { de: `${contexto.competencia}-01`, ate: ultimoDia }
  // Those left out of the payroll are split by reason: a dismissal without a date can be corrected
  // on the record and is a caveat, while the remaining reasons are just noted.
  const semData = deFora.filter(({ motivo }) => motivo === DESLIGADO_SEM_DATA).map(({ func }) => func.nome)
  const outrosVinculos = deFora.filter(({ motivo }) => motivo !== DESLIGADO_SEM_DATA).map(comMotivo)
  const { vtAcimaDoSalarioPct } = parametrosDoPedidoBeneficio(contexto.config)
  // Prepared once for the whole month and then asked per person by two of the checks below, which
  // must agree on what a covered absence is.
  const faltasDe = faltasPorFaltaDeBatida(contexto)
  // Checks that need the lookups prepared above, or a text of their own. The key names are local
  // to this function; the ones that identify a finding are given in the returned list.
  const casos = await reunirCasos(pessoas, {
    // The minimum is scaled by the share of a full working week and rounded to whole centavos.
    // With a minimum of 150000 and half the hours, the limit is 75000: a salary of 74999 is
    // reported and 75000 is not. An empty salary is skipped, since another check blocks the month
    // for it.
    abaixoDoMinimo: ({ func, salarioContratualCentavos: salario, horasPorSemana }) =>
      salario && salario < Math.round(minimoCentavos * parteDoPiso(func, horasPorSemana))
        ? `${func.nome} (${formatarCentavos(salario)})`
        : null,
    emPostoFechado: seTem(emPostoFechado),
    comLotacoesAMais: seTem(({ func }) => jornadasNaoCabemNuma(contexto.escalas.get(func.id) ?? [], func, mesInteiro)),
    // Compares by multiplying instead of dividing, so no rounding enters. With a limit of 20% and
    // a salary of 200000, transport of 40000 gives 4000000 against 4000000 and passes; 40001 is
    // reported. Without a salary there is no proportion to judge.
    vtCaro: ({ func, beneficios: { vt }, salarioContratualCentavos: salario }) =>
      salario && vt.brutoCentavos * 100 > salario * vtAcimaDoSalarioPct
        ? `${func.nome} (${formatarCentavos(vt.brutoCentavos)})`
        : null,
    emFeriasNaLicenca: seTem(({ func, r }) =>
      r.ferias?.recibos.some(({ inicio }) =>
        periodoNaData(periodosAfastada(contexto.zeradas.get(func.id) ?? []), inicio),
      ),
    ),
    // Null and zero differ here: null means the person has no such average to question, while zero
    // means it was made without a single closed payroll and is reported as "nenhum".
    comPoucasFolhas: ({ func, mediaDaLicencaSoDe: meses }) =>
      meses === null ? null : `${func.nome} (${meses ? pluralizar(meses, 'mês', 'meses') : 'nenhum'})`,
    semTurnoNemQuemCobrisse: seTem(pessoa => {
      // People whose absence is already explained on the record do not need a second notice.
      if (!semNenhumTurno(pessoa) || foraPorMotivoRegistrado(pessoa)) return false
      const { cobertas, outras } = faltasDe(pessoa)
      // When every absence was covered by someone else, the person is listed under the covered
      // absences instead. This check therefore keeps those with none covered, or with others
      // besides: two covered and one not still appears here.
      return !cobertas.length || outras.length > 0
    }),
    faltasCobertas: pessoa => comOsDias(pessoa.func.nome, faltasDe(pessoa).cobertas),
  })
  // Turns the table into the record the collector takes, keyed by each row's own key, which is how
  // the returned list finds the cases again.
  const deCadaPessoa = await reunirCasos(
    pessoas,
    Object.fromEntries(DE_CADA_PESSOA.map(([, chave, tem, , quanto]) => [chave, seTem(tem, quanto)])),
  )
  // These two also look at people leaving this month, because an undecided absence or an entry
  // left with another company concerns them as well. The checks above cover just those who stay on
  // the payroll.
  const deTodas = await reunirCasos([...pessoas, ...saidas], {
    ausenciaPorAprovar: ({ func }) => comOsDias(func.nome, diasPorAprovar(contexto, func.id)),
    lancamentoDeOutraEmpresa: seTem(pessoa => pessoa.lancamentosDeOutraEmpresa),
  })
  // People whose calculation failed still belong to the payroll, so a month made up of failures is
  // not called empty; the finding about the failures speaks for it.
  const vazia = !pessoas.length && !falhas.length
  const semNinguem = folhaSemNinguem('Não há ninguém nesta folha', saidas.length)
  // The order of this list is the order of the findings. The empty payroll is written out by hand
  // because it blocks the month without having anybody to list.
  return [
    ...(vazia ? [{ nivel: 'impede' as const, chave: 'vazia', texto: `${semNinguem}.`, quantos: 0, casos: [] }] : []),
    ...deGente('impede', 'falhas', falhas.map(comMotivo), 'cuja conta não saiu'),
    ...deGente(
      'impede',
      'ferias-na-licenca',
      casos.emFeriasNaLicenca,
      'com férias marcadas dentro de uma licença: cancele as férias, e marque-as para a volta',
    ),
    ...DE_CADA_PESSOA.flatMap(([nivel, chave, , oQue]) => deGente(nivel, chave, deCadaPessoa[chave]!, oQue)),
    ...deGente(
      'ressalva',
      'sem-registro',
      casos.semTurnoNemQuemCobrisse,
      'com faltas e sem nenhum turno batido no mês',
    ),
    // A empresa já sabia que não vinham, e ninguém disse porquê: a carteira vencida não se desconta como quem não apareceu.
    ...deGente(
      'ressalva',
      'falta-coberta',
      casos.faltasCobertas,
      'com falta num dia em que outra já estava marcada no lugar: se não foi falta, lance a ausência',
    ),
    ...deGente(
      'ressalva',
      'ausencia-por-aprovar',
      deTodas.ausenciaPorAprovar,
      'com ausência à espera de aprovação: decida-a na Agenda da Escala, ou a folha segue o ponto',
    ),
    ...deGente(
      'ressalva',
      'lancamento-de-outra-empresa',
      deTodas.lancamentoDeOutraEmpresa,
      'com lançamento que ficou na empresa antiga, fora da conta: abra a pessoa e passe-o para a atual',
    ),
    ...deGente(
      'ressalva',
      'lancamento-de-quem-sai',
      lancamentosPorAcertar(contexto, saidas),
      'de saída com lançamento que esta folha não paga nem desconta: acerte na rescisão',
    ),
    ...deGente(
      'ressalva',
      'posto-fechado',
      casos.emPostoFechado,
      'na equipe de um posto que já fechou: os dias sem batida não se descontam; a quem ainda trabalha, dê outro posto',
    ),
    ...deGente(
      'ressalva',
      'lotacoes-a-mais',
      casos.comLotacoesAMais,
      'com mais de uma lotação que não cabe numa jornada: a conta usa só a primeira, confira as horas extras',
    ),
    ...deGente('ressalva', 'abaixo-do-piso', abaixoDoPiso, 'abaixo do piso da convenção'),
    ...deGente(
      'ressalva',
      'pisos-de-antes',
      comOsPisosDeAntes.map(({ nome }) => nome),
      'com a convenção nova ainda sem salários novos: o piso que se confere é o de antes. Em Sindicatos e Convenções, ponha na versão o reajuste (0, se não houve) ou a tabela nova',
    ),
    ...deGente(
      'ressalva',
      'convencao-vencida',
      nomesNaRegua('vencida'),
      'com a convenção vencida e sem a nova: a hora extra e o noturno saem por Parâmetros DP. Cadastre a nova versão em Sindicatos e Convenções ou, se a de antes continua a valer até lá, prolongue o fim dela',
    ),
    ...deGente(
      'ressalva',
      'sem-convencao',
      nomesNaRegua('sem-instrumento'),
      'sem convenção: a hora extra e o noturno saem por Parâmetros DP. Em Sindicatos e Convenções, anexe a convenção à empresa',
    ),
    ...deGente(
      'ressalva',
      'convencao-por-escolher',
      nomesNaRegua('ambigua'),
      'com mais de uma convenção: a hora extra e o noturno saem por Parâmetros DP. Em Sindicatos e Convenções, abra-as na aba Pessoas e diga qual é a do posto',
    ),
    ...deGente(
      'ressalva',
      'abaixo-do-minimo',
      casos.abaixoDoMinimo,
      `com salário abaixo do mínimo de ${formatarCentavos(minimoCentavos)}: só pode ser menor com jornada menor`,
    ),
    ...deGente('ressalva', 'sem-data-de-saida', semData, 'fora da folha: desligamento sem data de saída na ficha'),
    ...deGente(
      'ressalva',
      'sem-empresa',
      semEmpresa.map(({ nome }) => nome),
      'sem empresa na ficha, fora da folha de todas',
    ),
    ...deGente(
      'nota',
      'vt-acima-do-salario',
      casos.vtCaro,
      `com vale-transporte acima de ${vtAcimaDoSalarioPct}% do salário: confira o endereço e a rota — pode estar certo`,
    ),
    ...deGente(
      'ressalva',
      'media-da-licenca',
      casos.comPoucasFolhas,
      'de licença-maternidade cuja média saiu de menos folhas fechadas do que os seis meses de antes: confira o que se pagava além do salário, e lance o que faltar',
    ),
    ...deGente('nota', 'outros-vinculos', outrosVinculos, 'com vínculo que esta folha não paga'),
  ]
}

/** O que ninguém marcou na ficha a conta lê como "não": o mês fecharia certo, e a pessoa receberia a menos. */
export function achadosDoQueFaltaDizer(contexto: ContextoDaFolha, { pessoas }: MesCalculado): AchadoDoCheckup[] {
  // Looks for answers missing from the record rather than for wrong values, and judges them as of
  // the last day of the month.
  const { competencia, postos, riscos } = contexto
  const ultimoDia = ultimoDiaDoMes(competencia)
  const faltas = pessoas.map(pessoa => {
    const { func, postoId } = pessoa
    const posto = postos.get(postoId ?? '')
    // Without a known post the question is asked from the record alone. With one, its risk data
    // goes along, or null when the post has none registered.
    const faltam = oQueFaltaDizer(func, posto ? { posto, risco: riscos.get(posto.id) ?? null } : {}, ultimoDia)
    return { pessoa, faltam }
  })
  const semRisco = faltas.flatMap(({ pessoa, faltam }) => {
    const vendidos = faltam.flatMap(um => (um.falta === 'risco' ? um.adicional : []))
    // A risk allowance sold to the client is reported when the person's calculation does not
    // already include it; otherwise the unanswered question has no effect on the pay. The case
    // lists the allowances sold, after the name.
    return vendidos.length && !recebeOQueSeVendeu(contexto, pessoa) ? `${pessoa.func.nome}: ${emLista(vendidos)}` : []
  })
  // The name appears once per person, however many answers about benefits are missing.
  const semVales = faltas.flatMap(({ pessoa, faltam }) =>
    faltam.some(({ falta }) => falta === 'vales') ? pessoa.func.nome : [],
  )
  const noPosto = 'num posto vendido com adicional de risco, e sem ele na conta'
  const ondeSeMarca = 'marque-o na ficha, ou no posto se valer para todos'
  return [
    ...achado(
      'ressalva',
      'risco-vendido',
      semRisco,
      `pessoa ${noPosto}: ${ondeSeMarca}`,
      `pessoas ${noPosto}: ${ondeSeMarca}`,
    ),
    ...achado(
      'nota',
      'sem-dizer-dos-vales',
      semVales,
      'pessoa cuja ficha não diz se recebe vales',
      'pessoas cuja ficha não diz se recebem vales',
    ),
  ]
}

/** O que a empresa digitou nos parâmetros continua valendo depois de a lei mudar, até alguém o mudar ou apagar. */
function achadosDoQueFoiDigitado({ config, competencia, baseLegal }: ContextoDaFolha): AchadoDoCheckup[] {
  const ano = Number(competencia.slice(0, 4))
  // Zero stands for "nothing typed". In that case the notice about the legal table is given, and
  // the two about the typed value stay silent.
  const minimo = config.risco?.salarioMinimoCentavos ?? 0
  const oMinimo = `O salário mínimo digitado em Parâmetros DP (${formatarCentavos(minimo)})`
  // Falsy when the legal table has no value for this month. The two findings that share the key
  // "minimo-digitado" depend on opposite sides of this, so they cannot both appear.
  const daBase = salarioMinimoDaCompetencia(competencia, baseLegal)
  // Applies while the table has no value for the month. For January 2026 with 150000 in force in
  // December 2025, a typed 150000 or less is taken as last year's, whereas 150001 is accepted as
  // already updated.
  const doAnoPassado = !daBase && minimo <= salarioMinimoDaCompetencia(`${ano - 1}-12`, baseLegal)
  const faixa = config.salarioFamilia
  const daLei = tabelaDoSalarioFamilia(competencia, baseLegal)
  // The typed range counts when both the ceiling and the quota are filled in; half of it is
  // treated as not typed.
  const digitada = !!faixa?.tetoCentavos && !!faixa.cotaCentavos
  // A difference in either of the two values is enough.
  const faixaDifere =
    digitada && (faixa.tetoCentavos !== daLei.tetoCentavos || faixa.cotaCentavos !== daLei.cotaCentavos)
  // The difference is reported when the legal table started in the year of this month or later.
  // With an older table, the typed values may well be the newer ones, so there is no basis for
  // calling them wrong.
  const daLeiDoAno = Number(daLei.vigenteDe.slice(0, 4)) >= ano
  return [
    ...ressalvaEmTexto('tabela-minimo', minimo ? null : avisoDoSalarioMinimo(competencia, baseLegal)),
    ...ressalvaEmTexto(
      'minimo-digitado',
      minimo && daBase && minimo !== daBase
        ? `${oMinimo} não é o de ${mesBr(competencia)} (${formatarCentavos(daBase)}): apague-o lá, e vale o da lei.`
        : null,
    ),
    ...ressalvaEmTexto(
      'minimo-digitado',
      minimo && doAnoPassado ? `${oMinimo} é ainda o de ${ano - 1}: digite o de ${ano}, a valer de 01/${ano}.` : null,
    ),
    // A digitada igual à da lei envelhece com ela.
    ...ressalvaEmTexto(
      'tabela-familia',
      avisoDaTabelaDoSalarioFamilia(competencia, faixaDifere ? faixa : null, baseLegal),
    ),
    ...ressalvaEmTexto(
      'familia-digitada',
      faixaDifere && daLeiDoAno
        ? `O salário-família digitado em Parâmetros DP não é o da tabela de ${mesBr(daLei.vigenteDe)} (cota de ${formatarCentavos(daLei.cotaCentavos)} até ${formatarCentavos(daLei.tetoCentavos)}).`
        : null,
    ),
  ]
}

/**
 * Appended to the income tax notices, to tell the reader what to do if the table did or did not
 * change.
 */
const SE_A_TABELA_MUDOU =
  'Se ela mudou, o suporte do sistema publica a nova, e o que ainda não fechou se recalcula sozinho; se não mudou, pode fechar.'

export function achadosDasTabelas(contexto: ContextoDaFolha, { pessoas }: MesCalculado): AchadoDoCheckup[] {
  const { competencia, baseLegal } = contexto
  // The month that governs income tax comes from each person's calculation and need not be the
  // same for all. Repeats are removed so that each table is checked once: people with 2025-10 and
  // 2025-11 give two checks, with a key for each month.
  const mesesDoImposto = [...new Set(pessoas.map(({ r }) => r.competenciaIrrf))]
  return [
    ...ressalvaEmTexto('tabela-inss', avisoDaTabelaDoInss(competencia, baseLegal)),
    ...mesesDoImposto.flatMap(mes => {
      // A falsy notice passes through unchanged, so the advice is never joined to a missing
      // notice.
      const aviso = avisoDaTabelaDoIrrf(mes, baseLegal)
      return ressalvaEmTexto(`tabela-irrf-${mes}`, aviso && `${aviso} ${SE_A_TABELA_MUDOU}`)
    }),
    ...achadosDoQueFoiDigitado(contexto),
  ]
}

/**
 * Reports shifts covered by someone else and registered through the clock, in two groups: those
 * waiting for confirmation and those refused.
 */
export function achadosDasCoberturas({ coberturas, funcionarios, competencia }: ContextoDaFolha): AchadoDoCheckup[] {
  // The coverages are not limited to this company's employees, so they are matched against the
  // staff of this context, and then against the month by the prefix of the date.
  const daEmpresa = new Set(funcionarios.map(({ id }) => id))
  // A coverage without clock data matches neither situation and drops out. The reason for refusal
  // follows the name and day when there is one.
  const na = (situacao: string) =>
    coberturas
      .filter(
        ({ coberturaDoRelogio, funcionarioId, data }) =>
          coberturaDoRelogio?.situacao === situacao && daEmpresa.has(funcionarioId) && data.startsWith(competencia),
      )
      .map(({ funcionarioNome, data, coberturaDoRelogio }) =>
        [`${funcionarioNome || 'Colaborador'} em ${diaEMes(data)}`, coberturaDoRelogio?.motivoRecusa]
          .filter(Boolean)
          .join(': '),
      )
  return [
    ...achado(
      'ressalva',
      'coberturas-a-confirmar',
      na('a_confirmar'),
      'cobertura batida no relógio ainda por confirmar',
      'coberturas batidas no relógio ainda por confirmar',
    ),
    ...achado(
      'nota',
      'coberturas-recusadas',
      na('recusada'),
      'cobertura recusada, cujas batidas continuam valendo',
      'coberturas recusadas, cujas batidas continuam valendo',
    ),
  ]
}

/** Um adiantamento reaberto não se desconta: a folha o pagaria outra vez, e depois dela já não se fecha. */
export function achadosDoAdiantamentoReaberto(
  { adiantamentos, adiantados, hoje }: ContextoDaFolha,
  { pessoas }: MesCalculado,
): AchadoDoCheckup[] {
  // An advance whose first day is still ahead is ignored, as the warning concerns money that has
  // already gone out.
  const reabertos = adiantamentos.filter(registro => registro.reabertoEm && primeiroDiaDoAdiantamento(registro) <= hoje)
  // Keyed by person, so if someone is in two reopened advances the last one read supplies the
  // amount shown.
  const receberam = new Map(
    reabertos.flatMap(({ linhas }) => linhas.map(linha => [linha.funcionarioId, linha.centavos])),
  )
  const semDesconto = pessoas.flatMap(({ func: { id, nome } }) => {
    // Whoever also has an advance that counts for this month is taken as 0 and not reported.
    // Someone absent from the reopened ones gives undefined, which ends the same way.
    const centavos = adiantados.has(id) ? 0 : receberam.get(id)
    return centavos ? `${nome}: ${formatarCentavos(centavos)}` : []
  })
  const semFechar = 'com o adiantamento pago e reaberto: a folha não o desconta enquanto não se fechar de novo'
  return achado('ressalva', 'adiantamento-reaberto', semDesconto, `pessoa ${semFechar}`, `pessoas ${semFechar}`)
}

/** O 13º corrigido para menos depois de a folha lhe cobrar o saldo, de quem esta folha ainda não o devolve. */
export function achadosDoSaldoDoDecimo(
  { registros, competencia, empresaId, quadro }: ContextoDaFolha,
  { pessoas, saidas }: MesCalculado,
): AchadoDoCheckup[] {
  // Compares the balances of the 13th salary with what closed payrolls charged for them. Both
  // lists need their lines joined to the records before they can be compared.
  const { decimos, saldosDoDecimo, fechadas, cobrancasDoDecimo } = registros
  const aMais = saldosDescontadosAMais(
    comAsLinhasLidas(decimos, saldosDoDecimo),
    comAsLinhasLidas(fechadas, cobrancasDoDecimo),
    competencia,
    empresaId,
  )
  // Usually spares the work below, which goes through everybody's calculation.
  if (!aMais.length) return []
  // People leaving are included because the refund may be in their last calculation.
  const contas = new Map([...pessoas, ...saidas].map(({ func, r }) => [func.id, r]))
  // The refund is recognised by its shape: an earning that affects the net pay alone, of exactly
  // the amount owed. For 10000 owed, one entry of 10000 settles it; 9999, or two entries of 5000,
  // do not. A person without a calculation this month has no items, so the warning stays.
  const devolveu = (funcionarioId: string, devido: number) =>
    itensDosLancamentos(contas.get(funcionarioId) ?? {}).some(
      ({ lado, efeito, centavos }) => lado === 'provento' && efeito === 'liquido' && centavos === devido,
    )
  // One finding per person, with the id in the key, so that two people's warnings remain distinct.
  return aMais.flatMap(({ funcionarioId, centavos }) =>
    ressalvaEmTexto(
      `saldo-do-decimo-${funcionarioId}`,
      devolveu(funcionarioId, centavos)
        ? null
        : `${quadro.get(funcionarioId)?.nome ?? 'Colaborador'}: ${formatarCentavos(centavos)} de saldo do 13º descontados a mais; devolva com um reembolso.`,
    ),
  )
}

/** A ficha cadastrada, ou o desligamento desfeito, depois de fechar o mês: ninguém pagaria os dias dele. */
export function achadosDeQuemFicouSemOMesAnterior(
  { competencia, fechadas, linhasDoMesAnterior, empresaDe }: ContextoDaFolha,
  { pessoas, saidas }: MesCalculado,
): AchadoDoCheckup[] {
  // Looks one month back for people who had a contract then but no line in the payroll that was
  // closed.
  const anterior = mesAnterior(competencia)
  const semLinha = [...pessoas, ...saidas].filter(({ func }) => {
    // Compares months as texts: for October 2025, an admission on 2025-09-30 gives 2025-09 and
    // counts, while one on 2025-10-01 does not. Without an admission date nobody is reported.
    const jaEraDaEmpresa = !!func.admissao && func.admissao.slice(0, 7) <= anterior
    // Uses the company the person belonged to in that month, since a later transfer would
    // otherwise point to another company's payroll.
    const empresaId = empresaDeOrigem(func, anterior) ?? empresaDe(func)
    // Requires a closed payroll in force for that company and month. If the month is still open,
    // the person can simply enter it, and there is nothing to warn about.
    return jaEraDaEmpresa && !linhasDoMesAnterior.has(func.id) && !!folhaFechadaVigente(fechadas, anterior, empresaId)
  })
  const fora = `fora da folha fechada de ${mesBr(anterior)}, mas com contrato nesse mês: se ninguém pagou esses dias, reabra-o`
  return achado(
    'ressalva',
    'sem-o-mes-anterior',
    semLinha.map(({ func }) => func.nome),
    `pessoa ${fora}`,
    `pessoas ${fora}`,
  )
}

/** O mês seguinte já não o diria: para ele, quem entra agora recebeu com os outros. */
export const achadosDeQuemEntraNoMesPago = (contexto: ContextoDaFolha, { pessoas }: MesCalculado): AchadoDoCheckup[] =>
  achado(
    'ressalva',
    'entra-no-mes-pago',
    porPagarNaReaberta(contexto, pessoas).map(({ func, r }) => `${func.nome}: ${formatarCentavos(r.liquido)}`),
    'pessoa que não estava nesta folha já paga: ao fechá-la de novo entra, e falta pagar-lhe',
    'pessoas que não estavam nesta folha já paga: ao fechá-la de novo entram, e falta pagar-lhes',
  )

export function achadosDosMesesAnteriores({ fechadas, competencia, empresaId }: ContextoDaFolha): AchadoDoCheckup[] {
  // A context without a company takes the payrolls of all of them, and a payroll recorded without
  // a company counts for whichever one is being looked at.
  const daEmpresa = fechadas.filter(folha => !empresaId || !folha.empresaId || folha.empresaId === empresaId)
  const { reabertas, nuncaFechadas } = mesesReabertosOuNuncaFechados(daEmpresa, competencia)
  // Sorted while still in year-month form, where text order is date order, and turned into the
  // displayed form afterwards.
  const abertos = [...reabertas, ...nuncaFechadas].sort().map(mesBr)
  return achado(
    'ressalva',
    'meses-abertos',
    abertos,
    'competência anterior continua aberta',
    'competências anteriores continuam abertas',
  )
}
