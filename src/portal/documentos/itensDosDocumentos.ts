/*
 * Turns two lists from the server, published papers and papers to sign, into rows of one shape,
 * newest first. Each source has its own converter, which picks the group, date, status words and
 * tone and keeps the source object on the row. A null list of papers to sign counts as empty, so
 * the published ones still show. The current day is passed in by the caller and serves the
 * deadline wording of signatures.
 */
import { RESPOSTAS_DO_DOCUMENTO } from '@/comunicacao/publicados/respostas'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { TomDoPortal } from '../moldura/blocos/kit'
import { prazoEmPalavras } from '../moldura/datasEmPalavras'
import type { ItemPublicado } from '../moldura/itemPublicado'
import type { DocumentoParaAssinar, DocumentosNoPortal } from './servidor/documentos'

export type GrupoDeDocumentos = 'pagamento' | 'ponto' | 'ferias' | 'assinar' | 'tudo'

export interface ItemDaLista {
  chave: string
  grupo: GrupoDeDocumentos
  titulo: string
  /**
   * An empty string means no date is known. It compares lower than any date text, so the
   * newest-first sort puts those rows last.
   */
  data: Dia | ''
  palavra: string
  tom: TomDoPortal
  /** A pessoa ainda tem o que fazer. */
  faltaVoce: boolean
  /** Outras palavras por que se procura. */
  palavras: string
  publicado?: ItemPublicado
  assinar?: DocumentoParaAssinar
}

/**
 * Partial on purpose: a type with no entry here falls back to 'tudo' in doPublicado.
 */
const GRUPOS: Readonly<Partial<Record<ItemPublicado['tipo'], GrupoDeDocumentos>>> = {
  contracheque: 'pagamento',
  adiantamento: 'pagamento',
  complementar: 'pagamento',
  decimo: 'pagamento',
  espelho: 'ponto',
  aviso_ferias: 'ferias',
  recibo_ferias: 'ferias',
}

function palavraDoPublicado({ tipo, situacao, resposta, pedeResposta }: ItemPublicado): string {
  // The order of these tests matters. An answered paper is settled first, even with no recorded
  // answer, and an unseen one says so before anything is asked of the person.
  if (situacao === 'respondido') return resposta ? RESPOSTAS_DO_DOCUMENTO[resposta] : 'Você confirmou'
  if (situacao === 'novo') return 'Ainda não viu'
  if (!pedeResposta) return 'Visto'
  return tipo === 'espelho' ? 'Falta conferir' : 'Falta dizer que recebeu'
}

function doPublicado(publicado: ItemPublicado): ItemDaLista {
  const { id, tipo, titulo, publicadoEm, competencia, situacao, pedeResposta } = publicado
  // Separate from the words shown: an 'espelho' that is 'novo' and asks for an answer reads 'Ainda
  // não viu', yet counts as pending and gets the 'atencao' tone.
  const faltaVoce = pedeResposta && situacao !== 'respondido'
  // Without a publication time the date comes from the first day of the competencia, so '2024-05'
  // sorts as '2024-05-01'.
  return {
    chave: id,
    grupo: GRUPOS[tipo] ?? 'tudo',
    titulo,
    data: publicadoEm ? diaNoFuso(publicadoEm) : competencia ? `${competencia}-01` : '',
    palavra: palavraDoPublicado(publicado),
    tom: situacao === 'respondido' ? 'certo' : faltaVoce && tipo === 'espelho' ? 'atencao' : 'neutro',
    faltaVoce,
    palavras: tipo === 'contracheque' ? 'holerite salario' : '',
    publicado,
  }
}

const DA_ASSINATURA: Readonly<
  Record<DocumentoParaAssinar['situacao'], { palavra: string; naTela: string; tom: TomDoPortal }>
> = {
  a_assinar: { palavra: 'Assinar', naTela: 'Falta você assinar', tom: 'atencao' },
  assinado: { palavra: 'Assinado', naTela: 'Assinado', tom: 'certo' },
  recusado: { palavra: 'Você recusou', naTela: 'Você recusou', tom: 'neutro' },
  encerrado: { palavra: 'Encerrado', naTela: 'Encerrado', tom: 'neutro' },
}

/** "Assinar. Até amanhã"; `naTela`, com as palavras do documento aberto. */
export function seloDaAssinatura({ situacao, prazo }: DocumentoParaAssinar, hoje: Dia, naTela = false) {
  // Takes the tone apart so that what is left holds just the two wordings to choose from.
  const { tom, ...palavras } = DA_ASSINATURA[situacao]
  const palavra = naTela ? palavras.naTela : palavras.palavra
  // The deadline is added only while a signature is awaited; once signed, refused or closed, the
  // word stands alone.
  return { tom, palavra: situacao === 'a_assinar' && prazo ? `${palavra}. ${prazoEmPalavras(prazo, hoje)}` : palavra }
}

/**
 * The prefix keeps these keys apart from those of published rows, which use the bare id in the
 * same list.
 */
export const chaveDaAssinatura = ({ id }: Pick<DocumentoParaAssinar, 'id'>): string => `assinar:${id}`

const daAssinatura = (assinar: DocumentoParaAssinar, hoje: Dia): ItemDaLista => ({
  chave: chaveDaAssinatura(assinar),
  grupo: 'assinar',
  titulo: assinar.titulo,
  data: assinar.enviadoEm ? diaNoFuso(assinar.enviadoEm) : '',
  ...seloDaAssinatura(assinar, hoje),
  faltaVoce: assinar.situacao === 'a_assinar',
  palavras: 'assinatura',
  assinar,
})

/** Do mais novo ao mais antigo. */
export const itensDosDocumentos = (
  { publicados, paraAssinar }: Pick<DocumentosNoPortal, 'publicados' | 'paraAssinar'>,
  hoje: Dia,
): ItemDaLista[] =>
  [...publicados.map(doPublicado), ...(paraAssinar ?? []).map(item => daAssinatura(item, hoje))].sort((a, b) =>
    a.data < b.data ? 1 : a.data > b.data ? -1 : 0,
  )
