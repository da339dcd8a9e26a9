/*
 * Starts watching the device's position, passes on readings with a rounded accuracy and turns
 * failures into sentences for the user. It returns the function that stops the watch.
 */
import { abrirAjustesDoAplicativo, vigiarPosicao } from '@nuvem/cliente/aparelho'
import { lerFalha } from '@/sessao/erros/falha'
import type { PosicaoDoAparelho } from './posicao'

interface TextosDoAviso {
  titulo: string
  mensagem: string
}

const SEM_SINAL = 'Sem sinal de GPS no momento...'
const NAO_LIGOU = 'Falha ao iniciar o GPS em segundo plano.'
const SEM_PERMISSAO_NO_APLICATIVO = 'NOT_AUTHORIZED'

/**
 * Codes not matched here fall back to the missing signal message.
 */
const motivoDe = (codigo: string, paraQue: string): string => {
  if (codigo === SEM_PERMISSAO_NO_APLICATIVO)
    return `Permita a localização "o tempo todo" nas configurações para ${paraQue} seguir em segundo plano.`
  if (codigo === 'permission-denied') return `Permita a LOCALIZAÇÃO para ${paraQue} funcionar.`
  return codigo === 'failed-precondition' ? 'Este aparelho não tem GPS disponível.' : SEM_SINAL
}

interface Opcoes {
  distanceFilter?: number
  /** O que deixa de funcionar sem a posição, na frase que se diz. */
  paraQue?: string
}

/** Segue a posição do aparelho até parar; no aplicativo instalado, também com a tela apagada. */
export function acompanharPosicao(
  textos: TextosDoAviso,
  aoLer: (posicao: PosicaoDoAparelho, lidaEm: number) => void,
  aoFalhar: (mensagem: string) => void = () => {},
  { distanceFilter = 3, paraQue = 'a ronda' }: Opcoes = {},
): () => void {
  // The try covers only a failure to start; later failures arrive through the error callback.
  try {
    return vigiarPosicao(
      ({ lat, lng, precisaoM, lidaEm }) => aoLer({ lat, lng, precisaoM: Math.round(precisaoM || 0) }, lidaEm),
      erro => {
        const { codigo } = lerFalha(erro)
        aoFalhar(motivoDe(codigo, paraQue))
        // The user has already been told what to allow, so a failure to open the settings is
        // ignored.
        if (codigo === SEM_PERMISSAO_NO_APLICATIVO) abrirAjustesDoAplicativo().catch(() => {})
      },
      { ...textos, distanciaM: distanceFilter },
    )
  } catch {
    aoFalhar(NAO_LIGOU)
    // Callers still get a function, so they can stop without checking whether the watch began.
    return () => {}
  }
}
