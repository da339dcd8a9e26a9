import type { PapelBase } from '../../tipos'
import type { ColecaoConhecida } from '../dados'
import type { Papel } from '../papeis'

export type IdDaSecao = (typeof secoes)[number]['id']

export interface TelaDoSistema {
  rotulo: string
  /** Só abre para quem recebe os dados dela, mesmo concedida. */
  somenteQuemLeDados?: boolean
  superAdminOnly?: boolean
  /** Nunca vem com o papel: precisa estar na lista concedida. */
  apenasComConcessao?: boolean
  /** Abre também para quem tem algo pendente nela. */
  abreComPendencia?: boolean
}

export interface ItemDoMenu extends TelaDoSistema {
  key: string
  roles: readonly PapelBase[]
  /** Os papéis listados veem sempre, diga o que disser a lista concedida. */
  todaEquipe?: boolean
  /** Abre pelo endereço, mas não se lista. */
  foraDoMenu?: boolean
  /** Só tem o que mostrar a quem tem ficha: não se lista no telefone do posto, que é de todos. */
  daPessoa?: boolean
  /** Papéis extras que também abrem. */
  extras?: readonly Papel[]
  /** Mostrado em outro lugar: depois do item dito, ou no alto da seção. */
  morava?: { secao: string; depoisDe: string | null }
}

export interface DefinicaoDeTela extends ItemDoMenu {
  secao: IdDaSecao
  /** Coleções sem as quais a tela abre vazia. */
  colecoes?: readonly ColecaoConhecida[]
  /** Papéis que abrem a tela pelo endereço, mas não a querem no próprio menu. */
  escondidaDe?: readonly PapelBase[]
}

/** As seções do menu, na ordem em que aparecem; `icon` é o nome do desenho. */
export const secoes = [
  { id: 'inicio', icon: 'House' },
  { id: 'autoatendimento', title: 'Meu espaço', icon: 'CircleUser' },
  { id: 'portal-cliente', title: 'Portal do Cliente', icon: 'Building2' },
  { id: 'pessoas', title: 'Pessoas', icon: 'Users' },
  { id: 'operacoes', title: 'Operações', icon: 'MapPin' },
  { id: 'ponto', title: 'Ponto', icon: 'Clock' },
  { id: 'rh', title: 'RH', icon: 'ClipboardList' },
  { id: 'beneficios', title: 'Benefícios', icon: 'Bus' },
  { id: 'frota', title: 'Frota', icon: 'Car' },
  { id: 'almoxarifado', title: 'Almoxarifado e patrimônio', icon: 'Package' },
  { id: 'comercial', title: 'Comercial', icon: 'Handshake' },
  { id: 'faturamento', title: 'Faturamento', icon: 'ReceiptText' },
  { id: 'financeiro', title: 'Financeiro', icon: 'Landmark' },
  { id: 'eventos', title: 'Eventos', icon: 'Ticket' },
  { id: 'assinaturas', title: 'Assinaturas', icon: 'Signature' },
  { id: 'documentos', title: 'Documentos', icon: 'FileText' },
  { id: 'comunicacao', title: 'Comunicação', icon: 'MessageCircle' },
  { id: 'dispositivos', title: 'Dispositivos', icon: 'TabletSmartphone' },
  { id: 'administracao', title: 'Administração', icon: 'Settings' },
  { id: 'saas', title: 'Plataforma', icon: 'ServerCog' },
] as const
