/*
 * Holds the rules of a service order as pure functions: which stage may follow which, what blocks
 * a save or a passage, how the deadline moves, and what the next recurring order looks like. A
 * passage goes through `passarOrdem`, which checks it and returns a patch and a history entry
 * without writing anything. Passages record the waiting time in `esperaMs`, and `prazoDaOrdem`
 * adds it to the planned end. Filters and indicators are built on that deadline reading, so they
 * agree with what a single order shows. Times are stored as text and compared in milliseconds.
 */
import type { Instante } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraISO, paraMs } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import type { CampoExtra, Natureza } from '../plano/modelosDeOrdem'

/**
 * The keys define the type `SituacaoDaOrdem`, and the labels also go into refusal messages and the
 * history entries.
 */
export const SITUACOES = {
  aberta: 'Aberta',
  agendada: 'Agendada',
  execucao: 'Em execução',
  pausada: 'Pausada',
  aceite: 'Aguardando aceite',
  concluida: 'Concluída',
  recusada: 'Recusada',
  reaberta: 'Reaberta',
  cancelada: 'Cancelada',
} as const
export type SituacaoDaOrdem = keyof typeof SITUACOES

/**
 * The one table that decides which passages exist. A cancelled order has no way out, and a
 * concluded one can just be reopened. `Record` over all stages makes the compiler ask for a row
 * when a stage is added.
 */
export const PASSAGENS: Readonly<Record<SituacaoDaOrdem, readonly SituacaoDaOrdem[]>> = {
  aberta: ['agendada', 'execucao', 'cancelada'],
  agendada: ['execucao', 'cancelada'],
  execucao: ['pausada', 'aceite', 'concluida', 'cancelada'],
  pausada: ['execucao', 'cancelada'],
  aceite: ['concluida', 'recusada', 'execucao', 'cancelada'],
  concluida: ['reaberta'],
  recusada: ['reaberta', 'cancelada'],
  reaberta: ['agendada', 'execucao', 'cancelada'],
  cancelada: [],
}
/**
 * A refused order is not closed: it stays active until it is reopened or cancelled.
 */
const FECHADAS: readonly SituacaoDaOrdem[] = ['concluida', 'cancelada']
const PEDEM_MOTIVO: readonly SituacaoDaOrdem[] = ['recusada', 'reaberta', 'cancelada', 'pausada']
export const MINIMO_DO_MOTIVO = 5

export const PRIORIDADES = { baixa: 'Baixa', normal: 'Normal', alta: 'Alta', urgente: 'Urgente' } as const

export interface ItemDeConferencia {
  id: string
  texto: string
  obrigatorio: boolean
  feito: boolean
}

export interface AceiteDaOrdem {
  nome: string
  documento: string
  cargo: string
  observacao: string
  nota: number | null
  /** O lugar da imagem no espaço de arquivos. */
  assinaturaUrl: string | null
  em: string
  colhidoPor: { uid: string; nome: string }
  semAssinaturaPorque?: string
}

export interface EvidenciaDaOrdem {
  id: string
  /** O lugar da foto no espaço de arquivos. */
  url: string
  momento: string
  legenda: string
  em: string
  por: string
}

export interface FatoDaOrdem {
  em: string
  porUid: string
  por: string
  acao: string
  texto: string
  /** O que o cliente tinha aceitado, na ordem que se reabriu: é a prova de quem depois não quer pagar. */
  aceite?: AceiteDaOrdem
}

/**
 * Shared by a pause, a refusal and a cancellation. For a pause, `em` is more than a record: the
 * stopped time is counted from it.
 */
interface Decisao {
  motivo: string
  em: string
  por: string
}

export interface PessoaDaOrdem {
  id: string
  nome: string
  funcao: string
}

