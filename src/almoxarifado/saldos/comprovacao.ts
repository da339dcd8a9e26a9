/*
 * Decides what proof a handover of material needs and words the proof that was kept. Loose
 * configuration data becomes a complete set of rules, which the small predicates read to ask for a
 * face, a drawing or both. The phrase builders take a face confirmation plus flags for photo and
 * drawing, and return Portuguese text for paper or for lists, empty when there is nothing to tell.
 * No state is kept between calls.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import type { AssinaturaNaEntrega, ConfirmacaoFacial, RegrasDaEntrega } from '../tiposDoMaterial'
import { rotulosDoRosto } from './vocabulario'

/** Em letras: um motivo mais comprido faria o servidor recusar a entrega inteira. */
export const MAIOR_MOTIVO_DA_PROVA = 300

export const MODOS_DE_ASSINAR: Readonly<Record<AssinaturaNaEntrega, string>> = {
  desenho: 'Assinatura desenhada na tela',
  rosto: 'Rosto; a assinatura só quando ele não confere',
  'rosto-e-desenho': 'Rosto e assinatura desenhada',
}

/** Os que a lei manda rastrear de mão em mão. */
const TIPOS_COM_FOTO = ['Arma de fogo', 'Colete balístico']
const MAXIMO_DO_NOME_DO_TIPO = 80

/**
 * Duplicates are removed last because cutting to 80 characters can make two long names equal.
 * Blank names and values that are not text drop out, so the result may be empty.
 */
const nomesDeTipos = (lista: readonly unknown[]): string[] => {
  const nomes = lista
    .filter(nome => typeof nome === 'string')
    .map(nome => nome.trim().slice(0, MAXIMO_DO_NOME_DO_TIPO))
    .filter(Boolean)
  return [...new Set(nomes)]
}

/** O que a empresa pede como prova, lido de `config/patrimonio` ou do que houver no lugar dele. */
export function regrasDaEntrega(dados: unknown): RegrasDaEntrega {
  const { assinaturaNaEntrega, rostoNaBaixaEAjuste, fotoComprovacaoTipos } = comoMapa(dados)
  // Object.hasOwn keeps inherited names such as "toString" from passing as a mode, which a plain
  // `in` would let through.
  const conhecido = typeof assinaturaNaEntrega === 'string' && Object.hasOwn(MODOS_DE_ASSINAR, assinaturaNaEntrega)
  // Every field gets a value even from empty data. Only a real `true` turns on the face for
  // write-offs and adjustments, so the text "true" does not. An array replaces the default photo
  // types even when it is empty; anything else falls back to them.
  return {
    assinaturaNaEntrega: conhecido ? (assinaturaNaEntrega as AssinaturaNaEntrega) : 'desenho',
    rostoNaBaixaEAjuste: rostoNaBaixaEAjuste === true,
    fotoComprovacaoTipos: Array.isArray(fotoComprovacaoTipos) ? nomesDeTipos(fotoComprovacaoTipos) : TIPOS_COM_FOTO,
  }
}

export const pedeRostoNaEntrega = ({ assinaturaNaEntrega }: Pick<RegrasDaEntrega, 'assinaturaNaEntrega'>): boolean =>
  assinaturaNaEntrega !== 'desenho'

export const pedeRostoDoAutor = ({ rostoNaBaixaEAjuste }: Pick<RegrasDaEntrega, 'rostoNaBaixaEAjuste'>): boolean =>
  rostoNaBaixaEAjuste

/** `passo` é o do rosto, quando já foi dado. */
export function pedeDesenhoAgora(
  { assinaturaNaEntrega }: Pick<RegrasDaEntrega, 'assinaturaNaEntrega'>,
  passo: { confirmacao?: ConfirmacaoFacial } | null,
): boolean {
  // The modes "desenho" and "rosto-e-desenho" want the drawing whatever the face step gave.
  if (assinaturaNaEntrega !== 'rosto') return true
  // In "rosto" mode a null `passo` means the face step is still to come, so no drawing is asked
  // yet. A step that ended without a confirmation, or with a result other than "confere", brings
  // the drawing in.
  return !!passo && passo.confirmacao?.resultado !== 'confere'
}

/**
 * The first match wins, so order matters: iPhone and iPad agents also say "like Mac OS X" and must
 * be tested before the Mac. The third element marks the devices that can carry the "(aplicativo)"
 * suffix.
 */
const APARELHOS: readonly [RegExp, (agente: string) => string, movel?: true][] = [
  [/iphone/i, () => 'iPhone', true],
  [/ipad/i, () => 'iPad', true],
  // Antes do Linux, que um Android também diz ser.
  [/android/i, agente => (/mobile/i.test(agente) ? 'celular Android' : 'tablet Android'), true],
  [/windows/i, () => 'computador Windows'],
  [/mac os x|macintosh/i, () => 'computador Mac'],
  [/linux/i, () => 'computador Linux'],
]

