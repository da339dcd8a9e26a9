/*
 * Records the verdict on a vehicle inspection, with signature and position, for someone entitled
 * to decide. The position search can start while the person signs; its promise waits in a ref
 * until decidir picks it up. From there the path splits: whoever registered the inspection goes
 * through a server function, anyone else through the batch in gravarDecisao. Both run inside
 * gravar, which supplies the in-progress flag and the failure sentence.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useRef } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { posicaoAtual } from '@/data/mapa/posicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import type { Ator } from '@/sessao/permissoes/ator'
import { registrouAVistoria } from '../direitos'
import { fraseDaFalha } from '../falhas'
import { aprovacaoDaVistoria } from '../regras/registroDaVistoria'
import type { Vistoria } from '../tipos'

const ESPERA_DA_POSICAO_MS = 6_000

const FRASE_DA_PROPRIA: Readonly<Record<Vistoria['tipo'], string>> = {
  Retirada: 'Saída confirmada e assinada (marcada como confirmação própria).',
  Devolução: 'Baixa dada e assinada (marcada como baixa própria).',
  Mensal: 'Vistoria mensal conferida e assinada (marcada como conferência própria).',
}

const confirmarPropriaVistoria =
  noServidor<typeof import('../servidor/confirmarPropriaVistoria.funcao')>('confirmarPropriaVistoria')

export interface Decisao {
  aprovada: boolean
  /**
   * Null when nobody signed. A refusal adds no frota_assinaturas item to the batch.
   */
  assinatura: string | null
  motivo?: string
}

/** A decisão e a assinatura de quem confirma entram juntas: uma sem a outra não vale. */
export const gravarDecisao = (id: string, decisao: Parameters<typeof aprovacaoDaVistoria>[0]): Promise<unknown> =>
  gravarEmLote([
    { name: 'vistorias', id, data: aprovacaoDaVistoria(decisao), atualizar: true },
    ...(decisao.aprovada
      ? [
          {
            name: 'frota_assinaturas',
            id,
            data: { aprovador: decisao.assinatura },
            atualizar: true,
            semLog: true,
          } satisfies ItemDoLote<'frota_assinaturas'>,
        ]
      : []),
  ])

/** A confirmação de quem é responsável pelo carro, ou a recusa: uma só, e por inteiro. */
export function useDecisaoDaVistoria(vistoria: Vistoria, ator: Ator, podeDecidir: boolean) {
  const { uid, nome } = ator
  const notificar = useToast()
  const propria = podeDecidir && registrouAVistoria(ator, vistoria)
  const { gravar, gravando } = useGravacao({
    frase: erro =>
      fraseDaFalha('O sistema não aceitou')(erro) + (propria ? '' : ' Só quem não registrou confirma, e só uma vez.'),
  })
  // Holds the promise, not the result, so decidir can await a search that is still running.
  const posicao = useRef<ReturnType<typeof posicaoAtual>>(undefined)
  /** Enquanto a pessoa assina, o aparelho já procura onde ela está; quem desiste e volta pode estar noutro lugar. */
  const procurarPosicao = () => {
    posicao.current = posicaoAtual(ESPERA_DA_POSICAO_MS)
    return posicao.current
  }

  async function decidir({ aprovada, assinatura, motivo }: Decisao): Promise<boolean> {
    if (!podeDecidir) {
      notificar('Quem registrou não pode confirmar a própria vistoria.', 'error')
      return false
    }
    // One's own inspection can be confirmed with a signature but not refused here. This exit is
    // also what makes `assinatura!` hold further down.
    if (propria && !(aprovada && assinatura)) return false
    return gravar(async () => {
      const achada = await (posicao.current ?? procurarPosicao())
      // Cleared once used, so another try after a failed write searches again instead of reusing
      // the old place.
      posicao.current = undefined
      // A falsy result passes through as it is, and the decision goes on without coordinates.
      const geo = achada && { lat: achada.lat, lng: achada.lng }
      if (propria) {
        await confirmarPropriaVistoria({ vistoriaId: vistoria.id, assinatura: assinatura!, geo })
        return FRASE_DA_PROPRIA[vistoria.tipo]
      }
      await gravarDecisao(vistoria.id, { aprovada, uid, nome, agoraISO: agoraEmISO(), geo, assinatura, motivo })
      return aprovada ? 'Vistoria confirmada e assinada.' : 'Vistoria recusada — o motivo ficou registrado.'
    })
  }
  return { decidir, gravando, procurarPosicao }
}
