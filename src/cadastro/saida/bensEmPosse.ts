import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { lerUmaVez } from '@/data/leituras/umaVez'

interface Bem {
  posseTipo?: unknown
  estado?: unknown
}

/** Dos bens achados pela `posseId`: um posto pode ter o mesmo id, e o baixado já não se cobra. */
export const ehBemDaPessoa = ({ posseTipo, estado }: Bem): boolean => posseTipo === 'pessoa' && estado !== 'baixado'

interface Material {
  itemNome: string
  tamanho: string | null
  comEle: number
  natureza: string
}

/** O que se gasta não se cobra de volta. */
export const ficaComAlguem = ({ comEle, natureza }: Pick<Material, 'comEle' | 'natureza'>): boolean =>
  comEle > 0 && natureza !== 'consumo'

/** Em `almox_posses`. */
export const idDaPosseDaPessoa = (funcionarioId: string): string => `pessoa_${funcionarioId}`

/** "Botina 41" ou "Camisa M (2)". */
export const materialPorDevolver = (posses: readonly Material[]): string[] =>
  posses
    .filter(ficaComAlguem)
    .map(({ itemNome, tamanho, comEle }) =>
      [itemNome || 'Material', tamanho, comEle !== 1 && `(${comEle})`].filter(Boolean).join(' '),
    )

/** O que se cobra de quem sai: os bens com etiqueta, e o uniforme e o material do almoxarifado. */
export async function oQueTemConsigo(funcionarioId: string): Promise<{ bens: number; material: string[] }> {
  const [bens, posses] = await Promise.all([
    lerUmaVez('ativos', onde('posseId', '==', funcionarioId)),
    lerUmaVez('almox_posses', onde(CAMPO_ID, '==', idDaPosseDaPessoa(funcionarioId))),
  ])
  return {
    bens: bens.filter(ehBemDaPessoa).length,
    material: posses.flatMap(guardada => materialPorDevolver(guardada.posses)),
  }
}
