/*
 * Reads the corrections of failed checklist items from raw data and turns them into situations,
 * sentences and indicators. lerAcao gives every listed field a usable value, so the functions
 * after it can work without checking types again. situacaoDaAcao is the single place where
 * lateness is decided, and both the client's text and the counts rely on it. The day comes in as
 * hoje instead of being read from a clock, so the same input gives the same result.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { porcentagem } from '@/data/texto/numeros'
import { texto, umDe } from '@/frota/regras/valores'
import { caminhosDe, SECAO_PADRAO } from './checklistMotor'
import { MAXIMO_DE_FOTOS_POR_ITEM, MAXIMO_DE_VIDEOS_POR_ITEM } from './limites'

/**
 * One list serves both the type and the check at run time: lerAcao passes it to umDe to recognise
 * the steps of the history.
 */
const PASSOS = ['aberta', 'atribuida', 'resolvida', 'reaberta', 'cancelada', 'prazo'] as const
export type PassoDaAcao = (typeof PASSOS)[number]

export interface EntradaDoHistorico {
  em: string
  tipo: PassoDaAcao
  porNome: string
  texto: string
}

export interface ResolucaoDaAcao {
  texto: string
  fotos: string[]
  videos: string[]
  porNome: string
  em: string
}

/** A correção de um item que falhou. Só o servidor a cria e muda. */
export interface AcaoDoChecklist {
  id: string
  execId: string
  checklistId: string
  checklistNome: string
  itemId: string
  itemNome: string
  secao: string
  critico: boolean
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
  data: Dia
  abertaEm: string
  abertaPorNome: string
  descricao: string
  valor: string
  fotos: string[]
  status: 'aberta' | 'resolvida' | 'cancelada'
  responsavelUid: string
  responsavelNome: string
  /**
   * An empty string means no deadline; lerAcao also puts it here when the stored value is not an
   * ISO day.
   */
  prazo: Dia
  resolvidaEm: string
  resolucao: ResolucaoDaAcao | null
  /** As da correção que se reabriu, da mais antiga à mais nova. */
  resolucoesAnteriores?: ResolucaoDaAcao[]
  historico: EntradaDoHistorico[]
}

/**
 * atrasada is worked out from the deadline and the current day; it is not among the statuses of
 * the document.
 */
export type SituacaoDaAcao = AcaoDoChecklist['status'] | 'atrasada'

export const ROTULOS_DA_ACAO: Record<SituacaoDaAcao, string> = {
  aberta: 'Aberta',
  atrasada: 'Atrasada',
  resolvida: 'Resolvida',
  cancelada: 'Encerrada',
}

export interface IndicadoresDasAcoes {
  /**
   * Includes the late ones, so abertas and atrasadas must not be added together.
   */
  abertas: number
  atrasadas: number
  resolvidas: number
  /**
   * Counts only resolved corrections that have a deadline and a known day of resolution.
   */
  pctNoPrazo: number | null
  /**
   * An average rounded to one decimal; null when no duration could be measured.
   */
  horasParaResolver: number | null
}

const MAXIMO_NO_HISTORICO = 50

const diaOuNada = (valor: unknown): Dia => (ehDiaIso(valor) ? valor : '')

function lerResolucao(valor: unknown): ResolucaoDaAcao | null {
  const cru = comoMapa(valor)
  // comoMapa handing back the very same value shows that it was a map. Anything else becomes null,
  // not a resolution with blank fields.
  if (cru !== valor) return null
  return {
    texto: texto(cru.texto, 1_000),
    fotos: caminhosDe(cru.fotos).slice(0, MAXIMO_DE_FOTOS_POR_ITEM),
    videos: caminhosDe(cru.videos).slice(0, MAXIMO_DE_VIDEOS_POR_ITEM),
    porNome: texto(cru.porNome, 120),
    em: texto(cru.em, 40),
  }
}

/**
 * The id inside the document comes before the one in the parameter, which is used when the first
 * is empty. An unknown status is read as aberta, critico needs a literal true, and of the history
 * the last 50 entries are kept, since slice counts from the end.
 */
export function lerAcao(acao: unknown, id = ''): AcaoDoChecklist {
  const cru = comoMapa(acao)
  return {
    id: texto(cru.id, 160) || id,
    execId: texto(cru.execId, 80),
    checklistId: texto(cru.checklistId, 80),
    checklistNome: texto(cru.checklistNome, 200) || 'Checklist',
    itemId: texto(cru.itemId, 60),
    itemNome: texto(cru.itemNome, 200) || 'Item',
    secao: texto(cru.secao, 80) || SECAO_PADRAO,
    critico: cru.critico === true,
    postoId: texto(cru.postoId, 80),
    postoNome: texto(cru.postoNome, 160),
    clienteId: texto(cru.clienteId, 80),
    clienteNome: texto(cru.clienteNome, 160),
    data: diaOuNada(cru.data),
    abertaEm: texto(cru.abertaEm, 40),
    abertaPorNome: texto(cru.abertaPorNome, 120),
    descricao: texto(cru.descricao, 1_000),
    valor: texto(cru.valor, 500),
    fotos: caminhosDe(cru.fotos).slice(0, MAXIMO_DE_FOTOS_POR_ITEM),
    status: umDe(cru.status, ['resolvida', 'cancelada'], 'aberta'),
    responsavelUid: texto(cru.responsavelUid, 128),
    responsavelNome: texto(cru.responsavelNome, 120),
    prazo: diaOuNada(cru.prazo),
    resolvidaEm: texto(cru.resolvidaEm, 40),
    resolucao: lerResolucao(cru.resolucao),
    historico: comoLista(cru.historico)
      .slice(-MAXIMO_NO_HISTORICO)
      .map(comoMapa)
      .map(({ em, tipo, porNome, texto: escrito }) => ({
        em: texto(em, 40),
        tipo: umDe(tipo, PASSOS, 'aberta'),
        porNome: texto(porNome, 120),
        texto: texto(escrito, 1_000),
      })),
  }
}

