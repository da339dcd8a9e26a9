/*
 * Links inspections to escort missions and keeps the waiting links in localStorage, one list per
 * uid, until the server takes them or the mission shows they are no longer needed. ligar queues
 * the link before calling the server and drops it only after the call succeeds, so a failure
 * leaves it waiting. While there is something queued and a signal, an effect goes through the list
 * at once and then on a timer, checking it against the missions passed in.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { temServidor, useTemServidor } from '@/data/offline/useTemServidor'
import { acaoDeEscolta } from '../escolta/acaoDeEscolta'
import type { Escolta } from '../escolta/tipos'

export interface VistoriaPorLigar {
  escoltaId: string
  veiculoId: string
  vistoriaId: string
  tipo: 'Retirada' | 'Devolução'
}

const chaveDe = (uid: string): string => `tarvo.escolta.vistorias:${uid}`

function guardadas(uid: string): VistoriaPorLigar[] {
  try {
    return JSON.parse(localStorage.getItem(chaveDe(uid)) ?? '[]')
  } catch {
    return []
  }
}

function guardar(uid: string, lista: readonly VistoriaPorLigar[]): void {
  try {
    localStorage.setItem(chaveDe(uid), JSON.stringify(lista))
  } catch {
    // Sem onde guardar, a ligação vale enquanto a tela estiver aberta.
  }
}

const TENTAR_DE_NOVO_MS = 20_000

/**
 * The mission's status can settle a link even with no inspection id on the vehicle: at em_rota a
 * Retirada counts as done, while a Devolução still waits until its id appears or the status is
 * encerrada.
 */
const jaLigada = ({ vistorias, status }: Escolta, { veiculoId, tipo }: VistoriaPorLigar): boolean => {
  const { retiradaId = '', devolucaoId = '' } = vistorias[veiculoId] ?? {}
  return tipo === 'Retirada' ? !!retiradaId || status !== 'planejada' : !!devolucaoId || status === 'encerrada'
}

const lugarDe = ({ escoltaId, veiculoId, tipo }: VistoriaPorLigar): string => `${escoltaId}/${veiculoId}/${tipo}`

/**
 * A vistoria feita sem sinal chega ao servidor sozinha; a ligação dela com a missão espera aqui, também com a página
 * fechada.
 */
export function useVistoriasPorLigar(uid: string, missoes: readonly Escolta[]) {
  const [esperando, setEsperando] = useState(() => guardadas(uid))
  const comSinal = useTemServidor()
  const trocar = (mudar: (antes: readonly VistoriaPorLigar[]) => VistoriaPorLigar[]) =>
    setEsperando(antes => {
      const agora = mudar(antes)
      guardar(uid, agora)
      return agora
    })

  /** Lança o que o servidor disse; a ligação continua à espera. */
  async function ligar(vistoria: VistoriaPorLigar): Promise<void> {
    // Quem vistoriou de novo quer a mais nova.
    const outras = (antes: readonly VistoriaPorLigar[]) => antes.filter(outra => lugarDe(outra) !== lugarDe(vistoria))
    trocar(antes => [...outras(antes), vistoria])
    await acaoDeEscolta<typeof import('./servidor/ligarVistoria.acao')>({ acao: 'ligarVistoria', ...vistoria })
    trocar(outras)
  }

  // As an effect event it reads the current esperando and missoes, so fresh mission data doesn't
  // restart the timer. A link whose mission isn't in missoes stays queued, and sends go one after
  // another.
  const tentarDeNovo = useEffectEvent(async () => {
    for (const vistoria of esperando) {
      const missao = missoes.find(({ id }) => id === vistoria.escoltaId)
      if (missao && jaLigada(missao, vistoria))
        trocar(antes => antes.filter(({ vistoriaId }) => vistoriaId !== vistoria.vistoriaId))
      else if (missao && temServidor()) await ligar(vistoria).catch(() => {})
    }
  })
  const quantas = esperando.length
  useEffect(() => {
    if (!quantas || !comSinal) return
    void tentarDeNovo()
    const relogio = setInterval(() => void tentarDeNovo(), TENTAR_DE_NOVO_MS)
    return () => clearInterval(relogio)
  }, [quantas, comSinal])

  return { esperando, ligar }
}
