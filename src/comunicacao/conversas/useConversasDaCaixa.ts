import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { dentroDoPeriodo, limitesDoPeriodo } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoValido } from '@/data/ui/listas/periodo'
import type { OrigemDaConversa } from '../tipos'
import { conversaNaCaixa, type ItemDaCaixa } from './conversaNaCaixa'

const COLECAO_DA_ORIGEM = { oficial: 'wa_conversas', qr: 'wa_qr_conversas' } as const
const CONVERSAS_POR_LISTA = 200

interface Opcoes {
  /** A origem está em uso: há um número conectado. */
  ligado?: boolean
  periodo: Periodo
  /** Vem sempre, mesmo fora do período. */
  abertaId?: string | null
}

export interface ConversasDaCaixa {
  conversas: ItemDaCaixa[]
  /** Alguma das listas veio cheia: podem faltar as mais antigas. */
  janelaCheia: boolean
  carregando: boolean
  erro: Error | null
}

/**
 * As conversas de um número, ao vivo: as do período, as que têm mensagem por ler e as abertas. O que cada pessoa vê do
 * número oficial, a regra de acesso já acrescenta à leitura.
 */
export function useConversasDaCaixa(
  origem: OrigemDaConversa,
  { ligado = true, periodo, abertaId }: Opcoes,
): ConversasDaCaixa {
  const colecao = COLECAO_DA_ORIGEM[origem]
  const { de, ate } = limitesDoPeriodo(periodo)
  const maisNovas = [ordenarPor('ultimaMsgEm', 'desc'), limitar(CONVERSAS_POR_LISTA)]
  const doPeriodo = useCollection(
    ligado && periodoValido(periodo) ? colecao : semColecao,
    onde('ultimaMsgEm', '>=', de),
    onde('ultimaMsgEm', '<=', ate),
    ...maisNovas,
  )
  const porLer = useCollection(ligado ? colecao : semColecao, onde('naoLidas', '>', 0), limitar(CONVERSAS_POR_LISTA))
  // No número do escritório ninguém encerra uma conversa.
  const abertas = useCollection(
    ligado && origem === 'oficial' ? colecao : semColecao,
    onde('status', '==', 'aberta'),
    ...maisNovas,
  )
  const escolhida = useDoc(ligado ? colecao : semColecao, abertaId)

  const conversas = useMemo(() => {
    const achadas = [
      ...doPeriodo.data.filter(({ ultimaMsgEm }) => dentroDoPeriodo(ultimaMsgEm, periodo)),
      ...porLer.data,
      ...abertas.data,
      ...(escolhida.data ? [escolhida.data] : []),
    ]
    return [...new Map(achadas.map(conversa => [conversa.id, conversa])).values()]
      .map(conversa => conversaNaCaixa(origem, conversa))
      .sort((a, b) => (a.ultimaMsgEm < b.ultimaMsgEm ? 1 : a.ultimaMsgEm > b.ultimaMsgEm ? -1 : 0))
  }, [doPeriodo.data, porLer.data, abertas.data, escolhida.data, origem, periodo])

  const listas = [doPeriodo, porLer, abertas]
  return {
    conversas,
    janelaCheia: listas.some(({ data }) => data.length >= CONVERSAS_POR_LISTA),
    ...juntarLeituras(...listas),
  }
}
