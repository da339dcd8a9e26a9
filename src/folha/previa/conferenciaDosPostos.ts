/*
 * Compares each workplace's people and amounts this month with what was signed when somebody
 * released it, and says whether the release still holds. A release stores a signature, a text made
 * from the ids and rounded amounts; later the same text is rebuilt from current data, and any
 * difference turns the state to `mudou-depois`. Only then is the old signature parsed back, to put
 * into words who joined, left or changed value. Everything here is computed from the arguments, so
 * saving and loading releases is left to the caller.
 */
import type { Mes } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'

export interface PessoaDoPosto {
  funcionarioId: string
  nome?: string
  custoCentavos: number
  liquidoCentavos: number
}

export interface PostoDoMes {
  postoId: string
  postoNome: string
  /** A folha é por empresa: o posto com gente de duas confere-se uma vez em cada. */
  empresaId: string
  pessoas: PessoaDoPosto[]
}

export interface LiberacaoDoPosto {
  postoId: string
  empresaId: string
  assinatura: string
  pessoas: number
  custoCentavos: number
  liberadoPor: string
  liberadoEm: string
}

/** Coleção `folha_liberacoes`. */
export interface LiberacaoGravada extends LiberacaoDoPosto {
  id: string
  competencia: Mes
}

export interface EstadoDoPosto extends Omit<PostoDoMes, 'pessoas'> {
  /**
   * A head count, replacing the list of people that `PostoDoMes` carries under the same name.
   */
  pessoas: number
  custoCentavos: number
  liberacao: LiberacaoDoPosto | null
  estado: 'liberado' | 'mudou-depois' | 'nao-liberado'
  /**
   * Filled only for `mudou-depois`; the other two states carry an empty list.
   */
  mudancas: string[]
}

type NomeDe = (funcionarioId: string) => string | undefined

/**
 * Releases and workplaces are matched through this key, so both sides must build it here. The
 * company comes first because one workplace may be released separately for two companies.
 */
export const chaveDoPosto = ({ empresaId, postoId }: Pick<PostoDoMes, 'empresaId' | 'postoId'>): string =>
  `${empresaId}__${postoId}`

export const idDaLiberacao = (competencia: Mes, posto: Pick<PostoDoMes, 'empresaId' | 'postoId'>): string =>
  `${competencia}__${chaveDoPosto(posto)}`

/**
 * Rounds each person before adding, as the signature does, so the total agrees with the signed
 * amounts: 100.4 + 100.4 gives 200, not 201.
 */
const custoDe = (pessoas: readonly PessoaDoPosto[]): number =>
  pessoas.reduce((soma, { custoCentavos }) => soma + Math.round(custoCentavos), 0)

/** Na ordem dos ids: trocar o nome de alguém não desfaz a conferência. */
const assinaturaDoPosto = (pessoas: readonly PessoaDoPosto[]): string =>
  `v1|${pessoas
    .map(pessoa =>
      [pessoa.funcionarioId, Math.round(pessoa.liquidoCentavos), Math.round(pessoa.custoCentavos)].join(':'),
    )
    .sort()
    .join(';')}`

/**
 * Reverses the signature: `v1|a:900:1200` becomes a map from `a` to net 900 and cost 1200. Returns
 * null when the value is not a string, has no `|`, or holds an item that does not parse, so a
 * half-read signature never yields a misleading list of changes.
 */
export function lerAssinatura(assinatura: unknown): Map<string, { liquido: number; custo: number }> | null {
  if (typeof assinatura !== 'string' || !assinatura.includes('|')) return null
  const itens = assinatura.slice(assinatura.indexOf('|') + 1)
  const lidas = new Map<string, { liquido: number; custo: number }>()
  // `v1|` with nothing after it is a valid signature of a workplace with nobody, hence an empty
  // map and not null. Splitting an empty string would give one empty item, which the pattern
  // rejects.
  for (const item of itens ? itens.split(';') : []) {
    const [, id, liquido, custo] = /^([^:]*):(-?[\d.]+):(-?[\d.]+)$/.exec(item) ?? []
    if (id === undefined) return null
    lidas.set(id, { liquido: Number(liquido), custo: Number(custo) })
  }
  return lidas
}

export const liberacaoDoPosto = (posto: PostoDoMes, liberadoPor: string, liberadoEm: string): LiberacaoDoPosto => ({
  postoId: posto.postoId,
  empresaId: posto.empresaId,
  liberadoPor,
  liberadoEm,
  assinatura: assinaturaDoPosto(posto.pessoas),
  pessoas: posto.pessoas.length,
  custoCentavos: custoDe(posto.pessoas),
})

const PESSOAS_A_VISTA = 5

/**
 * Expects a non-zero difference, which callers check first; zero would read as "caiu".
 */
const variou = (centavos: number) => `${centavos > 0 ? 'subiu' : 'caiu'} ${formatarCentavos(Math.abs(centavos))}`

/**
 * Describes changes person by person, or returns nothing if the signature cannot be read, leaving
 * the workplace-level sentences to stand alone.
 */
