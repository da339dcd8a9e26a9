/*
 * Keeps a cargo's category in step in the two places that hold it: the row in the cargos table and
 * the company's answer that decides the vale. An edited table goes through
 * aplicarCategoriasDosCargos, which first settles renames, then passes each changed category to
 * definirCategoriaDaFuncao, and last compares the original settings with the result. Settings are
 * never modified in place; each step returns a patch or a copy that the next step builds on. The
 * resulting changes are turned into lines of text, with the count of active people.
 */
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { comOutroNome, nomesDoCargo, procurarCargo } from '../cargos'
import type { ParametrosDoDp, QuemRespondeu } from '../parametros'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Cargo, Funcionario } from '../tipos'
import { naoEhFreelancer } from '../vinculo'
import { categoriaSindicalDoCargo, responderCategoriaDoCargo } from './categoriaDoCargo'
import { categoriaValida, chaveDaCategoria, NOMES_DAS_CATEGORIAS } from './categorias'
import { chaveDoCargo } from './funcaoDoCargo'
import { normalizarNomeDeCargo } from './nomeDeCargo'

export type AjustesDasCategorias = Pick<
  ParametrosDoDp,
  'cargos' | 'categoriaDosCargos' | 'categoriaDosCargosQuem' | 'enquadramentoDeCargos'
>

/** O que uma gravação muda na categoria de um cargo: no vale de hoje, na função, ou nos dois. */
export interface MudancaDeCategoria {
  /** Os nomes do cargo, de hoje e de antes, em que alguma coisa muda. */
  nomes: string[]
  mudaODinheiroDeHoje: boolean
  de: string | null
  para: string | null
  /**
   * True only if the row had a category before; receiving its first one does not count.
   */
  mudaACategoriaDaFuncao: boolean
  funcaoDe: string | null
  funcaoPara: string | null
}

/**
 * Null, undefined and blank all normalise to the same empty name, so two missing categories are
 * equal.
 */
const mesmoNome = (a: unknown, b: unknown): boolean => normalizarNomeDeCargo(a) === normalizarNomeDeCargo(b)
const limpar = (categoria: string | null | undefined): string => categoria?.trim() ?? ''

/**
 * A blank category removes the field from the row instead of leaving an empty string there.
 */
export function comCategoriaSindical(cargo: Cargo, categoria: string | null | undefined): Cargo {
  const { categoriaSindical: _, ...resto } = cargo
  return limpar(categoria) ? { ...resto, categoriaSindical: limpar(categoria) } : resto
}

interface CategoriasDoCargo {
  noVale: string | null
  naFuncao: string | null
}

/**
 * The table lookup is built once and shared by all readings. The vale category is read by the name
 * exactly as given, so an old name keeps its own answer, while the row is also found through
 * previous names.
 */
function lerCategorias(config: AjustesDasCategorias): (cargo: string) => CategoriasDoCargo {
  const procurar = procurarCargo(config.cargos)
  return cargo => {
    const { categoria } = categoriaSindicalDoCargo(cargo, config)
    return {
      noVale: categoria && NOMES_DAS_CATEGORIAS[categoria],
      naFuncao: limpar(procurar(cargo)?.categoriaSindical) || null,
    }
  }
}

const comparar = (antes: CategoriasDoCargo, depois: CategoriasDoCargo): Omit<MudancaDeCategoria, 'nomes'> => ({
  mudaODinheiroDeHoje: antes.noVale !== depois.noVale,
  de: antes.noVale,
  para: depois.noVale,
  mudaACategoriaDaFuncao: antes.naFuncao !== null && !mesmoNome(antes.naFuncao, depois.naFuncao),
  funcaoDe: antes.naFuncao,
  funcaoPara: depois.naFuncao,
})

/**
 * Names come from the new table, so a renamed cargo is also checked under its old names. The list
 * holds the names where something changes, but the before and after values are those of the cargo
 * asked about.
 */
function compararCategorias(antes: AjustesDasCategorias, depois: AjustesDasCategorias) {
  const [eram, sao, procurar] = [lerCategorias(antes), lerCategorias(depois), procurarCargo(depois.cargos)]
  return (cargo: string): MudancaDeCategoria => {
    const nomes = nomesDoCargo(procurar, cargo).filter(nome => {
      const { mudaODinheiroDeHoje, mudaACategoriaDaFuncao } = comparar(eram(nome), sao(nome))
      return mudaODinheiroDeHoje || mudaACategoriaDaFuncao
    })
    return { nomes, ...comparar(eram(cargo), sao(cargo)) }
  }
}

type CategoriaDefinida = MudancaDeCategoria & { patch: Partial<AjustesDasCategorias> }