/** Coleção `ordens_servico`. */
export interface OrdemServico {
  id: string
  /** "2027/0001". */
  numero: string
  origem?: 'recorrente'
  abertaEm: string
  dia: Dia
  modeloId: string
  clienteId: string
  clienteNome: string
  postoId: string
  postoNome: string
  contratoId: string
  contratoNumero: string
  empresaId: string
  local: string
  contato: { nome: string; cargo: string }
  titulo: string
  prioridade: keyof typeof PRIORIDADES
  natureza: Natureza
  escopo: string
  instrucoes: string[]
  riscos: string[]
  epis: string[]
  materiais: string[]
  garantias: string
  funcoes: string[]
  equipe: PessoaDaOrdem[]
  campos: CampoExtra[]
  respostas: Record<string, string>
  checklist: ItemDeConferencia[]
  observacao: string
  /** Da conta de quem responde por ela. */
  responsavelId: string
  responsavelNome: string
  sla: { respostaHoras: number; solucaoHoras: number }
  exigeFotos: boolean
  exigeAceite: boolean
  recorrenciaDias: number | null
  inicioPrevisto: string
  fimPrevisto: string
  iniciadaEm: string | null
  /** O fim da execução: é ele que se compara com o prazo. */
  executadaEm: string | null
  concluidaEm: string | null
  /** O tempo em que o relógio do prazo esteve parado. */
  esperaMs: number
  pausa: Decisao | null
  situacao: SituacaoDaOrdem
  /**
   * Repeats in the record what `situacao` already says. `passarOrdem` writes both in the same
   * patch, and any other writer must keep them in step.
   */
  ativa: boolean
  aceite: AceiteDaOrdem | null
  recusa: Decisao | null
  cancelamento: Decisao | null
  /** A ordem que a recorrência abriu quando esta se concluiu. */
  proximaOsId: string | null
  evidencias: EvidenciaDaOrdem[]
  ciencia: unknown[]
  historico: FatoDaOrdem[]
  criadoEm?: Instante
  atualizadoEm?: Instante
}

/** Como ela está antes de ganhar número. */
export type OrdemNova = Omit<OrdemServico, 'id' | 'numero' | 'historico' | 'criadoEm' | 'atualizadoEm'>

export const NUMEROS_DAS_ORDENS = 'ordens_servico_numeros'
/** Há um por ano, que é o id dele. */
export interface ContadorDeOrdens {
  id: string
  /** O último número dado. */
  n: number
}

/** Do relógio do negócio: a que se abre às dez da noite de 31 de dezembro ainda é do ano que acaba. */
export const anoDaOrdem = ({ abertaEm }: { abertaEm?: unknown }): string => diaNoFuso(abertaEm).slice(0, 4)

/**
 * The number is padded to four digits but not cut: 1 gives "2027/0001" and 10000 gives
 * "2027/10000", which no longer sorts as text after "2027/9999".
 */
export const numeroDaOrdem = (ano: string, n: number): string => `${ano}/${String(n).padStart(4, '0')}`

const MS_POR_MINUTO = 60_000
const MS_POR_HORA = 60 * MS_POR_MINUTO
const MS_POR_DIA = 24 * MS_POR_HORA

/**
 * Anything that is not a string counts as empty, so absent and null fields need no separate test.
 */
const vazio = (valor: unknown): boolean => typeof valor !== 'string' || !valor.trim()

/**
 * Finds a placeholder of one word, as in "(peca a informar)". There is no `g` flag on purpose of
 * use: with it, `test` would remember its position and give different answers on repeated calls.
 */
const POR_COMPLETAR = /\(\w+ a informar\)/

/** O que impede de salvar, na ordem em que se diz, cada frase com o campo dela. */
export function errosDaOrdem(ordem: Partial<OrdemNova>) {
  const inicio = paraMs(ordem.inicioPrevisto)
  const fim = paraMs(ordem.fimPrevisto)
  // The positions matter: index 0 is the title and index 1 the scope. When both are unfinished,
  // one message is given and it points at the title.
  const porCompletar = [ordem.titulo, ordem.escopo].map(texto => POR_COMPLETAR.test(texto ?? ''))
  const complete = 'Complete no texto o que está "(… a informar)".'
  // Each rule leaves an entry even when it is met, with a falsy `texto`, so callers must filter
  // before counting errors. The two `fimPrevisto` entries cannot both speak, because the second
  // needs a readable end. An end equal to the start is accepted.
  return [
    { campo: 'clienteId', texto: vazio(ordem.clienteId) && 'Escolha o cliente.' },
    { campo: 'titulo', texto: vazio(ordem.titulo) && 'Dê um título à ordem.' },
    { campo: 'escopo', texto: vazio(ordem.escopo) && 'Descreva o que será feito.' },
    { campo: 'local', texto: vazio(ordem.local) && 'Informe o local do serviço.' },
    { campo: porCompletar[0] ? 'titulo' : 'escopo', texto: porCompletar.includes(true) && complete },
    { campo: 'inicioPrevisto', texto: inicio === null && 'Informe o início previsto.' },
    { campo: 'fimPrevisto', texto: fim === null && 'Informe o prazo final.' },
    {
      campo: 'fimPrevisto',
      texto: inicio !== null && fim !== null && fim < inicio && 'O prazo final vem antes do início.',
    },
    ...(ordem.campos ?? []).map(({ id, rotulo, obrigatorio }) => ({
      campo: `resposta:${id}`,
      texto: obrigatorio && vazio(ordem.respostas?.[id]) && `Preencha "${rotulo}".`,
    })),
  ]
}

