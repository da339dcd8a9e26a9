import { limitar, onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'

/** Onde estão as pendências de cada tela que abre também para quem as tem, e o campo que diz de quem são. */
const PENDENCIAS: Readonly<Record<string, { colecao: string; deQuem: string }>> = {
  aprovacoes: { colecao: 'aprovacoes', deQuem: 'aprovadores' },
}

export function usePendenciaNaTela(key: string): { tem: boolean; carregando: boolean } {
  const { uid } = useAuth()
  const { colecao, deQuem } = Object.hasOwn(PENDENCIAS, key) ? PENDENCIAS[key]! : { colecao: semColecao, deQuem: 'uid' }
  const { data, carregando } = useCollection(colecao, onde(deQuem, 'array-contains', uid ?? ''), limitar(1))
  return { tem: data.length > 0, carregando }
}
