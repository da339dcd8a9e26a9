/*
 * Finds the catalogue type of an asset, gathers the fields that apply to it, and reads or prepares
 * their values. A field with campoNativo keeps its value in that property of the asset, the others
 * keep theirs as text in especificacoes under their chave. valorDoCampo and camposDaFichaTecnica
 * must agree on that split, or a saved value would not be read back.
 */
import type { Ativo, CampoDoTipo, TipoDeBem } from '../tipos'
import type { DataDoBem } from './alertas'
import { normalizarTipo } from './nomesDeTipo'

/**
 * Keys must be normalised type names, or '*', because the lookup normalises the name first; a key
 * written otherwise is never found.
 */
export type CamposExtras = Readonly<Record<string, readonly CampoDoTipo[]>>

/** A chave dos campos que valem para todos os tipos. */
const TODOS_OS_TIPOS = '*'

export function acharTipoDoCatalogo(nome: string | null | undefined, catalogo: readonly TipoDeBem[]): TipoDeBem | null {
  const chave = normalizarTipo(nome)
  // Stops here so that an empty name cannot match a synonym that also normalises to nothing.
  if (!chave) return null
  // When two types share a name or synonym, the first in the catalogue wins.
  return catalogo.find(tipo => [tipo.nome, ...(tipo.sinonimos ?? [])].some(n => normalizarTipo(n) === chave)) ?? null
}

/** Os campos do tipo e os que a empresa acrescentou; uma chave repetida fica com a primeira definição. */
export function camposDoTipo(
  tipo: TipoDeBem | null | undefined,
  camposExtras: CamposExtras | null | undefined,
): CampoDoTipo[] {
  if (!tipo) return []
  const doTipo = camposExtras?.[normalizarTipo(tipo.nome)] ?? []
  const deTodos = camposExtras?.[TODOS_OS_TIPOS] ?? []
  const porChave = new Map<string, CampoDoTipo>()
  // The order sets the priority: the type's own fields, then the extras for that type, then those
  // for all types. The map keeps insertion order, so the result is listed the same way.
  for (const campo of [...(tipo.campos ?? []), ...doTipo, ...deTodos])
    if (campo.chave && !porChave.has(campo.chave)) porChave.set(campo.chave, campo)
  return [...porChave.values()]
}

export const valorDoCampo = (ativo: Ativo, { chave, campoNativo }: CampoDoTipo): string =>
  campoNativo ? String(ativo[campoNativo] ?? '') : (ativo.especificacoes?.[chave] ?? '')

export const vencimentosDosCampos = (ativo: Ativo, campos: readonly CampoDoTipo[]): DataDoBem[] =>
  campos.flatMap(campo => {
    const data = campo.vence && campo.tipo === 'data' ? valorDoCampo(ativo, campo) : ''
    return data ? [{ rotulo: campo.venceRotulo || campo.rotulo, data }] : []
  })

export const textoDasEspecificacoes = ({ especificacoes }: Pick<Ativo, 'especificacoes'>): string =>
  Object.values(especificacoes ?? {})
    .filter(Boolean)
    .join(' ')

/**
 * Values are trimmed and blank ones dropped with their key: { cor: ' azul ', obs: ' ' } becomes {
 * cor: 'azul' }.
 */
const limparEspecificacoes = (
  especificacoes: Readonly<Record<string, unknown>> | null | undefined,
): Record<string, string> =>
  Object.fromEntries(
    Object.entries(especificacoes ?? {})
      .map(([chave, valor]) => [chave, String(valor ?? '').trim()] as const)
      .filter(([, valor]) => valor),
  )

/** O que se preencheu na ficha, como se grava: o valor de um campo nativo fica no próprio bem. */
export function camposDaFichaTecnica(
  campos: readonly CampoDoTipo[],
  valores: Readonly<Record<string, string>>,
): Partial<Ativo> & Required<Pick<Ativo, 'especificacoes'>> {
  // A native field missing from valores is written as an empty string, which clears it on the
  // asset. Its key is also left out of especificacoes, so the value is not stored twice.
  const nativos = campos.filter(({ campoNativo }) => campoNativo)
  const chavesNativas = new Set(nativos.map(({ chave }) => chave))
  return {
    ...Object.fromEntries(nativos.map(({ chave, campoNativo }) => [campoNativo, valores[chave]?.trim() ?? ''])),
    especificacoes: limparEspecificacoes(
      Object.fromEntries(Object.entries(valores).filter(([chave]) => !chavesNativas.has(chave))),
    ),
  }
}
