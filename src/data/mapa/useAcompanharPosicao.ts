import { manterTelaAcesa } from '@nuvem/cliente/aparelho'
import { useEffect, useEffectEvent } from 'react'
import { acompanharPosicao } from './acompanharPosicao'
import { type PosicaoDoAparelho, posicaoAtual } from './posicao'

/** Parado num lugar, o navegador deixa de dar posições, e não se saberia que a pessoa continua lá. */
const SILENCIO_DO_GPS_MS = 20_000

interface Pedido {
  titulo: string
  mensagem: string
  /** O que deixa de funcionar sem a posição, na frase que se diz. */
  paraQue: string
  /** `lidaEm`, no relógio do aparelho, só vem com a que o telefone mandou por si. */
  aoLer: (posicao: PosicaoDoAparelho, lidaEm?: number) => void
  aoFalhar: (mensagem: string) => void
}

/** Segue a posição enquanto a tela existir, e não a deixa apagar. */
export function useAcompanharPosicao({ titulo, mensagem, paraQue, aoLer, aoFalhar }: Pedido): void {
  const ler = useEffectEvent(aoLer)
  const falhar = useEffectEvent(aoFalhar)
  useEffect(() => {
    let ultima = 0
    const receber = (posicao: PosicaoDoAparelho, lidaEm?: number) => {
      ultima = Date.now()
      ler(posicao, lidaEm)
    }
    const parar = acompanharPosicao({ titulo, mensagem }, receber, frase => falhar(frase), { paraQue })
    const deixarApagar = manterTelaAcesa()
    const relogio = setInterval(() => {
      if (Date.now() - ultima >= SILENCIO_DO_GPS_MS) void posicaoAtual().then(lida => lida && receber(lida))
    }, SILENCIO_DO_GPS_MS)
    return () => {
      parar()
      deixarApagar()
      clearInterval(relogio)
    }
  }, [titulo, mensagem, paraQue])
}