/** O dia do prazo ainda é dela: atrasa no seguinte. */
export const situacaoDaAcao = ({ status, prazo }: AcaoDoChecklist, hoje: Dia): SituacaoDaAcao =>
  status === 'aberta' && prazo && prazo < hoje ? 'atrasada' : status

export const localDaAcao = ({ postoNome, clienteNome }: AcaoDoChecklist): string =>
  postoNome || clienteNome || 'Sem local'

function textoDaResolucao(resolucao: ResolucaoDaAcao | null): string {
  // An empty hora leaves quando empty as well, and the sentence closes up: "Resolvido: Trocado."
  // with a text, "Resolvido." without one.
  const hora = horaDoInstante(resolucao?.em)
  const quando = hora && ` em ${diaBr(resolucao?.em)} às ${hora}`
  return `Resolvido${quando}${resolucao?.texto ? `: ${resolucao.texto}` : '.'}`
}

/** O que o cliente lê sobre a correção de um item. */
export function textoDaAcao(acao: AcaoDoChecklist | null | undefined, hoje: Dia): string {
  if (!acao) return ''
  const prazo = diaBr(acao.prazo)
  // The cases cover the whole of SituacaoDaAcao, so no return is needed after the switch; a new
  // situation would make the compiler complain here.
  switch (situacaoDaAcao(acao, hoje)) {
    case 'resolvida':
      return textoDaResolucao(acao.resolucao)
    case 'cancelada':
      // Também se encerra o que o cliente não quis consertar.
      return 'Encerrado pela supervisão sem correção.'
    case 'atrasada':
      // prazo is filled in whenever this case is reached, because a correction without a deadline
      // is not counted as late. The open case below has to handle both.
      return `Em tratamento pela equipe (prazo era ${prazo}).`
    case 'aberta':
      return prazo ? `Em tratamento pela equipe — prazo até ${prazo}.` : 'Em tratamento pela equipe.'
  }
}

/** Nulo sem prazo, ou quando não se sabe o dia em que se resolveu. */
function resolvidaNoPrazo({ prazo, resolvidaEm }: AcaoDoChecklist): boolean | null {
  const dia = diaNoFuso(resolvidaEm)
  // ISO days sort as text in calendar order. Resolving on the day of the deadline is still on
  // time, in line with situacaoDaAcao.
  return prazo && dia ? dia <= prazo : null
}

function horasParaResolver({ abertaEm, resolvidaEm }: AcaoDoChecklist): number | null {
  const de = paraMs(abertaEm)
  const ate = paraMs(resolvidaEm)
  // An unreadable instant, or an end before the start, gives null and stays out of the average.
  // Ninety minutes are 5,400,000 ms, hence 1.5 hours.
  return de === null || ate === null || ate < de ? null : (ate - de) / 3_600_000
}

/**
 * Compares with null and not by truthiness: a false from resolvidaNoPrazo and a duration of 0 must
 * stay, or late corrections would leave the total.
 */
const semNulos = <T>(valores: readonly (T | null)[]): T[] => valores.filter(valor => valor !== null)

export function indicadoresDasAcoes(acoes: readonly AcaoDoChecklist[], hoje: Dia): IndicadoresDasAcoes {
  const com = (...situacoes: SituacaoDaAcao[]) => acoes.filter(acao => situacoes.includes(situacaoDaAcao(acao, hoje)))
  const resolvidas = com('resolvida')
  // With three resolved, one on time, one late and one without a deadline, this holds two values
  // and the share is 1 of 2.
  const comPrazo = semNulos(resolvidas.map(resolvidaNoPrazo))
  const horas = semNulos(resolvidas.map(horasParaResolver))
  // With no durations this is 0 / 0, NaN, which the length test below keeps out of the result. For
  // 1.5 and 2 hours the mean is 1.75, which is rounded to 1.8.
  const media = horas.reduce((soma, h) => soma + h, 0) / horas.length
  return {
    abertas: com('aberta', 'atrasada').length,
    atrasadas: com('atrasada').length,
    resolvidas: resolvidas.length,
    pctNoPrazo: porcentagem(comPrazo.filter(Boolean).length, comPrazo.length),
    horasParaResolver: horas.length ? Math.round(media * 10) / 10 : null,
  }
}
