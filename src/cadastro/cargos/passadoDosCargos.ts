import { passouAOutro, registrarAnterior, type ValeDesde } from '@nuvem/comum/anteriores'
import { iguais } from '@nuvem/comum/consulta'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { todosNaData } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { nomesDoCargo, procurarCargo } from '../cargos'
import type { ParametrosDoDp } from '../parametros'
import { ajustesNaData } from '../parametros/ajustesNaData'
import type { Cargo, CargoTirado } from '../tipos'
import { categoriaSindicalDoCargo } from './categoriaDoCargo'
import { categoriaValida, NOMES_DAS_CATEGORIAS } from './categorias'
import type { AjustesDasCategorias } from './categoriasDosCargos'
import { chaveDoCargo } from './funcaoDoCargo'
import { chaveDoNome } from './nomeDeCargo'

/** A categoria que decide o vale não está no cargo, e sim nas respostas da empresa, por nome; o que foi fica com o resto do passado. */
const NO_VALE = 'noVale:'
const POR_EMPRESA = 'categoriaPorEmpresa'

const doPiso = ({ salarioBaseCentavos, origem }: Cargo) => ({
  salarioBaseCentavos: salarioBaseCentavos || null,
  origem: origem ?? null,
})

/** A função que não diz a sua é da categoria que decide o vale dela. */
function daCategoria(
  { nome, categoriaSindical, categoriaDiferenciada, categoriaPorEmpresa }: Cargo,
  config: AjustesDasCategorias,
) {
  const { categoria: noVale } = categoriaSindicalDoCargo(nome, config)
  return {
    categoriaSindical: categoriaSindical?.trim() || (noVale && NOMES_DAS_CATEGORIAS[noVale]),
    categoriaDiferenciada: categoriaDiferenciada === true,
    categoriaPorEmpresa: categoriaPorEmpresa ?? null,
  }
}

const dizOMesmo = (a: unknown, b: unknown): boolean =>
  typeof a === 'string' && typeof b === 'string' ? chaveDoNome(a) === chaveDoNome(b) : iguais(a, b)

/** O que a folha lê de um cargo, e uma gravação da tabela muda. */
export interface MudancaNoCargo {
  /** A linha da tabela nova. */
  lugar: number
  cargo: string
  campo: string
  era: unknown
  agora: unknown
  /** A categoria de quem não tem outra na sua empresa. */
  emBranco?: string | null
}

export function mudancasNosCargos(
  antes: AjustesDasCategorias,
  depois: AjustesDasCategorias,
  nomeAntes: (lugar: number) => string | null | undefined = lugar => depois.cargos[lugar]?.nome,
): MudancaNoCargo[] {
  const eram = procurarCargo(antes.cargos)
  const sao = procurarCargo(depois.cargos)
  return depois.cargos.flatMap((cargo, lugar) => {
    // O que entra na tabela já podia estar nas fichas, com a categoria que o nome dele dava.
    const guardado = eram(nomeAntes(lugar) ?? cargo.nome) ?? { nome: cargo.nome }
    const era: Record<string, unknown> = { ...doPiso(guardado), ...daCategoria(guardado, antes) }
    const agora: Record<string, unknown> = { ...doPiso(cargo), ...daCategoria(cargo, depois) }
    for (const nome of nomesDoCargo(sao, cargo.nome)) {
      const deAntes = eram(nome) === guardado ? nome : guardado.nome
      era[NO_VALE + chaveDoCargo(nome)] = categoriaSindicalDoCargo(deAntes, antes).categoria
      agora[NO_VALE + chaveDoCargo(nome)] = categoriaSindicalDoCargo(nome, depois).categoria
    }
    return Object.keys(agora)
      .filter(campo => !dizOMesmo(era[campo], agora[campo]))
      .map(campo => ({
        lugar,
        cargo: cargo.nome,
        campo,
        era: era[campo],
        agora: agora[campo],
        ...(campo === POR_EMPRESA && { emBranco: era.categoriaSindical as string | null }),
      }))
  })
}

export const ehDoPiso = ({ campo }: MudancaNoCargo): boolean => campo in doPiso({ nome: '' })

