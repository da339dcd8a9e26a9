import type { Tom } from '@/data/ui/avisos/Selo'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { type Ator, cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import type { LadoDoSuporte, PedidoDeSuporte, SituacaoDoPedido } from './tipos'

/** As em que o pedido espera a equipe da plataforma. */
export const ESPERAM_A_PLATAFORMA: readonly SituacaoDoPedido[] = ['novo', 'em-atendimento']
export const SITUACOES_ABERTAS: readonly SituacaoDoPedido[] = [...ESPERAM_A_PLATAFORMA, 'aguardando-cliente']

export const ROTULOS_DA_SITUACAO: Record<LadoDoSuporte, Record<SituacaoDoPedido, string>> = {
  tarvo: {
    novo: 'Novo',
    'em-atendimento': 'Em atendimento',
    'aguardando-cliente': 'Aguardando o cliente',
    resolvido: 'Resolvido',
  },
  empresa: {
    novo: 'Enviado',
    'em-atendimento': 'Em atendimento',
    'aguardando-cliente': 'Respondido',
    resolvido: 'Resolvido',
  },
}

export const TOM_DA_SITUACAO: Record<SituacaoDoPedido, Tom> = {
  novo: 'info',
  'em-atendimento': 'aCaminho',
  'aguardando-cliente': 'atencao',
  resolvido: 'ok',
}

export const CATEGORIAS = {
  erro: 'Algo não funciona',
  duvida: 'Dúvida de uso',
  acesso: 'Acesso e senhas',
  dados: 'Dados e importação',
  sugestao: 'Sugestão',
  outro: 'Outro assunto',
} as const

export const URGENCIAS = {
  normal: 'Pode esperar a vez',
  atrapalha: 'Atrapalha o trabalho de hoje',
  parou: 'Parou a operação',
} as const

export type Categoria = keyof typeof CATEGORIAS
export type Urgencia = keyof typeof URGENCIAS

export const rotuloDaCategoria = (categoria: string): string =>
  (CATEGORIAS as Readonly<Record<string, string>>)[categoria] ?? categoria

export const numeroDoPedido = (numero: number): string => `nº ${numero}`

export const MAXIMO_DE_ANEXOS = 5
export const MAIOR_TEXTO = 4_096

/** A equipe da plataforma atende todos; quem administra a empresa toda, os dela; cada um, os seus. */
export const alcancaPedido = (quem: Ator, { orgId, autorUid }: Pick<PedidoDeSuporte, 'orgId' | 'autorUid'>): boolean =>
  cuidaDaPlataforma(quem) || (orgId === quem.orgId && (administraAEmpresaToda(quem) || autorUid === quem.uid))

/** Quem é da equipe da plataforma também pode ter um pedido seu: nele, é cliente. */
export const ladoNoPedido = (quem: Ator, { autorUid }: Pick<PedidoDeSuporte, 'autorUid'>): LadoDoSuporte =>
  quem.isSuperAdmin && autorUid !== quem.uid ? 'tarvo' : 'empresa'

const peso = ({ situacao, urgencia }: PedidoDeSuporte): number =>
  situacao === 'resolvido' ? 2 : urgencia === 'parou' ? 0 : 1

/** Quem está parado vem primeiro; o que se resolveu, no fim. */
export const naOrdemDeAtender = (pedidos: readonly PedidoDeSuporte[]): PedidoDeSuporte[] =>
  pedidos.toSorted((a, b) => peso(a) - peso(b) || b.ultimaMensagemEm.localeCompare(a.ultimaMensagemEm))
