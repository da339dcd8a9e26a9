/**
 * Fixes the client's sectors and derives their types from the list itself. satisfies checks each
 * entry against this shape while as const keeps the literal ids, so a new entry widens IdDoSetor
 * by itself.
 */
interface Setor {
  id: string
  nome: string
  descricao: string
  /** Só muda quem pode ver dinheiro. */
  dinheiro: boolean
}

export const SETORES_DO_CLIENTE = [
  {
    id: 'operacoes',
    nome: 'Operações',
    descricao: 'Quem acompanha os postos no dia a dia.',
    dinheiro: false,
  },
  { id: 'dp', nome: 'DP / RH', descricao: 'Quem confere os papéis da equipe.', dinheiro: false },
  { id: 'financeiro', nome: 'Financeiro', descricao: 'Quem atesta a medição e paga a fatura.', dinheiro: true },
] as const satisfies readonly Setor[]

export type SetorDoCliente = (typeof SETORES_DO_CLIENTE)[number]
export type IdDoSetor = SetorDoCliente['id']
