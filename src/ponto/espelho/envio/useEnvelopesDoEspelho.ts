/*
 * Gives the page the signature envelopes of one month's espelhos, and tells whether the user may
 * open the signatures area at all. Without that permission the hook still runs, but against
 * semColecao, since React hooks cannot be called conditionally.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { estaNaLixeira } from '@/assinaturas/envelope/guarda'
import type { Envelope } from '@/assinaturas/tipos'
import type { Mes } from '@/data/calendario/dias'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { ContextoDaPagina } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { ehEspelhoDe } from './acompanhamento'

export const podeVerAssinaturas = ({ role, permissoes, isSuperAdmin }: ContextoDaPagina): boolean =>
  !!role && podeAbrir(role, 'assinaturas', permissoes, isSuperAdmin)

export function useEnvelopesDoEspelho(competencia: Mes, podeLer: boolean): RespostaDaColecao<Envelope> {
  const leitura = useCollection(podeLer ? 'assinaturas' : semColecao, onde('origem.competencia', '==', competencia))
  // The query narrows by month alone, so other kinds of envelope and those in the bin are dropped
  // here; the memo keeps the list stable between renders.
  const data = useMemo(
    () => leitura.data.filter(envelope => ehEspelhoDe(envelope, competencia) && !estaNaLixeira(envelope)),
    [leitura.data, competencia],
  )
  return { ...leitura, data }
}
