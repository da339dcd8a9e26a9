/*
 * Gathers the personnel department's legal deadlines from many kinds of records into one sorted
 * list, along with a count and the gaps that prevented a check. The entry point indexes the
 * records into a shared base, and a table of rules, keyed by deadline type, derives due dates and
 * phrases from it. The rules do not decide what is overdue or near enough to show: the final loop
 * does that with each rule's notice. Records that lack the needed data yield no deadline, and
 * several of these cases are reported as gaps instead. All dates are counted from the day given in
 * the input, so the result does not depend on the clock.
 */
import {
  catsPorEmitir,
  type PrazoDoAfastamento,
  passagensAoInss,
  prazosDoInss,
  type RegistrosDosAfastamentos,
} from '@/afastamentos/ausencias/prazosDosAfastamentos'
import { type DecimosDoAno, parcelasDoDecimoAFechar } from '@/afastamentos/decimo/parcelasAFechar'
import { periodosAfastada } from '@/afastamentos/ferias/afastada'
import { comAsDeAntes, feriasDeAntesDoSistema, fraseDeQuemNaoSeSabe } from '@/afastamentos/ferias/deAntesDoSistema'
import { pagasNaRescisao, saldosDosAquisitivos } from '@/afastamentos/ferias/lancamento'
import { acertosAPagar } from '@/afastamentos/rescisao/acertosAPagar'
import type { Ferias } from '@/afastamentos/tipos'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasEntre, ehDiaIso, type Mes, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { DIAS_DE_AVISO_DO_LAUDO, laudosDosPostosEmAtencao } from '@/escalas/postos/laudos'
import type { Posto, RiscoDoPosto } from '@/escalas/tipos'
import { type EventoPorGerar, oQueFaltaParaGerar } from '@/esocial/porGerar'
import { type FatoParaPrazo, fatoDeUmEvento } from '@/esocial/prazos/fatoDeUmEvento'
import { prazoDoFato } from '@/esocial/prazos/prazoDoFato'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '@/esocial/tipos'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { ParametrosDoDp } from '../parametros'
import { type CampoDoAviso, diasDoAvisoDoDp } from '../parametros/avisosDoDp'
import { desligadaAte, estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehEmpregado } from '../vinculo'
import { experienciaDaFicha, prazoEmVigor } from './experiencia'
import { diaDoFechamento, fechamentosNoEsocial, type MesesNoEsocial } from './fechamentosNoEsocial'
import { prazoLegalDePagamentoDasFerias } from './periodosDasFerias'
import type { LacunaDosPrazos, PrazoDoDp, RespostaDosPrazos, TipoDePrazo } from './tiposDePrazo'

export interface RegistrosDoDp extends RegistrosDosAfastamentos, DecimosDoAno, MesesNoEsocial {
  /**
   * Includes people who have left, since their final settlement may still be due; rules about
   * current staff read noQuadro instead.
   */
  fichas: readonly Funcionario[]
  ferias: readonly Ferias[]
  /** As confirmadas. */
  rescisoes?: readonly Rescisao[]
  /** Os eventos que ainda não chegaram ao governo. */
  eventosParados: readonly EventoEsocial[]
  /** Os que nem rascunho são, por falta de dados. */
  eventosPorGerar?: readonly EventoPorGerar[]
  postos: readonly Posto[]
  riscos: readonly RiscoDoPosto[]
  /**
   * Partial because a company may not have set every parameter; notice lengths are then resolved
   * by diasDoAvisoDoDp.
   */
  parametros: Partial<ParametrosDoDp>
}

/**
 * What a rule may state. Type and situation are left out because the loop in apurarPrazos adds
 * them, which keeps the overdue test in one place.
 */
type Vencimento = Omit<PrazoDoDp, 'tipo' | 'situacao'>

/**
 * The input plus lookups prepared once, so rules working person by person do not scan the full
 * lists again.
 */
interface Base extends RegistrosDoDp {
  /** Empregados que trabalham na empresa hoje. */
  noQuadro: readonly Funcionario[]
  /**
   * Gives an empty list for someone without vacations, so callers can chain filters without a
   * check.
   */
  feriasDe: (pessoaId: string) => readonly Ferias[]
  afastadaEm: (pessoaId: string, dia: Dia) => boolean
  /**
   * Accepts undefined because an eSocial event may refer to no person.
   */
  ficha: (pessoaId: string | undefined) => Funcionario | undefined
  /**
   * Computed once and read twice: by the closing rule for its dates and by lacunaDoFechamento for
   * its gap.
   */
  fechamentos: ReturnType<typeof fechamentosNoEsocial>
}

