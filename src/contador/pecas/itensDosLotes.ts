/*
 * Reads the items stored under a batch, in two ways. A draft is followed through
 * useLeituraDaCentral, while the batches behind published changes are fetched once each and
 * gathered by id. The second way keeps its own loading state, tied to the set of ids that was
 * asked for.
 */
import { lerConsulta } from '@nuvem/cliente/banco'
import { useContext, useEffect, useState } from 'react'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import { ContextoDaArea } from '../entrar/area'
import { ITENS, type ItemDoLote, LOTES } from '../valores/tipos'
import { useLeituraDaCentral } from './leituras'

const itensDo = (loteId: string) => `${LOTES}/${loteId}/${ITENS}`

export async function lerItensDoLote(ator: Ator, loteId: string): Promise<ItemDoLote[]> {
  const { docs } = await lerConsulta(consultaDaPessoa(ator, itensDo(loteId)))
  // id comes after the spread so that the document's id wins over a field of the same name.
  return docs.map(doc => ({ ...doc.data<ItemDoLote>(), id: doc.id }))
}

export function useItensDoRascunho(orgId: string, loteId: string | null | undefined) {
  const colecao = loteId && itensDo(loteId)
  const { dados, ...estado } = useLeituraDaCentral<ItemDoLote>(orgId, colecao, 'ler os itens do rascunho')
  return { ...estado, itens: dados }
}

interface ItensLidos {
  porLote: Record<string, ItemDoLote[] | undefined>
  erro: string | null
}

/** Um lote publicado não muda mais: lê-se uma vez. */
export function useItensDasMudancas(orgId: string, loteIds: readonly string[]): ItensLidos & { carregando: boolean } {
  const { ator } = useAuth()
  const sinalDeReler = useContext(ContextoDaArea)?.sinalDeReler
  // Joined into text so that a new array with the same ids does not trigger another read. It is
  // empty, and nothing is read, while the person's orgId differs from the one asked for.
  const chave = ator?.orgId === orgId ? loteIds.join('|') : ''
  const [lidos, setLidos] = useState<ItensLidos & { chave: string }>({ chave: '', porLote: {}, erro: null })
  // biome-ignore lint/correctness/useExhaustiveDependencies: o sinal só serve para ler de novo
  useEffect(() => {
    if (!chave || !ator) return
    // Turned off by the cleanup, so a late answer for earlier ids cannot overwrite the current
    // one.
    let vale = true
    const resposta: ItensLidos = { porLote: {}, erro: null }
    const ler = async (id: string) => {
      try {
        resposta.porLote[id] = await lerItensDoLote(ator, id)
      } catch (erro) {
        // Caught per batch, so one failure does not lose the others: its id stays out of porLote,
        // and the last error is the one kept.
        resposta.erro = mensagemDeErro(erro, 'ler o valor publicado de uma mudança')
      }
    }
    Promise.all(chave.split('|').map(ler)).then(() => vale && setLidos({ ...resposta, chave }))
    return () => {
      vale = false
    }
  }, [chave, ator, sinalDeReler])
  // Answers for another set of ids are hidden at once, before the effect runs; on a reread of the
  // same set the old ones stay visible.
  return lidos.chave === chave ? { ...lidos, carregando: false } : { porLote: {}, erro: null, carregando: !!chave }
}
