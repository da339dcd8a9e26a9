/*
 * Holds the title and the save label of the form for each movement type.
 */
import type { TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'

/**
 * A new movement type won't compile until it has both texts here. The title also opens the label
 * of a queued document in useNovoDocumento.
 */
export const TITULOS_DO_FORMULARIO: Readonly<
  Record<TipoDeMovimentoDoAlmoxarifado, { titulo: string; gravar: string }>
> = {
  saida: { titulo: 'Nova saída', gravar: 'Gravar a saída' },
  entrada: { titulo: 'Nova entrada', gravar: 'Gravar a entrada' },
  devolucao: { titulo: 'Nova devolução', gravar: 'Gravar a devolução' },
  transferencia: { titulo: 'Nova transferência', gravar: 'Gravar a transferência' },
  ajuste: { titulo: 'Novo ajuste de estoque', gravar: 'Gravar o ajuste' },
  perda: { titulo: 'Registrar perda ou extravio', gravar: 'Gravar a perda' },
}
