/*
 * Decides where each person linked to a night stands, crossing the scale, the presences and those
 * who offered themselves. The day received sets the phase, and the phase decides whether a missing
 * check-in is still pending or already an absence. situacaoDaEquipe gathers the three sources into
 * sorted lines, groups and counts, and detalheDaSituacao later puts one line into words. Repeated
 * people are reduced to one before the sources are crossed, which keeps the counts per person.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { semSaida } from '../encerrar/transicoes'
import { fimPrevistoDoEvento } from '../noite/horasDaNoite'
import { valor } from '../noite/valores'
import { estaEncerrado } from '../porta/noitesDaPorta'
import type { Disponivel, Escalado, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

export type FaseDaNoite = 'antes' | 'hoje' | 'depois'
export type RespostaDoConvite = 'confirmado' | 'recusou' | 'sem_resposta'

/** Na ordem em que os grupos aparecem. */
const SITUACOES_DA_EQUIPE = [
  'trabalhou',
  'confirmado',
  'sem_resposta',
  'confirmou_nao_veio',
  'nao_confirmou_nao_veio',
  'substituido',
  'recusou',
  'disponivel_nao_escalado',
] as const

export type SituacaoDaEquipe = (typeof SITUACOES_DA_EQUIPE)[number]
/**
 * Separate from SituacaoDaEquipe: this one tells whether the person is inside at the moment, not
 * how the invitation ended.
 */
export type SituacaoNaCasa = 'na_casa' | 'fora_da_escala' | 'nao_chegou' | 'ja_saiu'

export interface LinhaDaSituacao {
  prestadorId: string
  nome: string
  funcao: string
  situacao: SituacaoDaEquipe
  /** Nula para quem não está na equipe. */
  resposta: RespostaDoConvite | null
  convidado: boolean
  respondidoEm: string | null
  motivoRecusa: string | null
  viaLink: boolean
  reservado: boolean
  /**
   * Null when there is no check-in; detalheDaSituacao uses this to choose which wording to build.
   */
  presenca: {
    entradaEm: string
    saidaEm: string | null
    saidaJustificada: boolean
    porCpf: boolean
    lancada: boolean
  } | null
  foraDaEscala: boolean
  veioSemConfirmar: boolean
  semSaida: boolean
  substituidoPor: string | null
  disponivelEm: string | null
  descartado: boolean
}

const ROTULOS: Readonly<Record<SituacaoDaEquipe, string>> = {
  trabalhou: 'Trabalharam',
  confirmado: 'Confirmaram',
  sem_resposta: 'Ainda não confirmaram',
  confirmou_nao_veio: 'Confirmaram e não vieram',
  nao_confirmou_nao_veio: 'Não confirmaram e não vieram',
  substituido: 'Substituídos na porta',
  recusou: 'Recusaram',
  disponivel_nao_escalado: 'Ofereceram-se e não foram escalados',
}

/** Até a noite acabar, quem não entrou ainda pode chegar. */
const ROTULOS_DA_FASE: Readonly<Record<FaseDaNoite, Partial<typeof ROTULOS>>> = {
  antes: { trabalhou: 'Já fizeram check-in' },
  hoje: { trabalhou: 'Já fizeram check-in', confirmado: 'Confirmaram e ainda não chegaram' },
  depois: {},
}

export const CORES_DA_SITUACAO: Readonly<Record<SituacaoDaEquipe, string>> = {
  trabalhou: '#059669',
  confirmado: '#0284c7',
  sem_resposta: '#d97706',
  confirmou_nao_veio: '#dc2626',
  nao_confirmou_nao_veio: '#ea580c',
  substituido: '#7c3aed',
  recusou: '#64748b',
  disponivel_nao_escalado: '#94a3b8',
}

export function faseDaNoite({ data }: Pick<Evento, 'data'>, hojeISO: Dia): FaseDaNoite {
  // A future day is 'antes', the same day is 'hoje' and the rest is 'depois'. The clock is not
  // consulted, so nights that cross midnight need the day given by hojeDaNoite.
  if (data > hojeISO) return 'antes'
  return data === hojeISO ? 'hoje' : 'depois'
}

