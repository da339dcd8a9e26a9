/*
 * Switches a returning person's blocked accounts back on. The person's files are gathered by CPF
 * before the transaction starts; inside it, the given file is read again and the accounts linked
 * to any of those files are updated, each with its trail entry.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/**
 * Quem trabalha aqui volta a entrar com a conta que só a saída tinha bloqueado, também quando voltou com outra ficha; a que
 * alguém bloqueou continua bloqueada.
 */
export async function devolverAcesso(banco: Banco, ambiente: string, fichaId: string): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const cpf = soDigitos((await banco.ler<Funcionario>(`${raiz}/funcionarios/${fichaId}`))?.cpf)
  // The CPF may be stored as bare digits or formatted, so both spellings are searched. Without a
  // CPF, only `fichaId` itself is used below.
  const doCpf = cpf
    ? await banco.buscar(`${raiz}/funcionarios`, { filtros: [['cpf', 'in', [cpf, formatarCpf(cpf)]]] })
    : []
  const fichas = [...new Set([fichaId, ...doCpf.map(({ id }) => id)])]
  await banco.transacao(async t => {
    const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${fichaId}`)
    if (!ficha || !estaAtivaEm(ficha)) return
    const contas = await t.buscar<PerfilDeUsuario>(`${raiz}/usuarios`, { filtros: [['funcionarioId', 'in', fichas]] })
    // Clearing the flag along with the block means a later block that doesn't set it again is left
    // alone here.
    for (const conta of contas.filter(({ ativo, bloqueadoNaSaida }) => !ativo && bloqueadoNaSaida)) {
      t.atualizar(`${raiz}/usuarios/${conta.id}`, { ativo: true, bloqueadoNaSaida: false })
      anotarDaRotina(t, ambiente, {
        acao: 'alteracao',
        colecao: 'usuarios',
        docId: conta.id,
        antes: conta,
        depois: { ...conta, ativo: true },
      })
    }
  })
}
