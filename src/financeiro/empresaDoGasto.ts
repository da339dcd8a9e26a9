import type { OutroRegistro } from '@nuvem/comum/acesso'
import type { Dia } from '@/data/calendario/dias'
import { type ComPassado, naData } from '@/data/passado/passado'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'

interface Lido extends ComPassado {
  contratoId?: string
  empresaId?: string
}

/**
 * O gasto num posto é da empresa do contrato dele, como eram no dia em que se gastou. Pergunta sem esperar, para que a regra de
 * gravação também a possa usar: o que `outro` ainda não leu responde nulo.
 */
export function empresaDoGastoNoPosto(outro: OutroRegistro, postoId: unknown, dia: Dia): string | undefined {
  const noDia = (colecao: string, id: unknown): Lido | null => {
    const lido: Lido | null = outro(colecao, id)
    return lido && naData(lido, dia)
  }
  return noDia('contratos', noDia('postos', postoId)?.contratoId)?.empresaId
}

/** A empresa que a pessoa escolhe confere-se com os limites dela; a do posto, só quando se sabe qual é. */
export const recusaDaEmpresaDoPosto = (quem: Ator, empresaId: string | null | undefined): string | null =>
  !empresaId || alcancaEmpresa(quem, empresaId) ? null : 'O posto é de uma empresa que o seu acesso não alcança.'
