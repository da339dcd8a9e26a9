import type { Instante } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'
import type { PerfilDoContador } from '@/sessao/permissoes/ator'

export const VINCULOS = 'contabil_vinculos'
export const ACESSOS = 'contabil_acessos'
export const TRILHA = 'contabil_trilha'
export const CONFIG_DA_CENTRAL = 'contabil_config'
export const CONFIG_GERAL = 'geral'

export type SituacaoDoAcessoDoContador = 'PENDENTE' | 'ATIVO' | 'REVOGADO'

/** Coleção `contabil_vinculos`. O id é o uid do contador; enquanto ninguém aceitou, o do convite, repetido em `uid`. */
export interface AcessoDoContador {
  id: string
  orgId: string
  uid: string
  nome?: string
  email: string
  perfil: PerfilDoContador
  empresas: string[]
  situacao: SituacaoDoAcessoDoContador
  conviteExpiraEm?: Instante
  /** O convite saiu pela conta da empresa, onde outros o leem: aceitá-lo não prova de quem é o e-mail. */
  semProva?: true
  /** Nulo: sem fim. Ausente ou ilegível não dá acesso. */
  validoAte: Instante | null
  crc?: { numero: string; uf: string }
  termo?: { versao: string; aceitoEm: Instante }
}

/** Um cliente como o contador o vê: ele não lê o cadastro das empresas. */
export interface VinculoDoContador {
  orgId: string
  orgNome: string
  perfil: PerfilDoContador
  empresas: string[]
  empresasInfo: Record<string, { nome: string; cnpj: string }>
  /** O dia em que ele aceitou o termo deste cliente. */
  desde?: Dia
}

export interface SituacaoDoContador {
  doisFatores: 'nao-configurado' | 'configurado'
  sessaoValida: boolean
  vinculos: VinculoDoContador[]
}

export interface LiberacaoDeSalario {
  liberado: boolean
  em?: Instante
  paraUids?: string[]
  /** Dos que a receberam, os que eram responsáveis: sem nenhum deles na empresa, ela acaba. */
  responsaveis?: string[]
  validaAte?: Instante | null
}

/** O documento `contabil_config/geral`, que nasce na ativação. */
export interface ConfigDaCentral {
  id: string
  duplaAprovacao?: boolean
  duplaAprovacaoMudadaEm?: string
  /** Por empresa. O contador não o recebe. */
  salarioIndividual?: Record<string, LiberacaoDeSalario>
}

/** Coleção `contabil_acessos`. */
export interface RegistroDeAcesso {
  id: string
  em: Instante
  uid: string
  nome: string
  /** As do vínculo naquela hora: o Admin que só vê outras não lê esta entrada. */
  empresas: readonly string[]
  tipo: 'sessao' | 'entrada' | 'negado'
  rota?: string
  /** De onde veio o pedido. */
  origem: string
}

export const ACOES_DA_TRILHA = {
  ativar: 'Central ativada',
  desligar: 'Central desligada',
  configurar: 'Aprovação das publicações alterada',
  convidar: 'Convite enviado',
  'cancelar-convite': 'Convite cancelado',
  'aceitar-convite': 'Convite aceito',
  'mudar-acesso': 'Acesso alterado',
  revogar: 'Acesso encerrado',
  rascunhar: 'Rascunho alterado',
  'descartar-rascunho': 'Rascunho descartado',
  'importar-linha-de-base': 'Linha de base importada',
  'pedir-aprovacao': 'Enviado ao administrador',
  'devolver-lote': 'Publicação recusada',
  publicar: 'Valores publicados',
  desfazer: 'Publicação desfeita',
  'conferir-trava': 'Trava conferida',
  'pedir-ajuste': 'Ajuste pedido',
  'pedido-aceitar': 'Pedido aceito',
  'pedido-perguntar': 'Pergunta a quem pediu',
  'pedido-responder': 'Resposta de quem pediu',
  'pedido-recusar': 'Pedido recusado',
  'aceitar-divergencia': 'Divergência aceita como está',
  'manter-valor': 'Valor mantido depois de a lei mudar',
  'fechar-mes': 'Mês fechado',
  'gerar-lote': 'Lote de exportação gerado',
  'anexar-comprovante': 'Comprovante anexado',
  'retirar-comprovante': 'Comprovante retirado',
  'liberar-salarios': 'Salários individuais liberados',
  'fechar-salarios': 'Salários individuais fechados',
  'ver-salarios': 'Salários individuais consultados',
  'zerar-dois-fatores': 'Dois fatores zerados',
}
export type AcaoDaTrilha = keyof typeof ACOES_DA_TRILHA

export const ORIGENS_DA_TRILHA = {
  contador: 'Contador',
  empresa: 'Equipe da empresa',
  sistema: 'Sistema',
  suporte: 'Suporte da plataforma',
}

/** Coleção `contabil_trilha`. */
export interface TrilhaDaCentral {
  id: string
  em: Instante
  acao: AcaoDaTrilha
  alvo: string
  resumo: string
  empresaId: string | null
  /** O contador da empresa também lê. */
  publico: boolean
  origem: keyof typeof ORIGENS_DA_TRILHA
  quemUid: string | null
  quemNome: string | null
  porque?: string | null
  /** Dois mapas, numa mudança de campos; numa publicação, só `depois`, com a lista dos valores. */
  antes?: Record<string, unknown>
  depois?: Record<string, unknown> | { chave: string; rotulo?: string; texto: string; valor: unknown }[]
}
