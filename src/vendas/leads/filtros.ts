/*
 * Narrows and orders the leads shown in the CRM views. The URL parameters become a consistent set
 * of filters for the chosen view, filtrarLeads applies them together with today's date, and
 * ordenarLeads sorts by a key picked per column. Text search reads a prepared form of each lead
 * that is cached between calls; the other checks read the lead directly.
 */
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { palavras, soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { notaDaBusca } from '@/data/ui/listas/busca'
import { type Direcao, ordenarLinhas, type ValorDeOrdem } from '@/data/ui/listas/tabela'
import { instanteDe } from './atividades'
import { diasParado, ehEtapa, estaAberto, etapaAberta, ordemDaEtapa } from './etapas'

export type SituacaoDoLead = 'abertas' | 'ganhas' | 'perdidas' | 'todas'

export interface FiltrosDoCrm {
  busca: string
  /** Vazio é qualquer um, aqui e nos três seguintes. */
  responsavel: string
  origem: string
  segmento: string
  etapa: string
  situacao: SituacaoDoLead
  soComAcaoVencida: boolean
  soJanelaAberta: boolean
  /** O dia em que o lead foi aberto. */
  de?: Dia
  ate?: Dia
}

export type VistaDoCrm = 'quadro' | 'lista' | 'painel'

const SITUACOES: readonly SituacaoDoLead[] = ['abertas', 'ganhas', 'perdidas', 'todas']

export function filtrosDaUrl(parametros: URLSearchParams, vista: VistaDoCrm): FiltrosDoCrm {
  const texto = (nome: string) => parametros.get(nome) ?? ''
  const pedida = texto('etapa')
  // An unknown stage in the URL counts as no stage filter instead of emptying the list.
  const etapa = ehEtapa(pedida) ? pedida : ''
  const fechada = etapa !== '' && !etapaAberta(etapa)
  const noQuadro = vista === 'quadro'
  const situacao = SITUACOES.find(conhecida => conhecida === texto('situacao')) ?? 'abertas'
  const de = texto('de')
  const ate = texto('ate')
  // Stage and situation must not contradict each other. With etapa=Ganhou, the list view uses
  // "todas", since the default "abertas" would match nothing; the board shows open leads, so it
  // drops that stage. The opening dates count only as a pair of valid days.
  return {
    busca: texto('q'),
    responsavel: texto('resp'),
    origem: texto('origem'),
    segmento: texto('seg'),
    etapa: noQuadro && fechada ? '' : etapa,
    situacao: noQuadro ? 'abertas' : fechada ? 'todas' : situacao,
    soComAcaoVencida: texto('vencida') === '1',
    soJanelaAberta: texto('janela') === '1',
    ...(ehDiaIso(de) && ehDiaIso(ate) && { de, ate }),
  }
}

const NA_SITUACAO: Record<SituacaoDoLead, (lead: Oportunidade) => boolean> = {
  abertas: estaAberto,
  ganhas: ({ etapa }) => etapa === 'Ganhou',
  perdidas: ({ etapa }) => etapa === 'Perdeu',
  todas: () => true,
}

/** O contrato de quem atende hoje acaba até aqui: é quando o cliente escuta outra proposta. */
export const DIAS_DA_JANELA = 90

/**
 * There is no lower bound: a contract that ended 5 days ago gives -5 and is still in the window,
 * 90 days ahead is in, and 91 is out. Without a usable date the lead is out.
 */
export function naJanela({ vencimentoContratoAtual }: Oportunidade, hoje: Dia): boolean {
  const dias = diasEntre(hoje, vencimentoContratoAtual)
  return dias !== null && dias <= DIAS_DA_JANELA
}

const SO_NUMERO = /^[\d\s()./-]+$/
/**
 * Shorter runs of digits would match inside too many phones and documents, so "12" goes to the
 * text search alone.
 */
const MENOR_NUMERO = 3

interface Procuravel {
  numeros: readonly string[]
  textos: string
}

/**
 * Keyed by the lead object itself, so a changed lead must be a new object; one edited in place
 * would still be found by its old data. Entries do not keep discarded leads in memory.
 */
const lidos = new WeakMap<Oportunidade, Procuravel>()

// A lista inteira se confere a cada tecla: cada lead só se lê uma vez.
function procuravel(lead: Oportunidade): Procuravel {
  let lido = lidos.get(lead)
  if (!lido) {
    const { cnpj, telefone, contato, contatos = [], cidade, segmento, fornecedorAtual } = lead
    const documento = limparDocumento(cnpj)
    const pessoas = contatos.flatMap(({ nome, email }) => [nome, email])
    lido = {
      numeros: [documento, soDigitos(telefone), ...contatos.map(pessoa => soDigitos(pessoa.telefone))],
      // Só o documento com letras se procura como palavra: um "12" acharia quase todos.
      textos: [/[A-Z]/.test(documento) && documento, contato, ...pessoas, cidade, segmento, fornecedorAtual]
        .filter(Boolean)
        .join(' '),
    }
    lidos.set(lead, lido)
  }
  return lido
}

function procurador(busca: string): (lead: Oportunidade) => boolean {
  // Punctuation is ignored when the search looks like a number: "(21) 98" is looked up as "2198".
  // One letter in the search turns this off.
  const digitos = SO_NUMERO.test(busca) ? soDigitos(busca) : ''
  const procuradas = palavras(busca)
  // The search text is parsed once, outside this function, which then runs for each lead.
  return lead => {
    const { numeros, textos } = procuravel(lead)
    if (digitos.length >= MENOR_NUMERO && numeros.some(numero => numero.includes(digitos))) return true
    return notaDaBusca(lead.nome, textos, procuradas) > 0
  }
}

export const diaDeAbertura = ({ abertoEm, eventos }: Pick<Oportunidade, 'abertoEm' | 'eventos'>): Dia =>
  diaNoFuso(abertoEm ?? eventos?.[0]?.em)

/**
 * A blank filter accepts anything, including a lead without the field; otherwise the texts must
 * match exactly apart from outer spaces.
 */
const igual = (procurado: string, valor: string | undefined) => !procurado.trim() || valor?.trim() === procurado.trim()

export function filtrarLeads(leads: readonly Oportunidade[], filtros: FiltrosDoCrm, hoje: Dia): Oportunidade[] {
  const { busca, etapa, de, ate } = filtros
  const naSituacao = NA_SITUACAO[filtros.situacao] ?? NA_SITUACAO.todas
  const achado = busca.trim() ? procurador(busca.trim()) : null
  return leads.filter(lead => {
    if (!naSituacao(lead) || (etapa && lead.etapa !== etapa)) return false
    if (!igual(filtros.responsavel, lead.responsavel)) return false
    if (!igual(filtros.origem, lead.origem) || !igual(filtros.segmento, lead.segmento)) return false
    const acao = lead.proximaAcao?.data
    // An action for today already passes this filter, unlike the overdue group of the agenda,
    // which starts at yesterday.
    if (filtros.soComAcaoVencida && !(acao && acao <= hoje)) return false
    if (filtros.soJanelaAberta && !naJanela(lead, hoje)) return false
    const abertura = de || ate ? diaDeAbertura(lead) : ''
    // An empty opening day fails the lower bound by comparison, but would pass the upper one,
    // since empty text sorts before any day. Hence the extra check there.
    if ((de && !(abertura >= de)) || (ate && !(abertura && abertura <= ate))) return false
    return achado?.(lead) ?? true
  })
}

export type OrdemDosLeads = 'nome' | 'valor' | 'etapa' | 'proximaAcao' | 'criado' | 'parado'

/** Por onde cada coluna se ordena; quem não tem valor fica no fim. */
export const CHAVES_DA_ORDEM: Record<OrdemDosLeads, (lead: Oportunidade, hoje: Dia) => ValorDeOrdem> = {
  nome: ({ nome }) => nome.trim(),
  // A missing value sorts as zero, not as absent.
  valor: ({ valorEstimadoCentavos }) => valorEstimadoCentavos ?? 0,
  etapa: ({ etapa }) => (ehEtapa(etapa) ? ordemDaEtapa(etapa) : null),
  // Day and hour form one text, so on the same day an action without an hour sorts before one at
  // 14:30 in ascending order.
  proximaAcao: ({ proximaAcao }) => proximaAcao?.data && `${proximaAcao.data} ${proximaAcao.hora ?? ''}`,
  criado: ({ abertoEm, eventos }) => instanteDe(abertoEm ?? eventos?.[0]?.em),
  parado: diasParado,
}

export const ordenarLeads = (
  leads: readonly Oportunidade[],
  campo: OrdemDosLeads,
  direcao: Direcao,
  hoje: Dia,
): Oportunidade[] => ordenarLinhas(leads, lead => CHAVES_DA_ORDEM[campo](lead, hoje), direcao)
