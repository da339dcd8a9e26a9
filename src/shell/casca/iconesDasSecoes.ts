import {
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
