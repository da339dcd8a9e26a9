import { vibrar } from '@nuvem/cliente/aparelho'
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { agoraEmISO, agoraEmMs } from '@/data/calendario/fuso'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { useAcompanharPosicao } from '@/data/mapa/useAcompanharPosicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { assumirRecusa } from '@/data/offline/pendencias'
import { comInicialMaiuscula, pluralizar, primeiroNome } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { descartarDaFila, enviarFotosPendentes, guardarFotosNaFila } from '@/frota/fotos/filaDeFotos'
import type { Veiculo } from '@/frota/tipos'
import { useAuth } from '@/sessao/contexto'
import { MAXIMO_DE_FOTOS_POR_ITEM } from '../checklists/limites'
import type { ResultadoDoPreenchimento } from '../checklists/preencher/tipos'
import { dentroDaCerca, provaDeLugar } from './cerca'
import { caminhoDaFotoDaVisita, gravarPosicao, type MudancaDaRota, mudarExecucao } from './gravarRota'
import { comAsParadasNovas, fechaSozinha, memoriaNova, seguirPosicao } from './seguirPosicao'
import {
  type ExecucaoVisita,
  execucaoCompleta,
  iniciarOuRetomarVisita,
  type PainelDaRota,
  type ParadaDaRota,
  pedirEncerramento,
  proximaParada,
  type RotaDeVisita,
  type VisitaAoPosto,
} from './visitaEstado'
import { faltaOPainelFinal } from './visitaFrota'

const ESPERA_DA_GRAVACAO_MS = 2_500
const VALIDADE_DA_POSICAO_MS = 60_000
const CHEGOU = [200, 100, 200]
const SAIU_CEDO = [400, 150, 400]

const CONCLUIDA = '🏁 Rota concluída — todos os postos completos!'

/** O servidor recusou: a frase já é a que se diz. */
class GravacaoRecusada extends Error {}

const recusouGravar = (rotulo: string): string =>
  `O servidor recusou gravar ${rotulo}. Atualize a tela e tente de novo.`

interface Passo {
  parada: ParadaDaRota
  /** O que está sendo feito, para a roda girar no botão certo. */
  oQue: string
  rotulo: string
  fotos?: readonly string[]
  recusa?: string
  /** O que muda também na rota. */
  daRota?: MudancaDaRota
  mudar: (visita: VisitaAoPosto, caminhos: string[]) => VisitaAoPosto
  dizer: (chegou: boolean) => string
  /** Quando a foto não se guarda. */
  falha?: (motivo: string) => string
}

export interface Ocupado {
  postoId: string
  oQue: string
}

interface Props {
  execucao: ExecucaoVisita
  rota: RotaDeVisita
  /** Nulo enquanto não se leram. */
  veiculos: readonly Veiculo[] | null
}

