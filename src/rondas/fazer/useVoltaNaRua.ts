import { lerEtiquetas, manterTelaAcesa, temLeitorDeEtiquetas, vibrar } from '@nuvem/cliente/aparelho'
import { unirNaLista } from '@nuvem/cliente/banco'
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { agoraEmISO, agoraEmMs } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { acompanharPosicao } from '@/data/mapa/acompanharPosicao'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { assumirRecusa } from '@/data/offline/pendencias'
import { temServidor } from '@/data/offline/useTemServidor'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { minutoDoDia, situacaoNoPontoAgora } from '../baseamento/pontoBase'
import { ehPontoBase } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, PassagemRonda, PontoDeRonda, Ronda } from '../tipos'
import { idNovo } from './comecarRonda'
import { ehImprecisa, passagemPelaEtiqueta, passagemPeloQr, passagensPelaPosicao } from './confirmarPonto'
import {
  dizerComoAcabou,
  execucaoCompleta,
  type Fecho,
  fechoNoTelefone,
  passagensEmOrdem,
  pontosSemFoto,
  TODOS_OS_PONTOS,
} from './encerrarExecucao'
import { fotoQueCabe } from './fotoQueCabe'
import { comPassagem, comPosicao, mudarVolta, trocarPassagem } from './gravarVolta'
import { montarAlteracao, pontoMaisProximo, validarAlteracao } from './rondaAlteracao'
import { pontosDaVolta, regraDaExecucao } from './rondaRegra'
import { falar } from './voz'

const ESPERA_DA_FOTO_MS = 4_000
const CONFERIR_O_FIM_MS = 30_000
/** De quanto em quanto tempo a posição vai para o registro, quando não se passou por ponto nenhum. */
const INTERVALO_DA_TRILHA_MS = { percurso: 15_000, permanencia: 60_000 }
const ETIQUETA_REPETIDA_MS = 3_000
const MAXIMO_DA_EXPLICACAO = 300

const BATEU = 200
const RECUSOU = [80, 60, 80]
const SAIU = [120, 90, 120]

/** O que enche a tela por um instante. */
export interface Batido {
  titulo: 'Ponto batido' | 'Ronda concluída'
  detalhe: string
  em: string
}

export interface AlteracaoEscrita {
  categoria: string
  descricao: string
  fotos: readonly string[]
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
  const [etiquetas, setEtiquetas] = useState<{ estado: 'parada' | 'ligada' | 'erro'; motivo?: string }>({
    estado: 'parada',
  })
  const [tentativa, setTentativa] = useState(0)
  const [, redesenhar] = useState(0)
  const { id } = aoVivo
  const ehBase = ehPontoBase(ronda)
  const pontos = useMemo(() => pontosDaVolta(aoVivo, ronda), [aoVivo, ronda])
  /** Confirmadas aqui, que a leitura ao vivo ainda pode não mostrar. */
  const locais = useRef(new Map<string, PassagemRonda>())
  const maisNova = useRef(aoVivo)
  useLayoutEffect(() => {
    maisNova.current = aoVivo
  })
  const leitura = useRef<PosicaoDoAparelho | null>(null)
  const ultimaTrilha = useRef(0)
  const encerrada = useRef(false)
  const ultimaEtiqueta = useRef({ identificador: '', lidaEm: 0 })
  const pontoDeAntes = useRef<string | null | undefined>(undefined)

  const comoEsta = (): ExecucaoRonda => ({
    ...maisNova.current,
    passagens: passagensEmOrdem([...(maisNova.current.passagens ?? []), ...locais.current.values()]),
  })
  const feitos = () => new Set(comoEsta().passagens.map(({ checkpointId }) => checkpointId))
  const aberta = () => !encerrada.current && maisNova.current.status === 'em_andamento'
  const concluida = (): Fecho => ({ status: 'concluida', finalizadaEm: agoraEmISO() })

