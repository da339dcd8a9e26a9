import type { Posicao } from '@/data/mapa/posicao'

export interface PessoaNoMapa extends Posicao {
  /** Só serve para distinguir duas pessoas do mesmo nome. */
  chave: string
  nome: string
  papel: string
  em: string
  precisaoM: number | null
  /** Ausente quando o posto não tem área, ou quando a posição não diz se a pessoa está nele. */
  noPosto?: boolean
  /** Só de quem está fora. */
  distanciaM?: number
}

export interface EquipeDoPosto {
  id: string
  nome: string
  cerca?: Posicao & { raioM: number }
  pessoas: PessoaNoMapa[]
}

export interface PontoNoRastro extends Posicao {
  em: string
  precisaoM: number | null
}

export interface RastroDoPosto {
  postoNome: string
  pessoas: { chave: string; nome: string; pontos: PontoNoRastro[] }[]
}

export interface EventoDaCasa {
  id: string
  nome: string
  localNome: string
  data: string
  horaInicio: string
  horaFim: string
  cancelado: boolean
  equipe: {
    totalDaEquipe: number
    porFuncao: { funcao: string; naEquipe: number; contratado: number }[]
    pessoas: { nome: string; funcao: string; cpf: string }[]
  }
  acessos: {
    credencialId: string
    empresaNome: string
    pessoaNome: string
    funcao: string
    entrada: string
    saida: string | null
    /** Falso também em quem saiu sem que a saída se registrasse. */
    dentro: boolean
  }[]
  /** O termo só existe depois da noite. */
  temTermo: boolean
}

export interface VisitaNoPortal {
  id: string
  postoNome: string
  data: string
  supervisor: string
  chegada: string
  saida: string | null
  permMin: number | null
  obrigOk: number
  obrigTotal: number
  fotos: { url: string; nome: string }[]
}

export interface RotinaNoPortal {
  id: string
  checklistNome: string
  data: string
  em: string
  funcionarioNome: string
  conformes: number
  totalRespostas: number
  pendencias: { itemId: string; nome: string; obs: string; fotoUrl: string | null }[]
}

export interface OperacaoDoCliente {
  visitas: VisitaNoPortal[]
  rotinas: RotinaNoPortal[]
}
