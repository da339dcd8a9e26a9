import { Handshake, LifeBuoy, type LucideIcon, MessageCircleQuestionMark, Scale } from 'lucide-react'
import { type FunctionComponent, type LazyExoticComponent, lazy } from 'react'

export interface SecaoDoPainel {
  id: string
  rotulo: string
  /** A frase sob o título. */
  resumo: string
  paraQueServe: string
  icone: LucideIcon
  /** Uma tela do escritório, no lugar do conteúdo. */
  rota?: string
  Conteudo?: LazyExoticComponent<FunctionComponent>
  /** É de todos os clientes: quem só atende um não a abre. */
  daPlataforma?: boolean
}

export interface GrupoDeSecoes {
  id: string
  rotulo: string
  secoes: readonly SecaoDoPainel[]
}

const conteudo = <Nome extends string>(abrir: () => Promise<Record<Nome, FunctionComponent>>, nome: Nome) =>
  lazy(async () => ({ default: (await abrir())[nome] }))

/** As seções do Painel do Dono, na ordem do menu. */
export const GRUPOS_DE_SECOES: readonly GrupoDeSecoes[] = [
  {
    id: 'clientes',
    rotulo: 'Clientes',
    secoes: [
      {
        id: 'suporte',
        rotulo: 'Entrar num cliente',
        resumo: 'Os ambientes que você atende.',
        paraQueServe: 'abrir o sistema de um cliente para o ajudar; a entrada e a saída ficam no histórico dele.',
        icone: LifeBuoy,
        Conteudo: conteudo(() => import('../suporte/AmbientesParaAtender'), 'AmbientesParaAtender'),
      },
      {
        id: 'pedidos',
        rotulo: 'Pedidos de suporte',
        resumo: 'O que os clientes pedem à equipe da plataforma.',
        paraQueServe: 'responder a cada pedido, começando por quem está com a operação parada.',
        icone: MessageCircleQuestionMark,
        Conteudo: conteudo(() => import('@/comunicacao/suporte/PedidosDosClientes'), 'PedidosDosClientes'),
      },
    ],
  },
  {
    id: 'leis',
    rotulo: 'Leis e convenções',
    secoes: [
      {
        id: 'base-fiscal',
        rotulo: 'Base fiscal',
        resumo: 'As tabelas, alíquotas e prazos que as contas de todos os clientes leem.',
        paraQueServe:
          'publicar o que a lei muda, como as tabelas do INSS e do imposto de renda de cada ano: vale na folha no mesmo dia.',
        icone: Scale,
        daPlataforma: true,
        Conteudo: conteudo(() => import('../baseLegal/tela/BaseFiscal'), 'BaseFiscal'),
      },
      {
        id: 'convencoes',
        rotulo: 'Convenções coletivas',
        resumo: 'Os pisos, as tabelas de funções e os adicionais de cada convenção.',
        paraQueServe: 'guardar uma convenção uma vez só, para todos os clientes que a seguem.',
        icone: Handshake,
        daPlataforma: true,
        Conteudo: conteudo(() => import('../convencoes/BibliotecaDeConvencoes'), 'BibliotecaDeConvencoes'),
      },
    ],
  },
]

export const TODAS_AS_SECOES = GRUPOS_DE_SECOES.flatMap(({ secoes }) => secoes)
