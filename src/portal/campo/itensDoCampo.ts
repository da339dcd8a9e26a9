/*
 * Builds the list of screens this person can open in the field app, each with its icon, short
 * label and menu title. A fixed table gives the candidates and their order; the hook keeps those
 * that pass the permission, readiness and profile tests. The table is keyed by screen key, and the
 * same key is used for all three tests and for the title.
 */
import {
  Boxes,
  CalendarDays,
  CarFront,
  CircleHelp,
  ClipboardCheck,
  ClipboardList,
  Clock,
  FileText,
  Footprints,
  House,
  Inbox,
  type LucideIcon,
  MessageCircle,
  PenLine,
  Receipt,
  Route,
  ScanBarcode,
  Shield,
  SquareCheckBig,
} from 'lucide-react'
import { useMemo } from 'react'
import { useAuth } from '@/sessao/contexto'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { listaPara } from '@/shell/casca/menuDaPessoa'
import { tituloDaTela } from '@/shell/casca/telaAtual'
import { telaFeita, useSalas } from '@/shell/inicio/salas'

export interface ItemDoCampo {
  key: string
  /** O nome que cabe na barra. */
  curto: string
  /** O que a tela tem no menu. */
  nome: string
  /**
   * The component itself, not a drawn element, so whoever shows the item sets its size and
   * classes.
   */
  Icone: LucideIcon
}

/** Na ordem da barra e do início. */
const ITENS: Readonly<Record<string, Pick<ItemDoCampo, 'curto' | 'Icone'>>> = {
  campo: { curto: 'Início', Icone: House },
  'ponto-celular': { curto: 'Ponto', Icone: Clock },
  'minha-ronda': { curto: 'Ronda', Icone: Footprints },
  'minha-rota': { curto: 'Rota', Icone: Route },
  'minha-escolta': { curto: 'Escolta', Icone: Shield },
  tarefas: { curto: 'Checklists', Icone: ClipboardCheck },
  mensagens: { curto: 'Mensagens', Icone: MessageCircle },
  'minha-escala': { curto: 'Escala', Icone: CalendarDays },
  'vistoria-frota': { curto: 'Veículo', Icone: CarFront },
  'ler-codigo': { curto: 'Código', Icone: ScanBarcode },
  'auditoria-posto': { curto: 'Bens', Icone: Boxes },
  'despesa-campo': { curto: 'Despesa', Icone: Receipt },
  'meu-espelho': { curto: 'Espelho', Icone: ClipboardList },
  'meu-holerite': { curto: 'Holerite', Icone: FileText },
  'minhas-assinaturas': { curto: 'Assinar', Icone: PenLine },
  aprovacoes: { curto: 'Aprovar', Icone: SquareCheckBig },
  'gestor-caixa': { curto: 'Pendências', Icone: Inbox },
  'central-ajuda': { curto: 'Ajuda', Icone: CircleHelp },
}

/** O que esta pessoa abre no aplicativo de campo, e já existe. */
export function useItensDoCampo(): ItemDoCampo[] {
  const { role, permissoes, isSuperAdmin, profile } = useAuth()
  const salas = useSalas()
  // The array keeps its identity between renders while the five dependencies keep theirs.
  return useMemo(() => {
    const abre = abridorDeTelas(role, permissoes, isSuperAdmin)
    // Object.entries follows the order in which these keys are written, so moving a line in ITENS
    // moves the item on screen. A person allowed 'minha-rota' gets that key, the title from
    // tituloDaTela, 'Rota' and the Route icon.
    return Object.entries(ITENS)
      .filter(([key]) => abre(key) && telaFeita(salas, key) && listaPara(profile, key))
      .map(([key, item]) => ({ key, nome: tituloDaTela(key, role), ...item }))
  }, [role, permissoes, isSuperAdmin, profile, salas])
}
