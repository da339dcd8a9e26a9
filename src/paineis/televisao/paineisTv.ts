/*
 * Turns whatever is stored for the TV panels into complete, bounded data, and builds the changes
 * and the form that gets saved. Reading goes from panels to screens to layout, and each level
 * drops what is not an object, fills in names and makes ids unique among those already accepted.
 * The editing functions take such a list and return a new one, leaving the input untouched, with a
 * null id when nothing was added. Saving picks the fields by name and applies the number limits
 * again.
 */
import { comoLista, ehMapa } from '@nuvem/comum/valores'
import { palavras } from '@/data/texto/basico'
import { inteiroOuNulo, noIntervalo } from '@/data/texto/numeros'
import { cartaoDoCatalogo } from '../quadro/arranjo/blocos'
import { idDoCartao } from '../quadro/arranjo/idDaPeca'
import { arranjoPronto, fundoDoLayout, type Layout, montarLayout } from '../quadro/grade/gradeDaTv'
import type { BlocoDoPainel, ConfigDoPainel, PainelTv, TelaDoPainelTv } from '../quadro/tipos'
import { modelosDeTv } from './modelosDeTv'

export const MAXIMO_DE_PAINEIS = 20
export const MAXIMO_DE_TELAS = 12
export const MAIOR_NOME = 60
const MAIOR_ID_DE_EMPRESA = 128
export const SEGUNDOS = { min: 5, max: 600, padrao: 20 }
export const LINHAS = { min: 1, max: 24, padrao: 6 }

/**
 * What does not read as an integer takes the default, and a number out of range goes to the
 * nearest end. For seconds, "x" gives 20 and 1e9 gives 600.
 */
const numeroEm = ({ min, max, padrao }: typeof SEGUNDOS, valor: unknown): number =>
  noIntervalo(inteiroOuNulo(valor) ?? padrao, min, max)
const normalizarSegundos = (valor: unknown): number => numeroEm(SEGUNDOS, valor)
export const normalizarLinhas = (valor: unknown): number => numeroEm(LINHAS, valor)

/**
 * A bottom of 0 becomes null so that an empty layout gets the default 6 rows. Passed on as 0 it
 * would be raised to the minimum, 1.
 */
const linhasDoLayout = (layout: Layout): number => normalizarLinhas(fundoDoLayout(layout) || null)

/**
 * The second trim is for a cut that lands just after a space. Anything but a string gives an empty
 * name, which callers replace with ||.
 */
export const limparNome = (valor: unknown): string =>
  typeof valor === 'string' ? valor.replace(/\s+/g, ' ').trim().slice(0, MAIOR_NOME).trim() : ''

/** Em letras e números sem acento, porque o do painel vai no endereço. */
const comoId = (valor: unknown): string => (typeof valor === 'string' ? palavras(valor).join('-') : '')

/**
 * Counts from 2 until the id is free: with "a" and "a-2" taken, base "a" gives "a-3". The caller
 * must pass the list the id will join.
 */
function idUnico(base: string, usados: readonly { id: string }[]): string {
  const ocupado = (id: string) => usados.some(usado => usado.id === id)
  let id = base
  for (let n = 2; ocupado(id); n++) id = `${base}-${n}`
  return id
}

type Guardado = Readonly<Record<string, unknown>>
const objetos = (valor: unknown): Guardado[] => comoLista(valor).filter(ehMapa)

/**
 * A function and not a constant, so that two screens never share the same layout array.
 */
export const telaVazia = (): TelaDoPainelTv => ({
  id: 'tela-1',
  nome: 'Tela 1',
  segundos: SEGUNDOS.padrao,
  linhas: LINHAS.padrao,
  layout: [],
})

/**
 * The name follows the count and may repeat, but the id may not: if just "tela-2" is left, the new
 * screen is also "Tela 2", with id "tela-2-2".
 */
export function novaTela(telas: readonly TelaDoPainelTv[]): TelaDoPainelTv {
  const nome = `Tela ${telas.length + 1}`
  return { ...telaVazia(), nome, id: idUnico(comoId(nome), telas) }
}

const blocosDoLayout = (layout: unknown): Pick<BlocoDoPainel, 'id' | 'formato'>[] => {
  const ids = objetos(layout).flatMap(({ id }) => (typeof id === 'string' && id ? [id] : []))
  // The Set keeps the first of repeated ids, in stored order. A block whose card is not in the
  // catalogue stays, treated as a "lista".
  return [...new Set(ids)].map(id => ({ id, formato: cartaoDoCatalogo(idDoCartao(id))?.formato ?? 'lista' }))
}

function normalizarTelas(guardadas: unknown): TelaDoPainelTv[] {
  const telas: TelaDoPainelTv[] = []
  // The cut comes after the filter, so damaged entries do not use up places among the 12 screens.
  for (const guardada of objetos(guardadas).slice(0, MAXIMO_DE_TELAS)) {
    const nome = limparNome(guardada.nome) || `Tela ${telas.length + 1}`
    const layout = montarLayout(guardada.layout, blocosDoLayout(guardada.layout))
    telas.push({
      id: idUnico(comoId(guardada.id) || comoId(nome) || 'tela', telas),
      nome,
      segundos: normalizarSegundos(guardada.segundos),
      linhas: inteiroOuNulo(guardada.linhas) === null ? linhasDoLayout(layout) : normalizarLinhas(guardada.linhas),
      layout,
    })
  }
  // A panel always has at least one screen, which lets other code read telas[0].
  return telas.length ? telas : [telaVazia()]
}