  /** O fecho da volta que este gesto completou. */
  function fechoSeCompleta(): Fecho | null {
    if (!execucaoCompleta(comoEsta(), pontos)) return null
    encerrada.current = true
    return concluida()
  }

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
    locais.current.set(passagem.checkpointId, passagem)
    redesenhar(n => n + 1)
    const fecho = fechoSeCompleta()
    mostrar(passagem.nome, passagem.em, !!fecho)
    const aqui = leitura.current
    const gravacao = mudarVolta(id, {
      ...comPassagem(passagem),
      ...(aqui && { ultimaPosicao: { lat: aqui.lat, lng: aqui.lng, em: passagem.em } }),
      ...fecho,
    })
    // A recusa pode chegar muito depois, com a rede: o ponto volta a poder ser confirmado.
    gravacao.catch(() => {
      locais.current.delete(passagem.checkpointId)
      if (fecho) encerrada.current = false
      redesenhar(n => n + 1)
    })
    const { sincronizado, rejeitado } = await gravarComPendencia(
      gravacao,
      undefined,
      `Ponto ${passagem.nome} — ${ronda.nome}`,
    )
    if (!rejeitado) return { chegou: sincronizado, completa: !!fecho }
    notify(`O servidor recusou ${passagem.nome}. Confirme o ponto de novo; se repetir, avise a central.`, 'error')
    return null
  }

  async function confirmar(passagem: PassagemRonda, como: string) {
    const feito = await guardarPassagem(passagem)
    if (!feito) return
    notify(`✅ ${passagem.nome} confirmado ${como}!${feito.chegou ? '' : ' (offline — sobe depois)'}`)
    if (feito.completa) notify(TODOS_OS_PONTOS)
  }

  // A posição

  function guardarPosicao(lida: PosicaoDoAparelho) {
    const agora = agoraEmMs()
    if (agora - ultimaTrilha.current < INTERVALO_DA_TRILHA_MS[ehBase ? 'permanencia' : 'percurso']) return
    ultimaTrilha.current = agora
    // A que não chegar não faz falta: a leitura seguinte conta o mesmo.
    mudarVolta(id, comPosicao(maisNova.current, lida, agoraEmISO())).catch(assumirRecusa)
  }

  const seguir = useEffectEvent((lida: PosicaoDoAparelho) => {
    leitura.current = lida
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
    const guardadas = novas.map(guardarPassagem)
    notify(`✅ ${novas.map(({ nome }) => nome).join(', ')} confirmado!${semRede}`)
    if (encerrada.current) notify(TODOS_OS_PONTOS)
    void Promise.all(guardadas)
  })

  useEffect(() => {
    const textos = { titulo: 'Ronda em andamento', mensagem: `${ronda.nome} — o percurso está sendo registrado.` }
    const parar = acompanharPosicao(
      textos,
      lida => seguir(lida),
      motivo => setAvisoDoGps(motivo),
    )
    const apagar = manterTelaAcesa()
    return () => {
      parar()
      apagar()
    }
  }, [ronda.nome])

  // O ponto base

  const base = (agoraMs: number) =>
    situacaoNoPontoAgora({
      janelas: regraDaExecucao(maisNova.current, ronda).janelasBase,
      pontos,
      trilha: maisNova.current.trilha ?? [],
      ultimaPosicao: leitura.current ? { ...leitura.current, em: agoraEmISO() } : maisNova.current.ultimaPosicao,
      agoraMs,
      minutosDoDia: minutoDoDia(agoraMs),
    })

  const avisarDaBase = useEffectEvent(() => {
    if (!ehBase || !aberta()) return
    const { situacao, pontoAtual, permitidos } = base(agoraEmMs())
    const antes = pontoDeAntes.current
    const agora = pontoAtual?.id ?? null
    pontoDeAntes.current = agora
    if (antes === undefined || antes === agora) return
    if (!pontoAtual) {
      if (situacao === 'livre') return
      const onde = permitidos.length ? ` em ${permitidos.map(({ nome }) => nome).join(' ou ')}` : ''
      vibrar(SAIU)
      notify(`⚠️ Saiu do ponto — o tempo só volta a contar${onde}.`, 'error')
      falar(`Atenção. Saiu do ponto. O tempo só volta a contar${onde}.`)
    } else if (antes) {
      notify(`📍 Trocou de ponto: agora no ${pontoAtual.nome} — a contagem do baseamento CONTINUA.`)
      falar(`Trocou de ponto. Agora no ${pontoAtual.nome}. A contagem continua.`)
    } else {
      vibrar(BATEU)
      notify(`📍 Chegou no ${pontoAtual.nome} — o tempo de baseamento está contando.`)
      falar(`Chegou no ${pontoAtual.nome}. O tempo de baseamento está contando.`)
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: cada posição nova pode mudar o ponto em que se está
  useEffect(() => avisarDaBase(), [posicao])

  // O fim

  const conferirOFim = useEffectEvent(() => {
    redesenhar(n => n + 1)
    avisarDaBase()
    if (!aberta()) return
    const fim = fechoNoTelefone(ronda, comoEsta(), pontos, agoraEmMs())
    if (!fim) return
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
  const dizerOFim = useEffectEvent(() => {
    if (!encerrada.current) notify(dizerComoAcabou(ronda, comoEsta(), pontos))
  })
  useEffect(() => {
    if (acabou) dizerOFim()
  }, [acabou])

  const podeConcluir = () => ehBase || execucaoCompleta(comoEsta(), pontos)

  /** Sem motivo, a volta está completa. Lança quando o servidor recusa. */
  async function encerrar(motivo?: string): Promise<string> {
    const fecho = motivo
      ? { status: 'incompleta' as const, finalizadaEm: agoraEmISO(), justificativa: motivo }
      : concluida()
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
    if (lido.recusa !== null) return notify(lido.recusa, lido.jaFeito ? 'success' : 'error')
    if (lido.passagem.semEtiqueta)
      notify('Este ponto é de etiqueta: como o celular não lê etiqueta, a foto do local é obrigatória.')
    void confirmar(lido.passagem, 'por QR')
  }

  const encostar = useEffectEvent((identificador: string, lidaEm: number) => {
    const anterior = ultimaEtiqueta.current
    if (anterior.identificador === identificador && lidaEm - anterior.lidaEm < ETIQUETA_REPETIDA_MS) return
    ultimaEtiqueta.current = { identificador, lidaEm }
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
  })
  const temEtiqueta = leEtiquetas && !ehBase && pontos.some(({ nfc }) => nfc)
  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tentativa liga o leitor de novo
  useEffect(() => {
    if (!temEtiqueta) return
    setEtiquetas({ estado: 'ligada' })
    const parar = lerEtiquetas(
      ({ identificador, lidaEm }) => {
        setEtiquetas({ estado: 'ligada' })
        encostar(identificador, lidaEm)
      },
      erro => setEtiquetas({ estado: 'erro', motivo: erro.message || 'Não foi possível ligar a leitura de NFC.' }),
    )
    return () => {
      parar()
      setEtiquetas({ estado: 'parada' })
    }
  }, [temEtiqueta, tentativa])

  // O que se registra pelo caminho

  const doRegistro = () => ({
    rondaId: ronda.id,
    execucaoId: id,
    clienteId: aoVivo.clienteId ?? null,
    postoId: aoVivo.postoId ?? null,
    visivelA: aoVivo.visivelA ?? [],
    data: aoVivo.data,
    em: agoraEmISO(),
    guardaNome: aoVivo.funcionarioNome || ator?.nome || '',
    porUid: ator?.uid ?? '',
    lat: leitura.current?.lat ?? null,
    lng: leitura.current?.lng ?? null,
    precisaoM: leitura.current?.precisaoM ?? null,
  })

  /** Lança a frase do que falhou. */
  async function guardarFoto(ponto: PontoDeRonda, tirada: string): Promise<string> {
    const antes = comoEsta().passagens.find(({ checkpointId }) => checkpointId === ponto.id)
    if (!antes) throw new Error('Este ponto ainda não foi confirmado.')
    const fotoId = idNovo('foto')
    const dados = { ...doRegistro(), checkpointId: ponto.id, pontoNome: ponto.nome, foto: await fotoQueCabe(tirada) }
    const { sincronizado, rejeitado } = await gravarComPendencia(
      gravarEmLote([{ name: 'rondas_fotos', id: fotoId, data: dados, criar: true, semLog: true }]),
      ESPERA_DA_FOTO_MS,
      `foto do ponto ${ponto.nome}`,
    )
    if (rejeitado) throw new Error('A foto não foi aceita pelo servidor. Tire de novo; se repetir, avise a central.')
    const agora = { ...antes, fotoId }
    locais.current.set(ponto.id, agora)
    const fecho = aberta() ? fechoSeCompleta() : null
    await gravarComPendencia(
      trocarPassagem(id, antes, agora, { ...fecho }),
      undefined,
      `Ponto ${ponto.nome} — ${ronda.nome}`,
    )
    redesenhar(n => n + 1)
    if (fecho) {
      notify(TODOS_OS_PONTOS)
      mostrar(ponto.nome, dados.em, true)
    }
    return `📷 Foto de ${ponto.nome} guardada${sincronizado ? '' : ' (sobe quando a internet voltar)'}.`
  }

  /** Lança a frase do que falta, ou do que falhou. */
  async function registrarAlteracao(escrita: AlteracaoEscrita): Promise<string> {
    const erro = validarAlteracao(escrita)
    if (erro) throw new Error(erro)
    const perto = pontoMaisProximo(pontos, leitura.current)
    const dados = montarAlteracao({
      ...doRegistro(),
      ...escrita,
      fotos: [...escrita.fotos],
      rondaNome: ronda.nome,
      porNome: ator?.nome ?? '',
      pontoNome: perto?.nome,
      pontoDistanciaM: perto?.distanciaM,
    })
    const { sincronizado, rejeitado } = await gravarComPendencia(
      gravarEmLote([{ name: 'rondas_alteracoes', id: idNovo('alt'), data: dados, criar: true, semLog: true }]),
      ESPERA_DA_FOTO_MS,
      `Alteração: ${escrita.categoria} — ${ronda.nome}`,
    )
    if (rejeitado)
      throw new Error('A alteração não foi aceita pelo servidor. Tente de novo; se repetir, avise a central.')
    return sincronizado
      ? 'Alteração registrada — a central já está vendo.'
      : 'Alteração guardada no aparelho — sobe quando a internet voltar.'
  }

  async function explicarAusencia(texto: string): Promise<string> {
    const explicacao = {
      em: agoraEmISO(),
      texto: texto.trim().slice(0, MAXIMO_DA_EXPLICACAO),
      por: ator?.nome || aoVivo.funcionarioNome || '',
    }
    const { sincronizado, rejeitado } = await gravarComPendencia(
      mudarVolta(id, { justificativasBase: unirNaLista(explicacao) }),
      undefined,
      `Justificativa — ${ronda.nome}`,
    )
    if (rejeitado) throw new Error('O servidor recusou a justificativa. Atualize a tela e tente de novo.')
    return sincronizado
      ? 'Justificativa enviada — a supervisão foi avisada.'
      : 'Justificativa salva — sobe quando a internet voltar.'
  }

  const { passagens } = comoEsta()
  return {
    pontos,
    passagens,
    posicao,
    avisoDoGps,
    etiquetas,
    religarEtiquetas: () => setTentativa(n => n + 1),
    semFoto: ehBase ? [] : pontosSemFoto(pontos, passagens),
    base: ehBase ? base(agoraEmMs()) : null,
    obterGeo: () => leitura.current,
    podeConcluir,
    encerrar,
    lerQr,
    guardarFoto,
    registrarAlteracao,
    explicarAusencia,
  }
}

export type VoltaNaRua = ReturnType<typeof useVoltaNaRua>
