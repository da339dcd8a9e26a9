/*
 * Connects the usage counters to the page: writes, file downloads and function calls are counted
 * as they happen, and batches are sent on a timer and when the page is hidden. Who is using the
 * page is worked out at sending time, not at start.
 */
import { gravarDocumento, somar } from '@nuvem/cliente/banco'
import { autenticacao } from '@nuvem/cliente/contas'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import type { Escrita } from '@nuvem/comum/escrita'
import { rotaDaFuncao, rotaDoArquivo } from '@nuvem/comum/rotas'
import { AMBIENTE_DO_CONTADOR } from '@/sessao/ajustes'
import { lerAtorAtual } from '@/sessao/atual'
import { COLECAO_DO_USO, enviarLote, type LigacoesDaMedicao, ligarMedicao, type QuemUsa } from './envio'
import { contarChamada, contarDownload, contarExclusoes, contarGravacoes, tomarLote } from './lote'

const INTERVALO_MS = 5 * 60_000
const ESPALHAR_MS = 60_000

/**
 * Null and an exception differ for the sender: null drops the batch, while throwing puts it back
 * to wait until the account is known.
 */
function quemUsa(): QuemUsa | null {
  if (!autenticacao().usuario) return null
  const ator = lerAtorAtual()
  if (!ator) throw new Error('A conta ainda está sendo lida.')
  const { uid, email, orgId, tipo, role, isSuperAdmin, vinculo } = ator
  const semCliente = orgId === AMBIENTE_DO_CONTADOR
  if (tipo === 'contador' && !semCliente && !vinculo) throw new Error('O cliente ainda não admitiu o contador.')
  return {
    uid,
    email,
    orgId: semCliente ? '' : orgId,
    anonimo: tipo === 'anonima',
    aparelho: role === 'Dispositivo',
    portal: tipo === 'portal',
    equipe: isSuperAdmin,
  }
}

/** Cada número se soma ao que já está lá: várias abas escrevem no mesmo documento e nenhuma apaga a outra. */
const somando = (valores: object): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(valores).map(([campo, valor]) => [campo, typeof valor === 'number' ? somar(valor) : somando(valor)]),
  )

/**
 * The keys stay outside `somando`: `shard` is a number too and would grow with each send.
 */
export const gravarSomando: LigacoesDaMedicao['gravar'] = (ref, chaves, corpo) =>
  gravarDocumento(ref, { ...chaves, ...somando(corpo) }, { merge: true })

/** O envio do que se contou não se conta: cada um daria assunto ao seguinte. */
export function contarEscritas(escritas: readonly Escrita[]): void {
  const contadas = escritas.filter(({ caminho }) => !caminho.startsWith(`${COLECAO_DO_USO}/`))
  // Whatever is not a deletion counts as a write: five with two deletions give 3 and 2.
  const apagadas = contadas.filter(({ op }) => op === 'apagar').length
  contarGravacoes(contadas.length - apagadas)
  contarExclusoes(apagadas)
}

const DOS_ARQUIVOS = rotaDoArquivo('')
const DAS_FUNCOES = rotaDaFuncao('')

function contarRecurso({ name, transferSize, encodedBodySize, duration }: PerformanceResourceTiming): void {
  const { pathname } = new URL(name, location.href)
  // A response from the browser cache has transferSize 0, so its stored body size is counted
  // instead.
  if (pathname.startsWith(DOS_ARQUIVOS)) contarDownload(transferSize || encodedBodySize || 0)
  else if (pathname.startsWith(DAS_FUNCOES)) contarChamada(pathname.slice(DAS_FUNCOES.length), Math.round(duration))
}

function observarRecursos(): void {
  try {
    const observador = new PerformanceObserver(lista => {
      for (const recurso of lista.getEntries()) contarRecurso(recurso as PerformanceResourceTiming)
    })
    // `buffered` also delivers resources loaded before the observer existed.
    observador.observe({ type: 'resource', buffered: true })
  } catch (erro) {
    console.warn('[medição] downloads do Storage não serão contados neste aparelho', erro)
  }
}

let iniciada = false

/** Começa a medir o que esta página usa. Chama-se uma vez, quando ela abre. */
export function iniciarMedicao(): void {
  // A second start would double the listeners and timers, and each download would count twice.
  if (iniciada || typeof window === 'undefined') return
  iniciada = true
  ligarMedicao({ gravar: gravarSomando, usuario: quemUsa })
  nuvemAtual().aoGravar = contarEscritas
  observarRecursos()
  // The batch is swapped for an empty one before sending, so what is counted meanwhile goes into
  // the next.
  const enviar = (motivo: string) => void enviarLote(tomarLote(), motivo)
  // Quem abre o sistema às oito da manhã não envia junto com todos os outros.
  setTimeout(
    () => {
      enviar('intervalo')
      // The last argument is passed to `enviar` as its reason. The first send comes within a
      // minute, the others five minutes apart.
      setInterval(enviar, INTERVALO_MS, 'intervalo')
    },
    Math.floor(Math.random() * ESPALHAR_MS),
  )
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') enviar('aba')
  })
  // Leaving may fire both events; if nothing was counted in between, the second batch is empty and
  // is not sent.
  window.addEventListener('pagehide', () => enviar('aba'))
}
