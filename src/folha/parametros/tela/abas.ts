/*
 * Lists the tabs of the parameters screen with their texts and icons, and derives the type of
 * their ids from that same list. The page checks the tab asked for in the URL against it.
 */
import { BellRing, Bus, Calculator, CalendarDays, HandCoins, type LucideIcon } from 'lucide-react'

interface Assunto {
  id: string
  rotulo: string
  conteudo: string
  descricao: string
  Icone: LucideIcon
}

/**
 * The const assertion keeps the ids as literals while satisfies checks the shape of the entries.
 * Annotating the list as Assunto[] would widen id to string, and IdDaAba would then accept any
 * text.
 */
export const ABAS = [
  {
    id: 'folha',
    rotulo: 'Folha e adicionais',
    conteudo: 'Noturno, hora extra, risco, mês já pago',
    descricao: 'Como a folha faz as contas. Vale para os meses abertos; o que já foi pago não muda.',
    Icone: Calculator,
  },
  {
    id: 'pagamento',
    rotulo: 'Dias de pagamento',
    conteudo: 'Salário, adiantamento, férias, 13º',
    descricao: 'Quando cada empresa paga. Daqui saem os dias que o fechamento e o adiantamento propõem.',
    Icone: HandCoins,
  },
  {
    id: 'feriados',
    rotulo: 'Ponto e feriados',
    conteudo: 'Tolerâncias e a agenda de cada lugar',
    descricao: 'O que conta como atraso ou falta, e em que dias não se trabalha em cada lugar.',
    Icone: CalendarDays,
  },
  {
    id: 'avisos',
    rotulo: 'Avisos de prazo',
    conteudo: 'Férias, ASO, experiência, 13º',
    descricao: 'Com quantos dias de antecedência o DP é avisado dos prazos que custam dinheiro.',
    Icone: BellRing,
  },
  {
    id: 'beneficios',
    rotulo: 'Benefícios (VR / VA / VT)',
    conteudo: 'Convenções, perfis, tarifas, operadoras',
    descricao: 'De onde sai o valor dos vales de cada pessoa, e como a empresa os compra.',
    Icone: Bus,
  },
] as const satisfies readonly Assunto[]

export type IdDaAba = (typeof ABAS)[number]['id']
