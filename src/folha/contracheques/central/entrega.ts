/*
 * Joins each payslip item with what has been published for it and derives how far its delivery has
 * gone. `linhaDaCentral` does the joining: it finds the published copy by id, names the workplaces
 * and compares contents to set `entrega`. The other functions read the finished row to produce the
 * printed document, the status detail and the CSV. The CSV file name and the reminder text are
 * built from their own inputs.
 */
import type { Mes } from '@/data/calendario/dias'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { POSTO_SEM_NOME } from '@/escalas/jornada/lotacao'
import { postoComCliente } from '@/escalas/jornada/postoComCliente'
import { assinaturaDoConteudoDoContracheque as assinatura } from '../assinaturas'
import { oConferidoOuODeAgora } from '../comACiencia'
import type { Contracheque } from '../contracheque'
import type { DocumentoDePagamento } from '../documento'
import { type ItemDaCentral, idDoItem } from './itemDaCentral'
import { TIPOS_DA_CENTRAL, type TipoDaCentral } from './tiposDaCentral'

/**
 * `satisfies` checks each entry but keeps the exact keys, from which `Entrega` is derived; a new
 * state is added here.
 */
export const ENTREGAS = {
  naoPublicado: { rotulo: 'Não publicado', tom: 'neutro' },
  desatualizado: { rotulo: 'Mudou depois de publicado', tom: 'grave' },
  publicado: { rotulo: 'Publicado', tom: 'atencao' },
  aberto: { rotulo: 'Aberto', tom: 'info' },
  ciente: { rotulo: 'Ciente', tom: 'ok' },
} satisfies Record<string, { rotulo: string; tom: Tom }>

export type Entrega = keyof typeof ENTREGAS

export interface LinhaDaCentral extends ItemDaCentral {
  id: string
  /**
   * The same object as `contracheque`, under a shorter name.
   */
  doc: DocumentoDePagamento
  /** O último do mês, com o cliente. */
  posto: string
  /** Todos os do mês; `posto` é o primeiro. */
  locais: readonly OpcaoDeFiltro[]
  empresaNome: string
  publicado: Contracheque | null
  entrega: Entrega
}

function entregaDe(doc: DocumentoDePagamento, publicado: Contracheque | null): Entrega {
  if (!publicado) return 'naoPublicado'
  // Content is compared before the acknowledgement is looked at: a payslip already acknowledged
  // whose values changed is 'desatualizado', not 'ciente'.
  if (assinatura(publicado.documento) !== assinatura(doc)) return 'desatualizado'
  return publicado.ciencia ? 'ciente' : publicado.abertoEm ? 'aberto' : 'publicado'
}

export type LugarDoPosto = (postoId: string) => { nome?: string; cliente?: string }

function locaisDe({ postoId, postoNome, postosDoMes = [] }: ItemDaCentral, lugarDe: LugarDoPosto): OpcaoDeFiltro[] {
  // Without a post id, the name doubles as the id, so rows with the same typed name share one
  // filter option.
  if (!postoId) return postoNome ? [{ id: postoNome, nome: postoNome }] : []
  // The row's own post goes first and the set removes its repetition: 'b' with ['a', 'b'] gives b,
  // a.
  return [...new Set([postoId, ...postosDoMes])].map(id => {
    const { nome, cliente } = lugarDe(id)
    // The name stored in the item applies only to its own post and wins over the looked-up one;
    // the others depend on the lookup.
    return { id, nome: postoComCliente((id === postoId && postoNome) || nome || POSTO_SEM_NOME, cliente) }
  })
}

export function linhaDaCentral(
  item: ItemDaCentral,
  publicados: ReadonlyMap<string, Contracheque>,
  lugarDe: LugarDoPosto = () => ({}),
): LinhaDaCentral {
  const id = idDoItem(item)
  const doc = item.contracheque
  // The map must be keyed by the same id that `idDoItem` builds, or a published payslip would look
  // unpublished.
  const publicado = publicados.get(id) ?? null
  const empresaNome = doc.empresa.id ? doc.empresa.nome : ''
  const locais = locaisDe(item, lugarDe)
  const posto = locais[0]?.nome ?? ''
  return { ...item, id, doc, posto, locais, empresaNome, publicado, entrega: entregaDe(doc, publicado) }
}

/**
 * Whichever version is chosen, `lote` is replaced by the row's workplace.
 */
export const papelDaLinha = ({ doc, publicado, posto }: LinhaDaCentral): DocumentoDePagamento => ({
  ...oConferidoOuODeAgora(doc, publicado),
  lote: posto,
})

export function detalheDaEntrega({ entrega, publicado, naoFecha }: LinhaDaCentral): string {
  if (!publicado) return naoFecha ? 'só vai quando fechar' : ''
  if (entrega === 'desatualizado') return 'a pessoa vê os valores antigos'
  // The furthest step reached gives the date: acknowledgement, then opening, then publication.
  return `em ${dataHoraBr(publicado.ciencia?.em ?? publicado.abertoEm ?? publicado.publicadoEm)}`
}

/**
 * A payslip that doesn't add up exports a warning in place of its net, so the column may hold
 * text.
 */
export const linhasDoCsvDeContracheques = (linhas: readonly LinhaDaCentral[]) =>
  linhas.map(({ doc, empresaNome, posto, naoFecha, entrega, publicado }) => ({
    Colaborador: doc.pessoa.nome,
    Matrícula: doc.pessoa.matricula ?? '',
    Cargo: doc.pessoa.cargo ?? '',
    Empresa: empresaNome,
    'Local de trabalho': posto,
    'Valor líquido (R$)': naoFecha ? 'não fecha — conferir' : formatarCentavosSemMoeda(doc.liquido),
    Entrega: ENTREGAS[entrega].rotulo,
    'Publicado em': diaBr(publicado?.publicadoEm),
    'Aberto em': diaBr(publicado?.abertoEm),
    'Ciência em': diaBr(publicado?.ciencia?.em),
  }))

export interface Periodo {
  tipo: TipoDaCentral
  mes: Mes
  ano: number
}

/**
 * Monthly payslips carry no type: 'contracheques-2026-12'. Types with an instalment use the year:
 * 'contracheques-decimo1-2026'. The rest use type and month: 'contracheques-ferias-2026-12'.
 */
export const nomeDoCsv = ({ tipo, mes, ano }: Periodo): string =>
  `contracheques-${tipo === 'mensal' ? '' : `${tipo}-`}${TIPOS_DA_CENTRAL[tipo].parcela ? ano : mes}`

interface Lembrete extends Record<'nome' | 'oQue' | 'quando' | 'link', string> {
  empresa?: string
  jaAbriu: boolean
}

export function mensagemAoColaborador({ nome, empresa, jaAbriu, oQue, quando, link }: Lembrete): string {
  // An empty first name is filtered out with its comma, leaving just "Olá".
  const saudacao = ['Olá', primeiroNome(nome)].filter(Boolean).join(', ')
  const pedido = jaAbriu ? 'Falta só você confirmar' : 'Abra quando puder e confirme'
  return `${saudacao}! O seu ${oQue} de ${quando}${empresa ? ` da ${empresa}` : ''} já está disponível no aplicativo e no Portal do Colaborador: ${link}

${pedido} que conferiu (o botão de ciência, embaixo do documento). Qualquer dúvida, fale com o Departamento Pessoal.`
}
