import {
  CalendarDays,
  CalendarHeart,
  CircleEllipsis,
  CircleHelp,
  Clock,
  FileText,
  House,
  IdCard,
  Inbox,
  type LucideIcon,
  MessageSquarePlus,
  Package,
  WalletCards,
} from 'lucide-react'

/** O que a moldura lê do resumo. */
export interface ResumoDaMoldura {
  pessoa: { nome?: string; primeiroNome?: string; situacao?: string }
  /** As telas que têm alguma coisa para esta pessoa. */
  assuntos?: readonly string[]
}

export interface TelaDoMenu {
  /** O primeiro pedaço do caminho. */
  id: string
  nome: string
  icone: LucideIcon
  /** Outras palavras por que a pessoa a procura. */
  palavras: string
}

interface Definicao extends TelaDoMenu {
  /** Só para quem ainda trabalha na empresa. */
  soDaAtiva?: boolean
  /** Só quando o resumo diz que há o que mostrar. */
  porAssunto?: boolean
}

const TELAS: readonly Definicao[] = [
  { id: '', nome: 'Início', icone: House, palavras: 'home comeco resumo fazer' },
  { id: 'documentos', nome: 'Documentos', icone: FileText, palavras: 'contracheque holerite recibo espelho assinar' },
  { id: 'pedir', nome: 'Pedir', icone: MessageSquarePlus, palavras: 'solicitar pedido novo reclamar duvida' },
  { id: 'pedidos', nome: 'Meus pedidos', icone: Inbox, palavras: 'andamento resposta protocolo solicitacao' },
  { id: 'ponto', nome: 'Meu ponto', icone: Clock, palavras: 'batida espelho horas extras banco falta atraso' },
  {
    id: 'escala',
    nome: 'Minha escala',
    icone: CalendarDays,
    palavras: 'turno plantao folga posto horario',
    soDaAtiva: true,
    porAssunto: true,
  },
  {
    id: 'materiais',
    nome: 'Meus materiais',
    icone: Package,
    palavras: 'uniforme epi bota radio devolver trocar equipamento',
    porAssunto: true,
  },
  {
    id: 'ferias',
    nome: 'Férias',
    icone: CalendarHeart,
    palavras: 'descanso periodo aquisitivo saldo aviso',
    soDaAtiva: true,
    porAssunto: true,
  },
  {
    id: 'beneficios',
    nome: 'Vales e benefícios',
    icone: WalletCards,
    palavras: 'vale transporte refeicao alimentacao cartao vt vr va',
    soDaAtiva: true,
    porAssunto: true,
  },
  { id: 'dados', nome: 'Meus dados', icone: IdCard, palavras: 'cadastro endereco telefone banco letra contraste sair' },
  { id: 'ajuda', nome: 'Ajuda', icone: CircleHelp, palavras: 'rh falar contato telefone duvida' },
]

/** Sem o resumo não se sabe se a pessoa continua na empresa: mostram-se só as telas que servem a todos. */
export function menuDoPortal(resumo: ResumoDaMoldura | null): TelaDoMenu[] {
  const saiu = !resumo || resumo.pessoa.situacao === 'desligada'
  const { assuntos } = resumo ?? {}
  return TELAS.filter(
    ({ id, soDaAtiva, porAssunto }) =>
      !(saiu && soDaAtiva) && !(porAssunto && assuntos !== undefined && !assuntos.includes(id)),
  )
}

/** Sempre à mão, no pé da tela ou no alto dela. */
const NA_BARRA: ReadonlySet<string> = new Set(['', 'documentos', 'pedir'])
const MAIS: TelaDoMenu = { id: 'mais', nome: 'Mais', icone: CircleEllipsis, palavras: '' }

export const barraDoPortal: readonly TelaDoMenu[] = [...TELAS.filter(({ id }) => NA_BARRA.has(id)), MAIS]
export const foraDaBarra = (menu: readonly TelaDoMenu[]): TelaDoMenu[] => menu.filter(({ id }) => !NA_BARRA.has(id))

/** O que não está no menu, como a lista do que há por fazer, é do início. */
export const nomeDaTela = (tela: string): string => ([...TELAS, MAIS].find(({ id }) => id === tela) ?? TELAS[0]!).nome
