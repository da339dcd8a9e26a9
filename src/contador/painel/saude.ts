/*
 * Decides how a company stands and why, from counts, obligations and a given day, with no reads or
 * clock of its own. saudeDaCentral first settles whether the input can be judged at all, then asks
 * causasDe for the list of causes and takes the level from it. causasDe sorts open obligations
 * into overdue, due today, due soon and older than the accountant, and turns these and the counts
 * into sentences, each tied to the screen that deals with it.
 */
import { SITUACAO_SUBSTITUIDA } from '@/data/base/agenda'
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import type { ChaveDaTela } from '../catalogo'
import { obrigacaoFechada } from './fechamento'

export interface ObrigacaoDaSaude {
  nome: string
  situacao?: string
  comprovante?: unknown
  vencimento?: Dia | null
}

export interface EntradaDaSaude {
  leitura: 'carregando' | 'erro' | 'pronta'
  pendenciasQueParamNotaHoje: number
  contratosSemEnquadramentoNoMes: number
  divergenciasAbertas: number
  propostasParadas: number
  revisoesDeFonteVencidas: number
  pedidosEsperando?: number
  obrigacoes: readonly ObrigacaoDaSaude[]
  diasDeAviso?: number
  hoje: Dia
  diasUteisAte: (dia: Dia) => number
  centralOrfa?: boolean
  /** Quando este contador começou a atender: o que venceu antes era de outro. */
  comecouEm?: Dia
}

export interface CausaDaSaude {
  nivel: 'critico' | 'atencao'
  tela: ChaveDaTela
  filtro?: Record<string, string>
  texto: string
}

const TITULOS = {
  conferindo: 'Conferindo…',
  sem_leitura: 'Não deu para conferir agora',
  critico: 'Há o que resolver hoje',
  atencao: 'Há o que pede a sua atenção',
  ok: 'Tudo em dia',
}

export interface SaudeDaCentral {
  nivel: keyof typeof TITULOS
  titulo: string
  causas: CausaDaSaude[]
}

const DIAS_DE_AVISO = 5
const DIAS_PARA_DECIDIR = 7
const SEM_MARCA = 'e não está marcada como feita nem tem comprovante'
const SEM_RESPONSAVEL =
  'Esta empresa está sem contador responsável ativo. Os assistentes não publicam — peça ao administrador para convidar um.'

/**
 * Rejects NaN, fractions, negatives and numeric strings, so a broken count cannot slip through as
 * zero.
 */
const ehContagem = (n: unknown): n is number => Number.isSafeInteger(n) && Number(n) >= 0

/**
 * The comparison is strict: seven days is still on time and the eighth is late. The slice cuts a
 * timestamp down to its date.
 */
export const propostaParada = (desde: string, hoje: Dia): boolean =>
  (diasEntre(desde.slice(0, 10), hoje) ?? 0) > DIAS_PARA_DECIDIR

const DIAS_DE_UMA_REVISAO = 365

/** Ninguém volta a ler a fonte deste valor há mais de um ano. */
export function revisaoVencida({ fonte, publicadoEm }: Pick<ValorDoContador, 'fonte' | 'publicadoEm'>, hoje: Dia) {
  // The date the source was consulted wins; without it, the publication date stands in. A value
  // with no source URL has no date to measure, so it is not reported.
  const lidaEm = fonte?.url && (fonte.consultadoEm ?? publicadoEm?.slice(0, 10))
  return (diasEntre(lidaEm, hoje) ?? 0) > DIAS_DE_UMA_REVISAO
}

/**
 * An obligation is open when it is neither closed nor superseded, has no receipt and has a valid
 * ISO date. The type guard lets the code below compare vencimento as a string, which for ISO dates
 * is also calendar order.
 */
const emAberto = (obrigacao: ObrigacaoDaSaude): obrigacao is ObrigacaoDaSaude & { vencimento: Dia } =>
  !obrigacaoFechada(obrigacao.situacao) &&
  obrigacao.situacao !== SITUACAO_SUBSTITUIDA &&
  !obrigacao.comprovante &&
  ehDiaIso(obrigacao.vencimento)

/**
 * Returns one sentence or an empty list, and an empty list makes the whole cause vanish in the
 * final flatMap.
 */
const contar = (n: number | undefined, uma: string, varias: string, resto: string): string[] =>
  n ? [`${quantidadeComNome(n, uma, varias)} ${resto}`] : []