/**
 * A numeric aviso is fixed by the rule, while a field name points to a notice the company can
 * choose.
 */
interface Regra {
  /** De quantos dias antes o prazo aparece. */
  aviso: CampoDoAviso | number
  /**
   * May return dates far in the future or long past; the rule need not filter by notice.
   */
  vencimentos: (base: Base) => Vencimento[]
}

/**
 * Leaves the empresaId key out entirely when the person has none, and gives nameless files a
 * visible label so the row is not blank.
 */
const daPessoa = ({ id, nome, empresaId }: Funcionario, venceEm: Dia, frase: string): Vencimento => ({
  pessoaId: id,
  ...(empresaId && { empresaId }),
  sobre: nome || 'sem nome',
  venceEm,
  frase,
})

/** Um prazo por pessoa: cada ano em aberto seria uma linha. */
function feriasAConceder(ficha: Funcionario, base: Base): Vencimento[] {
  // Vacations from before the system are added first; without them, years already taken would look
  // open.
  const ferias = comAsDeAntes(ficha, base.feriasDe(ficha.id))
  // A period still being earned is excluded even with a balance, because its days cannot be
  // demanded yet.
  const abertos = saldosDosAquisitivos(ficha.admissao, ferias, base.hoje).filter(
    ({ completo, saldo }) => completo && saldo > 0,
  )
  const [primeiro] = abertos
  // The first open period is the one charged. Someone who leaves by its limit settles the days on
  // exit, so nothing is listed.
  if (!primeiro || desligadaAte(ficha, primeiro.periodo.concessivoAteISO)) return []
  const { periodo, saldo } = primeiro
  const dias = pluralizar(saldo, 'dia', 'dias')
  const ano = `${diaBr(periodo.inicioISO)} a ${diaBr(periodo.fimISO)}`
  // Strictly earlier than hoje: on the limit day itself the vacation can still be granted without
  // the warning of double pay.
  const dobra = periodo.concessivoAteISO < base.hoje ? ' O prazo passou: o pagamento é em dobro.' : ''
  const outros = pluralizar(abertos.length - 1, 'outro período aberto', 'outros períodos abertos')
  // Other open periods are only counted. With two open, the first is described and the phrase adds
  // "Há 1 outro período aberto".
  const resto = abertos.length > 1 ? ` Há ${outros}; se já foram gozados, lance as férias na ficha.` : ''
  return [daPessoa(ficha, periodo.concessivoAteISO, `${dias} de férias a conceder, de ${ano}.${dobra}${resto}`)]
}

/** Férias lançadas depois de gozadas são o passado da pessoa, trazido para o sistema: nada nelas está por fazer. */
const jaEramPassado = ({ fim, criadoEm }: Ferias): boolean => fim < diaNoFuso(paraISO(criadoEm))

/**
 * Feeds both the payment and the notice rules, so a vacation is in scope for both or for neither.
 * The date check comes early because later steps do arithmetic on inicio.
 */
const feriasProgramadas = ({ noQuadro, feriasDe }: Base): [Funcionario, Ferias][] =>
  noQuadro.flatMap(ficha =>
    feriasDe(ficha.id)
      .filter(ferias => ferias.status === 'Programada' && ehDiaIso(ferias.inicio) && !jaEramPassado(ferias))
      .filter(ferias => !pagasNaRescisao(ferias, ficha))
      .map((ferias): [Funcionario, Ferias] => [ficha, ferias]),
  )

/** CLT, art. 135. */
const DIAS_DO_AVISO_DE_FERIAS = 30

