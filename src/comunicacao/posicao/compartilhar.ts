import { rastreadorNativo } from '@nuvem/cliente/aparelho'
import { gravarDocumento, horaDoServidor } from '@nuvem/cliente/banco'
import { agoraEmMs, diaNoFuso } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { acompanharPosicao } from '@/data/mapa/acompanharPosicao'
import { type PosicaoDoAparelho, type PosicaoSuavizada, posicaoValida, suavizarPosicao } from '@/data/mapa/posicao'
import { deveGravarNoRastro, type LeituraDoRastro } from '@/data/mapa/rastro'
import { gravarPosicaoAoVivo, type PessoaNaRua, semAtrapalhar } from './posicaoAoVivo'

/** `equipe_rastro`: por onde a pessoa passou. */
export interface PontoDoRastro extends LeituraDoRastro {
  uid: string
  nome: string
  precisaoM: number
  dia: string
  funcionarioId?: string | null
}

type Parar = () => void

const ENTRE_LEITURAS_MS = 30_000
const AVISO_NO_TELEFONE = { titulo: 'Equipe ao vivo', mensagem: 'Sua posição está sendo compartilhada com a central.' }

const gravarNoRastro = (ponto: PontoDoRastro, agora: number): Promise<void> =>
  semAtrapalhar(() =>
    gravarDocumento(docDoAmbiente('equipe_rastro', `${ponto.uid}_${agora}`), {
      ...ponto,
      atualizadoEm: horaDoServidor(),
    }),
  )

/** O que fazer com cada leitura do aparelho, desde que a pessoa começou a ser vista até parar. */
function contarACentral(quem: PessoaNaRua): (lida: PosicaoDoAparelho) => void {
  let aceitaEm = 0
  let posicao: PosicaoSuavizada | null = null
  let ultimoPonto: LeituraDoRastro | null = null
  return lida => {
    const agora = agoraEmMs()
    // O relógio do telefone também anda para trás, e a pessoa não pode sumir do mapa até ele voltar ao que era.
    if (Math.abs(agora - aceitaEm) < ENTRE_LEITURAS_MS || !posicaoValida(lida)) return
    aceitaEm = agora
    const em = new Date(agora).toISOString()
    posicao = suavizarPosicao(posicao, { ...lida, em })
    void gravarPosicaoAoVivo({ ...quem, ...(posicao ?? lida), precisaoM: lida.precisaoM, em })
    if (!deveGravarNoRastro(ultimoPonto, lida, em)) return
    ultimoPonto = { lat: lida.lat, lng: lida.lng, em }
    void gravarNoRastro(
      { uid: quem.uid, nome: quem.nome, ...ultimoPonto, precisaoM: lida.precisaoM, dia: diaNoFuso(em) },
      agora,
    )
  }
}

function comecar(quem: PessoaNaRua): Parar {
  const rastreador = rastreadorNativo()
  if (!rastreador) return acompanharPosicao(AVISO_NO_TELEFONE, contarACentral(quem), undefined, { distanceFilter: 0 })
  rastreador.ligar(quem.uid)
  return () => rastreador.desligar()
}

const ligados = new Map<string, { pedidos: number; parar: Parar }>()

/** Rondas, visitas e escoltas pedem ao mesmo tempo: o aparelho é seguido uma vez só, até a última soltar. */
export function compartilharPosicao(quem: PessoaNaRua): Parar {
  const chave = JSON.stringify([quem.uid, quem.nome, quem.role])
  const ligado = ligados.get(chave) ?? { pedidos: 0, parar: comecar(quem) }
  ligados.set(chave, ligado)
  ligado.pedidos++
  return () => {
    if (--ligado.pedidos) return
    ligados.delete(chave)
    ligado.parar()
  }
}