function causasDe(entrada: EntradaDaSaude): CausaDaSaude[] {
  const { hoje, diasUteisAte, comecouEm = '' } = entrada
  // Zero is a valid notice period; a missing or malformed one falls back to five days.
  const dias = ehContagem(entrada.diasDeAviso) ? entrada.diasDeAviso : DIAS_DE_AVISO
  const abertas = entrada.obrigacoes.filter(emAberto)
  // Due dates before the accountant's start are pulled out of the overdue ones and become a single
  // warning. The test is strict, so what fell due on the starting day is already theirs.
  const deAntes = abertas.filter(({ vencimento }) => vencimento < hoje && vencimento < comecouEm)
  const vencidas = abertas
    .filter(obrigacao => obrigacao.vencimento < hoje && !deAntes.includes(obrigacao))
    .map(({ nome, vencimento }) => `${nome} venceu em ${diaBr(vencimento)} ${SEM_MARCA}`)
  const deHoje = abertas
    .filter(({ vencimento }) => vencimento === hoje)
    .map(({ nome }) => `${nome} vence hoje ${SEM_MARCA}`)
  // Sorting is needed because the message names the first item. It acts on the filtered copy, so
  // the caller's list keeps its order.
  const proximas = abertas
    .filter(({ vencimento }) => vencimento > hoje && diasUteisAte(vencimento) <= dias)
    .sort((a, b) => a.vencimento.localeCompare(b.vencimento))
  // Built even when nothing is coming up, hence the optional chaining; contar then discards the
  // text because the count is zero.
  const emBreve = `em até ${dias} dias úteis (a primeira: ${proximas[0]?.nome}, ${diaBr(proximas[0]?.vencimento)})`
  // The order here is the order on screen, since nothing sorts by level afterwards: a new critical
  // cause must go before the 'atencao' entries. Overdue and due-today obligations get a sentence
  // each, while the other groups are summed into one.
  const grupos: [CausaDaSaude['nivel'], ChaveDaTela, string[], CausaDaSaude['filtro']?][] = [
    [
      'critico',
      'painel',
      contar(
        entrada.pendenciasQueParamNotaHoje,
        'informação a confirmar impede',
        'informações a confirmar impedem',
        'nota que sai hoje',
      ),
    ],
    ['critico', 'agenda', vencidas, { situacao: 'vencida' }],
    ['critico', 'agenda', deHoje, { situacao: 'a_fazer' }],
    [
      'critico',
      'contratos',
      contar(
        entrada.contratosSemEnquadramentoNoMes,
        'contrato fatura',
        'contratos faturam',
        'este mês sem enquadramento fiscal',
      ),
    ],
    [
      'atencao',
      'agenda',
      contar(proximas.length, 'obrigação vence', 'obrigações vencem', emBreve),
      { situacao: 'a_fazer' },
    ],
    [
      'atencao',
      'agenda',
      contar(
        deAntes.length,
        'obrigação venceu',
        'obrigações venceram',
        `antes de ${diaBr(comecouEm)}, quando você começou: confira com quem atendia`,
      ),
      { situacao: 'vencida' },
    ],
    [
      'atencao',
      'publicacoes',
      contar(entrada.divergenciasAbertas, 'divergência aberta', 'divergências abertas', 'para analisar'),
      { aba: 'divergencias' },
    ],
    [
      'atencao',
      'solicitacoes',
      contar(entrada.pedidosEsperando, 'pedido de ajuste espera', 'pedidos de ajuste esperam', 'a sua resposta'),
      { vez: 'contador' },
    ],
    [
      'atencao',
      'atualizacoes',
      contar(
        entrada.propostasParadas,
        'atualização da legislação espera',
        'atualizações da legislação esperam',
        `a sua decisão há mais de ${DIAS_PARA_DECIDIR} dias`,
      ),
    ],
    [
      'atencao',
      'painel',
      contar(entrada.revisoesDeFonteVencidas, 'fonte oficial está', 'fontes oficiais estão', 'com a revisão vencida'),
    ],
    ['atencao', 'painel', entrada.centralOrfa ? [SEM_RESPONSAVEL] : []],
  ]
  return grupos.flatMap(([nivel, tela, textos, filtro]) =>
    textos.map(texto => ({ nivel, tela, texto, ...(filtro && { filtro }) })),
  )
}

export function saudeDaCentral(entrada: EntradaDaSaude): SaudeDaCentral {
  const saude = (nivel: SaudeDaCentral['nivel'], causas: CausaDaSaude[] = []) => ({
    nivel,
    titulo: TITULOS[nivel],
    causas,
  })
  // Loading is settled before the counts are checked, because counts taken from unfinished reads
  // mean nothing yet.
  if (entrada.leitura === 'carregando') return saude('conferindo')
  const contagens = [
    entrada.pendenciasQueParamNotaHoje,
    entrada.contratosSemEnquadramentoNoMes,
    entrada.divergenciasAbertas,
    entrada.propostasParadas,
    entrada.revisoesDeFonteVencidas,
    entrada.pedidosEsperando ?? 0,
  ]
  // One unreadable count or a list that is not an array withdraws the verdict altogether;
  // otherwise missing data could end up as 'ok'.
  if (entrada.leitura === 'erro' || !contagens.every(ehContagem) || !Array.isArray(entrada.obrigacoes))
    return saude('sem_leitura')
  const causas = causasDe(entrada)
  if (!causas.length) return saude('ok')
  // A single critical cause sets the level, however many warnings come with it.
  return saude(causas.some(({ nivel }) => nivel === 'critico') ? 'critico' : 'atencao', causas)
}
