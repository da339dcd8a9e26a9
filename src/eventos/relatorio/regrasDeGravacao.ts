/*
 * Decides whether a write to the report, its photos or its occurrences is accepted. Each rule
 * takes who is writing, the document before and after, and a lookup for other records; it returns
 * false to deny, or calls recusarSe when there is a reason to tell. The rules share the size
 * limits and the check that ties a record to an existing event at the same house.
 */
import type { MudancaDeDocumento, OutroRegistro } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, naoMudou, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Ator } from '@/sessao/permissoes/ator'
import { tipoDeOcorrencia } from '../ocorrencias/tiposDeOcorrencia'
import type { FotoDoRelatorio, OcorrenciaDoEvento, RelatorioDaNoite } from '../tiposDaNoite'
import { preencheRelatorio, registraOcorrencia } from './direitos'

const MAIOR_RELATORIO = 500_000
const MAIOR_COM_FOTO = 600_000
const MAIOR_TEXTO = 4_000
/** O relógio de um celular pode estar errado, e o registro dele não se perde por isso. */
const FOLGA_DO_RELOGIO_MS = 86_400_000

const FOTO = /^data:image\/jpeg;base64,[A-Za-z0-9+/=]+$/
const SECOES: ReadonlySet<FotoDoRelatorio['secao']> = new Set([
  'equipe',
  'evento',
  'encerramento',
  'achado',
  'apreensao',
])

/** A situação, a versão e as correções: o que prova o que a casa recebeu. */
export const DO_SERVIDOR_NO_RELATORIO: readonly (keyof RelatorioDaNoite)[] = [
  'status',
  'versao',
  'alteracoes',
  'geradoEm',
  'geradoPor',
  'fechadoEm',
  'fechadoPor',
  'enviadoVia',
  'enviadoEm',
  'enviadoPor',
  'tokenCriadoEm',
  'emissora',
  'mudouDepois',
]

/**
 * Measures characters of the JSON text, not bytes, so accented letters count as one.
 */
const cabe = (dados: DadosCrus, maximo: number) => JSON.stringify(dados).length <= maximo

/**
 * The date is compared only when the record carries one; event and house must match in every case.
 */
const ehDaNoite = ({ eventoId, localId, data }: DadosCrus, outro: OutroRegistro): boolean => {
  const evento = outro('eventos', eventoId)
  return !!evento && evento.localId === localId && (data === undefined || evento.data === data)
}

const relatorioDa = (eventoId: unknown, outro: OutroRegistro) =>
  outro('eventos_fechamentos', eventoId) as Partial<RelatorioDaNoite> | null

const JA_FECHADO = 'O relatório desta noite já foi fechado.'

export function escreveRelatorio(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const { id, antes, depois } = mudanca
  if (!depois || !preencheRelatorio(quem) || !cabe(depois, MAIOR_RELATORIO)) return false
  // Comes after the check of rights, so only someone who may fill in the report learns that it is
  // closed. A report in 'corrigindo' passes.
  recusarSe(antes?.status === 'fechado' && JA_FECHADO)
  // A new report must use the event's id as its own, which leaves room for one per event. After
  // that, event, house and date are frozen.
  return antes
    ? naoMudou(mudanca, ['eventoId', 'localId', 'data'])
    : depois.eventoId === id && !!depois.data && ehDaNoite(depois, outro)
}

/** Uma foto que a casa já recebeu sai do relatório, e não do sistema. */
export function escreveFotoDoRelatorio(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const { antes, depois } = mudanca
  const relatorio = relatorioDa((depois ?? antes)?.eventoId, outro)
  if (!preencheRelatorio(quem)) return false
  recusarSe(relatorio?.status === 'fechado' && JA_FECHADO)
  // A report reopened for correction gets past the status check, but one that still carries
  // `fechadoEm` keeps its photos from being deleted. They can only be hidden, through `escondida`.
  if (!depois) return !relatorio?.fechadoEm
  if (antes) return soMudou(mudanca, ['escondida', 'atualizadoEm'])
  const { secao, dataUrl, porNome } = depois as unknown as FotoDoRelatorio
  return (
    porNome === quem.nome &&
    SECOES.has(secao) &&
    FOTO.test(dataUrl) &&
    cabe(depois, MAIOR_COM_FOTO) &&
    ehDaNoite(depois, outro)
  )
}

/** Só se acrescenta, e em nome próprio: o que se escreveu não muda mais. */
export function escreveOcorrencia(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  if (!ehCriacao(mudanca) || !registraOcorrencia(quem)) return false
  const depois = mudanca.depois!
  const { texto, foto, autorNome, em, tipo, retificaId, eventoId } = depois as unknown as OcorrenciaDoEvento
  // A retification must point to an occurrence of the same event. The time may run up to 24 hours
  // ahead of the server, and one that cannot be parsed becomes NaN, fails the comparison and is
  // refused. The report's status is not consulted, so an occurrence can still be added after
  // closing.
  return (
    autorNome === quem.nome &&
    typeof texto === 'string' &&
    texto.trim() !== '' &&
    texto.length <= MAIOR_TEXTO &&
    (foto === null || FOTO.test(foto)) &&
    (!tipo || !!tipoDeOcorrencia(tipo)) &&
    (!retificaId || outro('eventos_ocorrencias', retificaId)?.eventoId === eventoId) &&
    Date.parse(em) <= Date.now() + FOLGA_DO_RELOGIO_MS &&
    cabe(depois, MAIOR_COM_FOTO) &&
    ehDaNoite(depois, outro)
  )
}
