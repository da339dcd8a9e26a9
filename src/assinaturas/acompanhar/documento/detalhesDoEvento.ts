/*
 * Turns a history event into text: its label, its details and its author. The event's dados are
 * loosely typed, so small readers check each value and give an empty text or null when it is
 * missing or of the wrong kind. detalhesDoEvento joins fields common to many events with those
 * PROPRIOS knows for one type, and drops whatever came out empty. A missing field thus shortens
 * the line rather than breaking it.
 */
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { aparado, comInicialMaiuscula } from '@/data/texto/basico'
import { ROTULOS_DOS_CANAIS } from '../../envelope/constantes'
import { type NomeDoEvento, TIPOS_DE_EVENTO } from '../../envelope/eventos'
import { ROTULOS_DAS_EVIDENCIAS } from '../../envelope/provas'
import { ROTULOS_DA_RESPOSTA } from '../../envelope/situacao'
import type { EventoDoHistorico } from '../../tipos'

/**
 * Returns null for text, NaN and infinity, which keeps a real 0 distinct from a missing value.
 */
const numero = (valor: unknown): number | null => (typeof valor === 'number' && Number.isFinite(valor) ? valor : null)
/**
 * hasOwn stops a key such as "toString" from matching something inherited by the label object. An
 * unknown key gives an empty text.
 */
const rotuloDe = (rotulos: Readonly<Record<string, string>>, chave: unknown): string =>
  typeof chave === 'string' && Object.hasOwn(rotulos, chave) ? rotulos[chave]! : ''

const LETRAS_DO_HASH = 16
/**
 * A longer hash is cut to its first 16 characters; the ellipsis marks it as partial.
 */
const comecoDoHash = (hash: unknown): string => (aparado(hash) ? `${aparado(hash).slice(0, LETRAS_DO_HASH)}…` : '')
/**
 * An empty value returns empty, so a prefix such as "motivo: " is not shown with nothing after it.
 */
const com = (antes: string, valor: string): string => valor && `${antes}${valor}`

type Dados = Record<string, unknown>

/**
 * Needs both numbers: 3 seen of 5 reads "leu 3 de 5 páginas", while a missing total gives nothing
 * instead of half a sentence.
 */
function quantoLeu(leitura: unknown): string {
  const { paginasVistas, totalPaginas } = (leitura ?? {}) as Dados
  const [vistas, total] = [numero(paginasVistas), numero(totalPaginas)]
  return vistas === null || total === null ? '' : `leu ${vistas} de ${quantidadeComNome(total, 'página', 'páginas')}`
}

/**
 * Accepts either a list or a count, so an array of two items and the number 2 read the same. Zero
 * or anything else gives an empty text.
 */
function quantasDescartadas(descartadas: unknown): string {
  const quantas = Array.isArray(descartadas) ? descartadas.length : (numero(descartadas) ?? 0)
  return quantas
    ? `${quantidadeComNome(quantas, 'evidência', 'evidências')} da pessoa anterior ${quantas === 1 ? 'apagada' : 'apagadas'}`
    : ''
}

/** O que só alguns eventos contam. */
const PROPRIOS: Partial<Record<NomeDoEvento, (dados: Dados) => string[]>> = {
  link_gerado: ({ canal }) => [canal === 'link' ? 'entregue por quem enviou' : ''],
  // The type and the hash may each come under one of two field names; tipo and sha256 win when
  // both are present.
  evidencia: ({ tipo, evidencia, hash, sha256, substituiu }) => [
    rotuloDe(ROTULOS_DAS_EVIDENCIAS, tipo ?? evidencia),
    com('SHA-256 ', comecoDoHash(sha256 ?? hash)),
    substituiu === true ? 'substituiu o envio anterior (arquivo apagado)' : '',
  ],
  // An empty folder is worth telling here, since it means the document now sits in none.
  organizado: ({ pasta }) => [com('pasta: ', aparado(pasta)) || 'sem pasta'],
  observador_adicionado: ({ nome }) => [aparado(nome)],
  // depois is optional, hence the guarded access; without it only the discarded evidence is told.
  signatario_trocado: ({ depois, evidenciasDescartadas }) => [
    com('entrou ', aparado((depois as Dados | undefined)?.nome)),
    quantasDescartadas(evidenciasDescartadas),
  ],
  dossie_baixado: ({ hash }) => [com('SHA-256 do pacote ', comecoDoHash(hash))],
  excluido: ({ apagarEm, dentroDoPrazoDeGuarda }) => [
    com('apagado de vez em ', diaBr(apagarEm)),
    dentroDoPrazoDeGuarda === true ? 'ainda dentro do prazo de guarda sugerido' : '',
  ],
}

/**
 * A type with no entry in TIPOS_DE_EVENTO still gets a readable label, with its underscores turned
 * into spaces.
 */
export const rotuloDoEvento = (tipo: string): string =>
  TIPOS_DE_EVENTO[tipo as NomeDoEvento]?.rotulo ?? comInicialMaiuscula(tipo.replaceAll('_', ' '))

/**
 * The order of the array is the order on screen. Skipped parts are false or empty and are removed
 * before joining; an event with nothing to tell returns an empty text, which the history line uses
 * to leave the paragraph out.
 */
export function detalhesDoEvento({ tipo, dados = {} }: Pick<EventoDoHistorico, 'tipo' | 'dados'>): string {
  const { canal, destino, resposta, paginasVistas, segundos, motivo, erro, versaoDosTextos, linkNovo } = dados
  // Compared with null further down, so 0 pages or 0 seconds are still reported. Seconds are
  // rounded: 12.6 shows as "13 s lendo".
  const [paginas, lendo] = [numero(paginasVistas), numero(segundos)]
  // False for any other event type. An alcance other than "pessoa" is described as applying to
  // this document.
  const guarda =
    tipo === 'guarda_judicial' &&
    `${dados.ligada ? 'ligada' : 'desligada'}${dados.alcance === 'pessoa' ? ' para todos os documentos da pessoa' : ' neste documento'}`
  return [
    guarda,
    // O link que quem envia entrega não foi por canal nenhum.
    canal !== 'link' && com('por ', rotuloDe(ROTULOS_DOS_CANAIS, canal)),
    com('para ', aparado(destino)),
    rotuloDe(ROTULOS_DA_RESPOSTA, resposta),
    paginas !== null && quantidadeComNome(paginas, 'página vista', 'páginas vistas'),
    lendo !== null && `${Math.round(lendo)} s lendo`,
    com('motivo: ', aparado(motivo)),
    com('erro: ', aparado(erro)),
    com('texto aceito: ', aparado(versaoDosTextos)),
    linkNovo === true && 'link novo — o anterior parou de funcionar',
    ...(PROPRIOS[tipo as NomeDoEvento]?.(dados) ?? []),
    quantoLeu(dados.leitura),
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Quem fez: a pessoa do documento, um usuário ou o sistema. */
export function autorDoEvento({ autor }: Pick<EventoDoHistorico, 'autor'>, nome: string): string {
  // The name found by the caller wins over the one stored in the event, and a generic phrase
  // covers the lack of both. Types other than signatario and usuario are told as the system.
  if (autor.tipo === 'signatario') return nome || autor.nome || 'quem assina'
  return autor.tipo === 'usuario' ? autor.nome || 'usuário do sistema' : 'sistema'
}
