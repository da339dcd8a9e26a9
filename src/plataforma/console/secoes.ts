/*
 * Declares the panel's sections as data, grouped in menu order. The menu frame draws the groups
 * and headings from it, and the panel page looks a section up in the flat list and renders its
 * Conteudo. Each screen is wrapped in tela with a dynamic import, so its code is loaded apart from
 * this list, and the export's name goes along as a second argument because import() yields the
 * whole module. Adding a section means adding one entry here: menu, address and heading all follow
 * from it.
 */
import {
  Activity,
  BellRing,
  BrainCircuit,
  Building2,
  Cloud,
  DoorOpen,
  Handshake,
  History,
  KeyRound,
  Landmark,
  LifeBuoy,
  ListChecks,
  type LucideIcon,
  MessageCircle,
  Presentation,
  Scale,
} from 'lucide-react'
import { type Tela, tela } from '@/shell/inicio/salas'

/**
 * One menu entry. Conteudo and rota are both optional, and the type does not require either: an
 * entry with neither opens with its heading and an empty body.
 */
export interface SecaoDoPainel {
  /**
   * Goes into the address, as in ?secao=ia, serves as the badge key, and must be unique across all
   * groups, since lookups take the first match. Other code names some ids as plain strings, such
   * as 'alertas' for the badge, 'demonstracao' in the console header and 'visao-geral' in the
   * frame, and the compiler does not catch a rename there.
   */
  id: string
  rotulo: string
  /** A frase sob o título. */
  resumo: string
  /**
   * Follows the words 'Para que serve:' on screen, hence the lower case start and the full stop.
   * The frame omits it for 'visao-geral' and on small screens.
   */
  paraQueServe: string
  /**
   * The component itself, not an element, so that the menu item and the collapsed menu button can
   * each set its size and colour.
   */
  icone: LucideIcon
  /** Uma tela do escritório, no lugar do conteúdo. */
  rota?: string
  /**
   * Rendered inside the panel's Suspense, which shows a skeleton while it loads. When rota is set
   * the menu item leaves for /app instead, so this is not reached from the menu.
   */
  Conteudo?: Tela
  /** É de todos os clientes: quem só atende um não a abre. */
  daPlataforma?: boolean
}

/**
 * A titled block of the menu. Its id is only a React key and lives apart from the section ids,
 * which is why a group and a section can both be 'clientes'.
 */
export interface GrupoDeSecoes {
  id: string
  rotulo: string
  secoes: readonly SecaoDoPainel[]
}

