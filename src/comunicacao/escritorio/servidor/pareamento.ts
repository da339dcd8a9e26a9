import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { MINUTOS_DO_CODIGO } from '@nuvem/servidor/codigos'
import type { ContextoPublico, Meios } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ehIdDeAmbiente } from '@/sessao/ajustes'
import type { EstadoDoConector } from '../tipos'
import { ajustesAVista, lerAjustes } from './ajustes'
import { esquecerDesconexao } from './fila'
import { anotarNoHistorico } from './historico'
import { garantirGestores, lugarDe } from './lugares'

const FINALIDADE = 'computador-do-escritorio'
/** O computador fica pareado até alguém o despareár, ou parear outro. */
const DIAS_DA_CHAVE = 3_650
const QUEM = 'programa'
const UM_MINUTO = 1

const destinoDe = (ambiente: string): DestinoDoLink => ({ ambiente, finalidade: FINALIDADE, alvo: 'atual' })
const QR = 'conector-qr'

/** "grupo-alfa-123456": os números valem por pouco tempo, e o começo diz de que empresa é o computador. */
export async function novoCodigo({ codigos, origem }: ContextoPublico, ambiente: string) {
  const numeros = await codigos.criar(destinoDe(ambiente), QUEM, origem, { semEspera: true })
  const venceEm = new Date(Date.now() + MINUTOS_DO_CODIGO * 60_000).toISOString()
  return { codigo: `${ambiente}-${numeros}`, venceEm }
}

const codigoErrado = () =>
  new ErroDaNuvem('permission-denied', 'O código não confere ou já venceu. Gere outro na aba Conexão.')

/** Troca o código digitado no programa pela chave com que ele passa a falar. A do computador anterior deixa de valer. */
export async function parear(contexto: ContextoPublico, digitado: string, computador: string): Promise<string> {
  const { banco, codigos, links, origem } = contexto
  const [, ambiente = '', numeros = ''] = /^\s*(.+?)[-\s]*(\d{6})\s*$/.exec(digitado.toLowerCase()) ?? []
  if (!ehIdDeAmbiente(ambiente)) throw codigoErrado()
  const destino = destinoDe(ambiente)
  await codigos.conferir(destino, QUEM, numeros, UM_MINUTO, origem)
  await Promise.all([codigos.encerrar(destino), garantirGestores(banco, ambiente)])
  return banco.transacao(async t => {
    await links.revogar(destino, t)
    await esquecerDesconexao(t, ambiente)
    const agora = agoraEmISO()
    t.gravar(lugarDe(ambiente, 'wa_qr_estado'), {
      estado: 'desconectado',
      computador,
      pareadoEm: agora,
      pulsoEm: agora,
      ...ajustesAVista(await lerAjustes(t, ambiente)),
    } satisfies Omit<EstadoDoConector, 'id'>)
    anotarNoHistorico(t, ambiente, { uid: '', nome: computador }, { acao: 'pareado', detalhe: computador })
    return links.criar(destino, DIAS_DA_CHAVE, t)
  })
}

export async function desparear({ links, cofre }: Meios, t: Transacao, ambiente: string): Promise<void> {
  await links.revogar(destinoDe(ambiente), t)
  await cofre.apagar(ambiente, QR, t)
  t.apagar(lugarDe(ambiente, 'wa_qr_estado'))
}

/** De que empresa é o computador que fala; nulo quando ele já não está pareado. */
export async function ambienteDoPrograma({ links, origem }: ContextoPublico, chave: string): Promise<string | null> {
  try {
    return (await links.conferir(FINALIDADE, chave, origem)).ambiente
  } catch (erro) {
    if (erro instanceof ErroDaNuvem && erro.code === 'not-found') return null
    throw erro
  }
}

interface QrGuardado {
  qr: string
  em: number
}

/** O WhatsApp troca o QR de tempos em tempos; um que parou de mudar já não serve. */
const VALIDADE_DO_QR_MS = 90_000

/** Quem o lê com um celular fica com a conta inteira: só existe cifrado, e por pouco tempo. */
export const guardarQr = ({ cofre }: Meios, ambiente: string, qr: string): Promise<void> =>
  cofre.guardar(ambiente, QR, { qr, em: Date.now() } satisfies QrGuardado)

export const apagarQr = ({ cofre }: Meios, ambiente: string): Promise<void> => cofre.apagar(ambiente, QR)

export async function lerQr({ cofre }: Meios, ambiente: string): Promise<string | null> {
  const guardado = await cofre.ler<QrGuardado>(ambiente, QR)
  return guardado && Date.now() - guardado.em < VALIDADE_DO_QR_MS ? guardado.qr : null
}
