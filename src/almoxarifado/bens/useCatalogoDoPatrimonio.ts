/*
 * Joins the built-in asset types with the company's settings and the list of people, and hands
 * screens one memoised catalogue. The alerts context is built first and then spread into the
 * result, so both views share the same clock, departed people and due-date function.
 */
import { useMemo, useState } from 'react'
import { estaAtivaEm, type FichaComSituacao } from '@/cadastro/situacaoDaPessoa'
import type { Ativo, CampoDoTipo, ConfigDoPatrimonio, TipoDeBem } from '../tipos'
import type { ContextoDosAlertas, DataDoBem } from './alertas'
import { definicoesDosTipos } from './definicoesDosTipos'
import { acharTipoDoCatalogo, camposDoTipo, vencimentosDosCampos } from './fichaTecnica'
import { catalogoDeNomesDeTipo } from './nomesDeTipo'

export interface CatalogoDoPatrimonio {
  /** Quando a tela abriu; não anda com ela aberta. */
  agoraMs: number
  catalogo: readonly TipoDeBem[]
  camposExtras: Readonly<Record<string, CampoDoTipo[]>> | null
  tiposConsumoExtras: readonly string[] | null
  tipos: readonly string[]
  pessoasDesligadas: ReadonlySet<string>
  vencimentosDe: (ativo: Ativo) => readonly DataDoBem[]
  ctx: ContextoDosAlertas
}

/** O que toda tela de bens precisa saber dos tipos, das datas que vencem e de quem já saiu. */
export function useCatalogoDoPatrimonio(
  config: Partial<ConfigDoPatrimonio> | null | undefined,
  pessoas: readonly (FichaComSituacao & { id: string })[],
): CatalogoDoPatrimonio {
  // Date.now is passed uncalled, so React runs it for the first render only.
  const [agoraMs] = useState(Date.now)
  // tiposExtras has no default here: a fresh [] on each render would defeat the memo below that
  // depends on it.
  const { tiposExtras, camposExtras = null, consumo = null, tipos } = config ?? {}
  const catalogo = useMemo(() => [...definicoesDosTipos, ...(tiposExtras ?? [])], [tiposExtras])
  const nomes = useMemo(() => catalogoDeNomesDeTipo(tipos), [tipos])
  const pessoasDesligadas = useMemo(
    () => new Set(pessoas.filter(pessoa => !estaAtivaEm(pessoa)).map(({ id }) => id)),
    [pessoas],
  )
  const ctx = useMemo((): ContextoDosAlertas => {
    // Assets without specifications skip the type lookup and have no due dates. The function
    // changes identity only with the context, so it can serve as a dependency.
    const vencimentosDe = (ativo: Ativo) =>
      ativo.especificacoes
        ? vencimentosDosCampos(ativo, camposDoTipo(acharTipoDoCatalogo(ativo.categoria, catalogo), camposExtras))
        : []
    return { agoraMs, pessoasDesligadas, vencimentosDe }
  }, [agoraMs, catalogo, camposExtras, pessoasDesligadas])
  return useMemo(
    () => ({ ...ctx, catalogo, camposExtras, tiposConsumoExtras: consumo, tipos: nomes, ctx }),
    [ctx, catalogo, camposExtras, consumo, nomes],
  )
}