function mudancasDasPessoas(liberacao: LiberacaoDoPosto, posto: PostoDoMes, nomeDe: NomeDe): string[] {
  const assinadas = lerAssinatura(liberacao.assinatura)
  if (!assinadas) return []
  const deAgora = posto.pessoas.flatMap(({ funcionarioId, custoCentavos, liquidoCentavos, ...pessoa }) => {
    const antes = assinadas.get(funcionarioId)
    // Removing each person found now leaves in the map only those who were signed for and are
    // gone, which is what `sairam` reads below. It must happen before the early returns, or an
    // unnamed person still present would count as having left.
    assinadas.delete(funcionarioId)
    const nome = pessoa.nome?.trim() || nomeDe(funcionarioId)?.trim()
    // Someone with no name from either source is left out, and so is not counted in "e mais"
    // either.
    if (!nome) return []
    if (!antes) return `${nome} entrou`
    const custo = Math.round(custoCentavos) - antes.custo
    const liquido = Math.round(liquidoCentavos) - antes.liquido
    // Cost takes precedence: when both amounts moved, only the cost is told.
    if (custo) return `${nome}: custo ${variou(custo)}`
    return liquido ? `${nome}: líquido ${variou(liquido)}` : []
  })
  const sairam = [...assinadas.keys()].flatMap(id => nomeDe(id)?.trim() || []).map(nome => `${nome} saiu do posto`)
  const textos = [...deAgora, ...sairam]
  // Seven texts show the first five and then "e mais" with 2; exactly five are shown whole.
  const resto = textos.length - PESSOAS_A_VISTA
  return resto > 0 ? [...textos.slice(0, PESSOAS_A_VISTA), `e mais ${pluralizar(resto, 'pessoa', 'pessoas')}`] : textos
}

function mudancasDoPosto(liberacao: LiberacaoDoPosto, posto: PostoDoMes, nomeDe: NomeDe): string[] {
  // A net difference: one person in and another out gives 0 and no sentence here, though the names
  // still appear in the per-person list.
  const gente = posto.pessoas.length - liberacao.pessoas
  const custo = custoDe(posto.pessoas) - liberacao.custoCentavos
  const doPosto: string[] = []
  if (gente > 0) doPosto.push(pluralizar(gente, 'pessoa entrou no posto', 'pessoas entraram no posto'))
  if (gente < 0) doPosto.push(pluralizar(-gente, 'pessoa saiu do posto', 'pessoas saíram do posto'))
  if (custo) doPosto.push(`o custo ${variou(custo)}`)
  // Head count and total cost can both match while the signature differs, for instance when only a
  // net amount moved, so a general sentence fills the gap.
  return [...(doPosto.length ? doPosto : ['o valor de alguém mudou']), ...mudancasDasPessoas(liberacao, posto, nomeDe)]
}

/**
 * Sort rank, lowest first: what changed after release leads and what is settled goes last. Within
 * a state, the highest cost comes first.
 */
const ORDEM: Record<EstadoDoPosto['estado'], number> = { 'mudou-depois': 0, 'nao-liberado': 1, liberado: 2 }

export function estadosDosPostos(
  postos: readonly PostoDoMes[],
  liberacoes: readonly LiberacaoDoPosto[],
  nomeDe: NomeDe,
): EstadoDoPosto[] {
  // If two releases share a key, the later one in the list wins.
  const porPosto = new Map(liberacoes.map(liberacao => [chaveDoPosto(liberacao), liberacao]))
  return postos
    .map((posto): EstadoDoPosto => {
      const liberacao = porPosto.get(chaveDoPosto(posto)) ?? null
      const agora = { ...posto, pessoas: posto.pessoas.length, custoCentavos: custoDe(posto.pessoas), liberacao }
      if (!liberacao) return { ...agora, estado: 'nao-liberado', mudancas: [] }
      return liberacao.assinatura === assinaturaDoPosto(posto.pessoas)
        ? { ...agora, estado: 'liberado', mudancas: [] }
        : { ...agora, estado: 'mudou-depois', mudancas: mudancasDoPosto(liberacao, posto, nomeDe) }
    })
    .sort((a, b) => ORDEM[a.estado] - ORDEM[b.estado] || b.custoCentavos - a.custoCentavos)
}

/**
 * The percentage is rounded, so 2 of 3 gives 67, and it is null for an empty list, where there is
 * nothing to divide by. The text names changed workplaces before pending ones, and is empty when
 * neither exists.
 */
export function resumoDaConferencia(estados: readonly Pick<EstadoDoPosto, 'estado'>[]) {
  const quantos = (procurado: EstadoDoPosto['estado']) => estados.filter(({ estado }) => estado === procurado).length
  const liberados = quantos('liberado')
  const venceram = quantos('mudou-depois')
  const pendentes = quantos('nao-liberado')
  const partes = [
    venceram && pluralizar(venceram, 'posto mudou depois de liberado', 'postos mudaram depois de liberado'),
    pendentes && pluralizar(pendentes, 'posto ainda não foi conferido', 'postos ainda não foram conferidos'),
  ]
  return {
    total: estados.length,
    liberados,
    venceram,
    pendentes,
    pctLiberado: estados.length ? Math.round((liberados * 100) / estados.length) : null,
    texto: partes.filter(Boolean).join(' · '),
  }
}
