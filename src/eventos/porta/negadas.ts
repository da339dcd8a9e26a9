/*
 * Keeps the door's refusals in a queue on the device and sends them to the server in the
 * background. Each change reads the stored queue, alters it and writes it back, so storage is the
 * one source. While the screen is mounted, the hook sets the device id, sends at once and then at
 * intervals, and turns stored presence writes that the server refused into entries of the same
 * queue.
 */
import { temRede } from '@nuvem/cliente/aparelho'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useEffect } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import type { PresencaDeEvento } from '../tiposDaNoite'
import {
  chaveDaTentativa,
  documentoDaTentativa,
  type EventoDaTentativa,
  type FilaDeTentativas,
  HORAS_GUARDADAS,
  idDaTentativa,
  lerFilaDeTentativas,
  marcarComoEnviada,
  registrarTentativaDaPessoa,
  registrarTentativaSemNome,
  type TentativaDaPessoa,
  tentativasPorEnviar,
} from './filaDeTentativas'
import { HORA_MS, type MotivoSemNome } from './tentativas'

const CHAVE = 'tarvo.tentativasDaPorta'
const ENVIAR_A_CADA_MS = 10_000
/** Um envio que parou no meio não segura os seguintes para sempre. */
const MENOR_INTERVALO_MS = 60_000
/**
 * Parts the writes of this page load from those an earlier load left behind.
 */
const ABERTO_EM = Date.now()

let dispositivo = ''
/**
 * When the current sending began; 0 means none is under way.
 */
let enviandoDesde = 0

const ler = (): FilaDeTentativas => lerFilaDeTentativas(lerDoAparelho(CHAVE), agoraEmMs())
const mudar = (fila: FilaDeTentativas) => guardarNoAparelho(CHAVE, JSON.stringify(fila))

/** Uma recusa pode chegar dias depois da passagem: ainda assim se conta, na hora mais antiga que a fila guarda. */
export function negarPessoa(evento: EventoDaTentativa, tentativa: TentativaDaPessoa, em = agoraEmMs()): void {
  // Raises a very old time to a floor one hour inside the limit: were HORAS_GUARDADAS 48, a
  // refusal 60 hours old would count as 47 hours old.
  const maisAntiga = agoraEmMs() - (HORAS_GUARDADAS - 1) * HORA_MS
  mudar(registrarTentativaDaPessoa(ler(), evento, tentativa, Math.max(em, maisAntiga)))
}

export const negarSemNome = (evento: EventoDaTentativa, motivo: MotivoSemNome, digitado?: string): void =>
  mudar(registrarTentativaSemNome(ler(), evento, motivo, agoraEmMs(), digitado))

export const prepararEnvio = (dispositivoId: string): void => {
  dispositivo = dispositivoId
}

export async function enviarTentativas(): Promise<void> {
  if (!dispositivo || !temRede() || Date.now() - enviandoDesde < MENOR_INTERVALO_MS) return
  enviandoDesde = Date.now()
  // Items go one at a time, so a refused one stays pending without holding back the others.
  for (const item of tentativasPorEnviar(ler())) {
    const id = idDaTentativa(dispositivo, item)
    try {
      await gravarEmLote([
        { name: 'eventos_tentativas', id, data: documentoDaTentativa(dispositivo, item), semLog: true },
      ])
      // The queue is read again because refusals may have come in during the wait; writing back
      // the earlier copy would erase them.
      mudar(marcarComoEnviada(ler(), chaveDaTentativa(item), item.versao))
    } catch (erro) {
      console.warn('o servidor não aceitou um registro de tentativa agora (tento de novo)', erro)
    }
  }
  enviandoDesde = 0
}

/** O que ficou na fila antes de a página recarregar, e o servidor recusou: quem o fez já não tem quem conte. */
const contarRecusasAntigas = () =>
  nuvemAtual().aoRecusarGuardada(({ criadaEm, escritas, deAntes }) => {
    if (deAntes || criadaEm >= ABERTO_EM) return
    for (const escrita of escritas) {
      if (!escrita.caminho.includes('/eventos_presencas/') || !('dados' in escrita)) continue
      const presenca = escrita.dados as Partial<PresencaDeEvento>
      const { eventoId, data, localId, prestadorId, prestadorNome } = presenca
      // Without these four fields the write cannot be tied to a person and a night.
      if (!eventoId || !data || !localId || !prestadorId) continue
      // The write's age is taken on the device clock and then subtracted from agoraEmMs(), so the
      // two clocks are not mixed.
      negarPessoa(
        { eventoId, eventoData: data, localId },
        {
          prestadorId,
          prestadorNome: prestadorNome ?? '',
          motivo: 'servidor_recusou',
          acao: 'entrada',
          via: presenca.checkinPorCpf ? 'cpf' : 'rosto',
          detalhe: 'feito sem rede',
        },
        agoraEmMs() - (Date.now() - criadaEm),
      )
    }
  })

/** Enquanto a porta está aberta, o que ela negou chega à central aos poucos. */
export function useEnvioDasNegadas(dispositivoId: string): void {
  useEffect(() => {
    // Has to precede the first sending, which gives up while the device id is empty.
    prepararEnvio(dispositivoId)
    const relogio = setInterval(() => void enviarTentativas(), ENVIAR_A_CADA_MS)
    void enviarTentativas()
    return () => clearInterval(relogio)
  }, [dispositivoId])
  useEffect(contarRecusasAntigas, [])
}
