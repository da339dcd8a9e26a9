import { novoId } from '@nuvem/comum/caminhos'
import type { BlocoDoModelo } from '../modelo'

/** `para` é um vão entre os blocos, contado antes da mudança; a mesma lista, quando a ordem fica igual. */
export function moverBloco(blocos: BlocoDoModelo[], id: string, para: number): BlocoDoModelo[] {
  const de = blocos.findIndex(bloco => bloco.id === id)
  const lugar = para > de ? para - 1 : para
  if (de < 0 || lugar === de || para < 0 || para > blocos.length) return blocos
  const outros = blocos.toSpliced(de, 1)
  return outros.toSpliced(lugar, 0, blocos[de]!)
}

export const copiaDoBloco = (bloco: BlocoDoModelo): BlocoDoModelo => ({ ...structuredClone(bloco), id: novoId() })
