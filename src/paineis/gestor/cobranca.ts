/*
 * Gathers the vocabulary and small pure functions for showing and closing reminders: severity,
 * situation, feedback, reasons for ending, link targets and counts per person. Stored values
 * arrive as loose text, so the readers here check them against the tables and answer with a
 * fallback, an empty string or null instead of throwing. Nothing here reads or writes the
 * database.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto, emLista, pluralizar } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { CobrancaDoGestor, SituacaoDaCobranca } from './tipos'

/** Da que tem mais pressa à que tem menos. */
export const GRAVIDADES = {
  alto: { rotulo: 'Urgente', tom: 'grave' },
  medio: { rotulo: 'Atenção', tom: 'atencao' },
  leve: { rotulo: 'Rotina', tom: 'neutro' },
} as const satisfies Record<string, { rotulo: string; tom: Tom }>
export type GravidadeDaCobranca = keyof typeof GRAVIDADES

/**
 * The sort order is the key order of GRAVIDADES: alto 0, medio 1, leve 2. Reordering that literal
 * reorders the lists sorted with compararGravidade.
 */
const ORDEM = Object.keys(GRAVIDADES)
/**
 * An unknown severity becomes leve, so it sorts last and still has a label.
 */
export const lerGravidade = (gravidade: unknown): GravidadeDaCobranca =>
  Object.hasOwn(GRAVIDADES, String(gravidade)) ? (gravidade as GravidadeDaCobranca) : 'leve'
export const compararGravidade = (a: { gravidade: string }, b: { gravidade: string }): number =>
  ORDEM.indexOf(lerGravidade(a.gravidade)) - ORDEM.indexOf(lerGravidade(b.gravidade))

const SITUACOES: Readonly<Record<SituacaoDaCobranca, string>> = {
  aberta: 'Aberta',
  dispensada: 'Dispensada',
  resolvida: 'Resolvida',
  encerrada: 'Encerrada',
}
/** Nula para a situação que esta página não conhece. */
export const rotuloDaSituacao = (situacao: string): string | null =>
  Object.hasOwn(SITUACOES, situacao) ? SITUACOES[situacao as SituacaoDaCobranca] : null

/** As que a rotina ainda acompanha: uma dispensada fica à vista até a pendência sumir. */
export const SITUACOES_VIVAS: readonly string[] = ['aberta', 'dispensada'] satisfies SituacaoDaCobranca[]
export const estaViva = ({ situacao }: Pick<CobrancaDoGestor, 'situacao'>): boolean =>
  SITUACOES_VIVAS.includes(situacao)

export const RETORNOS = {
  util: 'Útil',
  'nao-util': 'Não foi útil',
  'ja-resolvi': 'Já tinha resolvido',
  'nao-e-comigo': 'Não é comigo',
} as const
export type RetornoDaCobranca = keyof typeof RETORNOS

const MOTIVOS = {
  'regua-nao-acha-mais': 'o sistema não achou mais a pendência',
  'outro-responsavel': 'passou a ser de outra pessoa',
  'mudou-de-regua': 'a pendência mudou de tipo (por exemplo, a proposta venceu) e virou outra cobrança',
  'saiu-da-janela': 'o dia do fato passou da janela de cobrança, sem registro',
  'regra-desligada': 'o Admin desligou esta régua',
  'setor-desligado': 'o Admin desligou este setor do Gestor',
  'perdeu-acesso': 'quem recebia deixou de ter acesso a este dado',
  duplicada: 'era uma cópia de outra cobrança',
} as const
export type MotivoDeEncerramento = keyof typeof MOTIVOS

export const descreverMotivo = (codigo: unknown): string =>
  Object.hasOwn(MOTIVOS, String(codigo)) ? MOTIVOS[codigo as MotivoDeEncerramento] : ''

/**
 * Only regua-nao-acha-mais counts as resolved, since the pending matter itself is gone; the other
 * seven reasons end the reminder without saying that anyone dealt with it.
 */
export const camposDoFim = (
  motivo: MotivoDeEncerramento,
  agora: string,
): Pick<CobrancaDoGestor, 'situacao' | 'motivoEncerramento' | 'atualizadaEm'> => ({
  situacao: motivo === 'regua-nao-acha-mais' ? 'resolvida' : 'encerrada',
  motivoEncerramento: motivo,
  atualizadaEm: agora,
})