/** As seções do Painel do Dono, na ordem do menu. */
export const GRUPOS_DE_SECOES: readonly GrupoDeSecoes[] = [
  {
    id: 'plataforma',
    rotulo: 'Plataforma',
    secoes: [
      {
        id: 'visao-geral',
        rotulo: 'Visão geral',
        resumo: 'O que pede a sua atenção hoje, em todos os clientes.',
        paraQueServe: 'começar o dia sabendo onde olhar.',
        icone: Activity,
        daPlataforma: true,
        Conteudo: tela(() => import('./VisaoGeral'), 'VisaoGeral'),
      },
      {
        id: 'alertas',
        rotulo: 'Alertas',
        resumo: 'O que falhou no servidor, e as rotinas que não rodaram na hora.',
        paraQueServe: 'saber de uma falha antes que um cliente ligue.',
        icone: BellRing,
        daPlataforma: true,
        Conteudo: tela(() => import('../situacao/SecaoDosAlertas'), 'SecaoDosAlertas'),
      },
    ],
  },
  {
    id: 'clientes',
    rotulo: 'Clientes',
    secoes: [
      {
        id: 'clientes',
        rotulo: 'Clientes',
        resumo: 'Os ambientes da plataforma, e o que falta a cada um para trabalhar.',
        paraQueServe: 'criar um cliente, mandar o acesso e acompanhar o começo dele.',
        icone: Building2,
        Conteudo: tela(() => import('../clientes/ClientesDaPlataforma'), 'ClientesDaPlataforma'),
      },
      {
        id: 'implantacao',
        rotulo: 'Implantação',
        resumo: 'Os links que o cliente preenche, e o que já chegou por eles.',
        paraQueServe: 'pôr os dados do cliente no sistema sem que ninguém os digite duas vezes.',
        icone: ListChecks,
        Conteudo: tela(() => import('../implantacao/acompanhar/tela/SecaoDaImplantacao'), 'SecaoDaImplantacao'),
      },
      {
        id: 'suporte',
        rotulo: 'Entrar num cliente',
        resumo: 'Os ambientes que você atende.',
        paraQueServe: 'abrir o sistema de um cliente para o ajudar; a entrada e a saída ficam no histórico dele.',
        icone: DoorOpen,
        Conteudo: tela(() => import('../suporte/AmbientesParaAtender'), 'AmbientesParaAtender'),
      },
      {
        id: 'acessos',
        rotulo: 'Acessos do suporte',
        resumo: 'Quem da equipe entrou em cada cliente, por quê, por quanto tempo e o que gravou.',
        paraQueServe: 'responder a um cliente que pergunta quem mexeu no sistema dele.',
        icone: History,
        Conteudo: tela(() => import('../suporte/AcessosDoSuporte'), 'AcessosDoSuporte'),
      },
      {
        id: 'pedidos',
        rotulo: 'Pedidos de suporte',
        resumo: 'O que os clientes pedem à equipe da plataforma.',
        paraQueServe: 'responder a cada pedido, começando por quem está com a operação parada.',
        icone: LifeBuoy,
        Conteudo: tela(() => import('../clientes/PedidosDosClientes'), 'PedidosDosClientes'),
      },
      {
        id: 'demonstracao',
        rotulo: 'Demonstração',
        resumo: 'Ambientes com dados fictícios, para apresentar o sistema.',
        paraQueServe: 'mostrar o sistema cheio a quem ainda não é cliente, sem abrir os dados de ninguém.',
        icone: Presentation,
        Conteudo: tela(() => import('../exemplos/AmbientesDeDemonstracao'), 'AmbientesDeDemonstracao'),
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
        Conteudo: tela(() => import('../baseLegal/tela/BaseFiscal'), 'BaseFiscal'),
      },
      {
        id: 'convencoes',
        rotulo: 'Convenções coletivas',
        resumo: 'Os pisos, as tabelas de funções e os adicionais de cada convenção.',
        paraQueServe: 'guardar uma convenção uma vez só, para todos os clientes que a seguem.',
        icone: Handshake,
        daPlataforma: true,
        Conteudo: tela(() => import('../convencoes/BibliotecaDeConvencoes'), 'BibliotecaDeConvencoes'),
      },
    ],
  },
  {
    id: 'servicos',
    rotulo: 'Serviços de fora',
    secoes: [
      {
        id: 'whatsapp',
        rotulo: 'WhatsApp',
        resumo: 'O número oficial de cada cliente, e se está ligado.',
        paraQueServe: 'ligar o WhatsApp de quem o contratou, e ver quem ficou sem ele.',
        icone: MessageCircle,
        daPlataforma: true,
        Conteudo: tela(() => import('../clientes/WhatsappDosClientes'), 'WhatsappDosClientes'),
      },
      {
        id: 'ia',
        rotulo: 'Inteligência artificial',
        resumo: 'O modelo de linguagem que os clientes usam.',
        paraQueServe: 'saber se ele está ligado neste servidor, e o que para sem ele.',
        icone: BrainCircuit,
        daPlataforma: true,
        Conteudo: tela(() => import('./SituacaoDaIa'), 'SituacaoDaIa'),
      },
      {
        id: 'banco',
        rotulo: 'Conexão com bancos',
        resumo: 'As chaves do serviço que traz os extratos dos bancos.',
        paraQueServe: 'deixar que os clientes liguem as contas deles, sem mandar arquivos.',
        icone: Landmark,
        daPlataforma: true,
        Conteudo: tela(() => import('../credenciais/ChavesDoBanco'), 'ChavesDoBanco'),
      },
      {
        id: 'lacre',
        rotulo: 'Certificado do lacre',
        resumo: 'O certificado com que a plataforma fecha os documentos assinados.',
        paraQueServe: 'provar que um documento não mudou depois da última assinatura.',
        icone: KeyRound,
        daPlataforma: true,
        Conteudo: tela(() => import('../credenciais/LacreDaPlataforma'), 'LacreDaPlataforma'),
      },
      {
        id: 'assinatura',
        rotulo: 'Assinatura na nuvem',
        resumo: 'Os provedores em que as pessoas guardam o certificado delas.',
        paraQueServe: 'deixar que assinem com ele sem o instalar no computador.',
        icone: Cloud,
        daPlataforma: true,
        Conteudo: tela(() => import('../credenciais/ProvedoresDeAssinatura'), 'ProvedoresDeAssinatura'),
      },
    ],
  },
]

/**
 * Flat list in menu order, for finding a section without knowing its group. The order matters: the
 * panel falls back to the first entry the person may open, so moving 'visao-geral' from the front
 * changes where the panel starts. For those with soAtende the start is the first entry without
 * daPlataforma, which is 'clientes'.
 */
export const TODAS_AS_SECOES = GRUPOS_DE_SECOES.flatMap(({ secoes }) => secoes)
