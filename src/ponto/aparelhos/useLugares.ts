import { useMemo } from 'react'
import type { Cliente } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { recebeTudo } from '@/data/leituras/recebeTudo'
import type { Posto } from '@/escalas/tipos'

export interface Lugares {
  postos: ReadonlyMap<string, Posto>
  clientes: ReadonlyMap<string, Cliente>
  /** Não basta não o achar: pode não ter chegado ainda à cópia do aparelho, ou ser de um lugar que esta pessoa não vê. */
  foiApagado: (postoId: string) => boolean
}

export function useLugares(): Lugares {
  const postos = useCollection('postos').data
  const conferidos = useColecaoConferida('postos')
  const clientes = useCollection('clientes').data
  const { carregando, erro, semAcesso, porAtualizar } = conferidos
  const veTodos = recebeTudo('postos') && !carregando && !erro && !semAcesso && !porAtualizar
  return useMemo(() => {
    const porId = mapaPorId(postos)
    return { postos: porId, clientes: mapaPorId(clientes), foiApagado: id => veTodos && !porId.has(id) }
  }, [postos, clientes, veTodos])
}
