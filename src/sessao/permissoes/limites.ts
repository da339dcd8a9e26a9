import type { CampoHerdado, MudancaDeDocumento, OutroRegistro } from '@nuvem/comum/acesso'
import { type Avaliavel, CAMPO_ID, type Filtro, passaNosFiltros, valorNoCampo } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Ator } from './ator'
import { type Dono, type Limite, linhaDaColecao } from './colecoes'
import { type ColecaoConhecida, SEM_VINCULO } from './dados'

/** O que cada pessoa pode ver de cada coisa; vazio quer dizer tudo. */
const permitidos: Record<Limite, (quem: Ator) => readonly string[] | undefined> = {
  empresas: ({ permissoes }) => permissoes?.empresasPermitidas,
  // Um grupo não diz postos: os que se marcaram para quem é de um cliente valem também dentro dele.
  postos: ({ role, perfil, permissoes }) => {
    const doCliente = role === 'Cliente' ? perfil?.permissoes?.postosPermitidos : undefined
    return doCliente?.length ? doCliente : permissoes?.postosPermitidos
  },
  // Os clientes não vêm de grupos: só o perfil os diz.
  clientes: ({ perfil }) => perfil?.permissoes?.clientesPermitidos,
  // O tablet da porta pode ser levado: só sabe da casa em que fica.
  casas: ({ role, perfil, permissoes }) => {
    if (role === 'Dispositivo') return [perfil?.eventoLocalId || SEM_VINCULO]
    return role === 'Admin' ? undefined : permissoes?.casasPermitidas
  },
}

/** As listas de que a pessoa não passa; vazia, sem limite. */
export const limitesDe = (quem: Ator): Record<Limite, readonly string[]> => ({
  empresas: permitidos.empresas(quem) ?? [],
  clientes: permitidos.clientes(quem) ?? [],
  postos: permitidos.postos(quem) ?? [],
  casas: permitidos.casas(quem) ?? [],
})

/** Quem não vê todos recebe as despesas dos outros sem saber de que posto são: a margem que fizesse seria falsa. */
export const veTodosOsLocais = (quem: Ator): boolean => {
  const { clientes, postos } = limitesDe(quem)
  return !clientes.length && !postos.length
}

const campoDe = (dono: Dono): string => (typeof dono === 'string' ? dono : dono.campo)
const donosDe = (colecao: ColecaoConhecida) =>
  Object.entries(linhaDaColecao(colecao)?.de ?? {}).map(([limite, dono]) => [limite as Limite, [dono].flat()] as const)

/** Os filtros de quem só vê algumas empresas, clientes, postos ou casas; o que não é de nenhum passa sempre. */
export const limitesDaPessoa = (colecao: ColecaoConhecida, quem: Ator): Filtro[] =>
  donosDe(colecao).flatMap(([limite, seus]): Filtro[] => {
    const ids = permitidos[limite](quem) ?? []
    if (!ids.length) return []
    return seus.map(campoDe).map(campo => {
      if (campo.endsWith('[]')) return [campo.slice(0, -2), 'array-contains-any', [...ids, '']]
      return [campo, 'in', campo === CAMPO_ID ? [...ids] : [...ids, null, '']]
    })
  })

/** De quem é um registro, para outro que o siga nos limites; "" é de todos. */
export type DonosDoRegistro = Record<Limite, string[]>

export function donosDoRegistro(colecao: ColecaoConhecida, registro: Avaliavel): DonosDoRegistro {
  const daColecao = new Map(donosDe(colecao))
  const lista = (limite: Limite): string[] =>
    (daColecao.get(limite) ?? []).flatMap(dono => {
      const campo = campoDe(dono)
      const valor = valorNoCampo(registro, campo.replace('[]', ''))
      return campo.endsWith('[]') ? ((valor ?? []) as string[]) : ((valor ?? '') as string)
    })
  const de = (limite: Limite) => (daColecao.has(limite) ? lista(limite) : [''])
  return { empresas: de('empresas'), clientes: de('clientes'), postos: de('postos'), casas: de('casas') }
}

export const estaAoAlcance = (colecao: ColecaoConhecida, quem: Ator, registro: Avaliavel): boolean =>
  passaNosFiltros(limitesDaPessoa(colecao, quem), registro)

const postosDe = (registro: DadosCrus | null): unknown[] =>
  [registro?.postoId, registro?.postosIds].flat().filter(Boolean)

/** Os postos que a gravação põe no registro são dos seus, diga ele que o cliente é qual for. Os que outra pessoa já lá tinha posto ficam. */
export function alcancaOsPostosQueGanha(
  quem: Ator,
  { antes, depois }: MudancaDeDocumento,
  outro: OutroRegistro,
): boolean {
  if (veTodosOsLocais(quem)) return true
  const tinha = postosDe(antes)
  return postosDe(depois).every(id => {
    const posto = !tinha.includes(id) && outro('postos', id)
    return posto === false || (!!posto && estaAoAlcance('postos', quem, { id: String(id), dados: posto }))
  })
}

/** De muitos registros que vieram do banco, os que a pessoa alcança. */
export const soOAlcance =
  (quem: Ator) =>
  <T extends { id: string }>(colecao: ColecaoConhecida, lista: readonly T[]): readonly T[] => {
    const limites = limitesDaPessoa(colecao, quem)
    return limites.length ? lista.filter(({ id, ...dados }) => passaNosFiltros(limites, { id, dados })) : lista
  }

/** Para o que traz empresas por dentro, e não se filtra por elas. */
export const alcancaEmpresa = (quem: Ator, id: string): boolean => estaAoAlcance('empresas', quem, { id, dados: {} })

/** O acordo coletivo vale só para as empresas que o assinaram: quem não cuida de nenhuma delas não mexe nele. */
export const ehAcordoDeOutras = (quem: Ator, empresasQueAssinaram: readonly string[] | undefined): boolean =>
  !!empresasQueAssinaram?.length && !empresasQueAssinaram.some(id => alcancaEmpresa(quem, id))

/** O que o servidor tem de manter na coleção para que os limites valham nela. */
export const herancasDosLimites = (colecao: ColecaoConhecida): CampoHerdado[] =>
  donosDe(colecao).flatMap(([, seus]) => seus.filter(dono => typeof dono !== 'string'))
