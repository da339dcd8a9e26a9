import { useMemo } from 'react'
import { useAuth } from '@/sessao/contexto'
import { leituraDe } from '@/sessao/permissoes/ator'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { mapaPorId } from '../empresa/mapaPorId'
import { useTemServidor } from '../offline/useTemServidor'
import type { RespostaDaColecao } from './colecoes'
import { juntarLeituras } from './estado'
import { useLeitura } from './useLeitura'

/**
 * Os registros que a pessoa lê e, vindos do servidor, os que já foram do alcance dela e passaram a outro: os dias de então ainda
 * são dela. Quem lê todos não precisa perguntar. Sem sinal, os de agora, que o aparelho guarda, não esperam pelos de antes.
 */
export function useComOsDeAntes<T extends { id: string }>(
  colecao: ColecaoConhecida,
  leitura: RespostaDaColecao<T>,
  pedir: (entrada: Record<string, never>) => Promise<T[]>,
  /** O que o servidor ainda diz de um que a pessoa lê. */
  completar: (deAgora: T, doServidor: T) => T = deAgora => deAgora,
): RespostaDaColecao<T> {
  const { ator } = useAuth()
  const temServidor = useTemServidor()
  const linhas = ator ? leituraDe(colecao).linhas(ator) : []
  const soVeAlguns = linhas.length > 0
  const chave = JSON.stringify([ator?.uid, linhas, temServidor])
  const { atual, ultimoValor: deAntes } = useLeitura(soVeAlguns ? chave : null, () => pedir({}))
  const deAgora = leitura.data
  const data = useMemo(() => {
    if (!deAntes?.length) return deAgora
    const vieram = mapaPorId(deAntes)
    const ids = new Set(deAgora.map(({ id }) => id))
    const completos = deAgora.map(um => (vieram.has(um.id) ? completar(um, vieram.get(um.id)!) : um))
    return [...completos, ...deAntes.filter(({ id }) => !ids.has(id))]
  }, [deAgora, deAntes, completar])
  const precisa = soVeAlguns && temServidor && !deAntes
  const deles = { carregando: precisa && !atual, erro: (precisa && atual?.erro) || null }
  return { ...leitura, ...juntarLeituras(leitura, deles), data }
}