/** O "hoje" de uma noite: a que passa da meia-noite ainda é a de hoje, e a encerrada já passou. */
export function hojeDaNoite(
  evento: Pick<Evento, 'data' | 'horaChegada' | 'horaInicio' | 'horaFim' | 'status' | 'encerradoEm'>,
  agora: number,
): Dia {
  const hoje = diaNoFuso(agora)
  // A night closed on its own date returns the following day, which makes faseDaNoite answer
  // 'depois': closed at 23h on the 10th, it gives the 11th.
  if (estaEncerrado(evento)) return hoje > evento.data ? hoje : somarDias(evento.data, 1)
  const fim = fimPrevistoDoEvento(evento)
  // For a night of the 10th with its end expected at 4h on the 11th, 2h still gives the 10th and
  // 5h gives the 11th. Without an expected end, the calendar day applies.
  return hoje > evento.data && fim !== null && agora < fim ? evento.data : hoje
}

/**
 * Any value other than the two known answers, including 'convidado' or none at all, counts as no
 * answer.
 */
export function respostaDoConvite({ confirmacao }: Pick<Escalado, 'confirmacao'>): RespostaDoConvite {
  if (confirmacao === 'confirmado') return 'confirmado'
  return confirmacao === 'recusado' ? 'recusou' : 'sem_resposta'
}

/** A primeira de cada pessoa, nesta noite. */
export function presencasDaNoite(
  { id }: Pick<Evento, 'id'>,
  presencas: readonly PresencaDeEvento[],
): Map<string, PresencaDeEvento> {
  const porPessoa = new Map<string, PresencaDeEvento>()
  for (const presenca of presencas)
    if (presenca.eventoId === id && presenca.prestadorId && !porPessoa.has(presenca.prestadorId))
      porPessoa.set(presenca.prestadorId, presenca)
  return porPessoa
}

/** Cada pessoa uma vez, como aparece primeiro; uma lista antiga pode trazer lugares vazios. */
export function umaVezCada<P extends { prestadorId: string }>(pessoas: readonly P[] = []): P[] {
  const vistas = new Set<string>()
  // Besides repeated people, it skips empty places and those without an id. The result is a new
  // list, so the caller can sort it without touching the event. The default covers only undefined.
  return pessoas.filter(pessoa => {
    if (!pessoa?.prestadorId || vistas.has(pessoa.prestadorId)) return false
    vistas.add(pessoa.prestadorId)
    return true
  })
}

/**
 * The order of the tests is the rule: a check-in outweighs everything, and substitution outweighs
 * the answer given.
 */
function situacaoDoEscalado(escalado: Escalado, veio: boolean, fase: FaseDaNoite): SituacaoDaEquipe {
  if (veio) return 'trabalhou'
  if (escalado.substituidoPorNome) return 'substituido'
  const resposta = respostaDoConvite(escalado)
  // A refusal is final in any phase. The other answers stand as they are until the night ends, and
  // only then become absences, with or without confirmation.
  if (resposta === 'recusou' || fase !== 'depois') return resposta
  return resposta === 'confirmado' ? 'confirmou_nao_veio' : 'nao_confirmou_nao_veio'
}

/**
 * Base spread first into each line, so each kind of line states only what differs. Spread after
 * the other fields, it would erase them.
 */
const SEM_EQUIPE = {
  resposta: null,
  convidado: false,
  respondidoEm: null,
  motivoRecusa: null,
  viaLink: false,
  reservado: false,
  presenca: null,
  foraDaEscala: false,
  veioSemConfirmar: false,
  semSaida: false,
  substituidoPor: null,
  disponivelEm: null,
  descartado: false,
} satisfies Partial<LinhaDaSituacao>

const daPorta = (presenca: PresencaDeEvento) => ({
  presenca: {
    entradaEm: presenca.entradaEm,
    saidaEm: presenca.saidaEm ?? null,
    saidaJustificada: !!presenca.saidaJustificada,
    porCpf: !!presenca.checkinPorCpf,
    lancada: !!presenca.lancadaPelaCoordenacao,
  },
  semSaida: semSaida(presenca),
})