function experienciasAcabando({ noQuadro, hoje }: Base): Vencimento[] {
  return noQuadro.flatMap(ficha => {
    const experiencia = experienciaDaFicha(ficha, hoje)
    // Invalid day counts give no usable end date; the same problem is reported through
    // FALTAS_NA_FICHA, so the person is still mentioned.
    if (!experiencia || experiencia.problemas.includes('dias-invalidos')) return []
    const { fimISO, tetoLegalISO, frase } = experiencia
    // ISO days sort as text in calendar order, so the first element is the earlier of the agreed
    // end and the legal ceiling. An end of 2027-01-05 with a ceiling of 2026-12-29 gives the
    // latter.
    const ultimoDia = [fimISO, tetoLegalISO].sort()[0]!
    const emVigor = prazoEmVigor(experiencia, hoje)
    if (desligadaAte(ficha, emVigor)) return []
    const doPrimeiro = `O primeiro prazo da experiência acaba em ${diaBr(emVigor)}: confira se a prorrogação está assinada, ou encerre.`
    // While the first term runs, its own end is the deadline: admitted on 2026-10-01 for 45 plus
    // 45 days, the date is 14 November and later 29 December.
    return [emVigor < ultimoDia ? daPessoa(ficha, emVigor, doPrimeiro) : daPessoa(ficha, ultimoDia, frase)]
  })
}

/**
 * Adapts calculators that know a person by id alone to the common shape. jaNaoSePede decides when
 * a departure cancels the request; by default it never does, so a CAT remains due after the person
 * has left.
 */
const dosAfastamentos =
  (
    prazos: (base: Base) => PrazoDoAfastamento[],
    jaNaoSePede: (pessoa: Funcionario, venceEm: Dia, hoje: Dia) => boolean = () => false,
  ) =>
  (base: Base): Vencimento[] =>
    prazos(base).flatMap(({ funcionarioId, venceEm, frase }) => {
      const pessoa = base.ficha(funcionarioId)
      // A record whose person is not among the files is dropped, as there would be no name or link
      // to show.
      return pessoa && !jaNaoSePede(pessoa, venceEm, base.hoje) ? daPessoa(pessoa, venceEm, frase) : []
    })

/**
 * Tied to haOutras, so the warning appears only if some company's closing cannot be confirmed
 * here.
 */
function lacunaDoFechamento({ fechamentos }: Base): LacunaDosPrazos[] {
  const frase =
    'De quem não transmite ao eSocial por aqui, o fechamento aparece até o dia do prazo, ainda que já tenha sido feito.'
  return fechamentos.haOutras ? [{ chave: 'esocial', frase, ondeResolver: 'Fechamento da folha' }] : []
}

/**
 * Reads all files rather than noQuadro, since the people owed a settlement have often left
 * already.
 */
const acertosNoPrazo = ({ fichas, rescisoes = [], hoje }: Base): Vencimento[] =>
  acertosAPagar(fichas, rescisoes, hoje).map(({ ficha, venceEm, frase }) => daPessoa(ficha, venceEm, frase))

/**
 * Shared by the deadline rule and the gap, which split its result by estado; a report therefore
 * lands in one or the other and not in both.
 */
const laudosEmAtencao = ({ postos, riscos, hoje }: Base) =>
  laudosDosPostosEmAtencao(postos, new Map(riscos.map(risco => [risco.id, risco])), hoje)

/**
 * Reports without validity are removed before the date is built. dias is relative to hoje and may
 * be negative: -1 on 2026-03-10 gives 2026-03-09. These entries carry no person or company.
 */
const laudosVencendo = (base: Base): Vencimento[] =>
  laudosEmAtencao(base)
    .filter(({ estado }) => estado !== 'sem-validade')
    .map(({ posto, dias }) => ({
      sobre: posto.nome,
      venceEm: somarDias(base.hoje, dias),
      frase: 'Renovar o laudo de insalubridade e periculosidade.',
    }))

function lacunasDosLaudos(base: Base): LacunaDosPrazos[] {
  // Zero posts means no gap, although the phrase has been built by then.
  const quantos = laudosEmAtencao(base).filter(({ estado }) => estado === 'sem-validade').length
  const frase = `${pluralizar(quantos, 'posto paga', 'postos pagam')} adicional sem laudo com validade.`
  return quantos ? [{ chave: 'laudo', frase, ondeResolver: 'Postos' }] : []
}

/**
 * Takes the types that start with "esocial-", which excludes the plain "esocial" used for the
 * monthly closing.
 */
type TipoDoEsocial = Extract<TipoDePrazo, `esocial-${string}`>

/**
 * Every event gets exactly one type, so it cannot appear under two rules. Codes other than S-2206
 * and S-2230 fall into esocial-rascunho, whatever their situation; a S-2230 is split by whether it
 * came from a vacation.
 */
