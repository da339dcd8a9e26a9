/*
 * Reshapes a `PessoaParaConversa` into a `PessoaDoPublico`, adding the class and, for a provider,
 * the reason that bars an invitation.
 */
import type { PessoaParaConversa } from '../comecar/pessoasParaConversa'
import type { PessoaDoPublico } from '../waQrMotor/publico'

/**
 * A status missing from this table, or no status at all, ends as null, which means nothing
 * impedes.
 */
const IMPEDEM: Readonly<Record<string, string>> = {
  Bloqueado: 'Bloqueado no cadastro de prestadores.',
  Inativo: 'Inativo no cadastro de prestadores.',
}

/** O que, na situação de um prestador, o impede de ser convidado para um grupo. */
export const impedimentoDoPrestador = (situacao: string | undefined): string | null => IMPEDEM[situacao ?? ''] ?? null

export function pessoaDoPublico(pessoa: PessoaParaConversa): PessoaDoPublico {
  const { tipo, id, nome, funcoes, postoIds, clienteIds, empresaId, situacao, semTelefone } = pessoa
  // Whatever is not `prestador` is classed as staff, and its `situacao` is copied without ever
  // becoming an impediment.
  const deFora = tipo === 'prestador'
  return {
    tipo,
    id,
    nome,
    funcoes,
    postoIds,
    clienteIds,
    empresaId,
    situacao,
    semTelefone,
    classe: deFora ? 'prestador' : 'funcionario',
    chaveTel: pessoa.conversaChave,
    final: pessoa.telefoneFinal,
    impedimento: deFora ? impedimentoDoPrestador(situacao) : null,
  }
}
