import type { EstadoDaRequisicao, LinhaDaRequisicao, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'

export const ESTADOS_ABERTOS: readonly EstadoDaRequisicao[] = ['aguardando', 'aprovada', 'parcial']

export const requisicaoAberta = ({ estado }: Pick<RequisicaoDoAlmoxarifado, 'estado'>): boolean =>
  ESTADOS_ABERTOS.includes(estado)

/** Antes da decisão, o que se pediu; depois, o que se aprovou e ainda não saiu. */
export const faltaEntregar = ({
  quantidade,
  aprovada = quantidade,
  atendida = 0,
}: Pick<LinhaDaRequisicao, 'quantidade' | 'aprovada' | 'atendida'>): number => emMilesimos(aprovada - atendida)
