export type PapelBase = 'Admin' | 'Financeiro' | 'Operacional' | 'RH' | 'Cliente' | 'Colaborador' | 'Dispositivo'

export interface Permissoes {
  /** Telas concedidas. Vazia: vale o padrão do papel. */
  modulos?: string[]
  acoes?: Record<string, boolean>
  /** Nas quatro listas de alcance, vazia quer dizer "sem restrição". */
  empresasPermitidas?: string[]
  casasPermitidas?: string[]
  clientesPermitidos?: string[]
  postosPermitidos?: string[]
  recebeAlertasEventos?: boolean
  papeisExtras?: string[]
  campoNoComputador?: boolean
  crachasWhatsapp?: string[]
  criaGruposWhatsapp?: boolean
}

/** Do que só se escolhe na própria pessoa, e fica no perfil dela, o resultado da junção com os grupos não fala. */
export type PermissoesEfetivas = Omit<Permissoes, 'clientesPermitidos' | 'crachasWhatsapp' | 'criaGruposWhatsapp'>

export interface PerfilDeUsuario {
  id?: string
  uid: string
  nome: string
  email?: string
  /** Passa a ser o dela quando abrir o link que lá chegou. */
  emailPorProvar?: string
  loginUsuario?: string
  /** Ausente num perfil antigo: lê-se como "Colaborador". */
  role?: PapelBase
  /** Só `true` deixa entrar. */
  ativo?: boolean
  /** Quando (em ms) o acesso acabou sozinho, por a pessoa ter saído da empresa; volta com ela. */
  bloqueadoNaSaida?: number | false
  permissoes?: Permissoes
  permissoesModelo?: 'soma'
  /** Forma antiga, mantida igual ao primeiro de `gruposIds`. */
  grupoId?: string | null
  gruposIds?: string[]
  funcionarioId?: string | null
  clienteId?: string | null
  postoId?: string | null
  dispositivoTipo?: 'ponto' | 'eventos'
  dispositivoId?: string
  /** O relógio que esta conta foi, até a central o desligar. */
  desligadoDe?: string
  pareadoEmMs?: number
  /**
   * Quando outro tablet tomou o lugar deste, ou a central desligou o da porta de um evento. Daí em diante ele só entrega o que já
   * lá se tinha feito.
   */
  substituidoEmMs?: number
  /** Casa atendida pelo tablet de porta. */
  eventoLocalId?: string
}

export interface Grupo {
  id: string
  nome: string
  descricao?: string
  /** Nível aplicado aos membros; null num grupo sem nível. */
  role?: PapelBase | null
  permissoes?: Permissoes
}

export interface Ambiente {
  id: string
  nome: string
  /** De quem recebeu o primeiro acesso, ou de quem ficou a administrar: a quem a equipe da plataforma escreve. */
  adminEmail?: string
  demonstracao?: boolean
  /** O dia para o qual se fizeram todos os exemplos da demonstração. */
  exemplosDe?: string
  /** "manter" conserva a sessão quando o navegador é fechado. */
  sessaoAoFecharNavegador?: string
  /** Lê-se por `lerMarcaDaCentral`. */
  centralContador?: unknown
}

export interface ContaConectada {
  uid: string
  email: string | null
  displayName: string | null
  isAnonymous: boolean
  getIdToken: (renovar?: boolean) => Promise<string>
}

export interface ContaDoContador {
  uid: string
  email: string
  emailVerificado: boolean
}

export interface SenhaDoPortal {
  criadaEm: string
  /** O que a provou, e por quem: "pelo link que Ana Lima gerou". */
  como: string
}

/** Coleção `portal_pessoas`: o acesso de cada colaborador ao portal. Só o servidor a grava. */
export interface PessoaDoPortal {
  id: string
  funcionarioId: string
  /** Só `true` deixa ver o que é dele. */
  ativo?: boolean
  situacao?: 'convidado' | 'ativo' | 'revogado'
  conviteExpiraEmMs?: number | null
  ativadoEm?: string
  /** Depois de desligado, só um link do RH o abre de novo. */
  revogadoEm?: string
  /** A conta de quem o desligou. */
  revogadoPor?: string
  /** O nome de quem gerou o último link. */
  convidadoPor?: string
  /** As últimas, da mais nova à mais antiga. */
  senhas?: readonly SenhaDoPortal[]
  /** Quantas vezes o CPF não conferiu neste convite. */
  errosDoConvite?: number
  /** A conta, que é a mesma por mais que a senha mude: as respostas da pessoa a citam. */
  uid?: string
  empresaDaPessoa?: string | null
}

export interface ContaDoPortal {
  orgId: string
  funcionarioId: string
  uid: string
}

export interface ContextoDeAutenticacao {
  user: ContaConectada | null
  uid: string | null
  profile: PerfilDeUsuario | null
  role: PapelBase | null
  /** As do perfil já juntas com as dos grupos. */
  permissoes: PermissoesEfetivas | null
  isSuperAdmin: boolean
  /** Papéis extras que vêm dos grupos da pessoa. */
  extrasDoGrupo: string[]
  orgId: string
  orgMeta: Ambiente | null
  carregando: boolean
  contador: ContaDoContador | null
  portal: ContaDoPortal | null
  trocarAmbiente: (orgId: string) => Promise<void>
  signIn: (endereco: string, senha: string) => Promise<void>
  signOut: () => Promise<void>
}