/** A categoria de uma função, gravada nos dois lugares que a usam: na própria função e na resposta que decide o vale. */
export function definirCategoriaDaFuncao(
  config: AjustesDasCategorias,
  cargo: string,
  categoria: string,
  quem: QuemRespondeu,
): CategoriaDefinida | { erro: string } {
  if (!normalizarNomeDeCargo(cargo)) return { erro: 'Cargo sem nome.' }
  const nome = limpar(categoria)
  const patch: Partial<AjustesDasCategorias> = {}
  const procurar = procurarCargo(config.cargos)
  // The current name comes first, so the row is found even when the caller passes a previous name
  // or an acronym.
  const nomes = nomesDoCargo(procurar, cargo)

  const muda = (c: Cargo) => mesmoNome(c.nome, nomes[0]) && limpar(c.categoriaSindical) !== nome
  // The table enters the patch only if some row really changes; the test for an empty patch
  // further down depends on that.
  if (config.cargos.some(muda)) patch.cargos = config.cargos.map(c => (muda(c) ? comCategoriaSindical(c, nome) : c))

  const chave = chaveDaCategoria(nome)
  for (const um of nomes) {
    // Without a key there are two cases. A category of the company's own, such as "Hotelaria",
    // skips every name and leaves the answers alone. A blank one goes on only for names that have
    // an answer to erase.
    if (!chave && (nome || !config.categoriaDosCargos?.[chaveDoCargo(um)])) continue
    // The patch so far is merged in because each reply brings whole maps: without it, the second
    // name's maps would overwrite the answer just written for the first.
    const respostas = responderCategoriaDoCargo({ config: { ...config, ...patch }, cargo: um, categoria: chave, quem })
    if ('erro' in respostas) return respostas
    Object.assign(patch, respostas)
  }

  if (Object.keys(patch).length === 0 && !nome) return { erro: `"${cargo}" já está sem categoria: nada a limpar.` }
  // A category outside the list lives only in the row, so without a row there is nowhere to write
  // it.
  if (!chave && nome && !procurar(cargo))
    return {
      erro: `"${nome}" é uma categoria própria: ela só se grava na função, e "${cargo}" não está cadastrado em Cargos. Cadastre a função primeiro ou escolha uma das categorias da lista.`,
    }
  return { patch, ...compararCategorias(config, { ...config, ...patch })(cargo) }
}

export interface MudancaDoCargo extends MudancaDeCategoria {
  cargo: string
}

export interface CargoRenomeado {
  de: string
  para: string
  /** A resposta que decide o vale foi copiada para o nome novo. */
  levouAResposta: boolean
}

/** As respostas da empresa só vêm quando alguma mudou. */
interface CategoriasAplicadas extends Omit<AjustesDasCategorias, 'enquadramentoDeCargos'> {
  mudancas: MudancaDoCargo[]
  renomes: CargoRenomeado[]
}

/** A resposta do nome velho, para o novo, quando ele ainda não tem a sua; o velho fica com a dele. */
function levarResposta(config: AjustesDasCategorias, de: string, para: string): AjustesDasCategorias | null {
  const velha = chaveDoCargo(de)
  const nova = chaveDoCargo(para)
  const resposta = config.categoriaDosCargos?.[velha]
  // Nothing is copied if the old name has no valid answer, or if the new one already has its own,
  // which wins.
  if (!categoriaValida(resposta) || categoriaValida(config.categoriaDosCargos?.[nova])) return null
  return {
    ...config,
    categoriaDosCargos: { ...config.categoriaDosCargos, [nova]: resposta },
    categoriaDosCargosQuem: {
      ...config.categoriaDosCargosQuem,
      [nova]: config.categoriaDosCargosQuem?.[velha] ?? null,
    },
  }
}

/**
 * A tabela de cargos editada, pronta para gravar com o que ela mexe nas categorias. `nomeAntes` diz o nome com que cada
 * linha estava guardada: é o que separa um cargo que mudou de nome de um que saiu e outro que entrou.
 */
