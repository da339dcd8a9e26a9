/*
 * Turns a person or a post into the destination recorded on warehouse documents, copying the names
 * so that the document carries them itself.
 */
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import type { Posto } from '@/escalas/tipos'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'

/** A pessoa com os nomes de hoje; `posto` é onde ela trabalha. */
export const pessoaComoDestino = (
  { id, nome, matricula, empresaId }: Pick<Funcionario, 'id' | 'nome' | 'matricula' | 'empresaId'>,
  posto: Pick<Posto, 'id' | 'nome' | 'clienteId'> | null | undefined,
): DestinoDoAlmoxarifado => ({
  tipo: 'pessoa',
  funcionarioId: id,
  nome,
  matricula: matricula ?? '',
  postoId: posto?.id ?? null,
  postoNome: posto?.nome ?? '',
  clienteId: posto?.clienteId || null,
  empresaId: empresaId || null,
})

/**
 * A missing client leaves clienteNome empty, while an empty clienteId becomes null, so a post
 * without a client has one form.
 */
export const postoComoDestino = (
  { id, nome, clienteId }: Pick<Posto, 'id' | 'nome' | 'clienteId'>,
  cliente: Pick<Cliente, 'nome'> | null | undefined,
): DestinoDoAlmoxarifado => ({
  tipo: 'posto',
  postoId: id,
  nome,
  clienteId: clienteId || null,
  clienteNome: cliente?.nome ?? '',
})