/** Os painéis guardados, prontos para usar; nulo se não há nenhum. O que veio estragado não para a televisão. */
export function normalizarPaineisTv(valor: unknown): PainelTv[] | null {
  const paineis: PainelTv[] = []
  // Here the cut comes before the filter, unlike for screens: a damaged entry among the first 20
  // does take up a place.
  for (const guardado of objetos(comoLista(valor).slice(0, MAXIMO_DE_PAINEIS))) {
    const nome = limparNome(guardado.nome) || `Painel ${paineis.length + 1}`
    const { empresaId } = guardado
    paineis.push({
      id: idUnico(comoId(guardado.id) || comoId(nome) || 'painel', paineis),
      nome,
      empresaId: typeof empresaId === 'string' ? empresaId.trim().slice(0, MAIOR_ID_DE_EMPRESA) : '',
      telas: normalizarTelas(guardado.telas),
    })
  }
  return paineis.length ? paineis : null
}

type Paineis = readonly PainelTv[]

export function duplicarTela(
  paineis: Paineis,
  painelId: string,
  telaId: string,
): { paineis: PainelTv[]; telaId: string | null } {
  const painel = paineis.find(({ id }) => id === painelId)
  // A missing panel and a missing screen both end as -1, so one test below covers the two.
  const lugar = painel?.telas.findIndex(({ id }) => id === telaId) ?? -1
  if (!painel || lugar < 0 || painel.telas.length >= MAXIMO_DE_TELAS) return { paineis: [...paineis], telaId: null }
  const tela = painel.telas[lugar]!
  // The cut can take off part of the suffix when the name is long. The id does not depend on it,
  // since idUnico tells them apart anyway.
  const nome = `${tela.nome} (cópia)`.slice(0, MAIOR_NOME)
  const copia = {
    ...tela,
    nome,
    id: idUnico(comoId(nome) || 'tela', painel.telas),
    layout: tela.layout.map(peca => ({ ...peca })),
  }
  const telas = painel.telas.toSpliced(lugar + 1, 0, copia)
  // Just the panel that changed becomes a new object; the others keep their identity.
  return { paineis: paineis.map(um => (um === painel ? { ...um, telas } : um)), telaId: copia.id }
}

function nomeLivre(base: string, paineis: Paineis): string {
  // Compared without case, so "sala" counts as taken when "Sala" exists.
  const ocupado = (nome: string) => paineis.some(painel => painel.nome.toLowerCase() === nome.toLowerCase())
  let nome = base
  for (let n = 2; ocupado(nome); n++) nome = `${base} ${n}`
  return nome
}

type BlocoOferecido = Pick<BlocoDoPainel, 'id' | 'formato'>

export function novoPainelTv(
  paineis: Paineis,
  oferecidos: readonly BlocoOferecido[],
  modeloId: string,
  nomeDado: string,
): { paineis: PainelTv[]; painelId: string | null } {
  if (paineis.length >= MAXIMO_DE_PAINEIS) return { paineis: [...paineis], painelId: null }
  const modelo = modelosDeTv.find(({ id }) => id === modeloId)
  // A typed name wins, then the model's, then a numbered one. Whichever it is still goes through
  // nomeLivre.
  const nome = nomeLivre(limparNome(nomeDado) || modelo?.nome || `Painel ${paineis.length + 1}`, paineis)
  const porId = new Map(oferecidos.map(bloco => [bloco.id, bloco]))
  const telas: TelaDoPainelTv[] = []
  for (const tela of modelo?.telas ?? []) {
    // Blocks come in the model's order, and one that was not offered is left out. A screen that
    // loses all of them is skipped below.
    const blocos = tela.blocos.flatMap(id => porId.get(id) ?? [])
    if (!blocos.length) continue
    const layout = arranjoPronto('setor', blocos)
    telas.push({
      id: idUnico(comoId(tela.nome) || 'tela', telas),
      nome: tela.nome,
      segundos: SEGUNDOS.padrao,
      linhas: linhasDoLayout(layout),
      layout,
    })
  }
  // The id comes from the model when there is one, not from the name: a second panel from the same
  // model gets its id with "-2". Without usable screens the panel starts with an empty one.
  const painel: PainelTv = {
    id: idUnico(comoId(modelo?.id ?? nome) || 'painel', paineis),
    nome,
    empresaId: '',
    telas: telas.length ? telas : [telaVazia()],
  }
  return { paineis: [...paineis, painel], painelId: painel.id }
}

type ParteDaTv = Required<Pick<ConfigDoPainel, 'paineisTv' | 'layoutTv' | 'linhasTv' | 'layoutTvProprio'>>

/** Com a primeira tela do primeiro painel também na forma antiga, de uma televisão só. */
export function paineisTvParaGravar(paineis: Paineis): ParteDaTv {
  // Listing the fields keeps anything extra on a panel, screen or block out of the saved record.
  const paineisTv = paineis.map(({ id, nome, empresaId, telas }) => ({
    id,
    nome,
    empresaId: empresaId ?? '',
    telas: telas.map(tela => ({
      id: tela.id,
      nome: tela.nome,
      segundos: normalizarSegundos(tela.segundos),
      linhas: normalizarLinhas(tela.linhas),
      layout: tela.layout.map(({ id, x, y, w, h }) => ({ id, x, y, w, h })),
    })),
  }))
  const primeira = paineisTv[0]?.telas[0]
  // With no panels the older fields are still written: an empty layout, 6 rows and layoutTvProprio
  // true.
  return {
    paineisTv,
    layoutTv: primeira?.layout ?? [],
    linhasTv: primeira?.linhas ?? LINHAS.padrao,
    layoutTvProprio: true,
  }
}