export function aplicarCategoriasDosCargos(
  config: AjustesDasCategorias,
  lista: readonly Cargo[],
  nomeAntes: (cargo: Cargo, lugar: number) => string | null | undefined,
  categoriaNova: (cargo: Cargo, lugar: number) => string | null | undefined,
  quem: QuemRespondeu,
): CategoriasAplicadas {
  // Looks in the stored table, not the edited one, since the previous names refer to it.
  const procurar = procurarCargo(config.cargos)
  const renomes: CargoRenomeado[] = []
  const trocas: { cargo: string; categoria: string }[] = []
  let atual = config

  // Besides building the rows, this pass collects renames and category changes and updates the
  // answers in atual.
  const comAsDeAntes = lista.map((cargo, lugar) => {
    const antes = nomeAntes(cargo, lugar)
    const guardado = antes ? procurar(antes) : undefined
    let novo = cargo
    // A blank new name, or one differing only in case or accents, is not a rename.
    if (guardado && chaveDoCargo(cargo.nome) && chaveDoCargo(guardado.nome) !== chaveDoCargo(cargo.nome)) {
      novo = comOutroNome(cargo, guardado)
      // Starts from atual, not config, so answers carried over by earlier rows are kept.
      const comResposta = levarResposta(atual, guardado.nome, cargo.nome)
      atual = comResposta ?? atual
      renomes.push({ de: guardado.nome, para: cargo.nome, levouAResposta: comResposta !== null })
    }
    // An empty string from the callback clears the category; only null or undefined falls back to
    // the row's own.
    const categoria = limpar(categoriaNova(cargo, lugar) ?? cargo.categoriaSindical)
    if (mesmoNome(categoria, guardado?.categoriaSindical)) return comCategoriaSindical(novo, categoria)
    trocas.push({ cargo: cargo.nome, categoria })
    // The row returns to its stored category for now; the new one is written below, together with
    // the answer for the vale.
    return comCategoriaSindical(novo, guardado?.categoriaSindical)
  })

  // Must come before the loop: the renamed rows already list their old names here, and that is how
  // a changed category reaches the answers of those names too.
  atual = { ...atual, cargos: comAsDeAntes }
  for (const { cargo, categoria } of trocas) {
    const definida = definirCategoriaDaFuncao(atual, cargo, categoria, quem)
    if ('patch' in definida) atual = { ...atual, ...definida.patch }
  }

  const nomes = new Map<string, string>()
  // Blank names are left out, and among repeated names the first one stands, as in procurarCargo.
  for (const { nome } of atual.cargos) {
    const chave = normalizarNomeDeCargo(nome)
    if (chave && !nomes.has(chave)) nomes.set(chave, nome)
  }
  const comparado = compararCategorias(config, atual)
  const mudancas = [...nomes.values()]
    .map(cargo => ({ cargo, ...comparado(cargo) }))
    .filter(({ mudaODinheiroDeHoje, mudaACategoriaDaFuncao }) => mudaODinheiroDeHoje || mudaACategoriaDaFuncao)
  const { cargos, categoriaDosCargos, categoriaDosCargosQuem } = atual
  // Compares references, which works because every write of an answer creates a new map.
  const mudouRespostas = categoriaDosCargos !== config.categoriaDosCargos
  return {
    cargos,
    ...(mudouRespostas && { categoriaDosCargos, categoriaDosCargosQuem }),
    mudancas,
    renomes,
  }
}

/** A linha de uma mudança na pergunta que antecede a gravação. */
export function linhaDaMudancaDeCategoria(cargo: string, mudanca: MudancaDeCategoria, pessoas: number): string {
  const { mudaODinheiroDeHoje, de, para, mudaACategoriaDaFuncao, funcaoDe, funcaoPara } = mudanca
  const passam = pluralizar(pessoas, 'pessoa ativa passa', 'pessoas ativas passam')
  // A half that does not apply is false and is filtered out. The function's old category needs no
  // fallback text, because comparar reports that change only when there was one.
  const partes = [
    mudaODinheiroDeHoje &&
      `${passam} de ${de ?? 'sem categoria'} para ${para ?? 'sem categoria (o vale cai no perfil)'} no vale`,
    mudaACategoriaDaFuncao && `a categoria da função deixa de ser ${funcaoDe} e passa a ${funcaoPara ?? 'nenhuma'}`,
  ]
  return `• ${cargo}: ${partes.filter(Boolean).join('; ')}.`
}

/** `nomes` são os de um mesmo cargo: o de hoje e os que algumas fichas ainda dizem. */
export function ativasNoCargo(
  pessoas: readonly Funcionario[],
  nomes: string | readonly string[],
  dia: Dia = hoje(),
): Funcionario[] {
  // Empty keys are dropped; otherwise a blank name would match everyone whose record has no cargo.
  const chaves = new Set([nomes].flat().map(chaveDoCargo).filter(Boolean))
  return pessoas.filter(p => chaves.has(chaveDoCargo(p.cargo)) && naoEhFreelancer(p) && estaAtivaEm(p, dia))
}

export const pessoasAtivasNoCargo = (...quais: Parameters<typeof ativasNoCargo>): number =>
  ativasNoCargo(...quais).length

export const pessoasAtivasNoCargoDaEmpresa = (
  pessoas: readonly Funcionario[],
  nomes: readonly string[],
  empresaId: string,
  dia: Dia,
): number =>
  pessoasAtivasNoCargo(
    pessoas.filter(pessoa => pessoa.empresaId === empresaId),
    nomes,
    dia,
  )
