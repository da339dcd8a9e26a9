import type { OutroRegistro } from '@nuvem/comum/acesso'
import type { ComCnpj } from '@/cadastro/empresas/mesmoEmpregador'
import type { Dia } from '@/data/calendario/dias'
import { type ComPassado, naData } from '@/data/passado/passado'
import { limparDocumento } from '@/data/texto/documento'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'

interface Lido extends ComPassado {
  contratoId?: string
  clienteId?: string
  empresaId?: string
  cnpj?: string
}

/** O que responde sem esperar, para que a regra de gravação também pergunte: o que ainda não se leu é nulo, ou uma lista vazia. */
export interface CadastrosDoGasto {
  outro: OutroRegistro
  empresas: () => readonly ComCnpj[]
}

/**
 * O gasto num posto é da empresa do contrato dele, como eram no dia em que se gastou. Onde não há contrato, quem emprega é o próprio
 * cliente: é da empresa que tem o CNPJ dele.
 */
export function empresaDoGastoNoPosto(
  { outro, empresas }: CadastrosDoGasto,
  postoId: unknown,
  dia: Dia,
): string | undefined {
  const noDia = (colecao: string, id: unknown): Lido | null => {
    const lido: Lido | null = outro(colecao, id)
    return lido && naData(lido, dia)
  }
  const posto = noDia('postos', postoId)
  if (posto?.contratoId) return noDia('contratos', posto.contratoId)?.empresaId
  const doCliente = limparDocumento(noDia('clientes', posto?.clienteId)?.cnpj)
  return doCliente ? empresas().find(({ cnpj }) => limparDocumento(cnpj) === doCliente)?.id : undefined
}

/** A empresa que a pessoa escolhe confere-se com os limites dela; a do posto, só quando se sabe qual é. */
export const recusaDaEmpresaDoPosto = (quem: Ator, empresaId: string | null | undefined): string | null =>
  !empresaId || alcancaEmpresa(quem, empresaId) ? null : 'O posto é de uma empresa que o seu acesso não alcança.'
