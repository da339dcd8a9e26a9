import { FONTE_DA_ASSINATURA, familiaComReserva } from '@/data/fontes/fontesDoEstudio'
import { iniciais } from '@/data/texto/iniciais'
import { IMAGEM } from '../pad/useTraco'

/** O visto de quem assina digitando o nome: as iniciais, na letra da assinatura. Nulo onde não se pode desenhar. */
export function vistoDigitado(nome: string): string | null {
  const tela = Object.assign(document.createElement('canvas'), { width: IMAGEM.largura, height: IMAGEM.altura })
  const pincel = tela.getContext('2d')
  if (!pincel) return null
  pincel.font = `${IMAGEM.altura * 0.7}px ${familiaComReserva(FONTE_DA_ASSINATURA)}`
  pincel.fillStyle = '#0f172a'
  pincel.textAlign = 'center'
  pincel.textBaseline = 'middle'
  pincel.fillText(iniciais(nome), IMAGEM.largura / 2, IMAGEM.altura / 2)
  return tela.toDataURL('image/png')
}