/**
 * Everything but the stage is optional, so a passage can be checked on an order that is not fully
 * loaded.
 */
type ParaPassar = Pick<OrdemServico, 'situacao'> &
  Partial<Pick<OrdemServico, 'checklist' | 'evidencias' | 'exigeFotos' | 'exigeAceite' | 'aceite'>>

/** O que impede a ordem de passar a outra etapa. */
export function problemasDaPassagem(ordem: ParaPassar, para: SituacaoDaOrdem): string[] {
  const { situacao, checklist, evidencias, exigeFotos, exigeAceite, aceite } = ordem
  // The optional call and the fallback texts cover a stage that is not in the tables. The other
  // checks are skipped here, since they make no sense for a passage that does not exist.
  if (!PASSAGENS[situacao]?.includes(para))
    return [
      `Uma ordem ${(SITUACOES[situacao] ?? 'sem etapa').toLowerCase()} não passa para ${(SITUACOES[para] ?? 'essa etapa').toLowerCase()}.`,
    ]
  const problemas: string[] = []
  // The work is handed over when it leaves execution, either to the client or straight to the end.
  // From "aceite" to "concluida" these checks are not repeated.
  const entrega = para === 'aceite' || (para === 'concluida' && situacao === 'execucao')
  if (entrega) {
    const faltam = (checklist ?? []).filter(({ obrigatorio, feito }) => obrigatorio && !feito).length
    if (faltam === 1) problemas.push('Falta 1 item obrigatório do checklist.')
    else if (faltam) problemas.push(`Faltam ${faltam} itens obrigatórios do checklist.`)
    // One piece of evidence with the moment "depois" is enough; photos of other moments do not
    // count.
    if (exigeFotos && !evidencias?.some(({ momento }) => momento === 'depois'))
      problemas.push('Falta a foto de depois do serviço.')
  }
  // With acceptance required, the direct way from execution is closed, and from "aceite" a name is
  // needed. A grade or a signature is not demanded here.
  if (para === 'concluida' && exigeAceite) {
    if (situacao === 'execucao') problemas.push('Esta ordem pede o aceite do cliente antes de concluir.')
    if (situacao === 'aceite' && vazio(aceite?.nome)) problemas.push('Registre quem aceitou o serviço.')
  }
  return problemas
}

export interface PassagemDaOrdem {
  para: SituacaoDaOrdem
  em: string
  motivo?: string
  aceite?: AceiteDaOrdem
  inicioPrevisto?: string
  fimPrevisto?: string
  porUid: string
  por: string
}

/**
 * `recusa` tells the two shapes apart: once it is compared with null, the compiler knows whether
 * `patch` and `fato` exist.
 */
type Passada = { recusa: string } | { recusa: null; patch: Partial<OrdemServico>; fato: FatoDaOrdem }

/** De quando até agora, em milissegundos; nunca menos de nada. */
const desde = (inicio: unknown, agora: number): number => Math.max(0, agora - (paraMs(inicio) ?? agora))

/** A janela de agendar manda sempre o prazo, e só até ao minuto. */
const noMesmoMinuto = (a: unknown, b: unknown): boolean => paraISO(a).slice(0, 16) === paraISO(b).slice(0, 16)

