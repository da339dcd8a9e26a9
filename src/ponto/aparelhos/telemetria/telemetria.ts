/*
 * Counts the clock's failures on the device and sends them to the server in hourly documents. Each
 * failure goes into the state held in memory and is copied to the device's storage, so the counts
 * survive a reload. Starting the telemetry names the clock, checks the storage and schedules the
 * sends: one soon after, others at intervals, and one on each network notice. A send does nothing
 * until a clock is named, and a bucket remains pending until its version is marked as sent.
 */
import { ouvirRede, temRede } from '@nuvem/cliente/aparelho'
import { gravarDocumento, horaDoServidor } from '@nuvem/cliente/banco'
import { BancoDoAparelho } from '@nuvem/cliente/bancoDoAparelho'
import { esperar } from '@nuvem/cliente/tarefas'
import { ehMapa } from '@nuvem/comum/valores'
import { agoraEmMs } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { versaoQueRoda } from '@/shell/aparelho/aparelho'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { versaoDaPagina } from '@/shell/sessao/versao'
import {
  type BaldesDoAparelho,
  documentoDasFalhas,
  type EtapaDoRelogio,
  idDasFalhas,
  registrarFalhaNoBalde,
} from './falhas'

const CHAVE = 'tarvo.falhasDoRelogio'
const PRIMEIRO_ENVIO_MS = 5_000
const ENTRE_ENVIOS_MS = 5 * 60_000
/**
 * After this long, a send that has not ended stops blocking the next one.
 */
const ENVIO_PRESO_MS = 60_000
const PRAZO_DO_ARMAZENAMENTO_MS = 10_000
const QUASE_CHEIO = 0.9

/** `de`: o relógio em que se contou. Pareado como outro, o tablet não leva as falhas do anterior. */
type Estado = BaldesDoAparelho & { de?: string }

/**
 * Undefined until the first use; from then on this copy is the one read, and storage only receives
 * writes.
 */
let estado: Estado | undefined
let relogio: string | null = null
let envio: { desde: number } | null = null
let pararAnterior = () => {}

/**
 * Accepts stored data only if `baldes` and each bucket in it are maps. Nothing stored, broken JSON
 * or another shape all give an empty state.
 */
function lerGuardado(): Estado {
  try {
    const guardado = JSON.parse(lerDoAparelho(CHAVE) ?? 'null')
    if (ehMapa(guardado?.baldes) && Object.values(guardado.baldes).every(ehMapa)) return guardado
  } catch {
    // Ilegível: a contagem recomeça.
  }
  return { baldes: {} }
}

function estadoAtual(): Estado {
  estado ??= lerGuardado()
  return estado
}

/**
 * Merges only at the top level: whoever passes `baldes` must pass all the buckets to be kept.
 */
function mudarEstado(mudanca: Partial<Estado>): void {
  estado = { ...estadoAtual(), ...mudanca }
  guardarNoAparelho(CHAVE, JSON.stringify(estado))
}

/** Conta uma falha no aparelho; a central a recebe no próximo envio. `erro`: uma exceção, ou `{ codigo, mensagem }`. */
export const registrarFalhaDoRelogio = (etapa: EtapaDoRelogio, erro: unknown): void =>
  mudarEstado(registrarFalhaNoBalde(estadoAtual(), etapa, erro, agoraEmMs()))

/**
 * Reads the state again instead of using the bucket that was sent, so failures counted meanwhile
 * are not overwritten. The bucket may also have expired by then, and in that case nothing is
 * marked.
 */
function marcarEnviada(horaIndice: number, enviada: number): void {
  const { baldes } = estadoAtual()
  const balde = baldes[horaIndice]
  if (balde) mudarEstado({ baldes: { ...baldes, [horaIndice]: { ...balde, enviada } } })
}

/**
 * Sends each pending hour in turn and marks it as soon as it is written. If one fails, those
 * before it stay marked and the rest wait for the next call; the error does not reach the caller.
 */
