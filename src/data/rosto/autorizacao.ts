import { esperar } from '@nuvem/cliente/tarefas'
import type { Descritor } from './descritor'
import { criarGuiaDoRosto, type Enquadramento } from './enquadramentoFacial'
import { getFaceDescriptor } from './face'
import { leiturasNecessarias } from './faceLimiar'
import { matchFace } from './matchFace'
import { congelar, fotoDaAutorizacao } from './quadro'

export interface Autorizador {
  funcionarioId: string
  nome: string
  descriptor: Descritor
}

export interface ResultadoDaAutorizacao {
  autorizadorId: string
  nome: string
  distancia: number
  /** Só quando foi pedida; vazia se não deu para tirar. */
  fotoDataUrl?: string
}

/** Por que não se confirmou o rosto: a câmera, ou quem o devia ler, falhou; ou a pessoa não foi reconhecida. */
export type PorqueSemRosto = 'camera' | 'rosto'

interface Pedido {
  video: HTMLVideoElement
  /** Perguntados a cada leitura: a lista pode mudar com a câmera aberta. */
  autorizadores: () => readonly Autorizador[]
  comFoto: boolean
  mostrar: (enquadramento: Enquadramento) => void
  sinal: AbortSignal
}

const PASSO_MS = 200
const DESCONHECIDO: Enquadramento = {
  situacao: 'descentralizado',
  instrucao: 'Rosto não reconhecido entre os que podem autorizar',
  pode: false,
}

/** Olha pela câmera até um dos autorizadores aparecer em leituras seguidas. Nulo quando foi parada antes. */
export async function esperarAutorizador(pedido: Pedido): Promise<ResultadoDaAutorizacao | null> {
  const { video, autorizadores, comFoto, mostrar, sinal } = pedido
  const enquadrar = criarGuiaDoRosto()
  let [anterior, seguidas] = ['', 0]
  for (; !sinal.aborted; await esperar(PASSO_MS)) {
    const quadro = congelar(video)
    const rosto = await getFaceDescriptor(quadro)
    if (sinal.aborted) break
    const enquadramento = enquadrar(rosto?.box, quadro.width, quadro.height)
    const achado = rosto && enquadramento.pode ? matchFace(rosto.descriptor, autorizadores()) : null
    mostrar(enquadramento.pode && !achado ? DESCONHECIDO : enquadramento)
    const id = achado?.candidate.funcionarioId ?? ''
    seguidas = id === anterior ? seguidas + 1 : 1
    anterior = id
    if (!achado || seguidas < leiturasNecessarias(achado.distance)) continue
    const resultado = { autorizadorId: id, nome: achado.candidate.nome, distancia: achado.distance }
    return comFoto ? { ...resultado, fotoDataUrl: fotoDaAutorizacao(quadro) } : resultado
  }
  return null
}