/** O prazo novo já conta com o que se esperou até aqui, também com a ordem parada. */
export const esperaComOPrazoNovo = (
  { fimPrevisto, pausa }: Pick<OrdemServico, 'fimPrevisto' | 'pausa'>,
  novo: unknown,
  em: string,
): Partial<OrdemServico> =>
  paraISO(novo) && !noMesmoMinuto(novo, fimPrevisto) ? { esperaMs: 0, ...(pausa && { pausa: { ...pausa, em } }) } : {}

/** O que muda na ordem, por etapa em que ela entra. */
function efeitoDaPassagem(ordem: OrdemServico, passagem: PassagemDaOrdem, agora: number): Partial<OrdemServico> {
  const { para, em, aceite, por, porUid } = passagem
  const decisao = { motivo: passagem.motivo?.trim() ?? '', em, por }
  // An absent, NaN or negative value becomes zero, so a damaged record cannot shorten the
  // deadline.
  const espera = Math.max(0, ordem.esperaMs || 0)
  // O cliente demorou a responder: esse tempo não é de quem faz o serviço.
  const comAEsperaDoCliente =
    ordem.situacao === 'aceite' ? { esperaMs: espera + desde(ordem.executadaEm, agora) } : undefined
  // Each branch returns just the fields that change. A key that is present overwrites the order's
  // value, so fields to be left alone must stay out, not be set to undefined.
  switch (para) {
    case 'agendada': {
      // An absent end gives an empty text here, and then both the planned end and the waiting time
      // stay as they were.
      const fim = paraISO(passagem.fimPrevisto)
      return {
        inicioPrevisto: paraISO(passagem.inicioPrevisto) || paraISO(ordem.inicioPrevisto),
        ...(fim && { fimPrevisto: fim }),
        ...esperaComOPrazoNovo(ordem, fim, em),
      }
    }
    case 'execucao':
      // The first start is kept when work resumes. Whoever starts becomes responsible if the order
      // has neither an id nor a name for that role. A pause from 09:00 to 12:00 adds 10,800,000 ms
      // to the waiting. Coming back from "aceite", the delivery time is cleared because the work
      // is no longer done.
      return {
        iniciadaEm: ordem.iniciadaEm || em,
        ...(!ordem.responsavelId &&
          !ordem.responsavelNome &&
          porUid && { responsavelId: porUid, responsavelNome: por }),
        ...(ordem.situacao === 'pausada' && { esperaMs: espera + desde(ordem.pausa?.em, agora), pausa: null }),
        ...(comAEsperaDoCliente && { ...comAEsperaDoCliente, executadaEm: null }),
      }
    case 'pausada':
      return { pausa: decisao }
    case 'aceite':
      return { executadaEm: em }
    case 'concluida':
      // Coming from "aceite", the earlier delivery time is kept, so the client's delay does not
      // become the time of execution. Coming straight from execution, both times are the same.
      return {
        ...comAEsperaDoCliente,
        executadaEm: ordem.executadaEm || em,
        concluidaEm: em,
        ...(aceite && { aceite }),
      }
    case 'recusada':
      // The waiting is added before the delivery time is cleared, since it is measured from that
      // time.
      return { recusa: decisao, ...comAEsperaDoCliente, executadaEm: null }
    case 'reaberta':
      // `esperaMs` is left out, so time already granted survives the reopening. The checklist is
      // rebuilt with new objects and the items of the given order are not altered.
      return {
        concluidaEm: null,
        executadaEm: null,
        aceite: null,
        checklist: (ordem.checklist ?? []).map(item => ({ ...item, feito: false })),
      }
    case 'cancelada':
      return { cancelamento: decisao }
    default:
      return {}
  }
}

