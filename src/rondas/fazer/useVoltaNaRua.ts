/*
 * Turns position readings, QR texts and tag identifiers into confirmed points of one round. Each
 * confirmation is kept on the phone first, shown on screen, and then written through the pending
 * queue; a refusal by the server takes it back. The state they share sits in useVoltaNoTelefone:
 * local passages laid over the live record, and the encerrada ref, which stops new confirmations
 * once a close has been sent from here. A close comes from the point or photo that completes the
 * round, from the periodic check, or from encerrar. On a base-point round, positions confirm
 * nothing and instead feed the base status and its spoken notices.
 */
import { temLeitorDeEtiquetas, vibrar } from '@nuvem/cliente/aparelho'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useIntervaloDaPosicaoMs } from '@/cadastro/organizacao/intervaloDaPosicao'
import { agoraEmISO, agoraEmMs } from '@/data/calendario/fuso'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { useAcompanharPosicao } from '@/data/mapa/useAcompanharPosicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { assumirRecusa } from '@/data/offline/pendencias'
import { temServidor } from '@/data/offline/useTemServidor'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { marcaDoAparelho } from '@/shell/aparelho/vinculo'
import { situacaoNoPontoAgora } from '../baseamento/pontoBase'
import { ehPontoBase } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, PassagemRonda, PontoDeRonda, Ronda } from '../tipos'
import { avisoDaBase, pontoEmQueFica } from './avisoDaBase'
import { ehImprecisa, passagemPelaEtiqueta, passagemPeloQr, passagensPelaPosicao } from './confirmarPonto'
import {
  dizerComoAcabou,
  execucaoCompleta,
  type Fecho,
  fechoNoTelefone,
  pontosSemFoto,
  TODOS_OS_PONTOS,
} from './encerrarExecucao'
import { comPassagem, comPosicao, mudarVolta, trocarPassagem } from './gravarVolta'
import { registrarAlteracao, registrarAusencia, registrarFoto } from './registrosDaVolta'
import type { AlteracaoEscrita } from './rondaAlteracao'
import { regraDaExecucao } from './rondaRegra'
import { useLeitorDeEtiquetas } from './useLeitorDeEtiquetas'
import { useVoltaNoTelefone } from './useVoltaNoTelefone'
import { falar } from './voz'

/**
 * The check that uses this interval depends on the current time, so a close can fall due with no
 * new reading and no touch on the screen.
 */
const CONFERIR_O_FIM_MS = 30_000
/** Quem fica horas no mesmo ponto base não precisa de dizer onde está mais vezes do que isto. */
const NO_PONTO_BASE_MS = 60_000

const BATEU = 200
const RECUSOU = [80, 60, 80]
const SAIU = [120, 90, 120]

/** O que enche a tela por um instante. */
export interface Batido {
  titulo: 'Ponto batido' | 'Ronda concluída'
  detalhe: string
  em: string
}

interface Props {
  execucao: ExecucaoRonda
  ronda: Ronda
  aoBater: (batido: Batido) => void
}