function tipoDoEvento({ codigo, origem }: Pick<EventoEsocial, 'codigo' | 'origem'>): TipoDoEsocial {
  if (codigo === 'S-2206') return 'esocial-alteracao'
  if (codigo !== 'S-2230') return 'esocial-rascunho'
  return origem?.tipo === 'ferias' ? 'esocial-ferias' : 'esocial-afastamento'
}

/**
 * Holds the reason shown to the user and, through its keys, defines which situations count as
 * stopped.
 */
const PARADO_PORQUE: Partial<Record<SituacaoDoEventoEsocial, string>> = {
  rascunho: 'ainda é rascunho',
  aguardando_dependencia: 'espera outro evento',
  rejeitado: 'o governo recusou',
  na_fila: 'o envio falhou, e vai tentar-se de novo',
}
/**
 * Derived from the keys above, so adding a reason there also widens this exported list.
 */
export const SITUACOES_PARADAS = Object.keys(PARADO_PORQUE)

/** O que acabou de se aprovar sai dali a pouco; o que falha pode ficar dias assim, com o certificado vencido. */
const estaParado = ({ situacao, tentativas }: EventoEsocial): boolean => situacao !== 'na_fila' || !!tentativas

/** O que não se conta de um fato (a folha, uma tabela) tem de ir até o fechamento do mês. */
function prazoPara(fato: FatoParaPrazo, competencia: Mes, linhas: Base['linhasDaBase']): Dia | null {
  // A four-character competencia is a whole year and is treated as its December: "2026" becomes
  // "2026-12".
  const mes = competencia.length === 4 ? `${competencia}-12` : competencia
  return prazoDoFato(fato, linhas).dia ?? diaDoFechamento(mes, linhas)
}

/**
 * Brings stopped events and events not yet generated into one shape, so type, date and person are
 * resolved by the same code. Without a competencia, the month is taken from the creation moment in
 * the local time zone: 2026-02-20 gives "2026-02".
 */
const eventosDoTipo =
  (tipo: TipoDoEsocial) =>
  ({ eventosParados, eventosPorGerar = [], ficha, linhasDaBase }: Base): Vencimento[] =>
    [
      ...eventosParados.filter(estaParado).map(evento => ({
        evento,
        fato: fatoDeUmEvento(evento),
        mes: evento.competencia ?? diaNoFuso(paraISO(evento.criadoEm)).slice(0, 7),
        frase: `${evento.codigo}: ${PARADO_PORQUE[evento.situacao] ?? 'parado'}.`,
      })),
      ...eventosPorGerar.map(evento => ({
        evento,
        fato: evento.fato,
        mes: evento.competencia,
        frase: oQueFaltaParaGerar(evento),
      })),
    ]
      .filter(({ evento }) => tipoDoEvento(evento) === tipo)
      .flatMap(({ evento, fato, mes, frase }) => {
        const pessoa = ficha(evento.referencia?.funcionarioId)
        const venceEm = prazoPara(fato, mes, linhasDaBase)
        // Without a date there is nothing to compare with hoje, so the event is left out.
        if (!venceEm) return []
        const { rotulo, codigo, empresaId } = evento
        // Events that concern no known person are identified by their own label, or by the code
        // when the label is empty, and keep the company.
        return [pessoa ? daPessoa(pessoa, venceEm, frase) : { empresaId, sobre: rotulo || codigo, venceEm, frase }]
      })

/**
 * The four event types share one notice and differ only in which events they select.
 */
const doEsocial = (tipo: TipoDoEsocial): Regra => ({ aviso: 31, vencimentos: eventosDoTipo(tipo) })