function linhaDoEscalado(
  escalado: Escalado,
  presenca: PresencaDeEvento | undefined,
  fase: FaseDaNoite,
): LinhaDaSituacao {
  const resposta = respostaDoConvite(escalado)
  // With no presence, the conditional spread adds nothing and the null from SEM_EQUIPE remains.
  // The reason for refusing is kept only while the answer is a refusal, so an old reason does not
  // follow someone who later confirmed.
  return {
    ...SEM_EQUIPE,
    prestadorId: escalado.prestadorId,
    nome: escalado.nome || presenca?.prestadorNome || 'Prestador',
    funcao: presenca?.funcao || escalado.funcao || 'Equipe',
    situacao: situacaoDoEscalado(escalado, !!presenca, fase),
    resposta,
    convidado: !!escalado.convidadoEm || escalado.confirmacao === 'convidado',
    respondidoEm: escalado.respondidoEm ?? null,
    motivoRecusa: (resposta === 'recusou' && escalado.motivoRecusa) || null,
    viaLink: escalado.viaLink === true,
    reservado: escalado.reservado === true,
    ...(presenca && daPorta(presenca)),
    veioSemConfirmar: !!presenca && resposta !== 'confirmado',
    substituidoPor: escalado.substituidoPorNome || null,
  }
}

/**
 * The answer stays null and veioSemConfirmar false, because someone outside the scale has no
 * invitation to confirm.
 */
const linhaDeFora = (presenca: PresencaDeEvento): LinhaDaSituacao => ({
  ...SEM_EQUIPE,
  prestadorId: presenca.prestadorId,
  nome: presenca.prestadorNome || 'Prestador',
  funcao: presenca.funcao || 'Equipe',
  situacao: 'trabalhou',
  ...daPorta(presenca),
  foraDaEscala: true,
})

const linhaDoDisponivel = ({ prestadorId, nome, funcao, em, descartado }: Disponivel): LinhaDaSituacao => ({
  ...SEM_EQUIPE,
  prestadorId,
  nome: nome || 'Prestador',
  funcao: funcao || 'Equipe',
  situacao: 'disponivel_nao_escalado',
  viaLink: true,
  disponivelEm: em || null,
  descartado: descartado === true,
})

/** Onde está cada pessoa ligada à noite: a equipe, quem veio sem estar nela, e quem se ofereceu e ficou de fora. */
export function situacaoDaEquipe(
  evento: Pick<Evento, 'id' | 'data' | 'escalados' | 'disponiveis' | 'vagas'>,
  presencas: readonly PresencaDeEvento[],
  hojeISO: Dia,
) {
  const fase = faseDaNoite(evento, hojeISO)
  const vieram = presencasDaNoite(evento, presencas)
  const equipe = umaVezCada(evento.escalados)
  const naEquipe = new Set(equipe.map(({ prestadorId }) => prestadorId))
  // The three sources do not overlap: the scale comes first, then presences from outside it, then
  // offers from people in neither. Someone who offered and was later put in the scale thus has a
  // single line.
  const linhas = [
    ...equipe.map(escalado => linhaDoEscalado(escalado, vieram.get(escalado.prestadorId), fase)),
    ...[...vieram.values()].filter(({ prestadorId }) => !naEquipe.has(prestadorId)).map(linhaDeFora),
    ...umaVezCada(evento.disponiveis)
      .filter(({ prestadorId }) => !naEquipe.has(prestadorId) && !vieram.has(prestadorId))
      .map(linhaDoDisponivel),
  ].sort(
    (a, b) =>
      SITUACOES_DA_EQUIPE.indexOf(a.situacao) - SITUACOES_DA_EQUIPE.indexOf(b.situacao) ||
      compararTexto(a.funcao, b.funcao) ||
      compararTexto(a.nome, b.nome),
  )
  const porSituacao = agruparPor(linhas, ({ situacao }) => situacao)
  // Counts answers in the scale, leaving out those replaced and keeping those who already came.
  // These numbers can differ from contagem, where a confirmed person with a check-in is counted
  // under 'trabalhou'.
  const responderam = (resposta: RespostaDoConvite) =>
    equipe.filter(e => !e.substituidoPorNome && respostaDoConvite(e) === resposta).length
  // Groups without people are omitted, while contagem carries a zero for each empty situation, so
  // its readers need no fallback.
  return {
    fase,
    linhas,
    grupos: SITUACOES_DA_EQUIPE.flatMap(situacao => {
      const doGrupo = porSituacao.get(situacao)
      // The phase's label replaces the general one only where it exists: today 'confirmado' reads
      // "Confirmaram e ainda não chegaram", and before that "Confirmaram".
      const rotulo = ROTULOS_DA_FASE[fase][situacao] ?? ROTULOS[situacao]
      return doGrupo ? [{ situacao, rotulo, linhas: doGrupo }] : []
    }),
    contagem: Object.fromEntries(
      SITUACOES_DA_EQUIPE.map(situacao => [situacao, porSituacao.get(situacao)?.length ?? 0]),
    ) as Record<SituacaoDaEquipe, number>,
    respostas: {
      confirmado: responderam('confirmado'),
      sem_resposta: responderam('sem_resposta'),
      recusou: responderam('recusou'),
    },
    vagas: somaDe(evento.vagas ?? [], ({ quantidade }) => valor(quantidade)),
  }
}