export function descreverAparelho(agenteDoNavegador: string, noAplicativo: boolean): string {
  const [, nome, movel] = APARELHOS.find(([marca]) => marca.test(agenteDoNavegador)) ?? []
  if (!nome) return 'aparelho não identificado'
  return nome(agenteDoNavegador) + (movel && noAplicativo ? ' (aplicativo)' : '')
}

/**
 * An empty hour is returned as it is, without the day, so callers can use `||` to put ILEGIVEL in
 * place of an unreadable instant.
 */
const comHora = (instante: unknown, dia: string, ligacao: string): string => {
  const hora = horaDoInstante(instante)
  return hora && dia + ligacao + hora
}

/** "31/03 22:05", ou "". */
export const dataHoraCurtaDoAlmox = (instante: unknown): string => comHora(instante, diaEMes(instante), ' ')
/** "31/03/2026 às 22:05", ou "". */
const dataHoraLongaDoAlmox = (instante: unknown): string => comHora(instante, diaBr(instante), ' às ')

const ILEGIVEL = 'data ilegível'

interface OQueFicou {
  temFoto?: boolean
  temDesenho?: boolean
}

/**
 * Callers pass `flag && 'text'`, so a false or missing flag drops out here. Two parts give "foto e
 * assinatura", one stands alone, and none gives "", which the callers test before adding
 * punctuation.
 */
const juntos = (...partes: (string | false | undefined)[]): string => partes.filter(Boolean).join(' e ')

export function fraseDoRostoNoPapel(
  confirmacao: ConfirmacaoFacial | null | undefined,
  { temFoto, temDesenho }: OQueFicou,
): string {
  if (!confirmacao) return ''
  const { resultado, em, aparelho, motivo } = confirmacao
  const quando = dataHoraCurtaDoAlmox(em) || ILEGIVEL
  if (resultado === 'confere') {
    const foto = temFoto ? ' Foto do momento guardada no sistema.' : ''
    return `Confirmado por reconhecimento facial em ${quando}, aparelho ${aparelho}.${foto}`
  }
  // From here on, any result but "confere" is treated as not confirmed. With both flags set the
  // sentence ends in " Valeu a foto do momento e assinatura desenhada."; with neither, that ending
  // is left out.
  const valeu = juntos(temFoto && 'foto do momento', temDesenho && 'assinatura desenhada')
  const porque = rotulosDoRosto[resultado] + (motivo ? ` (${motivo})` : '')
  return `Reconhecimento facial não confirmado em ${quando}: ${porque}.${valeu && ` Valeu a ${valeu}.`}`
}

function oQueSeGuardou({ temFoto, temDesenho }: OQueFicou): string {
  if (temDesenho) return temFoto ? 'assinatura e foto' : 'só assinatura'
  return temFoto ? 'só foto' : 'sem assinatura nem foto'
}

/** Uma linha para as listas; vazia quando só há o desenho, que a própria lista mostra. */
export function resumoDaComprovacao(
  confirmacao: ConfirmacaoFacial | null | undefined,
  { temFoto, temDesenho, motivoSemFoto }: OQueFicou & { motivoSemFoto?: string | null },
): string {
  if (!confirmacao && !temFoto && !motivoSemFoto) return ''
  if (confirmacao?.resultado === 'confere') {
    const junto = juntos(temFoto && 'foto', temDesenho && 'assinatura')
    const quando = dataHoraLongaDoAlmox(confirmacao.em) || ILEGIVEL
    return `Reconhecimento facial confirmado em ${quando}, aparelho ${confirmacao.aparelho}${junto && `, com ${junto}`}`
  }
  // Either reason may mention the camera, the one from the face step or the one for the missing
  // photo. The search is for the unaccented "camera", so it relies on normalizarTexto turning
  // "Câmera" into that form.
  const semCamera = normalizarTexto(`${confirmacao?.motivo ?? ''} ${motivoSemFoto ?? ''}`).includes('camera')
  if (!confirmacao && temFoto) return `Foto tirada no momento da entrega${temDesenho ? ', com assinatura' : ''}`
  // The two specific face results come before the camera, so a reason that mentions it cannot hide
  // them. Without a confirmation there is no photo at this point, only a reason for its absence:
  // "Câmera quebrada" plus a drawing gives "Câmera indisponível — só assinatura".
  const titulo = () => {
    if (confirmacao?.resultado === 'nao-confere') return 'Rosto não conferiu'
    if (confirmacao?.resultado === 'sem-cadastro') return 'Sem rosto cadastrado'
    if (semCamera) return 'Câmera indisponível'
    return confirmacao ? 'Reconhecimento indisponível' : 'Sem foto'
  }
  return `${titulo()} — ${oQueSeGuardou({ temFoto, temDesenho })}`
}