/** De onde sai cada prazo. */
const REGRAS: Record<TipoDePrazo, Regra> = {
  'ferias-concessivo': {
    aviso: 'avisoFerias',
    // Looks at current employees one by one, each adding at most one entry.
    vencimentos: base => base.noQuadro.flatMap(ficha => feriasAConceder(ficha, base)),
  },
  'ferias-pagamento': {
    aviso: 'avisoPagamentoFerias',
    // If the person is on leave when the vacation starts, the entry keeps its payment date but
    // asks for cancellation, since paying would be the wrong step.
    vencimentos: base =>
      feriasProgramadas(base).map(([ficha, { inicio }]) =>
        daPessoa(
          ficha,
          prazoLegalDePagamentoDasFerias(inicio, calendarioDoPosto(null, base.parametros)),
          base.afastadaEm(ficha.id, inicio)
            ? `Cancele as férias de ${diaBr(inicio)}: a pessoa está afastada nesse dia.`
            : `Pagar as férias de ${diaBr(inicio)}.`,
        ),
      ),
  },
  'aviso-ferias': {
    aviso: 15,
    // The notice is no longer asked for once it was given, once the vacation has started, or if
    // the person will be on leave that day; in the last case the payment rule already asks to
    // cancel.
    vencimentos: base =>
      feriasProgramadas(base)
        .filter(([, { inicio, comunicadoEm }]) => !comunicadoEm && inicio > base.hoje)
        .filter(([ficha, { inicio }]) => !base.afastadaEm(ficha.id, inicio))
        .map(([ficha, { inicio }]) =>
          daPessoa(
            ficha,
            somarDias(inicio, -DIAS_DO_AVISO_DE_FERIAS),
            `Entregar o aviso das férias de ${diaBr(inicio)}.`,
          ),
        ),
  },
  experiencia: { aviso: 'avisoExperiencia', vencimentos: experienciasAcabando },
  aso: {
    aviso: 'avisoAso',
    // A missing or malformed validity is skipped here and counted as the "sem-aso" gap. Someone
    // leaving by the expiry date needs no renewal.
    vencimentos: ({ noQuadro }) =>
      noQuadro.flatMap(ficha =>
        ehDiaIso(ficha.asoValidade) && !desligadaAte(ficha, ficha.asoValidade)
          ? [daPessoa(ficha, ficha.asoValidade, 'Renovar o exame ocupacional.')]
          : [],
      ),
  },
  cat: { aviso: 5, vencimentos: dosAfastamentos(base => catsPorEmitir(base, base.parametros.feriadosExtras)) },
  // O de quem já saiu vence em dez dias; o termo por refazer diz-se logo, ainda que a saída venha longe.
  'rescisao-477': { aviso: Number.POSITIVE_INFINITY, vencimentos: acertosNoPrazo },
  'esocial-afastamento': doEsocial('esocial-afastamento'),
  'esocial-ferias': doEsocial('esocial-ferias'),
  'esocial-alteracao': doEsocial('esocial-alteracao'),
  'esocial-rascunho': doEsocial('esocial-rascunho'),
  // Quem saiu até o último dia que a empresa paga não chegou a passar ao INSS.
  'afastamento-15': { aviso: 10, vencimentos: dosAfastamentos(passagensAoInss, desligadaAte) },
  decimo: { aviso: 'avisoDecimo', vencimentos: parcelasDoDecimoAFechar },
  esocial: { aviso: 10, vencimentos: ({ fechamentos }) => fechamentos.prazos },
  laudo: { aviso: DIAS_DE_AVISO_DO_LAUDO, vencimentos: laudosVencendo },
  inss: { aviso: 30, vencimentos: dosAfastamentos(prazosDoInss, (pessoa, _, hoje) => !estaAtivaEm(pessoa, hoje)) },
}

/**
 * Each entry names a missing item that would otherwise silence a rule, with the tab where it can
 * be filled in. One person may count under several entries.
 */
const FALTAS_NA_FICHA: readonly {
  chave: string
  falta: (ficha: Funcionario, hoje: Dia) => boolean
  semO: string
  aba: string
}[] = [
  {
    chave: 'sem-admissao',
    falta: ficha => !ehDiaIso(ficha.admissao),
    semO: 'sem o dia da admissão: as férias não têm como ser contadas',
    aba: 'Contrato',
  },
  {
    chave: 'sem-aso',
    falta: ficha => !ehDiaIso(ficha.asoValidade),
    semO: 'sem a validade do exame ocupacional',
    aba: 'Documentos',
  },
  {
    chave: 'experiencia-sem-dias',
    // Needs hoje because the trial situation is computed for a day; someone not on trial gives no
    // result, and the optional chaining turns that into false.
    falta: (ficha, hoje) => !!experienciaDaFicha(ficha, hoje)?.problemas.includes('dias-invalidos'),
    semO: 'em experiência sem o número de dias',
    aba: 'Contrato',
  },
]