/** Uma volta em andamento neste telefone: o que a posição, o QR, a etiqueta e a foto fazem com ela. */
export function useVoltaNaRua({ execucao: aoVivo, ronda, aoBater }: Props) {
  const notify = useToast()
  const { ator } = useAuth()
  const [posicao, setPosicao] = useState<PosicaoDoAparelho | null>(null)
  const [avisoDoGps, setAvisoDoGps] = useState('')
  const [aparelho] = useState(marcaDoAparelho)
  const { id } = aoVivo
  const ehBase = ehPontoBase(ronda)
  const volta = useVoltaNoTelefone(aoVivo, ronda)
  // The longer interval wins. On a base-point round a configured 15 000 ms becomes 60 000, while
  // 120 000 stays as it is; on other rounds the configured value is used.
  const intervaloMs = Math.max(useIntervaloDaPosicaoMs(), ehBase ? NO_PONTO_BASE_MS : 0)
  const { pontos, comoEsta, feitos, aberta, encerrada, redesenhar } = volta
  // Latest reading, kept in a ref so that callbacks and async steps see it at once, without
  // waiting for the render that setPosicao causes.
  const leitura = useRef<(PosicaoDoAparelho & { em: string }) | null>(null)
  // Time in ms of the last trail write. Starting at 0 lets the first reading through.
  const ultimaTrilha = useRef(0)
  // Starts as undefined, which is distinct from null, so avisoDaBase can tell the first check from
  // the later ones.
  const pontoDeAntes = useRef<string | null | undefined>(undefined)

  function mostrar(nome: string, em: string, completa: boolean) {
    vibrar(BATEU)
    aoBater(
      completa
        ? { titulo: 'Ronda concluída', detalhe: 'Todos os pontos confirmados', em }
        : { titulo: 'Ponto batido', detalhe: nome, em },
    )
  }

  /** Vai já para a fila, com ou sem internet. Responde se chegou ao servidor; nulo, se ele a recusou. */
  async function guardarPassagem(passagem: PassagemRonda): Promise<{ chegou: boolean; completa: boolean } | null> {
    // The order matters: fecharSeCompleta reads the merged passages, so it counts this point only
    // after guardar. When this is the last one missing, the close then goes out in the same write
    // as the passage.
    volta.guardar(passagem)
    redesenhar()
    const fecho = volta.fecharSeCompleta()
    mostrar(passagem.nome, passagem.em, !!fecho)
    const aqui = leitura.current
    // Passage, position and close travel in one write. With no reading yet, or with no close,
    // spreading null adds no field.
    const gravacao = mudarVolta(id, {
      ...comPassagem(passagem),
      ...(aqui && { ultimaPosicao: { lat: aqui.lat, lng: aqui.lng, em: passagem.em } }),
      ...fecho,
    })
    // A recusa pode chegar muito depois, com a rede: o ponto volta a poder ser confirmado.
    gravacao.catch(() => {
      // Dropping the local copy also takes the point out of feitos(). The round reopens only when
      // the refused write was the one carrying the close.
      volta.largar(passagem)
      if (fecho) encerrada.current = false
      redesenhar()
    })
    const { sincronizado, rejeitado } = await gravarComPendencia(
      gravacao,
      undefined,
      `Ponto ${passagem.nome} — ${ronda.nome}`,
    )
    // Neither synced nor refused counts as kept on the phone: chegou is false, and confirmar then
    // adds the offline wording.
    if (!rejeitado) return { chegou: sincronizado, completa: !!fecho }
    notify(`O servidor recusou ${passagem.nome}. Confirme o ponto de novo; se repetir, avise a central.`, 'error')
    return null
  }

  async function confirmar(passagem: PassagemRonda, como: string) {
    // Null means guardarPassagem has already announced the refusal, so no success message may
    // follow.
    const feito = await guardarPassagem(passagem)
    if (!feito) return
    notify(`✅ ${passagem.nome} confirmado ${como}!${feito.chegou ? '' : ' (offline — sobe depois)'}`)
    if (feito.completa) notify(TODOS_OS_PONTOS)
  }

  // A posição

  function guardarPosicao(lida: PosicaoDoAparelho) {
    // Readings inside the interval are dropped: at 60 000 ms, one that comes 59 s after the last
    // write is skipped. The time is marked before the write, so a failed write also waits for the
    // next interval.
    const agora = agoraEmMs()
    if (agora - ultimaTrilha.current < intervaloMs) return
    ultimaTrilha.current = agora
    // A que não chegar não faz falta: a leitura seguinte conta o mesmo.
    mudarVolta(id, ...comPosicao(comoEsta(), lida, agoraEmISO(), aparelho)).catch(assumirRecusa)
  }

  function seguir(lida: PosicaoDoAparelho) {
    // The ref and the shown position keep following the phone after the round closes; the GPS
    // warning, the trail and the automatic confirmations need it open.
    leitura.current = { ...lida, em: agoraEmISO() }
    setPosicao(lida)
    if (!aberta()) return
    setAvisoDoGps(
      ehImprecisa(lida) && !ehBase
        ? `GPS impreciso (±${lida.precisaoM}m) — aguardando sinal melhor. Se estiver em área coberta, use o QR do ponto.`
        : '',
    )
    guardarPosicao(lida)
    const novas = ehBase ? [] : passagensPelaPosicao(pontos, feitos(), lida, agoraEmISO())
    if (!novas.length) return
    const semRede = temServidor() ? '' : ' (sem internet — sobe quando a rede voltar)'
    // Each call runs up to its first await inside this map, so the local copies, and a possible
    // close, are already in place when encerrada is read below.
    const guardadas = novas.map(guardarPassagem)
    notify(`✅ ${novas.map(({ nome }) => nome).join(', ')} confirmado!${semRede}`)
    if (encerrada.current) notify(TODOS_OS_PONTOS)
    void Promise.all(guardadas)
  }

  useAcompanharPosicao({
    titulo: 'Ronda em andamento',
    mensagem: `${ronda.nome} — o percurso está sendo registrado.`,
    paraQue: 'a ronda',
    aoLer: seguir,
    aoFalhar: setAvisoDoGps,
  })

  // O ponto base

  function base(agoraMs: number) {
    // This phone's latest reading wins over the recorded last position, which serves only until a
    // first reading arrives.
    const execucao = comoEsta()
    return situacaoNoPontoAgora({
      janelas: regraDaExecucao(execucao, ronda).janelasBase,
      diasSemana: ronda.diasSemana,
      pontos,
      trilha: execucao.trilha ?? [],
      iniciadaEm: execucao.iniciadaEm,
      ultimaPosicao: leitura.current ? { ...leitura.current, aparelho } : execucao.ultimaPosicao,
      agoraMs,
    })
  }

  // As an effect event it sees the current round and state, so the effects that call it need not
  // list them as dependencies.
  const avisarDaBase = useEffectEvent(() => {
    if (!ehBase || !aberta()) return
    const agora = base(agoraEmMs())
    const aviso = avisoDaBase(pontoDeAntes.current, agora)
    // Updated after the notice is worked out, since the notice compares the previous point with
    // the present status. It moves on even when there is nothing to announce.
    pontoDeAntes.current = pontoEmQueFica(pontoDeAntes.current, agora)
    if (!aviso) return
    if (aviso.gesto !== 'trocou') vibrar(aviso.gesto === 'saiu' ? SAIU : BATEU)
    notify(aviso.texto, aviso.gesto === 'saiu' ? 'error' : 'success')
    falar(aviso.falado)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: cada posição nova pode mudar o ponto em que se está
  useEffect(() => avisarDaBase(), [posicao])

  // O fim

  const conferirOFim = useEffectEvent(() => {
    // Redrawing comes before the open check, so values worked out from the clock during render,
    // such as base, are refreshed even when no position arrives.
    redesenhar()
    avisarDaBase()
    if (!aberta()) return
    const fim = fechoNoTelefone(ronda, comoEsta(), pontos, agoraEmMs())
    if (!fim) return
    // Set before the write, so that a later tick finds the round closed and does not send a second
    // close.
    encerrada.current = true
    void gravarComPendencia(mudarVolta(id, fim.fecho), undefined, `Encerramento da ronda ${ronda.nome}`)
    notify(fim.dizer)
  })
  useEffect(() => {
    conferirOFim()
    const relogio = setInterval(() => conferirOFim(), CONFERIR_O_FIM_MS)
    return () => clearInterval(relogio)
  }, [])

  const acabou = aoVivo.status !== 'em_andamento'
  // When this phone sent the close, the ending was already announced here; this message is for a
  // round that ended some other way.
  const dizerOFim = useEffectEvent(() => {
    if (!encerrada.current) notify(dizerComoAcabou(ronda, comoEsta(), pontos))
  })
  useEffect(() => {
    if (acabou) dizerOFim()
  }, [acabou])

  // A base-point round can be concluded by hand without the completeness check.
  const podeConcluir = () => ehBase || execucaoCompleta(comoEsta(), pontos)

  /** Sem motivo, a volta está completa. Lança quando o servidor recusa. */
  async function encerrar(motivo?: string): Promise<string> {
    const finalizadaEm = agoraEmISO()
    const fecho: Fecho = motivo
      ? { status: 'incompleta', finalizadaEm, justificativa: motivo }
      : { status: 'concluida', finalizadaEm }
    // Marked as closed before the wait, so a reading or scan that arrives meanwhile confirms
    // nothing. A refusal sets it back, and the round can go on.
    encerrada.current = true
    const { sincronizado, rejeitado } = await gravarComPendencia(
      mudarVolta(id, fecho),
      undefined,
      `Encerramento da ronda ${ronda.nome}`,
    )
    if (rejeitado) {
      encerrada.current = false
      throw new Error('O servidor recusou encerrar a ronda. Atualize a tela e tente de novo.')
    }
    return sincronizado ? 'Ronda encerrada.' : 'Encerrada offline — sobe quando a internet voltar.'
  }

  // O QR e a etiqueta

  const leEtiquetas = temLeitorDeEtiquetas()

  function lerQr(texto: string) {
    if (!aberta()) return
    const lido = passagemPeloQr({
      texto,
      rondaId: ronda.id,
      pontos,
      feitos: feitos(),
      posicao: leitura.current,
      leEtiquetas,
      em: agoraEmISO(),
    })
    // A point already confirmed also comes back as a refusal, but it is shown in the success tone
    // because nothing is left to do there.
    if (lido.recusa !== null) return notify(lido.recusa, lido.jaFeito ? 'success' : 'error')
    if (lido.passagem.semEtiqueta)
      notify('Este ponto é de etiqueta: como o celular não lê etiqueta, a foto do local é obrigatória.')
    void confirmar(lido.passagem, 'por QR')
  }

  function encostar(identificador: string) {
    if (!aberta()) return
    const lida = passagemPelaEtiqueta({
      identificador,
      pontos,
      feitos: feitos(),
      posicao: leitura.current,
      em: agoraEmISO(),
    })
    if (lida.recusa === null) return void confirmar(lida.passagem, 'pela etiqueta')
    if (!lida.jaFeito) vibrar(RECUSOU)
    notify(lida.recusa, lida.jaFeito ? 'success' : 'error')
  }
  const temEtiqueta = leEtiquetas && !ehBase && pontos.some(({ nfc }) => nfc)
  const leitor = useLeitorDeEtiquetas(temEtiqueta, encostar)

  // O que se registra pelo caminho

  const naVolta = () => ({ execucao: aoVivo, ronda, ator, posicao: leitura.current })

  /** Lança a frase do que falhou. */
  async function guardarFoto(ponto: PontoDeRonda, tirada: string): Promise<string> {
    // A photo is attached to an existing passage, so the point has to be confirmed first. The old
    // passage is left unchanged because trocarPassagem takes both the old and the new one.
    const antes = comoEsta().passagens.find(({ checkpointId }) => checkpointId === ponto.id)
    if (!antes) throw new Error('Este ponto ainda não foi confirmado.')
    const { fotoId, em, chegou } = await registrarFoto(naVolta(), ponto, tirada)
    const agora = { ...antes, fotoId }
    volta.guardar(agora)
    // The photo may be what was missing, so completeness is checked again once its id is stored.
    // If the round is already closed, fecho is null and the write carries only the swapped
    // passage.
    const fecho = aberta() ? volta.fecharSeCompleta() : null
    await gravarComPendencia(
      trocarPassagem(id, antes, agora, { ...fecho }),
      undefined,
      `Ponto ${ponto.nome} — ${ronda.nome}`,
    )
    redesenhar()
    if (fecho) {
      notify(TODOS_OS_PONTOS)
      mostrar(ponto.nome, em, true)
    }
    return `📷 Foto de ${ponto.nome} guardada${chegou ? '' : ' (sobe quando a internet voltar)'}.`
  }

  // comoEsta reads refs, which do not cause a render by themselves; redesenhar is what brings
  // local changes to the screen.
  const { passagens } = comoEsta()
  return {
    pontos,
    passagens,
    posicao,
    avisoDoGps,
    ...leitor,
    semFoto: ehBase ? [] : pontosSemFoto(pontos, passagens),
    base: ehBase ? base(agoraEmMs()) : null,
    // A function, so the caller gets the reading of the moment it asks and not the one from the
    // last render.
    obterGeo: () => leitura.current,
    podeConcluir,
    encerrar,
    lerQr,
    guardarFoto,
    registrarAlteracao: (escrita: AlteracaoEscrita) => registrarAlteracao(naVolta(), pontos, escrita),
    explicarAusencia: (texto: string) => registrarAusencia(naVolta(), texto),
  }
}
