export const AMBIENTE_DE_DEMONSTRACAO = 'demonstracao'

export interface QuemEntra {
  uid: string
  /** De quem tem ficha vale o nome que está nela. */
  nome: string
  funcionarioId?: string
}

/** As pessoas que entram na demonstração: qualquer parte pode dar a uma delas um registro. */
export const QUEM_ENTRA = {
  admin: { uid: 'admin-de-exemplo', nome: 'Helena Duarte' },
  rh: { uid: 'rh-de-exemplo', nome: 'Rosana Teixeira' },
  financeiro: { uid: 'financeiro-de-exemplo', nome: 'Otávio Leal' },
  operacoes: { uid: 'operacoes-de-exemplo', nome: 'Marcelo Brito' },
  supervisor: { uid: 'supervisor-de-exemplo', nome: 'Adriano Castro Mota', funcionarioId: 'pessoa-021' },
  cliente: { uid: 'cliente-de-exemplo', nome: 'Shopping Baía Azul' },
  colaborador: { uid: 'colaborador-de-exemplo', nome: 'Colaborador', funcionarioId: 'pessoa-060' },
  /** A mesma pessoa, no portal. */
  portal: { uid: 'portal-de-exemplo', nome: 'Colaborador', funcionarioId: 'pessoa-060' },
  /** O telefone que fica no posto: sem ficha, serve a quem lá estiver. */
  posto: { uid: 'conta-posto-06', nome: 'Telefone do posto' },
  painel: { uid: 'painel-de-exemplo', nome: 'Painel da Operação' },
  contador: { uid: 'contadora-de-exemplo', nome: 'Beatriz Sampaio' },
  equipe: { uid: 'equipe-de-exemplo', nome: 'Equipe da plataforma' },
} satisfies Record<string, QuemEntra>