function lacunasDasFichas({ noQuadro, hoje }: Base): LacunaDosPrazos[] {
  return FALTAS_NA_FICHA.flatMap(({ chave, falta, semO, aba }) => {
    // Gaps are grouped by kind with a head count, not listed by person, and a kind that affects
    // nobody is omitted.
    const quantas = noQuadro.filter(ficha => falta(ficha, hoje)).length
    if (!quantas) return []
    const frase = `${pluralizar(quantas, 'pessoa', 'pessoas')} ${semO}.`
    return [{ chave, frase, ondeResolver: `Colaboradores, aba ${aba} da ficha` }]
  })
}

function lacunaDasFerias({ noQuadro, feriasDe }: Base): LacunaDosPrazos[] {
  // Counts people, not periods: someone with three unanswered years adds one. The gap is marked
  // urgente because unknown past vacations put the vacation balances themselves in doubt.
  const quantas = noQuadro.filter(ficha => feriasDeAntesDoSistema(ficha, feriasDe(ficha.id)).semResposta.length).length
  const frase = fraseDeQuemNaoSeSabe(quantas)
  return quantas ? [{ chave: 'ferias-de-antes', frase, ondeResolver: 'Importar colaboradores', urgente: true }] : []
}

/** Os prazos do departamento pessoal que já venceram ou vencem logo, os mais antigos primeiro. */
export function apurarPrazos(registros: RegistrosDoDp): RespostaDosPrazos {
  const { hoje, fichas, parametros } = registros
  const porId = new Map(fichas.map(ficha => [ficha.id, ficha]))
  const feriasPorPessoa = agruparPor(registros.ferias, ({ funcionarioId }) => funcionarioId)
  const zeradosPorPessoa = agruparPor(registros.zerados, ({ funcionarioId }) => funcionarioId)
  // People hired as contractors and those no longer active on hoje are left out, which is why
  // rules based on this list need not test for either.
  const noQuadro = fichas.filter(ficha => estaAtivaEm(ficha, hoje) && ehEmpregado(ficha))
  const base: Base = {
    ...registros,
    noQuadro,
    fechamentos: fechamentosNoEsocial({ ...registros, noQuadro }),
    feriasDe: id => feriasPorPessoa.get(id) ?? [],
    // Checks leave periods merged per person; the result is reduced to yes or no, as the rules
    // need no details of the leave.
    afastadaEm: (id, dia) => !!periodoNaData(periodosAfastada(zeradosPorPessoa.get(id) ?? []), dia),
    ficha: id => porId.get(id ?? ''),
  }
  const prazos: PrazoDoDp[] = []
  for (const [tipo, regra] of Object.entries(REGRAS) as [TipoDePrazo, Regra][]) {
    // Resolved per rule, from the company's parameters when the rule names a field.
    const aviso = typeof regra.aviso === 'number' ? regra.aviso : diasDoAvisoDoDp(parametros, regra.aviso)
    for (const vencimento of regra.vencimentos(base)) {
      // Negative when the date has passed, null when it cannot be computed; null entries are
      // dropped rather than counted as due today.
      const dias = diasEntre(hoje, vencimento.venceEm)
      // The notice limits only the future side: overdue items have negative values and always
      // pass. An exam expiring in 41 days enters with a notice of 45 but not with 30. A deadline
      // of today gives 0 and counts as "vencendo".
      if (dias !== null && dias <= aviso)
        prazos.push({ tipo, situacao: dias < 0 ? 'vencido' : 'vencendo', ...vencimento })
    }
  }
  // Every entry has one of two situations, so the second count is the remainder and the two add up
  // to the list length.
  const vencidos = prazos.filter(({ situacao }) => situacao === 'vencido').length
  // Comparing ISO dates as text gives calendar order, and the subject's name breaks ties. The gaps
  // begin with the urgent one about past vacations, followed by files, reports and the eSocial
  // closing.
  return {
    prazos: prazos.sort((a, b) => compararTexto(a.venceEm, b.venceEm) || compararTexto(a.sobre, b.sobre)),
    resumo: { vencidos, vencendo: prazos.length - vencidos },
    hoje,
    lacunas: [
      ...lacunaDasFerias(base),
      ...lacunasDasFichas(base),
      ...lacunasDosLaudos(base),
      ...lacunaDoFechamento(base),
    ],
  }
}