export function passarOrdem(ordem: OrdemServico, passagem: PassagemDaOrdem): Passada {
  const { para, em, aceite, porUid, por } = passagem
  const motivo = passagem.motivo?.trim() ?? ''
  // The acceptance that comes with the passage is laid over the order before the check, so one
  // call can both register it and conclude.
  const problemas = problemasDaPassagem(aceite ? { ...ordem, aceite } : ordem, para)
  if (problemas.length) return { recusa: problemas.join(' ') }
  const agora = paraMs(em)
  // The hour must be readable before the effects are worked out, because `efeitoDaPassagem`
  // subtracts from it.
  if (agora === null) return { recusa: 'A hora do registro está ilegível.' }
  // The length is taken after trimming, so spaces do not fill up the five letters.
  if (PEDEM_MOTIVO.includes(para) && motivo.length < MINIMO_DO_MOTIVO)
    return { recusa: 'Escreva o motivo (pelo menos 5 letras) — fica no histórico.' }
  // A start already on the order will do, so scheduling can change just the deadline.
  if (para === 'agendada' && (paraMs(passagem.inicioPrevisto) ?? paraMs(ordem.inicioPrevisto)) === null)
    return { recusa: 'Informe a data e a hora do agendamento.' }
  // Nothing is saved here: the caller has to apply `patch` and add `fato` to the history together.
  // On reopening, the patch empties `aceite`, so the entry takes its copy from the order as it
  // was.
  return {
    recusa: null,
    patch: {
      situacao: para,
      ativa: !FECHADAS.includes(para),
      ...efeitoDaPassagem(ordem, passagem, agora),
    },
    fato: {
      em,
      porUid,
      por,
      acao: `${SITUACOES[ordem.situacao]} → ${SITUACOES[para]}`,
      texto: motivo || (aceite ? `Aceite de ${aceite.nome}` : ''),
      ...(para === 'reaberta' && ordem.aceite && { aceite: ordem.aceite }),
    },
  }
}

export interface PrazoDaOrdem {
  /**
   * "atrasada" is an order still to be delivered whose limit has passed; "estourada" is one
   * already delivered, but late.
   */
  estado: 'sem-prazo' | 'cumprida' | 'estourada' | 'atrasada' | 'vence-logo' | 'no-prazo'
  texto: string
  /**
   * Negative once the limit has passed, and null when there is no deadline to measure.
   */
  restanteMs: number | null
  limiteEm?: string
  /** O tempo parado empurrou o prazo. */
  moveu?: boolean
}

/** "40 min", "5h20", "3 dias". */
function tempoEmTexto(ms: number): string {
  // The sign is dropped, as the callers say "em" or "há" themselves. Parts of a minute are cut:
  // 320 minutes give "5h20", 47 h 59 min give "47h59", and from 48 h on whole days are shown, so
  // 71 h is still 2 days.
  const minutos = Math.floor(Math.abs(ms) / MS_POR_MINUTO)
  if (minutos < 60) return `${minutos} min`
  const horas = Math.floor(minutos / 60)
  if (horas >= 48) return pluralizar(Math.floor(horas / 24), 'dia', 'dias')
  return minutos % 60 ? `${horas}h${String(minutos % 60).padStart(2, '0')}` : `${horas}h`
}

type ComPrazo = Partial<
  Pick<OrdemServico, 'situacao' | 'fimPrevisto' | 'esperaMs' | 'pausa' | 'executadaEm' | 'concluidaEm'>
>

function tempoParado({ situacao, esperaMs, pausa, executadaEm, concluidaEm }: ComPrazo, agora: number): number {
  const espera = Math.max(0, esperaMs || 0)
  // A running pause is not in `esperaMs` yet, so it is added live, and the limit moves forward for
  // as long as the order stays paused.
  if (situacao === 'pausada') return espera + desde(pausa?.em, agora)
  // For an order in "aceite" the client's time needs no discount, because it is added to
  // `esperaMs` when the order leaves that stage.
  if (situacao !== 'concluida') return espera
  // O que o cliente demorou depois da entrega não faz dela uma entrega em dia.
  return Math.max(0, espera - desde(executadaEm, paraMs(concluidaEm) ?? agora))
}