/**
 * Keeps the first ten characters, so a full ISO timestamp works as well as a bare day.
 */
function diaValido(texto: unknown): Dia | '' {
  const dia = String(texto ?? '').slice(0, 10)
  return ehDiaIso(dia) ? dia : ''
}

/** "dd/mm", ou "". */
export const dataCurta = (texto: unknown): string => diaEMes(diaValido(texto))

/**
 * A screen name in lowercase letters, digits and hyphens, with an optional query. No slash, colon
 * or dot may come before the question mark, so a full web address does not match.
 * "faturas?aba=abertas" passes and becomes "/app/faturas?aba=abertas".
 */
const DESTINO_SEGURO = /^[a-z\d][a-z\d-]{0,60}(\?[A-Za-z\d=&_.%-]{0,200})?$/

/** Nulo para o que não é uma tela deste sistema: o registro não manda ninguém para fora dele. */
export function caminhoDoDestino(destino: unknown): string | null {
  const limpo = typeof destino === 'string' ? destino.trim() : ''
  return DESTINO_SEGURO.test(limpo) ? `/app/${limpo}` : null
}

const PENDENTE_DESDE = /^Pendente desde [^:]*: $/

/** O rótulo já está no alto do cartão: sai do começo da frase. */
export function fraseSemRotulo(frase: unknown, rotulo: string): string {
  if (typeof frase !== 'string') return ''
  const repetido = `${rotulo}: `
  // With the label "Extrato", "Pendente desde ontem: Extrato: dois a resolver" becomes "Pendente
  // desde ontem: dois a resolver". A blank label is not searched for.
  const lugar = rotulo.trim() ? frase.indexOf(repetido) : -1
  if (lugar < 0) return frase
  const antes = frase.slice(0, lugar)
  // The label is cut only at the start or right after the "Pendente desde" prefix; further on it
  // is part of the sentence and stays.
  return antes === '' || PENDENTE_DESDE.test(antes) ? antes + frase.slice(lugar + repetido.length) : frase
}

export interface AbertasDaPessoa {
  uid: string
  nome: string
  abertas: number
}

/**
 * Counts only open reminders; dismissed ones are still followed elsewhere but do not weigh on a
 * person here. Leaving out setor counts all sectors, and reminders without a recipient are
 * skipped.
 */
export function contarAbertasPorPessoa(
  cobrancas: readonly Pick<CobrancaDoGestor, 'situacao' | 'setor' | 'destinatarioUid'>[],
  nomesPorUid: ReadonlyMap<string, string>,
  { setor, excetoUid }: { setor?: string; excetoUid?: string } = {},
): AbertasDaPessoa[] {
  const contagem = new Map<string, number>()
  for (const { situacao, setor: seu, destinatarioUid: uid } of cobrancas)
    if (situacao === 'aberta' && (!setor || seu === setor) && uid && uid !== excetoUid)
      contagem.set(uid, (contagem.get(uid) ?? 0) + 1)
  return [...contagem]
    .map(([uid, abertas]) => ({
      uid,
      nome: nomesPorUid.get(uid) ?? seNaoVeio('usuarios', 'usuário removido'),
      abertas,
    }))
    .sort((a, b) => b.abertas - a.abertas || compararTexto(a.nome, b.nome))
}

/**
 * Five people with the default of three give three names and a count of the other 2; three or
 * fewer are simply listed.
 */
export function resumoDasPessoas(contagens: readonly AbertasDaPessoa[], quantos = 3): string {
  const mostradas = contagens.slice(0, quantos).map(({ nome, abertas }) => `${nome} (${abertas})`)
  const resto = contagens.length - mostradas.length
  return resto > 0 ? `${mostradas.join(', ')} e mais ${pluralizar(resto, 'pessoa', 'pessoas')}` : emLista(mostradas)
}

/** A que acompanha o relatório e o aviso de quem o pediu; vazia quando tudo se leu. */
export const fraseDoNaoOlhado = (fontes: readonly string[] = []): string =>
  fontes.length ? `Não foi possível olhar: ${emLista(fontes)}.` : ''
