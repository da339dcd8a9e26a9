import { noServidor } from '@nuvem/cliente/funcoes'
import type { Mes } from '@/data/calendario/dias'
import { useAmbiente } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { fechaAlgumMes } from './direitos'
import { NADA_POR_ACERTAR } from './noitesPorAcertar'

const ler = noServidor<typeof import('./servidor/noitesPorAcertar.funcao')>('noitesPorAcertar')

/** Para quem fecha os meses; aos outros, nada. */
export function useNoitesPorAcertar(de: Mes, ate: Mes) {
  const { ator } = useAuth()
  const ambiente = useAmbiente()
  const fecha = !!ator && fechaAlgumMes(ator)
  const chave = fecha ? JSON.stringify([ambiente, de, ate]) : null
  // Acertam-se noutra tela, enquanto quem fecha o mês tem esta aberta.
  const { atual } = useLeitura(chave, () => ler({ de, ate }), { seguir: true })
  return {
    noites: atual?.valor ?? NADA_POR_ACERTAR,
    carregando: fecha && !atual,
    erro: atual?.erro ?? null,
  }
}