/** Cada cargo com o que deixou de pagar ou de ser, e até quando: a página é que o guarda, porque a tabela é um documento só. */
export function comOPassado(
  cargos: readonly Cargo[],
  mudancas: readonly MudancaNoCargo[],
  desdeQuando: (mudanca: MudancaNoCargo) => ValeDesde,
): Cargo[] {
  const novos = [...cargos]
  for (const mudanca of mudancas) {
    const { anteriores: deAntes = [], ...cargo } = novos[mudanca.lugar]!
    const anteriores = registrarAnterior(deAntes, {
      ...mudanca,
      valeDesde: desdeQuando(mudanca),
      hoje: hoje(),
      ...(mudanca.campo === POR_EMPRESA && { parte: '' }),
    })
    novos[mudanca.lugar] = anteriores.length ? { ...cargo, anteriores } : cargo
  }
  return novos
}

function comoSeLe({ campo, era: valor, emBranco }: MudancaNoCargo): string | null {
  const era = valor ?? emBranco
  if (campo === 'salarioBaseCentavos') return formatarCentavos(Number(era))
  if (campo === 'categoriaSindical') return String(era)
  if (campo === 'categoriaDiferenciada') return era ? 'categoria diferenciada' : 'categoria não diferenciada'
  if (campo === POR_EMPRESA) return typeof era === 'string' ? era : 'as categorias por empresa'
  return campo.startsWith(NO_VALE) && categoriaValida(era) ? NOMES_DAS_CATEGORIAS[era] : null
}

const LIDOS = 3

/** O que a pergunta "desde quando?" diz que continua valendo até a véspera; vazio quando nada passou de um valor a outro. */
export function oQueValiaNosCargos(mudancas: readonly MudancaNoCargo[]): string {
  const textos = mudancas.flatMap(mudanca => {
    const valia = passouAOutro(mudanca.era, mudanca.agora, mudanca.emBranco) && comoSeLe(mudanca)
    return valia ? `${valia} (${mudanca.cargo})` : []
  })
  const unicos = [...new Set(textos)]
  const resto = unicos.length - LIDOS
  return unicos.slice(0, LIDOS).join(', ') + (resto > 0 ? ` e mais ${resto}` : '')
}

const MAXIMO_DE_TIRADOS = 100

/** Os cargos que já saíram da tabela, com os que saem agora: como o resto dela, deixam de valer no dia 1º deste mês. */
export function comOsTirados(
  { cargos, cargosTirados = [] }: Pick<ParametrosDoDp, 'cargos' | 'cargosTirados'>,
  ficam: readonly (Cargo | null)[],
): CargoTirado[] {
  const nomes = new Set(ficam.map(cargo => chaveDoNome(cargo?.nome)))
  const ate = somarDias(`${hoje().slice(0, 7)}-01`, -1)
  const saem = cargos.filter(({ nome }) => !nomes.has(chaveDoNome(nome))).map(cargo => ({ cargo, ate }))
  return [...cargosTirados, ...saem].slice(-MAXIMO_DE_TIRADOS)
}

type ComCargos = Pick<ParametrosDoDp, 'cargos' | 'categoriaDosCargos' | 'cargosTirados' | 'anteriores' | 'tarifasVT'>

/** Os parâmetros como eram no dia, com os cargos e a categoria do vale de cada um. Parte sempre do que está guardado. */
export function cargosNaData<C extends ComCargos>(guardados: C, dia: Dia): C {
  const config = ajustesNaData(guardados, dia)
  const tirados = (config.cargosTirados ?? []).flatMap(({ cargo, ate }) => (ate >= dia ? cargo : []))
  const todos = tirados.length ? [...tirados, ...config.cargos] : config.cargos
  const cargos = todosNaData(todos, dia)
  if (cargos === config.cargos) return config
  const noVale = todos.flatMap(({ anteriores = [] }) =>
    // Da lista, que vai do que acabou primeiro para o último, vale o primeiro que ainda não tinha acabado.
    anteriores
      .filter(({ campo, ate }) => campo.startsWith(NO_VALE) && ate >= dia)
      .map(({ campo, valor }) => [campo.slice(NO_VALE.length), valor as string | null] as const)
      .reverse(),
  )
  return { ...config, cargos, categoriaDosCargos: { ...config.categoriaDosCargos, ...Object.fromEntries(noVale) } }
}
