/*
 * Holds the settings of the automatic service and the plain rules that read them. `lerAtendimento`
 * completes what was saved with the defaults, and the other functions take that result, or parts
 * of it, to tell whether it is open, write the menu and match a reply to an option. `montarMenu`
 * and `escolherOpcao` must number the options alike, so both go through `opcoesAtivas`. Nothing
 * here reads the clock: the caller passes the instant.
 */
import type { Dia } from '@/data/calendario/dias'
import { paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { contemPalavra, normalizarFala } from './fala'

export interface FaixaDoExpediente {
  /** 0 é domingo. */
  dia: number
  de: string
  /** Antes de `de`, a faixa passa da meia-noite. */
  ate: string
}

/**
 * Matched by number, `id`, `titulo` or `sinonimos`. `setorId` matters when `destino` is 'setor',
 * and null then leaves the group open. Without `ativa`, the option counts as on.
 */
export interface OpcaoDoMenu {
  id: string
  titulo: string
  descricao?: string
  sinonimos: string[]
  /** A um setor, à fila de todos, ou responde e encerra. */
  destino: 'setor' | 'humano' | 'encerrar'
  /** O id do grupo. */
  setorId: string | null
  respostaPronta?: string
  ativa?: boolean
}

/** O documento `config/whatsapp_atendimento`. */
export interface ConfigDoAtendimentoWa {
  ativa: boolean
  saudacao: string
  chamadaMenu: string
  naoEntendi: string
  transferindo: string
  foraDeHorario: string
  confirmacaoSaida: string
  /** Vazio: sempre aberto. */
  expediente: FaixaDoExpediente[]
  /**
   * Compared as text with the local date, such as '2026-12-07'.
   */
  feriados: Dia[]
  opcoes: OpcaoDoMenu[]
}

export const DOCUMENTO_DO_ATENDIMENTO = 'whatsapp_atendimento'

export const LIMITE_DE_AUTOMATICAS = 5
export const MINUTOS_DO_MENU = 30

const CONFIRMACAO_DE_SAIDA =
  'Pronto — você não vai mais receber nossos avisos automáticos. Recados sobre o seu trabalho com a gente (escala, pagamento) continuam chegando. Para voltar a receber os avisos, é só escrever *VOLTAR*.'
/** O que já foi o padrão manda escrever MENU, que não traz os avisos de volta. */
const CONFIRMACOES_DE_ANTES: ReadonlySet<string> = new Set([
  'Pronto — você não vai mais receber mensagens automáticas nossas. Se mudar de ideia, é só escrever *MENU* que a gente volta a te atender.',
  'Pronto — você não recebe mais mensagens automáticas nossas. Se precisar, escreva *MENU* que a gente volta a te atender.',
])

/**
 * No group is chosen yet: the defaults cannot know the ids of an organization's groups.
 */
const SETOR = { destino: 'setor', setorId: null, ativa: true } as const

const opcoesPadrao = (): OpcaoDoMenu[] => [
  {
    ...SETOR,
    id: 'rh',
    titulo: 'RH e Depto. Pessoal',
    descricao: 'Holerite, férias, atestado, benefícios',
    sinonimos: ['rh', 'dp', 'holerite', 'contracheque', 'férias', 'atestado', 'vale transporte', 'vt', 'salário'],
  },
  {
    ...SETOR,
    id: 'escala',
    titulo: 'Minha escala / posto',
    descricao: 'Turno, troca, cobertura',
    sinonimos: ['escala', 'turno', 'posto', 'troca', 'folga', 'cobertura'],
  },
  {
    ...SETOR,
    id: 'financeiro',
    titulo: 'Financeiro',
    descricao: 'Boleto, nota fiscal, pagamento',
    sinonimos: ['financeiro', 'boleto', 'nota', 'nf', 'fatura', 'pagamento', 'segunda via', '2 via'],
  },
  {
    ...SETOR,
    id: 'operacoes',
    titulo: 'Ocorrência no posto',
    descricao: 'Ronda, ocorrência, emergência',
    sinonimos: ['operacao', 'operações', 'ocorrência', 'ronda', 'supervisor', 'emergência'],
  },
  {
    ...SETOR,
    id: 'comercial',
    titulo: 'Contratar / orçamento',
    descricao: 'Novo contrato, proposta',
    sinonimos: ['contratar', 'orçamento', 'proposta', 'comercial', 'preço', 'vendas'],
  },
  { id: 'outro', titulo: 'Outro assunto', sinonimos: [], destino: 'humano', setorId: null, ativa: true },
]

/**
 * Builds new lists on each call, so changing one result does not touch another.
 */
export const atendimentoPadrao = (nome = 'nossa equipe'): ConfigDoAtendimentoWa => ({
  ativa: false,
  saudacao: `Olá! Aqui é o atendimento de ${nome}. 👋`,
  chamadaMenu: 'Para agilizar, me diga do que você precisa:',
  naoEntendi: 'Não entendi. 😕 Responda com o *número* da opção — ou escreva *atendente* para falar com uma pessoa.',
  transferindo: 'Certo! Já estou chamando alguém da equipe. Responda por aqui mesmo. 🙂',
  foraDeHorario:
    'No momento estamos fora do horário de atendimento, mas a sua mensagem já ficou registrada — assim que abrirmos, alguém te responde por aqui.',
  confirmacaoSaida: CONFIRMACAO_DE_SAIDA,
  expediente: [],
  feriados: [],
  opcoes: opcoesPadrao(),
})

/** O que estiver guardado, com o padrão no lugar do que faltar. */
export function lerAtendimento(
  guardado: Partial<ConfigDoAtendimentoWa> | null | undefined,
  nome?: string,
): ConfigDoAtendimentoWa {
  const padrao = atendimentoPadrao(nome)
  const campos = Object.keys(padrao) as (keyof ConfigDoAtendimentoWa)[]
  // Just null and undefined give way to the default: an empty text, an empty list or `false` that
  // was saved is kept. Lists are taken whole, so a saved `opcoes` replaces the default options
  // instead of joining them. Keys outside the default are dropped.
  return Object.fromEntries(
    campos.map(campo => [campo, guardado?.[campo] ?? padrao[campo]]),
  ) as unknown as ConfigDoAtendimentoWa
}

/**
 * A blank text, or one equal to a former default once trimmed, becomes the current confirmation,
 * so settings saved long ago still tell people to write VOLTAR. A text of the organization's own
 * is used as written.
 */
export const confirmacaoDeSaida = ({ confirmacaoSaida }: Pick<ConfigDoAtendimentoWa, 'confirmacaoSaida'>): string => {
  const texto = typeof confirmacaoSaida === 'string' ? confirmacaoSaida.trim() : ''
  return !texto || CONFIRMACOES_DE_ANTES.has(texto) ? CONFIRMACAO_DE_SAIDA : texto
}

/**
 * Minutes since midnight, or null if the text is not a valid time: '14:00' gives 840 and '0:30'
 * gives 30, while '8h' and '24:00' give null.
 */
export function minutosDoHorario(texto: unknown): number | null {
  const [, hora, minuto] = /^(\d{1,2}):(\d{2})$/.exec(String(texto ?? '').trim()) ?? []
  if (!hora || Number(hora) > 23 || Number(minuto) > 59) return null
  return Number(hora) * 60 + Number(minuto)
}

/** A faixa que passa da meia-noite vale, nas duas pontas, só no próprio dia dela. */
export function dentroDoExpediente(
  { expediente, feriados }: Pick<ConfigDoAtendimentoWa, 'expediente' | 'feriados'>,
  agora: Date | number,
): boolean {
  // Comes before the holiday check, so holidays count only when there are opening hours.
  if (!expediente.length) return true
  const { dataISO, diaSemana, minutosDoDia } = partesNoFuso(agora)
  if (feriados.includes(dataISO)) return false
  return expediente.some(faixa => {
    const de = minutosDoHorario(faixa.de)
    const ate = minutosDoHorario(faixa.ate)
    // A band with an unreadable time opens nothing, but the other bands still count.
    if (faixa.dia !== diaSemana || de === null || ate === null) return false
    // Both ends are included. From 22:00 to 06:00 is 1320 to 360, so the day is open from minute
    // 1320 on or up to minute 360.
    return de <= ate ? minutosDoDia >= de && minutosDoDia <= ate : minutosDoDia >= de || minutosDoDia <= ate
  })
}

export const opcoesAtivas = (opcoes: readonly OpcaoDoMenu[]): OpcaoDoMenu[] =>
  opcoes.filter(({ ativa }) => ativa !== false)

/**
 * Numbers follow the position among the active options: with the first one switched off, the
 * second is shown as 1.
 */
export const montarMenu = ({ chamadaMenu, opcoes }: Pick<ConfigDoAtendimentoWa, 'chamadaMenu' | 'opcoes'>): string =>
  [
    chamadaMenu,
    '',
    ...opcoesAtivas(opcoes).map(({ titulo }, i) => `*${i + 1}* · ${titulo}`),
    '',
    '_Responda com o número da opção._',
  ].join('\n')

export function menuAberto({ menuAbertoEm }: { menuAbertoEm?: unknown }, agora: Date | number): boolean {
  const aberto = paraMs(menuAbertoEm)
  // The limit is strict: at exactly 30 minutes the menu is already closed. A conversation with no
  // menu date has none open.
  return aberto !== null && Number(agora) - aberto < MINUTOS_DO_MENU * 60_000
}

const NUMERO_DA_OPCAO = /^(?:opcao\s*)?(\d{1,2})$/

/**
 * Tries the number first, then the whole `id`, the whole title and at last a keyword anywhere in
 * the text. If two options share a keyword, the earlier one wins.
 */
export function escolherOpcao(texto: unknown, opcoes: readonly OpcaoDoMenu[]): OpcaoDoMenu | null {
  const ativas = opcoesAtivas(opcoes)
  const fala = normalizarFala(texto)
  if (!fala) return null
  const numero = NUMERO_DA_OPCAO.exec(fala)?.[1]
  // A number decides by itself: '9' in a menu of six gives null and is not looked up among the
  // keywords, and '0' gives null too.
  if (numero) return ativas[Number(numero) - 1] ?? null
  return (
    ativas.find(({ id }) => normalizarFala(id) === fala) ??
    ativas.find(({ titulo }) => normalizarFala(titulo) === fala) ??
    ativas.find(({ sinonimos }) =>
      contemPalavra(
        texto,
        sinonimos.filter(palavra => normalizarFala(palavra)),
      ),
    ) ??
    null
  )
}