export async function enviarFalhasDoRelogio(): Promise<void> {
  const dispositivoId = relogio
  if (!dispositivoId || !temRede() || (envio && Date.now() - envio.desde < ENVIO_PRESO_MS)) return
  const pendentes = Object.values(estadoAtual().baldes).filter(({ versao, enviada }) => versao > enviada)
  if (!pendentes.length) return
  // A fresh object identifies this send. If it hangs and another takes over, its late end finds a
  // different object in `envio` and does not release the newer one.
  const este = { desde: Date.now() }
  envio = este
  try {
    const versoes = { versaoApp: await versaoQueRoda(), versaoConteudo: versaoDaPagina() }
    for (const balde of pendentes) {
      await gravarDocumento(
        docDoAmbiente('relogios_falhas', idDasFalhas(dispositivoId, balde.horaIndice)),
        { ...documentoDasFalhas(dispositivoId, balde, versoes), atualizadoEm: horaDoServidor() },
        { merge: true },
      )
      // A versão que saiu, e não a de agora: o que falhou durante a gravação vai na próxima.
      marcarEnviada(balde.horaIndice, balde.versao)
    }
  } catch (erro) {
    console.warn('[relógio] o servidor não aceitou a telemetria agora (tento de novo)', erro)
  } finally {
    if (envio === este) envio = null
  }
}

/**
 * Opens a database on the device just to see whether it can, with a limit on the wait so that an
 * open that never answers does not hold up the check.
 */
async function abrirEFechar(): Promise<void> {
  const banco = new BancoDoAparelho('relogio-conferencia')
  await Promise.race([banco.abrir(), esperar(PRAZO_DO_ARMAZENAMENTO_MS)])
  void banco.fechar()
}

/** Sem onde guardar, a batida feita sem rede se perde: a central precisa saber antes. */
export async function conferirArmazenamento(): Promise<void> {
  try {
    if (!globalThis.indexedDB) return registrarFalhaDoRelogio('fila', { codigo: 'sem_indexeddb' })
    await abrirEFechar().catch(erro => registrarFalhaDoRelogio('fila', erro ?? { codigo: 'indexeddb_recusou' }))
    // Where the browser offers no estimate, both values become 0 and the `quota > 0` test skips
    // the division.
    const { usage = 0, quota = 0 } = (await globalThis.navigator?.storage?.estimate?.()) ?? {}
    if (quota > 0 && usage / quota > QUASE_CHEIO)
      registrarFalhaDoRelogio('fila', {
        codigo: 'armazenamento_quase_cheio',
        mensagem: `${Math.round((usage / quota) * 100)}% usado`,
      })
  } catch (erro) {
    console.warn('[relógio] não consegui conferir o armazenamento', erro)
  }
}

/** Passa a mandar à central as falhas deste relógio. Devolve como parar. */
export function iniciarTelemetriaDoRelogio(dispositivoId: string | null | undefined): () => void {
  if (!dispositivoId) return () => {}
  pararAnterior()
  // Set after `pararAnterior()`, which clears it when the previous telemetry was still the current
  // one.
  relogio = dispositivoId
  // A state without an owner is taken as belonging to this clock, so its counts are kept. With
  // `de` at `a` and a start for `b`, the buckets are emptied before anything is sent.
  const { de = dispositivoId } = estadoAtual()
  mudarEstado({ de: dispositivoId, ...(de !== dispositivoId && { baldes: {} }) })
  void conferirArmazenamento()
  const primeiro = setTimeout(enviarFalhasDoRelogio, PRIMEIRO_ENVIO_MS)
  const seguintes = setInterval(enviarFalhasDoRelogio, ENTRE_ENVIOS_MS)
  const soltarRede = ouvirRede(() => void enviarFalhasDoRelogio())
  const parar = () => {
    clearTimeout(primeiro)
    clearInterval(seguintes)
    soltarRede()
    // A stop called late, after another start, must not clear the clock of the newer one.
    if (pararAnterior === parar) relogio = null
  }
  pararAnterior = parar
  return parar
}
