/*
 * Finds the records that hold the accountant's fields, settles which company answers for each, and
 * writes fields to them. The default company is resolved once per pass and handed to noAlcance for
 * the records that need it. The reading functions take a Leitor, so they serve both the plain
 * database and a transaction.
 */
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Lote } from '@nuvem/servidor/banco'
import type { Empresa } from '@/cadastro/tipos'
import { paraMs } from '@/data/calendario/fuso'
import { alcancesDaCentral, NOMES_DOS_ALCANCES, type NomeDoAlcance } from '@/data/contador/mapeamentos'
import type { Leitor } from '@/data/contador/servidor/publicados'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import { entradasDoAlcance, type RegistroNoAlcance } from '../camposDoRegistro'
import type { RegistroGerenciado } from '../traducoes'

/** Também os que já deram lugar a outros, ou se desfizeram. */
export const valoresDaEmpresa = (leitor: Leitor, orgId: string, empresaId: string): Promise<ValorDoContador[]> =>
  leitor.buscar<ValorDoContador>(`orgs/${orgId}/${VALORES}`, { filtros: [['empresaId', '==', empresaId]] })

/** A mais antiga das ativas: responde pela configuração do ambiente e pelo registro que não diz a empresa. */
export async function empresaPadrao(leitor: Leitor, orgId: string): Promise<string> {
  // Only an explicit false excludes a company; one without the ativo field counts as active.
  const ativas = (await leitor.buscar<Empresa>(`orgs/${orgId}/empresas`)).filter(({ ativo }) => ativo !== false)
  const idade = ({ criadoEm }: Empresa) => paraMs(criadoEm) ?? 0
  // Equal ages are settled by id, so the choice does not depend on the order of reading. With no
  // active company the result is an empty string.
  return ativas.sort((a, b) => idade(a) - idade(b) || a.id.localeCompare(b.id))[0]?.id ?? ''
}

export function noAlcance(alcance: NomeDoAlcance, registro: RegistroGerenciado, padrao: string): RegistroNoAlcance {
  const { empresaPor } = alcancesDaCentral[alcance]
  const propria = empresaPor === 'padrao_do_ambiente' ? null : registro[empresaPor]
  return { alcance, registro, empresaId: (typeof propria === 'string' && propria) || padrao }
}

export const caminhoDoRegistro = (orgId: string, { alcance, registro }: RegistroNoAlcance): string =>
  `orgs/${orgId}/${alcancesDaCentral[alcance].colecao}/${registro.id}`

/** Todos os que têm campo do contador, em aberto ou não. */
export async function registrosDaCentral(leitor: Leitor, orgId: string): Promise<RegistroNoAlcance[]> {
  const padrao = await empresaPadrao(leitor, orgId)
  const porAlcance = NOMES_DOS_ALCANCES.filter(alcance => entradasDoAlcance(alcance).length).map(async alcance => {
    const { colecao, doc } = alcancesDaCentral[alcance]
    const caminho = `orgs/${orgId}/${colecao}`
    // A scope with doc lives in a single document, which may not exist; the flatMap below drops
    // the null.
    const lidos = doc
      ? [await leitor.ler<RegistroGerenciado>(`${caminho}/${doc}`)]
      : await leitor.buscar<RegistroGerenciado>(caminho)
    return lidos.flatMap(registro => (registro ? noAlcance(alcance, registro, padrao) : []))
  })
  return (await Promise.all(porAlcance)).flat()
}

/** Por caminho; nulo apaga o campo. */
export function gravarCampos(lote: Lote, caminho: string, campos: Record<string, unknown>): void {
  // Undefined erases just as null does, while false, 0 and an empty string are written as they
  // are.
  const pares = Object.entries(campos).map(([campo, valor]) => [campo, valor ?? new MarcaDeEscrita({ $m: 'apagar' })])
  if (pares.length) lote.atualizar(caminho, Object.fromEntries(pares))
}