type FormatarHora = (instante: string) => string

/**
 * Requires a line with a presence; detalheDaSituacao checks that before calling.
 */
function detalheDaPresenca({ presenca, foraDaEscala, veioSemConfirmar }: LinhaDaSituacao, hora: FormatarHora) {
  const { entradaEm, saidaEm, saidaJustificada, porCpf, lancada } = presenca!
  const saida = saidaEm ? `check-out ${hora(saidaEm)}` : saidaJustificada ? 'saída justificada' : 'sem check-out'
  return [
    `check-in ${hora(entradaEm)}`,
    saida,
    porCpf && 'pelo CPF',
    lancada && 'lançado pela coordenação',
    foraDaEscala && 'fora da escala',
    veioSemConfirmar && 'veio sem ter confirmado',
  ]
}

function detalheSemPresenca(linha: LinhaDaSituacao, hora: FormatarHora): (string | false)[] {
  const { situacao, resposta, respondidoEm, motivoRecusa, disponivelEm } = linha
  // Comes first because these people have no answer, and would otherwise fall through to the text
  // about not having been invited.
  if (situacao === 'disponivel_nao_escalado')
    return [
      disponivelEm ? `marcou disponível ${hora(disponivelEm)}` : 'marcou disponível',
      linha.descartado ? 'a coordenação dispensou' : 'não foi escalado(a)',
    ]
  // Tested before the answer: someone replaced may have confirmed, and the replacement is what
  // explains the absence.
  if (situacao === 'substituido') return [`no lugar dele(a) entrou ${linha.substituidoPor || 'outra pessoa'}`]
  if (resposta === 'confirmado')
    return [respondidoEm ? `confirmou ${hora(respondidoEm)}` : 'confirmou', linha.viaLink && 'pelo link']
  if (resposta === 'recusou') return [motivoRecusa ? `recusou — ${motivoRecusa}` : 'recusou']
  return [linha.convidado ? 'convite enviado, sem resposta' : 'ainda não foi convidado(a)']
}

/**
 * Both builders return false for the parts that do not apply, and the filter removes them before
 * joining. An entry formatted as 19:02, by CPF and without an exit, gives "check-in 19:02 · sem
 * check-out · pelo CPF".
 */
export const detalheDaSituacao = (linha: LinhaDaSituacao, formatarHora: FormatarHora): string =>
  (linha.presenca ? detalheDaPresenca(linha, formatarHora) : detalheSemPresenca(linha, formatarHora))
    .filter(Boolean)
    .join(' · ')
