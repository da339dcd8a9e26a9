import { abrirAjustesDoAplicativo, vigiarPosicao } from '@nuvem/cliente/aparelho'
import type { PosicaoDoAparelho } from './posicao'

interface TextosDoAviso {
  titulo: string
  mensagem: string
}

const SEM_SINAL = 'Sem sinal de GPS no momento...'
const NAO_LIGOU = 'Falha ao iniciar o GPS em segundo plano.'
const SEM_PERMISSAO_NO_APLICATIVO = 'NOT_AUTHORIZED'
const MOTIVOS: ReadonlyMap<unknown, string> = new Map([
  [
    SEM_PERMISSAO_NO_APLICATIVO,
    'Permita a localização "o tempo todo" nas configurações para a ronda seguir em segundo plano.',
  ],
  ['permission-denied', 'Permita a LOCALIZAÇÃO para a ronda funcionar.'],
  ['failed-precondition', 'Este aparelho não tem GPS disponível.'],
])

/** Segue a posição do aparelho até parar; no aplicativo instalado, também com a tela apagada. */
export function acompanharPosicao(
  textos: TextosDoAviso,
  aoLer: (posicao: PosicaoDoAparelho) => void,
  aoFalhar: (mensagem: string) => void = () => {},
  { distanceFilter = 3 }: { distanceFilter?: number } = {},
): () => void {
  try {
    return vigiarPosicao(
      ({ lat, lng, precisaoM }) => aoLer({ lat, lng, precisaoM: Math.round(precisaoM || 0) }),
      erro => {
        const { code } = erro as { code?: unknown }
        aoFalhar(MOTIVOS.get(code) ?? SEM_SINAL)
        if (code === SEM_PERMISSAO_NO_APLICATIVO) abrirAjustesDoAplicativo().catch(() => {})
      },
      { ...textos, distanciaM: distanceFilter },
    )
  } catch {
    aoFalhar(NAO_LIGOU)
    return () => {}
  }
}
