/*
 * Gathers the state shared by the reconciliation screen: the user, the accounts, the import
 * history, the open session and its message bands. The session id lives in the address and the
 * bands in memory, tied to the id they were written for. Changing session through the address
 * therefore hides the old bands without an explicit reset.
 */
import { useMemo, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useAuth } from '@/sessao/contexto'
import { ehCaixa } from '../../contas/tipos'
import { useContas } from '../../contas/useContas'
import { lancaDespesas } from '../../direitos'
import { useHistorico } from './useHistorico'

export interface Faixa {
  tom: 'info' | 'ok' | 'erro'
  texto: string
}

export type Conciliacao = ReturnType<typeof useConciliacao>

/** O que as partes da tela dividem. A conciliação aberta fica no endereço, e sobrevive a um F5. */
export function useConciliacao() {
  const { ator } = useAuth()
  const { contas, carregando, erro } = useContas()
  const oferecidas = useMemo(() => contas.filter(conta => conta.ativo !== false && !ehCaixa(conta)), [contas])
  // While the accounts are loading the history receives null rather than an empty list, which
  // would look like having no accounts.
  const historico = useHistorico(carregando ? null : oferecidas)
  const [parametros, setParametros] = useSearchParams()
  const [faixas, setFaixas] = useState<{ sessaoId: string | null; lista: readonly Faixa[] } | null>(null)
  const sessaoId = parametros.get('sessao')
  return {
    /** Nulo para quem só pode olhar. */
    ator: ator && lancaDespesas(ator) ? ator : null,
    contas,
    oferecidas,
    ...historico,
    erro: erro ?? historico.erro,
    sessaoId,
    faixas: faixas?.sessaoId === sessaoId ? faixas.lista : [],
    // Replaces the whole list, so calling it with no arguments clears the bands.
    avisar: (...lista: Faixa[]) => setFaixas({ sessaoId, lista }),
    entrar(id: string | null, ...lista: Faixa[]) {
      // The bands are stored under the new id before the address changes, so they appear once that
      // session is the open one.
      setFaixas({ sessaoId: id, lista })
      // Staying in the same session skips the navigation and just updates the bands.
      if (id !== sessaoId) setParametros(id ? { sessao: id } : {})
    },
  }
}
