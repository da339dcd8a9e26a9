/*
 * Takes a punch from an identified person to a numbered, hashed record and to the receipt shown
 * for it. The exported function turns away what can be settled at once, a cover without a choice
 * or a step out of order. The inner one then reads the time and position, checks the fence,
 * numbers the punch and writes it, in that order. A failure along the way is logged, counted and
 * returned as a warning.
 */
import { paraISO } from '@/data/calendario/fuso'
import { posicaoAtual } from '@/data/mapa/posicao'
import { agoraDoRelogio } from '@/shell/aparelho/horaDoRelogio'
import { registrarFalhaDoRelogio } from '../../aparelhos/telemetria/telemetria'
import type { TipoDeBatida } from '../../tipos'
import { type EscolhaDeCobertura, type PessoaIdentificada, quemBateu } from '../atendimento'
import { gravarBatida } from '../gravarBatida'
import { numerarBatida } from '../repp'
import { camposDoSelo, seloDoGps } from '../seloDoGps'
import { jaRegistrada, type TurnoDeQuemBate } from '../turnoDeQuemBate'
import { lancamentoDaBatida, RELOGIO_ILEGIVEL, type Relogio } from './relogio'

export interface ComprovanteDaBatida {
  nsr: number
  nome: string
  tipo: TipoDeBatida
  data: string
  hash: string
  cliente: string
  /** O servidor ainda não confirmou: a batida está guardada no aparelho. */
  pendente: boolean
}

interface Pedido {
  relogio: Relogio
  pessoa: PessoaIdentificada
  turno: TurnoDeQuemBate
  escolha?: EscolhaDeCobertura
}

/** Sem comprovante, a batida foi recusada, e o aviso diz por quê. */
interface Desfecho {
  comprovante?: ComprovanteDaBatida
  aviso?: string
  /** Uma batida de cobertura não ensina o rosto. */
  cobrindo?: boolean
}

const ESPERA_DA_POSICAO_MS = 4_000
const PRIMEIRA_ESPERA_MS = 2_000
const ESPERA_COM_REDE_MS = 6_000

async function registrar(tipo: TipoDeBatida, { relogio, pessoa, turno, escolha }: Pedido): Promise<Desfecho> {
  // Read before waiting for the position, so that the wait does not push the recorded time later.
  const agora = agoraDoRelogio()
  const data = paraISO(agora)
  if (!data) {
    registrarFalhaDoRelogio('gravacao', { codigo: 'relogio_ilegivel' })
    return { aviso: RELOGIO_ILEGIVEL }
  }
  const posicao = await posicaoAtual(ESPERA_DA_POSICAO_MS)
  const { cerca, cobrindo, emTransito, campos } = lancamentoDaBatida(relogio, pessoa.id, agora, {
    tipo,
    escolha,
    entrada: turno.entrada,
  })
  const selo = seloDoGps(posicao, cerca, emTransito)
  // A blocked punch leaves before numerarBatida and so uses up no NSR.
  if (selo.bloquear) {
    registrarFalhaDoRelogio('cerca', { codigo: 'fora_do_local' })
    return { aviso: `Fora do local de trabalho (${selo.distanciaM}m do posto). Aproxime-se para bater o ponto.` }
  }
  const batida = await numerarBatida(
    { ...quemBateu(pessoa), data, tipo, liveness: true, ...campos, ...camposDoSelo(posicao, selo) },
    relogio.batidasDoAparelho,
  )
  // Three ways out: 'recusada' gives no receipt, 'pendente' gives one marked as such, and anything
  // else counts as confirmed.
  const destino = await gravarBatida(batida, PRIMEIRA_ESPERA_MS, ESPERA_COM_REDE_MS)
  if (destino === 'recusada')
    return { aviso: 'O SERVIDOR RECUSOU o registro. Chame o responsável: o relógio precisa ser pareado de novo.' }
  const { nsr, hash } = batida
  const pendente = destino === 'pendente'
  // Outside the fence but not blocked, the warning travels together with a receipt. Callers must
  // tell success by comprovante, not by the absence of aviso.
  return {
    comprovante: { nsr, nome: pessoa.nome, tipo, data, hash, cliente: relogio.cliente.nome, pendente },
    cobrindo,
    ...(selo.foraDoLocal && {
      aviso: `Ponto registrado FORA do local (${selo.distanciaM}m do posto) — ficará marcado na auditoria.`,
    }),
  }
}

export async function registrarBatida(tipo: TipoDeBatida, pedido: Pedido): Promise<Desfecho> {
  const { pessoa, escolha, turno } = pedido
  // Nothing has gone wrong yet, so there is no warning: the choice of whom to cover is still to be
  // made.
  if (pessoa.cobertura && !escolha) return {}
  if (!turno.habilitados.has(tipo))
    return {
      aviso:
        jaRegistrada(turno, tipo) ?? `Fora de ordem: o próximo passo é ${turno.proximo ?? 'nenhum — turno completo'}.`,
    }
  try {
    // The await matters: returning the bare promise would let its rejection slip past this catch.
    return await registrar(tipo, pedido)
  } catch (erro) {
    console.error('[Ponto] Falha ao registrar:', erro)
    registrarFalhaDoRelogio('gravacao', erro)
    return { aviso: 'Não foi possível registrar o ponto. Verifique a conexão/permissão.' }
  }
}