/** Uma rota em andamento neste telefone: o que a posição faz com ela, e cada passo que a pessoa registra. */
export function useRotaNaRua({ execucao: aoVivo, rota, veiculos }: Props) {
  const notify = useToast()
  const { ator, orgId } = useAuth()
  const execucao = useMemo(() => comAsParadasNovas(aoVivo, rota), [aoVivo, rota])
  const [posicao, setPosicao] = useState<PosicaoDoAparelho | null>(null)
  const [semGps, setSemGps] = useState('')
  const [ocupado, setOcupado] = useState<Ocupado | null>(null)
  const [, redesenhar] = useState(0)
  const memoria = useRef(memoriaNova())
  const ultimaPosicao = useRef<PosicaoDoAparelho | null>(null)
  /** Quem espera por uma foto ou pelo servidor continua com a rota como ela está, e não como estava. */
  const maisNova = useRef({ execucao, aoVivo, veiculos })
  useLayoutEffect(() => {
    maisNova.current = { execucao, aoVivo, veiculos }
  })
  /** As visitas mudadas aqui que a leitura ao vivo ainda pode não mostrar. */
  const locais = useRef(new Map<string, VisitaAoPosto>())
  const { id } = execucao

  const comoEsta = (): ExecucaoVisita => {
    const atual = maisNova.current.execucao
    return { ...atual, visitas: atual.visitas.map(visita => locais.current.get(visita.postoId) ?? visita) }
  }
  const faltaOPainel = (mudada: ExecucaoVisita) => faltaOPainelFinal(mudada, maisNova.current.veiculos)
  const concluida = () => ({ status: 'concluida', finalizadaEm: agoraEmISO() }) as const

  /** As visitas mudadas entram já no que os outros gestos leem; `largar`, quando o servidor responde. */
  function juntarVisitas(mudadas: readonly VisitaAoPosto[]) {
    const guardadas = new Set(maisNova.current.aoVivo.visitas.map(({ postoId }) => postoId))
    const visitasLidas = comoEsta().visitas.filter(({ postoId }) => guardadas.has(postoId))
    for (const visita of mudadas) locais.current.set(visita.postoId, visita)
    const { visitas, clientesIds } = comoEsta()
    return {
      campos: { visitas, clientesIds, visitasLidas },
      largar: () => {
        for (const visita of mudadas)
          if (locais.current.get(visita.postoId) === visita) locais.current.delete(visita.postoId)
      },
    }
  }

  /** Responde se chegou ao servidor; sem sinal, fica no aparelho. Lança quando ele recusa. */
  async function gravar(
    campos: MudancaDaRota,
    { rotulo, lugar = rota.nome, recusa = recusouGravar(rotulo) }: { rotulo: string; lugar?: string; recusa?: string },
    aoResponder = () => {},
  ): Promise<boolean> {
    const gravacao = mudarExecucao(id, campos)
    gravacao.then(aoResponder, aoResponder)
    // A recusa fica à vista com o nome do posto, para quem já está no seguinte.
    const nome = [comInicialMaiuscula(rotulo), lugar].filter(Boolean).join(' — ')
    const { sincronizado, rejeitado } = await gravarComPendencia(gravacao, ESPERA_DA_GRAVACAO_MS, nome)
    if (rejeitado) throw new GravacaoRecusada(recusa)
    return sincronizado
  }

  async function gravarVisita(
    visita: VisitaAoPosto,
    { daRota, ...como }: { rotulo: string; lugar: string; recusa?: string; daRota?: MudancaDaRota },
  ) {
    const { campos, largar } = juntarVisitas([visita])
    const fecha = fechaSozinha(comoEsta(), faltaOPainel(comoEsta()))
    const chegou = await gravar({ ...daRota, ...campos, ...(fecha && concluida()) }, como, largar)
    return { chegou, fecha }
  }

  const visitaDe = ({ postoId }: ParadaDaRota) => comoEsta().visitas.find(visita => visita.postoId === postoId)

  // A posição

  function seguir(lida: PosicaoDoAparelho) {
    const agora = agoraEmMs()
    ultimaPosicao.current = lida
    setPosicao(lida)
    setSemGps('')
    const atual = comoEsta()
    if (atual.status !== 'em_andamento') return
    const { chegouA, relampagos, visitas, ponto } = seguirPosicao(memoria.current, {
      execucao: atual,
      rota,
      posicao: lida,
      agora,
    })
    if (chegouA.length) vibrar(CHEGOU)
    for (const { postoNome, minutos } of relampagos) {
      vibrar(SAIU_CEDO)
      notify(
        `⚡ Você ficou só ${minutos} min em ${postoNome} — o mínimo é ${rota.permanenciaMinMin} min. A central é avisada.`,
      )
    }
    if (!visitas && !ponto) return
    const mudadas = visitas?.filter((visita, i) => visita !== atual.visitas[i])
    const { campos, largar } = mudadas ? juntarVisitas(mudadas) : { campos: {}, largar: () => {} }
    const fecha = fechaSozinha(comoEsta(), faltaOPainel(comoEsta()))
    const { lat, lng } = lida
    gravarPosicao(atual, ponto, {
      ...campos,
      ultimaPosicao: { lat, lng, em: new Date(agora).toISOString() },
      ...(fecha && concluida()),
    }).then(largar, erro => {
      largar()
      assumirRecusa(erro)
      console.error('[rota] gravação da posição recusada', erro)
    })
    if (fecha) notify(CONCLUIDA)
  }

  useAcompanharPosicao({
    titulo: 'Rota de visitas',
    mensagem: 'A sua posição é seguida enquanto a rota está aberta.',
    paraQue: 'a rota de visitas',
    aoLer: seguir,
    aoFalhar: setSemGps,
  })

  // Chegar e partir

  async function iniciarVisita(parada: ParadaDaRota): Promise<boolean> {
    const recusar = (frase: string) => {
      notify(frase, 'error')
      return false
    }
    const visita = visitaDe(parada)
    if (!visita) return false
    if (comoEsta().status !== 'em_andamento')
      return recusar('A rota não está em andamento — a visita não pode começar agora.')
    const { ultimaLeitura } = memoria.current
    const aqui = ultimaPosicao.current
    if (!aqui || ultimaLeitura === null || agoraEmMs() - ultimaLeitura > VALIDADE_DA_POSICAO_MS)
      return recusar('Aguardando o GPS atualizar a sua posição — tente de novo em instantes.')
    if (!dentroDaCerca(parada, aqui))
      return recusar('Você ainda não está dentro da cerca do posto — chegue mais perto e tente de novo.')
    const iniciada = iniciarOuRetomarVisita(visita, agoraEmISO(), provaDeLugar(parada, aqui))
    if (!iniciada) return recusar('Esta visita já está em andamento.')
    return passo({
      parada,
      oQue: 'inicio',
      rotulo: 'o início da visita',
      recusa: 'O servidor recusou iniciar a visita. Atualize a tela e tente de novo.',
      daRota: { ultimaPosicao: { lat: aqui.lat, lng: aqui.lng, em: agoraEmISO() } },
      mudar: () => iniciada,
      dizer: () => `Visita ${visita.chegadaEm ? 'retomada' : 'iniciada'} em ${parada.postoNome}.`,
    })
  }

  async function escolherProximo(parada: ParadaDaRota) {
    const { postoId, postoNome } = parada
    const { naOrdem } = proximaParada(rota.paradas, comoEsta().visitas)
    const proximaEscolhida = { postoId, em: agoraEmISO(), foraDaOrdem: !!naOrdem && naOrdem.postoId !== postoId }
    await fazer(async () => {
      await gravar(
        { proximaEscolhida },
        {
          rotulo: 'o próximo posto',
          lugar: postoNome,
          recusa: 'O servidor recusou gravar o próximo posto. Atualize a tela e tente de novo.',
        },
      )
      return `Próximo posto: ${postoNome}.`
    })
  }

  function dispensar({ postoId }: ParadaDaRota) {
    memoria.current.dispensados.add(postoId)
    redesenhar(n => n + 1)
  }

  // Os passos de um posto

  /** Verdadeiro quando se fez. O que não se fez já foi dito. */
  async function fazer(gesto: () => Promise<string>, falha = (motivo: string) => motivo): Promise<boolean> {
    try {
      notify(await gesto())
      return true
    } catch (erro) {
      const motivo = (erro as Error)?.message || 'erro'
      notify(erro instanceof GravacaoRecusada ? motivo : falha(motivo), 'error')
      return false
    }
  }

  async function passo({ parada, oQue, fotos = [], mudar, dizer, falha, ...como }: Passo): Promise<boolean> {
    const { postoId, postoNome } = parada
    const novas = fotos.map((dataUrl, i) => ({
      caminho: caminhoDaFotoDaVisita({ orgId: orgId!, execId: id, postoId, passo: oQue }, i + 1),
      dataUrl,
    }))
    const caminhos = novas.map(({ caminho }) => caminho)
    setOcupado({ postoId, oQue })
    const feito = await fazer(async () => {
      if (novas.length) await guardarFotosNaFila(novas)
      const visita = visitaDe(parada)
      if (!visita) throw new Error('este posto saiu da rota')
      try {
        const { chegou, fecha } = await gravarVisita(mudar(visita, caminhos), { ...como, lugar: postoNome })
        if (novas.length) void enviarFotosPendentes()
        if (fecha) notify(CONCLUIDA)
        return dizer(chegou)
      } catch (erro) {
        await descartarDaFila(caminhos)
        throw erro
      }
    }, falha)
    setOcupado(null)
    return feito
  }

  const cabemFotos = (visita: VisitaAoPosto | undefined, i: number): number =>
    MAXIMO_DE_FOTOS_POR_ITEM - (visita?.obrigacoes[i]?.fotos.length ?? 0)

  /** Quantas fotos a câmera pode tirar; zero, já dito à pessoa, quando não cabe nenhuma. */
  function fotosQueCabem(parada: ParadaDaRota, i: number): number {
    const cabem = cabemFotos(visitaDe(parada), i)
    if (cabem > 0) return cabem
    notify(`Esta obrigação já tem ${MAXIMO_DE_FOTOS_POR_ITEM} fotos.`, 'error')
    return 0
  }

  const fotografar = (parada: ParadaDaRota, i: number, fotos: readonly string[]) =>
    passo({
      parada,
      oQue: `o${i}`,
      rotulo: 'a foto da obrigação',
      fotos,
      mudar: (visita, caminhos) => ({
        ...visita,
        obrigacoes: visita.obrigacoes.map((obrigacao, lugar) =>
          lugar === i
            ? {
                ...obrigacao,
                feitaEm: obrigacao.feitaEm ?? agoraEmISO(),
                fotos: [...obrigacao.fotos, ...caminhos].slice(0, MAXIMO_DE_FOTOS_POR_ITEM),
              }
            : obrigacao,
        ),
      }),
      dizer: chegou =>
        chegou
          ? `${fotos.length === 1 ? 'Foto registrada' : `${fotos.length} fotos registradas`} ✔`
          : 'Foto guardada no aparelho — sobe sozinha quando o sinal voltar.',
      falha: motivo => `A foto não foi guardada: ${motivo}. Tente de novo.`,
    })

  const guardarChecklist = (parada: ParadaDaRota, resultado: ResultadoDoPreenchimento) =>
    passo({
      parada,
      oQue: 'checklist',
      rotulo: 'o resultado do checklist',
      mudar: visita => ({ ...visita, checklist: { modeloId: '', nome: '', ...visita.checklist, ...resultado } }),
      dizer: () =>
        resultado.naoConformes
          ? `Checklist enviado — ${pluralizar(resultado.naoConformes, 'ponto', 'pontos')} de atenção já ${resultado.naoConformes === 1 ? 'vira' : 'viram'} plano de ação.`
          : 'Checklist enviado — tudo em ordem.',
    })

  const registrarOcorrencia = (
    parada: ParadaDaRota,
    { texto, fotos, respondendo }: { texto: string; fotos: readonly string[]; respondendo: boolean },
  ) =>
    passo({
      parada,
      oQue: 'oc',
      rotulo: 'a ocorrência',
      fotos,
      mudar: (visita, caminhos) => {
        const em = agoraEmISO()
        return {
          ...visita,
          observacoes: [...(visita.observacoes ?? []), { texto: texto.trim(), fotoUrl: null, fotos: caminhos, em }],
          ...((respondendo || visita.ocorrencia) && { ocorrencia: { resposta: 'sim', em } }),
        }
      },
      dizer: chegou =>
        chegou
          ? 'Ocorrência registrada — a central já está vendo.'
          : 'Ocorrência guardada no aparelho — sobe quando o sinal voltar.',
      falha: motivo => `A ocorrência não foi registrada: ${motivo}.`,
    })

  const responderOcorrencia = (parada: ParadaDaRota, resposta: 'sim' | 'nao') =>
    passo({
      parada,
      oQue: 'ocorrencia',
      rotulo: 'a resposta sobre a ocorrência',
      mudar: visita => ({ ...visita, ocorrencia: { resposta, em: agoraEmISO() } }),
      dizer: () =>
        resposta === 'nao' ? 'Registrado: sem ocorrência no posto.' : 'Registrado: as ocorrências são estas.',
    })

  const guardarResumo = (parada: ParadaDaRota, resumo: string) =>
    passo({
      parada,
      oQue: 'resumo',
      rotulo: 'o resumo da visita',
      // Acertar uma palavra depois não muda a hora em que a visita se completou.
      mudar: visita => ({
        ...visita,
        resumo: resumo.trim(),
        resumoMudadoEm: agoraEmISO(),
        resumoEm: resumo.trim() ? (visita.resumo?.trim() && visita.resumoEm) || agoraEmISO() : null,
      }),
      dizer: chegou => (chegou ? 'Resumo guardado.' : 'Resumo guardado no aparelho — sobe quando o sinal voltar.'),
    })

  const guardarAssinatura = (
    parada: ParadaDaRota,
    { nome, cargo, desenho }: { nome: string; cargo: string; desenho: string },
  ) =>
    passo({
      parada,
      oQue: 'assinatura',
      rotulo: 'a assinatura do responsável',
      fotos: [desenho],
      mudar: (visita, [dataUrl = '']) => ({
        ...visita,
        assinaturaResponsavel: { nome: nome.trim(), cargo: cargo.trim() || null, dataUrl, em: agoraEmISO() },
      }),
      dizer: chegou =>
        chegou
          ? `Assinatura de ${primeiroNome(nome)} registrada.`
          : 'Assinatura guardada no aparelho (sem internet) — sobe quando o sinal voltar.',
    })

  // O fim da rota

  /** O que falta perguntar antes de fechar; nulo quando a rota se fechou, ou não pôde. */
  async function encerrar(painelFim = comoEsta().painelFim): Promise<'painel' | 'pedido' | null> {
    const atual = { ...comoEsta(), painelFim }
    if (atual.status !== 'em_andamento') {
      notify('Esta rota não está em andamento.', 'error')
      return null
    }
    if (faltaOPainel(atual)) return 'painel'
    if (!execucaoCompleta(atual)) return 'pedido'
    await fazer(async () => {
      await gravar(concluida(), {
        rotulo: 'o encerramento da rota',
        recusa: 'O servidor recusou encerrar a rota. Atualize a tela e tente de novo.',
      })
      return '🏁 Rota concluída — todos os postos completos.'
    })
    return null
  }

  /** Lança a frase do que impede o pedido. */
  async function mandarPedido(motivo: string, justificativa: string): Promise<string> {
    const atual = comoEsta()
    const pedido = pedirEncerramento(atual, {
      motivo,
      justificativa,
      porUid: ator?.uid ?? '',
      porNome: ator?.nome || rota.supervisorNome,
      agoraISO: agoraEmISO(),
    })
    if (!pedido.ok) throw new Error(pedido.erro)
    // Com as visitas, a base vê também o posto que se acrescentou e a que ele não chegou.
    const chegou = await gravar(
      { ...pedido.patch, ...juntarVisitas([]).campos },
      {
        rotulo: 'o pedido de encerramento',
        recusa: 'O servidor recusou o pedido de encerramento. Atualize a tela e tente de novo.',
      },
    )
    return chegou
      ? 'Pedido enviado à base — a rota fica "Aguardando aprovação".'
      : 'Pedido guardado no aparelho — sobe para a base quando o sinal voltar.'
  }

  /** Lança quando o servidor recusa. */
  async function guardarPainelFinal(painelFim: PainelDaRota): Promise<{ fechou: boolean }> {
    const fechou = fechaSozinha({ ...comoEsta(), painelFim }, false)
    await gravar(
      { painelFim, ...(fechou && concluida()) },
      {
        rotulo: 'a foto do painel',
        recusa: 'O servidor recusou gravar a foto do painel. Atualize a tela e tente de novo.',
      },
    )
    return { fechou }
  }

  return {
    execucao,
    posicao,
    semGps,
    ocupado,
    dispensados: memoria.current.dispensados as ReadonlySet<string>,
    obterGeo: () => ultimaPosicao.current,
    iniciarVisita,
    escolherProximo,
    dispensar,
    fotosQueCabem,
    fotografar,
    guardarChecklist,
    registrarOcorrencia,
    responderOcorrencia,
    guardarResumo,
    guardarAssinatura,
    encerrar,
    mandarPedido,
    guardarPainelFinal,
  }
}

export type RotaNaRua = ReturnType<typeof useRotaNaRua>
