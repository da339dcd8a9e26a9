import { compararTexto } from '../texto/basico'
import type { EstadoDoPonto } from './icones'
import { type LeituraDePosicao, type Posicao, type PosicaoSuavizada, posicaoValida } from './posicao'

export interface PontoDaExecucao extends Posicao {
  id: string
  nome: string
  raioM?: number
  ordem?: number
}

export interface PassagemNoMapa {
  checkpointId: string
  em?: string
  via?: 'qr' | 'nfc'
}

/** Uma ronda, uma rota de visitas ou uma escolta, enquanto acontece ou depois. */
export interface ExecucaoNoMapa<P extends PassagemNoMapa = PassagemNoMapa> {
  id?: string
  status?: string
  funcionarioNome?: string
  modoDeslocamento?: string
  passagens?: readonly P[]
  trilha?: readonly LeituraDePosicao[]
  ultimaPosicao?: (LeituraDePosicao & Partial<PosicaoSuavizada>) | null
}

export interface PontoComEstado<P extends PassagemNoMapa = PassagemNoMapa> extends PontoDaExecucao {
  numero: number
  estado: EstadoDoPonto
  passagem?: P
}

interface Situacao<P extends PassagemNoMapa> {
  checkpoints: readonly PontoDaExecucao[]
  execucao: ExecucaoNoMapa<P>
  /** Ids dos pontos que contam como cumpridos além das passagens. */
  cobertos?: Iterable<string>
  /** Ids dos pontos começados e não terminados. */
  incompletos?: Iterable<string>
}

export const emAndamento = ({ status }: ExecucaoNoMapa): boolean => status === 'em_andamento'

/** Os pontos na ordem da ronda, cada um com o seu estado; o próximo só existe enquanto ela acontece. */
export function pontosComEstado<P extends PassagemNoMapa>({
  checkpoints,
  execucao,
  cobertos = [],
  incompletos = [],
}: Situacao<P>): PontoComEstado<P>[] {
  const passagens = new Map(execucao.passagens?.map(passagem => [passagem.checkpointId, passagem]))
  const cumpridos = new Set([...cobertos, ...passagens.keys()])
  const pelaMetade = new Set(incompletos)
  let faltaOProximo = emAndamento(execucao)

  const estadoDe = (id: string): EstadoDoPonto => {
    if (pelaMetade.has(id)) return 'incompleto'
    if (cumpridos.has(id)) return 'feito'
    if (!faltaOProximo) return 'pendente'
    faltaOProximo = false
    return 'proximo'
  }

  return checkpoints
    .filter(posicaoValida)
    .toSorted((a, b) => (a.ordem ?? 0) - (b.ordem ?? 0) || compararTexto(a.nome, b.nome))
    .map((ponto, i) => ({ ...ponto, numero: i + 1, estado: estadoDe(ponto.id), passagem: passagens.get(ponto.id) }))
}

/** Por onde a pessoa andou: a trilha encaixada nas ruas, quando há, ou a que o GPS mediu. */
export function caminhoPercorrido(
  { trilha = [] }: ExecucaoNoMapa,
  nasVias: readonly Posicao[] | null | undefined,
  agora: Posicao | null,
): Posicao[] {
  const base = nasVias?.length
    ? nasVias.filter(posicaoValida)
    : trilha.filter(posicaoValida).toSorted((a, b) => (a.em ?? '').localeCompare(b.em ?? ''))
  return agora ? [...base, agora] : [...base]
}
