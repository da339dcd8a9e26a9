import type { Contrato } from '../tipos'

/**
 * O contrato, para quem lhe pergunta a quem escrever, quem paga ou a quem procurar: só responde pelo cliente que tem agora. Os
 * meses de um cliente de antes mandam-se aos contatos do cadastro dele. Recebe o contrato como está guardado, e não o de um dia.
 */
export const doClienteNoContrato = (
  contrato: Contrato | null | undefined,
  clienteId: string,
): Pick<Contrato, 'faturamento' | 'cobranca' | 'planoOperacional'> | null =>
  contrato?.clienteId === clienteId ? contrato : null
