import { agoraEmMs, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { estavaParada, programaEm } from '../baseamento/janelas'
import { CARENCIA_APOS_JANELA_MIN, deveEncerrarBase } from '../baseamento/pontoBase'
import { ehPontoBase, execucaoVencida } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, PassagemRonda, PontoDeRonda, Ronda } from '../tipos'
import { semEtiquetaCadastrada } from './confirmarPonto'
import { regraDaExecucao } from './rondaRegra'

const PELO_TEMPO = 'Encerrada automaticamente: a duração prevista da ronda terminou.'
const PELA_FOTO = 'Encerrada automaticamente: a duração prevista terminou sem a foto obrigatória de '

/** O que o sistema escreveu, e não uma pessoa. */
export const ehMotivoAutomatico = (justificativa: unknown): boolean =>
  typeof justificativa === 'string' && (justificativa === PELO_TEMPO || justificativa.startsWith(PELA_FOTO))

/** Uma por ponto, na ordem em que se confirmaram: dois telefones podem ter passado pelo mesmo. */
export function passagensEmOrdem(passagens: readonly PassagemRonda[]): PassagemRonda[] {
  const porPonto = agruparPor(
    passagens.toSorted((a, b) => compararTexto(a.em, b.em)),
    ({ checkpointId }) => checkpointId,
  )
  return [...porPonto.values()].map(iguais => {
    const primeira = iguais[0]!
    const fotoId = primeira.fotoId ?? iguais.find(passagem => passagem.fotoId)?.fotoId
    return fotoId === primeira.fotoId ? primeira : { ...primeira, fotoId }
  })
}

type PontoComFoto = Pick<PontoDeRonda, 'id' | 'confirmacao' | 'nfc' | 'fotoObrigatoria'>

/** Os pontos já confirmados que ainda devem a foto. */
export function pontosSemFoto<P extends PontoComFoto>(pontos: readonly P[], passagens: readonly PassagemRonda[]): P[] {
  const porPonto = new Map(passagens.map(passagem => [passagem.checkpointId, passagem]))
  return pontos.filter(ponto => {
    const passagem = porPonto.get(ponto.id)
    if (!passagem || passagem.fotoId) return false
    return ponto.fotoObrigatoria || passagem.semEtiqueta || (passagem.via === 'qr' && semEtiquetaCadastrada(ponto))
  })
}

type Percorrida = Pick<ExecucaoRonda, 'passagens' | 'totalCheckpoints' | 'regra'>

const passouPorTodos = ({ passagens, totalCheckpoints }: Percorrida, pontos: readonly unknown[]): boolean => {
  const total = totalCheckpoints || pontos.length
  return total > 0 && passagens.length >= total
}

/** De um ponto base, nunca: ele não se mede por pontos. */
export const execucaoCompleta = (execucao: Percorrida, pontos: readonly PontoComFoto[]): boolean =>
  execucao.regra?.tipo !== 'permanencia' &&
  passouPorTodos(execucao, pontos) &&
  !pontosSemFoto(pontos, execucao.passagens).length

export type Fecho = Pick<ExecucaoRonda, 'status'> & Partial<Pick<ExecucaoRonda, 'finalizadaEm' | 'justificativa'>>

type Aberta = Percorrida & Pick<ExecucaoRonda, 'status' | 'iniciadaEm' | 'justificativa'>

const baseAcabou = (
  { janelasBase, diasSemana }: Pick<Ronda, 'janelasBase' | 'diasSemana'>,
  { iniciadaEm }: Pick<ExecucaoRonda, 'iniciadaEm'>,
  agora: number,
): boolean => deveEncerrarBase(janelasBase, diasSemana, iniciadaEm, agora)

const MS_POR_MINUTO = 60_000

type Programa = Pick<
  Ronda,
  'tipo' | 'janelasBase' | 'diasSemana' | 'duracaoMin' | 'encerrarAutomatico' | 'programasAnteriores'
>

/** O que se sabe de quem a fazia; a lista das que estão abertas não traz tudo. */
type Feita = Pick<Aberta, 'status' | 'iniciadaEm' | 'passagens'> &
  Partial<Pick<ExecucaoRonda, 'regra' | 'ultimaPosicao'>>

/**
 * Nulo enquanto corre. De um telefone sem bateria, ou sem sinal, só se sabe muito depois: acabou no primeiro minuto em que, pela
 * regra com que começou, já tinha de acabar, e nunca antes do último sinal dele.
 */
