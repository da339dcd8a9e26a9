import type { Filtro } from '@nuvem/comum/consulta'
import type { PapelBase, PerfilDeUsuario } from '../tipos'
import { type COLECOES, linhaDaColecao } from './colecoes'
import { papeisDaPessoa } from './papeis'
import { idsDosGrupos } from './perfil'

export type ColecaoConhecida = keyof typeof COLECOES

export interface QuemLe {
  role?: string | null
  papeisExtras?: readonly string[]
  extrasDoGrupo?: readonly string[]
  isSuperAdmin?: boolean
}

/** Recebe a coleção inteira. Coleção fora da tabela ninguém lê, nem a que nenhum papel lê. */
export function leColecaoInteira(colecao: string, quem: QuemLe): boolean {
  const leem: readonly string[] = linhaDaColecao(colecao)?.leem ?? []
  if (quem.isSuperAdmin) return leem.length > 0
  const extras = [...(quem.papeisExtras ?? []), ...(quem.extrasDoGrupo ?? [])]
  return papeisDaPessoa(quem.role, extras).some(papel => leem.includes(papel))
}

const linhaPropria = (colecao: string, { role }: QuemLe) => linhaDaColecao(colecao)?.linhas?.[role as PapelBase]

/** Recebe a coleção inteira ou ao menos as próprias linhas. */
export const leColecao = (colecao: string, quem: QuemLe): boolean =>
  leColecaoInteira(colecao, quem) || !!linhaPropria(colecao, quem)

// Quem não tem vínculo pede por este valor e recebe nada; um valor vazio acharia os registros sem dono.
export const SEM_VINCULO = '__sem_vinculo__'

/** Filtros que toda leitura desta pessoa tem de trazer; nenhum para quem lê tudo. */
export function linhasDaPessoa(colecao: string, quem: QuemLe, perfil: PerfilDeUsuario): Filtro[] {
  const linha = linhaPropria(colecao, quem)
  if (!linha || leColecaoInteira(colecao, quem)) return []
  const [campo, operador, valor] = linha
  const { uid, funcionarioId, postoId } = perfil
  if (typeof valor !== 'string') return [[campo, operador, [...valor]]]
  if (valor === 'gruposIds') return [[campo, operador, idsDosGrupos(perfil)]]
  if (valor === 'postoOuFicha') return [[campo, operador, postoId || funcionarioId || SEM_VINCULO]]
  if (valor === 'uidOuPosto') return [[campo, operador, [uid, postoId || SEM_VINCULO]]]
  if (valor === 'fichaOuPosto')
    return !funcionarioId && postoId ? [['postoId', '==', postoId]] : [[campo, operador, funcionarioId || SEM_VINCULO]]
  return [[campo, operador, perfil[valor] || SEM_VINCULO]]
}