export function prazoDaOrdem(ordem: ComPrazo, quando: unknown): PrazoDaOrdem {
  const { situacao, executadaEm, concluidaEm } = ordem
  const prazo = paraMs(ordem.fimPrevisto)
  const agora = paraMs(quando)
  // A cancelled order has no deadline even when the date is there, which keeps it out of the late
  // ones.
  if (situacao === 'cancelada' || prazo === null || agora === null)
    return { estado: 'sem-prazo', texto: situacao === 'cancelada' ? 'Cancelada' : 'Sem prazo', restanteMs: null }
  const parado = tempoParado(ordem, agora)
  const limite = prazo + parado
  // Less than a minute of waiting moves the limit, but is not announced as a move.
  const comum = { limiteEm: new Date(limite).toISOString(), moveu: parado >= MS_POR_MINUTO }
  if (situacao === 'concluida' || situacao === 'aceite') {
    // A delivered order is measured at the end of execution. The conclusion time and then the
    // present serve as fallbacks for records without it. With a limit of 12:00 and execution at
    // 14:00, this gives −2 h.
    const restanteMs = limite - (paraMs(executadaEm) ?? paraMs(concluidaEm) ?? agora)
    return restanteMs >= 0
      ? { ...comum, estado: 'cumprida', texto: 'No prazo', restanteMs }
      : { ...comum, estado: 'estourada', texto: `Entregue ${tempoEmTexto(restanteMs)} depois do prazo`, restanteMs }
  }
  const restanteMs = limite - agora
  if (restanteMs < 0)
    return { ...comum, estado: 'atrasada', texto: `Atrasada há ${tempoEmTexto(restanteMs)}`, restanteMs }
  // Exactly zero left is not late yet, and exactly 24 h left already counts as due soon.
  const estado = restanteMs <= MS_POR_DIA ? 'vence-logo' : 'no-prazo'
  return { ...comum, estado, texto: `Vence em ${tempoEmTexto(restanteMs)}`, restanteMs }
}

export const RECORTES = {
  abertas: 'Abertas',
  atrasadas: 'Atrasadas',
  execucao: 'Em execução',
  aceite: 'Aguardando aceite',
  concluidas: 'Concluídas',
  todas: 'Todas',
} as const
export type Recorte = keyof typeof RECORTES

/**
 * Worked out from the stage, not read from the stored `ativa`.
 */
export const estaAtivaAOrdem = ({ situacao }: Pick<OrdemServico, 'situacao'>): boolean => !FECHADAS.includes(situacao)

/**
 * "atrasadas" covers just orders still to be delivered; a late delivery is "estourada" and belongs
 * to the percentage instead. There is no default branch, so under strict checks a new entry in
 * `RECORTES` without a case makes the compiler complain.
 */
function noRecorte(ordem: OrdemServico, recorte: Recorte, agora: unknown): boolean {
  switch (recorte) {
    case 'abertas':
      return estaAtivaAOrdem(ordem)
    case 'atrasadas':
      return prazoDaOrdem(ordem, agora).estado === 'atrasada'
    case 'execucao':
    case 'aceite':
      return ordem.situacao === recorte
    case 'concluidas':
      return ordem.situacao === 'concluida'
    case 'todas':
      return true
  }
}

/**
 * Fields that a filter compares by equality. The filter type is derived from this list, so adding
 * a name here extends both.
 */
const FILTROS_IGUAIS = [
  ...(['clienteId', 'postoId', 'contratoId', 'empresaId', 'natureza'] as const),
  ...(['prioridade', 'situacao', 'responsavelId'] as const),
]

export type FiltrosDasOrdens = { recorte: Recorte; busca?: string } & Partial<
  Record<(typeof FILTROS_IGUAIS)[number], string>
>

export function ordemNoFiltro(
  ordem: OrdemServico,
  filtros: FiltrosDasOrdens,
  agora: unknown,
  textoCasa: (texto: string, busca: string) => boolean,
): boolean {
  const { recorte, busca = '' } = filtros
  const { numero, titulo, clienteNome, postoNome, contratoNumero, responsavelNome } = ordem
  // An empty or absent filter lets any value through. The text match comes last and is skipped for
  // a blank search. The caller supplies the matching rule, which receives number, title and names
  // as one text.
  return (
    noRecorte(ordem, recorte, agora) &&
    FILTROS_IGUAIS.every(campo => !filtros[campo] || ordem[campo] === filtros[campo]) &&
    (!busca.trim() ||
      textoCasa([numero, titulo, clienteNome, postoNome, contratoNumero, responsavelNome].join(' '), busca))
  )
}

export interface IndicadoresDasOrdens {
  abertas: number
  atrasadas: number
  execucao: number
  aceite: number
  concluidas: number
  noPrazoPct: number | null
  notaMedia: number | null
}

