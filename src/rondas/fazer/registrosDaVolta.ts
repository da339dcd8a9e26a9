/*
 * Records what happens during a round: a photo of a point, an incident, or the reason for being
 * away from the base post. Each function builds its data, hands the write to gravarComPendencia
 * and reads back two flags: a refusal becomes an Error whose message is meant for the screen, and
 * a write not yet synchronised still counts as success. Photos and incidents become new documents
 * sharing camposComuns; the absence is added to the round's own execution.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import type { Ator } from '@/sessao/permissoes/ator'
import type { ExecucaoRonda, PontoDeRonda, Ronda } from '../tipos'
import { idNovo } from './comecarRonda'
import { fotoQueCabe } from './fotoQueCabe'
import { mudarVolta } from './gravarVolta'
import { type AlteracaoEscrita, montarAlteracao, pontoMaisProximo, validarAlteracao } from './rondaAlteracao'

/**
 * Used for incidents as well as photos, so changing it affects both.
 */
const ESPERA_DA_FOTO_MS = 4_000
const MAXIMO_DA_EXPLICACAO = 300

/** De que volta, de quem e de onde é o que se registra pelo caminho. */
interface NaVolta {
  execucao: ExecucaoRonda
  ronda: Ronda
  ator: Ator | null
  posicao: PosicaoDoAparelho | null
}

/**
 * Absent values become null, an empty list or empty text, so no field set here by a fallback is
 * left undefined. The name uses || so that an empty one on the execution gives way to the actor's.
 */
const camposComuns = ({ execucao, ronda, ator, posicao }: NaVolta) => ({
  rondaId: ronda.id,
  execucaoId: execucao.id,
  clienteId: execucao.clienteId ?? null,
  postoId: execucao.postoId ?? null,
  visivelA: execucao.visivelA ?? [],
  data: execucao.data,
  em: agoraEmISO(),
  guardaNome: execucao.funcionarioNome || ator?.nome || '',
  porUid: ator?.uid ?? '',
  lat: posicao?.lat ?? null,
  lng: posicao?.lng ?? null,
  precisaoM: posicao?.precisaoM ?? null,
})

/** Lança a frase do que falhou. */
export async function registrarFoto(naVolta: NaVolta, ponto: PontoDeRonda, tirada: string) {
  // Created before the write because the caller gets it back even when the photo has not yet
  // reached the server.
  const fotoId = idNovo('foto')
  // The common fields are evaluated before the await, so the recorded time does not include the
  // time spent fitting the photo.
  const dados = {
    ...camposComuns(naVolta),
    checkpointId: ponto.id,
    pontoNome: ponto.nome,
    foto: await fotoQueCabe(tirada),
  }
  const { sincronizado, rejeitado } = await gravarComPendencia(
    gravarEmLote([{ name: 'rondas_fotos', id: fotoId, data: dados, criar: true, semLog: true }]),
    ESPERA_DA_FOTO_MS,
    `foto do ponto ${ponto.nome}`,
  )
  if (rejeitado) throw new Error('A foto não foi aceita pelo servidor. Tire de novo; se repetir, avise a central.')
  // Returns the same instant that was written, so the caller's copy and the document agree.
  return { fotoId, em: dados.em, chegou: sincronizado }
}

/** Lança a frase do que falta, ou do que falhou. */
export async function registrarAlteracao(
  naVolta: NaVolta,
  pontos: readonly PontoDeRonda[],
  escrita: AlteracaoEscrita,
): Promise<string> {
  // Runs before anything is built or written, so an invalid entry leaves no trace.
  const erro = validarAlteracao(escrita)
  if (erro) throw new Error(erro)
  const { ronda, ator, posicao } = naVolta
  const perto = pontoMaisProximo(pontos, posicao)
  // Spread order matters: a field present in both the common fields and the written entry takes
  // the entry's value. The photo list is copied, and the point's name and distance stay undefined
  // when no nearest point is found.
  const dados = montarAlteracao({
    ...camposComuns(naVolta),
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

/** Por que se está fora do ponto base. Lança quando o servidor recusa. */
export async function registrarAusencia({ execucao, ronda, ator }: NaVolta, texto: string): Promise<string> {
  // Trimming before cutting means leading blanks do not use up the 300 characters. Here the
  // actor's name comes first and the execution's second, the reverse of camposComuns.
  const explicacao = {
    em: agoraEmISO(),
    texto: texto.trim().slice(0, MAXIMO_DA_EXPLICACAO),
    por: ator?.nome || execucao.funcionarioNome || '',
  }
  // The explanation goes through unirNaLista rather than a list rebuilt from execucao, so the
  // write does not depend on how recent that copy is.
  const { sincronizado, rejeitado } = await gravarComPendencia(
    mudarVolta(execucao.id, { justificativasBase: unirNaLista(explicacao) }),
    undefined,
    `Justificativa — ${ronda.nome}`,
  )
  if (rejeitado) throw new Error('O servidor recusou a justificativa. Atualize a tela e tente de novo.')
  return sincronizado
    ? 'Justificativa enviada — a supervisão foi avisada.'
    : 'Justificativa salva — sobe quando a internet voltar.'
}
