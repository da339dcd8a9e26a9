import { useMemo } from 'react'
import { useAuth } from '@/sessao/contexto'
import { leituraDe } from '@/sessao/permissoes/ator'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import type { RespostaDaColecao } from './colecoes'
import { useLeitura } from './useLeitura'

type Lidos<T> = Pick<RespostaDaColecao<T>, 'data' | 'carregando' | 'erro'>

/**
 * Os registros que a pessoa lê e, vindos do servidor, os que já foram do alcance dela e passaram a outro: os dias de então ainda
 * são dela. Quem lê todos não precisa perguntar.
 */
export function useComOsDeAntes<T>(
  colecao: ColecaoConhecida,
  { data: deAgora, ...leitura }: Lidos<T>,
  pedir: (entrada: Record<string, never>) => Promise<T[]>,
): Lidos<T> {
  const { ator } = useAuth()
  const soVeAlguns = !!ator && leituraDe(colecao).linhas(ator).length > 0
  const { atual } = useLeitura(soVeAlguns ? ator.uid : null, () => pedir({}))
  const deAntes = atual?.valor
  const data = useMemo(() => (deAntes?.length ? [...deAgora, ...deAntes] : deAgora), [deAgora, deAntes])
  return { data, carregando: leitura.carregando || (soVeAlguns && !atual), erro: leitura.erro ?? atual?.erro ?? null }
}
