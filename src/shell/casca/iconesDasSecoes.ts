import {
  Bell,
  Building2,
  Bus,
  Car,
  ChartColumn,
  CircleCheckBig,
  CircleQuestionMark,
  CircleUser,
  ClipboardList,
  Clock,
  FileText,
  Handshake,
  House,
  Landmark,
  LifeBuoy,
  type LucideIcon,
  MapPin,
  MessageCircle,
  Package,
  ReceiptText,
  ServerCog,
  Settings,
  Signature,
  TabletSmartphone,
  Ticket,
  Tv,
  Users,
} from 'lucide-react'
import type { secoes } from '@/sessao/permissoes/telas/definicao'

type NomeDoIcone = (typeof secoes)[number]['icon']

const ICONES: Record<NomeDoIcone, LucideIcon> = {
  Building2,
  Bus,
  Car,
  CircleUser,
  ClipboardList,
  Clock,
  FileText,
  Handshake,
  House,
  Landmark,
  MapPin,
  MessageCircle,
  Package,
  ReceiptText,
  ServerCog,
  Settings,
  Signature,
  TabletSmartphone,
  Ticket,
  Users,
}

export const iconeDaSecao = (nome: string): LucideIcon => ICONES[nome as NomeDoIcone] ?? FileText

/** As telas do alto do menu, que não estão dentro de seção nenhuma. */
const ICONES_DO_ALTO: Readonly<Record<string, LucideIcon>> = {
  dashboard: House,
  'gestor-caixa': Bell,
  aprovacoes: CircleCheckBig,
  'bi-executivo': ChartColumn,
  'painel-tv': Tv,
  'central-ajuda': CircleQuestionMark,
  suporte: LifeBuoy,
}

export const iconeDaTela = (key: string): LucideIcon => ICONES_DO_ALTO[key] ?? FileText
