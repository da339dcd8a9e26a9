import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { acaoDeEscolta } from '../escolta/acaoDeEscolta'
import { normalizarEscolta } from '../escolta/normalizar'
import type { PendenciaDaEscolta } from '../escolta/pendencias'
import type { Escolta, StatusDaEscolta } from '../escolta/tipos'

/** Primeiro a que está na rua, depois a que sai antes. */
const ORDEM: readonly StatusDaEscolta[] = ['em_rota', 'entregue', 'planejada']

/** As missões desta pessoa que ainda pedem alguma coisa dela. */
export function useMinhasEscoltas(uid: string) {
  const { data, carregando, erro } = useCollection(
    'escoltas',
    onde('equipeUids', 'array-contains', uid),
    onde('status', 'in', ORDEM),
  )
  const missoes = useMemo(
    () =>
      data
        .map(guardada => normalizarEscolta(guardada, guardada.id))
        .toSorted(
          (a, b) => ORDEM.indexOf(a.status) - ORDEM.indexOf(b.status) || a.saidaPrevista.localeCompare(b.saidaPrevista),
        ),
    [data],
  )
  return { missoes, carregando, erro }
}

export function useEventosDaEscolta(escoltaId: string) {
  const { data, carregando } = useCollection('escoltas_eventos', onde('escoltaId', '==', escoltaId))
  const eventos = useMemo(() => data.toSorted((a, b) => (a.em < b.em ? 1 : -1)), [data])
  return { eventos, lendo: carregando }
}

/**
 * O que os cadastros ainda pedem antes da saída, que só o servidor sabe. Nulo enquanto ele não responde; se não
 * responder, é ele quem recusa a saída.
 */
export function usePendenciasDoPlano(missao: Escolta, perguntar: boolean): readonly PendenciaDaEscolta[] | null {
  const [faltas, setFaltas] = useState<readonly PendenciaDaEscolta[] | null>(null)
  const minuto = useAgora(60_000)
  const comSinal = useTemServidor()
  // biome-ignore lint/correctness/useExhaustiveDependencies: o cadastro muda sem a missão mudar
  useEffect(() => {
    if (!perguntar) return
    let saiu = false
    acaoDeEscolta<typeof import('../escolta/servidor/pendencias.acao')>({
      acao: 'pendencias',
      escoltaId: missao.id,
    }).then(
      resposta => saiu || setFaltas(resposta.faltas),
      () => saiu || setFaltas(antes => antes ?? []),
    )
    return () => {
      saiu = true
    }
  }, [missao, perguntar, minuto, comSinal])
  return perguntar ? faltas : []
}
