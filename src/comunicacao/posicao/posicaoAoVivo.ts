import { atualizarDocumento, gravarDocumento, horaDoServidor } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { type Posicao, type PosicaoSuavizada, posicaoAtual } from '@/data/mapa/posicao'
import { temServidor } from '@/data/offline/useTemServidor'

/** Quem está na rua, como a central o vê. */
export interface PessoaNaRua {
  uid: string
  nome: string
  role: string
  /** O servidor o põe, pela conta. */
  funcionarioId?: string | null
}

/** `equipe_localizacoes`, pelo uid: onde a pessoa está agora. */
export interface PosicaoAoVivo extends PessoaNaRua, Posicao, Partial<Omit<PosicaoSuavizada, keyof Posicao>> {
  precisaoM: number
  em: string
}

/** `equipe_pings`, pelo uid: a central pergunta onde a pessoa está, e o telefone só marca que respondeu. */
export interface PingDeLocalizacao {
  atendidoEm?: string | null
}

/** O que falhar aqui não é da pessoa que está trabalhando: a próxima leitura corrige. */
export const semAtrapalhar = (gravar: () => Promise<void>): Promise<void> => (async () => gravar())().catch(() => {})

/** Direto no banco: é a cada meio minuto, em cada telefone, e não há versão anterior que interesse a alguém. */
export async function gravarPosicaoAoVivo(posicao: PosicaoAoVivo): Promise<void> {
  // Sem sinal, as de um turno inteiro ficariam na fila, velhas, à frente do que importa. O rastro as conta.
  if (!temServidor()) return
  await semAtrapalhar(() =>
    gravarDocumento(
      docDoAmbiente('equipe_localizacoes', posicao.uid),
      { ...posicao, atualizadoEm: horaDoServidor() },
      { merge: true },
    ),
  )
}

/** Manda a posição de agora à central; sem GPS, o pedido também fica respondido. */
export async function responderPing(uid: string, nome: string, role: string, esperaMs: number): Promise<void> {
  const lida = await posicaoAtual(esperaMs)
  if (lida) void gravarPosicaoAoVivo({ uid, nome, role, ...lida, em: agoraEmISO() })
  await semAtrapalhar(() => atualizarDocumento(docDoAmbiente('equipe_pings', uid), { atendidoEm: agoraEmISO() }))
}
