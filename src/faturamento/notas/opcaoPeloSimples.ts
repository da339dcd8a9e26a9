import { REGIMES_DA_NOTA } from '../fiscal/padrao'
import type { RascunhoDaNota } from './tipos'

export const opcaoPeloSimples = ({ prestador }: Pick<RascunhoDaNota, 'prestador'>) =>
  REGIMES_DA_NOTA.find(({ id }) => id === prestador.regimeId)!.opSimpNac

/** Só a quem é do Simples a nota pode não dizer a alíquota do ISS. */
export const faltaAliquotaDoIss = (nota: Pick<RascunhoDaNota, 'prestador' | 'valores'>): boolean =>
  nota.valores.issPct === null && opcaoPeloSimples(nota) === 1
