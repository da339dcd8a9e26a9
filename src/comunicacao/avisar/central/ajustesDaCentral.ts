/*
 * Writes the settings of the communication centre: switches of single notices, their sender and
 * recipients, the sender of each area and the general sending switch. Each write carries just the
 * changed branch and relies on setItem merging it into the stored document. Turning on the
 * expiring-document notice and turning off all sending ask for confirmation first, and a refusal
 * writes nothing.
 */
import type { CamposDe } from '@nuvem/comum/colecoes'
import { setItem } from '@/data/gravacao/itens'
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { lerEmails } from '@/data/texto/email'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { type CanaisGuardados, DOCUMENTO_DOS_CANAIS, lerDocVencendo } from '../canais'
import { configurarDocumentoVencendo, confirmarDocumentoVencendo } from '../canal/canalAcao'
import { type DocumentosDaConfig, enderecosDe } from '../configDaComunicacao'
import {
  type ConfigDaComunicacao,
  type DestinatariosDoAviso,
  DOCUMENTO_DA_COMUNICACAO,
  DOCUMENTO_DO_EMAIL,
} from '../tipos'

const CONFIG = 'config'

/**
 * The nested object is a patch: switching off a second notice leaves the first one's entry in
 * place.
 */
const naCentral = (dados: CamposDe<`config/${typeof DOCUMENTO_DA_COMUNICACAO}`>): Promise<void> =>
  setItem(CONFIG, DOCUMENTO_DA_COMUNICACAO, dados)

/** `{ a: { b: valor } }`, de "a.b". */
const noCampo = (campo: string, valor: unknown): object =>
  campo.split('.').reduceRight<unknown>((dentro, parte) => ({ [parte]: dentro }), valor) as object

/** Falso quando a pessoa desistiu. */
export async function ligarAviso(
  { id, obrigatorio, interruptor }: AvisoDoSistema,
  ligado: boolean,
  cfg: ConfigDaComunicacao,
  docs: DocumentosDaConfig,
): Promise<boolean> {
  // Thrown before any write, whichever way the switch was moved.
  if (obrigatorio) throw new Error('Aviso obrigatório não se desliga.')
  // For a notice with its own switch this writes true even when turning off: it lifts the centre's
  // hold, and the notice's own switch decides.
  const naLista = () => naCentral({ avisos: { [id]: { ligado: interruptor ? true : ligado } } })
  if (!interruptor) {
    await naLista()
    return true
  }
  // Other switches live in their own document, where noCampo turns "reservaDeCaixa.ativo" and true
  // into { reservaDeCaixa: { ativo: true } }, leaving the neighbouring fields alone.
  const nosCanais = interruptor.doc === DOCUMENTO_DOS_CANAIS
  // Asked just when turning on, showing the days found in docs, so the stored documents must be
  // loaded by then.
  if (nosCanais && ligado) {
    const { antecedenciaDias } = lerDocVencendo(docs[DOCUMENTO_DOS_CANAIS] as CanaisGuardados | undefined)
    if (!(await confirmarDocumentoVencendo(antecedenciaDias))) return false
  }
  // Quem manda é o interruptor do próprio aviso: a central deixa de o segurar.
  await Promise.all([
    nosCanais
      ? configurarDocumentoVencendo({ ativo: ligado })
      : setItem(CONFIG, interruptor.doc, noCampo(interruptor.campo, ligado)),
    ...(cfg.avisos[id]?.ligado === false ? [naLista()] : []),
  ])
  return true
}

/** Um endereço pela metade ficaria de fora sem ninguém dar por isso. */
export function erroDosEnderecos(texto: string): string {
  if (!texto.trim()) return ''
  if (!enderecosDe(texto).length) return 'Nenhum e-mail válido nesse texto.'
  const { tortos } = lerEmails(texto)
  return tortos.length ? `Não é um e-mail: ${tortos.join(', ')}.` : ''
}

/**
 * Absent and empty differ: an absent field is left untouched, an empty one overwrites what was
 * stored.
 */
export interface AjusteDoAviso {
  /** Vazio: o da área. Ausente num aviso que não vai por e-mail. */
  remetenteId?: string
  /** Ausente num aviso que não é para gente da empresa. */
  destinatarios?: DestinatariosDoAviso
}

/**
 * Recipients go to config_privada, apart from the sender id, because the general config is read by
 * people who aren't administrators.
 */
export async function gravarAjusteDoAviso(id: string, { remetenteId, destinatarios }: AjusteDoAviso): Promise<void> {
  await Promise.all([
    ...(remetenteId === undefined ? [] : [naCentral({ avisos: { [id]: { remetenteId } } })]),
    ...(destinatarios
      ? [setItem('config_privada', DOCUMENTO_DA_COMUNICACAO, { avisos: { [id]: destinatarios } })]
      : []),
  ])
}

export const atribuirArea = (area: string, remetenteId: string): Promise<void> =>
  naCentral({ areas: { [area]: remetenteId } })

/** Nulo quando a pessoa desistiu. */
export async function ligarEnvio(ligado: boolean, quem: string | null | undefined): Promise<string | null> {
  // Turning on skips the question, since the left side already settles it.
  const pode =
    ligado ||
    (await pedirConfirmacao({
      titulo: 'Desligar o envio de e-mail?',
      tom: 'perigo',
      mensagem: [
        'Param todos os avisos que podem ser desligados.',
        '',
        'Os avisos obrigatórios continuam saindo:',
        '• códigos e links de assinatura;',
        '• cópias assinadas;',
        '• faturas de evento;',
        '• o teste de conexão.',
      ].join('\n'),
      confirmar: 'Desligar o envio',
      cancelar: 'Manter ligado',
    }))
  if (!pode) return null
  // Stored as the negative, so a document without the field counts as sending turned on.
  await setItem(CONFIG, DOCUMENTO_DO_EMAIL, { envioDesligado: !ligado, envioMudadoPor: quem || 'admin' })
  return ligado ? 'Envio de e-mail religado.' : 'Envio de e-mail desligado.'
}
