import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { LOTACOES_ATIVAS } from '../lista/useRegistrosDaLista'

/** Sem rede, quem só foi visto na lista pareceria sem lotação, e salvar lhe daria outra: vale a que a lista guardou. */
export function useLotacoesDaFicha(id: string | null) {
  const dela = useCollection(id ? 'escalas' : semColecao, onde('funcionarioId', '==', id ?? ''))
  const nenhuma = !!id && !dela.carregando && !dela.erro && !dela.data.length
  const { data: ativas } = useCollection(nenhuma ? 'escalas' : semColecao, LOTACOES_ATIVAS)
  const data = useMemo(
    () => (nenhuma ? ativas.filter(({ funcionarioId }) => funcionarioId === id) : dela.data),
    [nenhuma, ativas, id, dela.data],
  )
  const temServidor = useTemServidor()
  return { data, carregando: dela.carregando, erro: dela.erro, semCopia: nenhuma && !ativas.length && !temServidor }
}
