import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { leituraDe } from '@/sessao/permissoes/ator'

const pedir = noServidor<typeof import('./servidor/rondasQueMudaram.funcao')>('rondasQueMudaram')

/** As rondas que a pessoa lê e as que já leu, para as noites de então. Quem lê todas não precisa perguntar. */
export function useRondasComAsDeAntes() {
  const { ator } = useAuth()
  const deAgora = useCollection('rondas')
  const soVeAlgumas = !!ator && leituraDe('rondas').linhas(ator).length > 0
  const { atual } = useLeitura(soVeAlgumas ? ator.uid : null, () => pedir({}))
  const deAntes = atual?.valor
  const data = useMemo(() => (deAntes ? [...deAgora.data, ...deAntes] : deAgora.data), [deAgora.data, deAntes])
  return {
    data,
    carregando: deAgora.carregando || (soVeAlgumas && !atual),
    erro: deAgora.erro ?? atual?.erro ?? null,
  }
}