export function indicadoresDasOrdens(ordens: readonly OrdemServico[], agora: unknown): IndicadoresDasOrdens {
  const contar = (recorte: Recorte) => ordens.filter(ordem => noRecorte(ordem, recorte, agora)).length
  // Concluded orders without a readable deadline are left out, so they count neither for nor
  // against the percentage.
  const entregas = ordens
    .filter(({ situacao }) => situacao === 'concluida')
    .map(ordem => prazoDaOrdem(ordem, agora).estado)
    .filter(estado => estado === 'cumprida' || estado === 'estourada')
  // Grades outside 1 to 5 are ignored, and so is null. Any order with an acceptance counts here,
  // not just the concluded ones.
  const notas = ordens.flatMap(({ aceite }) =>
    aceite?.nota && aceite.nota >= 1 && aceite.nota <= 5 ? aceite.nota : [],
  )
  const emDia = entregas.filter(estado => estado === 'cumprida').length
  // Two of three deliveries on time give 67, and grades 4, 5 and 5 give 4.7. With nothing to
  // measure the result is null, so the absence of data is not read as zero.
  return {
    abertas: contar('abertas'),
    atrasadas: contar('atrasadas'),
    execucao: contar('execucao'),
    aceite: contar('aceite'),
    concluidas: contar('concluidas'),
    noPrazoPct: entregas.length ? Math.round((emDia / entregas.length) * 100) : null,
    notaMedia: notas.length
      ? Math.round((notas.reduce((soma, nota) => soma + nota, 0) / notas.length) * 10) / 10
      : null,
  }
}

/**
 * The ceiling applies after rounding: 36,500 becomes 3,650, while zero, negative numbers and text
 * that is not a number become null.
 */
export const MAXIMO_ENTRE_ORDENS = 3_650

/** Nulo para o que não se repete. Um zero a mais daria uma data que não existe, e a ordem não se concluiria nunca. */
export const diasEntreOrdens = (dias: unknown): number | null =>
  Math.min(MAXIMO_ENTRE_ORDENS, Math.max(0, Math.round(Number(dias)))) || null

/** A próxima ordem de um serviço que se repete, no primeiro dia da série que ainda não passou. */
export function proximaRecorrencia(ordem: OrdemServico, quando: unknown): OrdemNova | null {
  const periodo = (diasEntreOrdens(ordem.recorrenciaDias) ?? 0) * MS_POR_DIA
  const inicio = paraMs(ordem.inicioPrevisto)
  const fim = paraMs(ordem.fimPrevisto)
  const agora = paraMs(quando)
  // The period is zero when the order does not repeat, and dividing by it below would give a date
  // that cannot be built.
  if (!(periodo > 0) || inicio === null || agora === null) return null
  // The steps are counted from the planned start, so a late conclusion does not shift the series.
  // With 7 days from 1 January and the present on the 20th, floor(19.08 / 7) + 1 = 3, which gives
  // the 22nd. A present that falls exactly on a date of the series moves to the following one. An
  // order concluded before its own start still moves one whole period.
  const novoInicio = inicio + periodo * Math.max(1, Math.floor((agora - inicio) / periodo) + 1)
  // Without an end after the start, the agreed solution time stands in for the duration, and zero
  // when that is absent too.
  const duracao = fim !== null && fim > inicio ? fim - inicio : (ordem.sla?.solucaoHoras || 0) * MS_POR_HORA
  // Identity, number, history and timestamps belong to the old order, so they are taken out before
  // copying.
  const { id: _, numero: __, historico: ___, criadoEm: ____, atualizadoEm: _____, ...copia } = ordem
  // The copy comes first so that the fields below win. Client, team, responsible person and texts
  // carry over, while all that records the execution starts blank. `dia` and `abertaEm` are of the
  // present, not of the planned start. A new field that records progress has to be reset here, or
  // it would pass on to the next order.
  return {
    ...copia,
    origem: 'recorrente',
    situacao: 'agendada',
    ativa: true,
    dia: diaNoFuso(agora),
    abertaEm: new Date(agora).toISOString(),
    inicioPrevisto: new Date(novoInicio).toISOString(),
    fimPrevisto: new Date(novoInicio + duracao).toISOString(),
    iniciadaEm: null,
    executadaEm: null,
    concluidaEm: null,
    esperaMs: 0,
    pausa: null,
    aceite: null,
    recusa: null,
    cancelamento: null,
    proximaOsId: null,
    ciencia: [],
    evidencias: [],
    respostas: {},
    checklist: (ordem.checklist ?? []).map(item => ({ ...item, feito: false })),
  }
}