function quandoAcabou(ronda: Programa, execucao: Feita, agora: number): string | null {
  const acabou = (qual: Programa, em: number) => (ehPontoBase(qual) ? baseAcabou : execucaoVencida)(qual, execucao, em)
  if (!acabou(ronda, agora)) return null
  const { iniciadaEm, passagens = [], ultimaPosicao } = execucao
  const { diasSemana } = programaEm(ronda, paraMs(iniciadaEm) ?? agora)
  const comoComecou = { ...ronda, diasSemana, janelasBase: regraDaExecucao(execucao, ronda).janelasBase }
  const sinais = [iniciadaEm, ultimaPosicao?.em, ...passagens.map(passagem => passagem.em)]
  let em = Math.max(...sinais.map(sinal => paraMs(sinal) ?? 0)) || agora
  while (em < agora && !acabou(comoComecou, em)) em += MS_POR_MINUTO
  return new Date(Math.min(em, agora)).toISOString()
}

export const TODOS_OS_PONTOS = '🏁 Ronda concluída — todos os pontos verdes!'

/** Como o telefone fecha a que passou do tempo; nulo enquanto ela corre. */
export function fechoNoTelefone(
  ronda: Ronda,
  execucao: Aberta,
  pontos: readonly PontoComFoto[],
  agora: number,
): { fecho: Fecho; dizer: string } | null {
  if (execucao.status !== 'em_andamento') return null
  const finalizadaEm = quandoAcabou(ronda, execucao, agora)
  if (!finalizadaEm) return null
  if (ehPontoBase(ronda))
    return {
      fecho: { status: 'concluida', finalizadaEm },
      dizer: '🏁 Ponto base encerrado — a última janela do dia terminou.',
    }
  if (execucaoCompleta(execucao, pontos))
    return { fecho: { status: 'concluida', finalizadaEm }, dizer: '🏁 Ronda encerrada — tempo previsto concluído.' }
  const semFoto = pontosSemFoto(pontos, execucao.passagens).length
  const justificativa =
    passouPorTodos(execucao, pontos) && semFoto
      ? `${PELA_FOTO}${semFoto === 1 ? '1 ponto' : `${semFoto} pontos`}.`
      : PELO_TEMPO
  return {
    fecho: { status: 'incompleta', finalizadaEm, justificativa },
    dizer: '⏱ Ronda encerrada automaticamente: o tempo previsto acabou.',
  }
}

/** O que ouve quem a fazia, quando foi o servidor ou outro telefone que a encerrou. */
export function dizerComoAcabou(ronda: Ronda, execucao: ExecucaoRonda, pontos: readonly PontoComFoto[]): string {
  const acabouEm = paraMs(execucao.finalizadaEm) ?? agoraEmMs()
  const peloTempo = fechoNoTelefone(ronda, { ...execucao, status: 'em_andamento' }, pontos, acabouEm)
  if (peloTempo) return peloTempo.dizer
  return execucao.status === 'concluida' && !ehPontoBase(ronda)
    ? TODOS_OS_PONTOS
    : 'A ronda foi encerrada em outro telefone.'
}

/**
 * A que já tem todas as passagens, que chegaram depois de o servidor a fechar: o telefone pode já ter dito que a
 * concluiu, mas não conhecia o motivo que o servidor escreveu. O que uma pessoa escreveu fica.
 */
export function conserto({
  regra,
  status,
  totalCheckpoints,
  passagens,
  justificativa,
}: Pick<Aberta, 'regra' | 'status' | 'totalCheckpoints' | 'passagens' | 'justificativa'>): Fecho | null {
  const inteira = regra?.tipo !== 'permanencia' && totalCheckpoints > 0 && passagens.length >= totalCheckpoints
  const sobrou = ehMotivoAutomatico(justificativa)
  return inteira && (status === 'incompleta' || (status === 'concluida' && sobrou))
    ? { status: 'concluida', ...(sobrou && { justificativa: null }) }
    : null
}

/** Como o servidor fecha a que o telefone não pôde fechar. As fotos não se conferem aqui. */
export function fechoNoServidor(
  ronda: Programa & Pick<Ronda, 'status' | 'pausas'>,
  execucao: Feita & Pick<Aberta, 'totalCheckpoints' | 'justificativa'>,
  agora: number,
): Fecho | null {
  if (execucao.status !== 'em_andamento') return null
  // A de 24 horas não tem última janela: suspensa com alguém nela, ficaria aberta, e a cobrar quem já não está lá.
  // Não logo: quem a suspende por engano retoma-a, e a que se fechou já não se reabre.
  const parou =
    ehPontoBase(ronda) &&
    ronda.status === 'Inativo' &&
    estavaParada(ronda, agora - CARENCIA_APOS_JANELA_MIN * MS_POR_MINUTO)
  const finalizadaEm = quandoAcabou(ronda, execucao, agora) ?? (parou ? new Date(agora).toISOString() : null)
  if (!finalizadaEm) return null
  if (ehPontoBase(ronda)) return { status: 'concluida', finalizadaEm }
  const { totalCheckpoints, passagens, justificativa } = execucao
  return totalCheckpoints > 0 && passagens.length >= totalCheckpoints
    ? { status: 'concluida', finalizadaEm }
    : { status: 'incompleta', finalizadaEm, justificativa: justificativa || PELO_TEMPO }
}
