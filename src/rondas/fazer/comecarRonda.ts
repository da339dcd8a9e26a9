/*
 * Creates the execution of a ronda and saves it, either for someone who identified themselves or
 * automatically. Both ways start from execucaoNova, go through comecarExecucao and
 * gravarComPendencia, and answer with the id and the phrase to show. They part on refusal:
 * comecarRonda throws, comecarSozinha returns null.
 */
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { assumirRecusa } from '@/data/offline/pendencias'
import { primeiroNome } from '@/data/texto/basico'
import { ehPontoBase, type VoltaComDia } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { comecarExecucao } from './gravarVolta'
import type { CandidatoDaRonda } from './quemPodeIniciar'
import { type DecisaoDoInicio, idDoInicioAutomatico } from './rondaInicioAutomatico'
import { carimbarRegra } from './rondaRegra'

/**
 * The prefix appears only in the fallback, used where randomUUID does not exist, as in a page
 * served without HTTPS.
 */
export const idNovo = (especie: 'exec' | 'foto' | 'alt'): string =>
  globalThis.crypto?.randomUUID?.() ?? `${especie}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`

/** Como se soube quem começou. */
export type Identificacao =
  | { autenticacao: 'facial'; confiancaFacial: number }
  | ({ autenticacao: 'rubrica'; rubricaDataUrl: string } & Pick<ExecucaoRonda, 'semRosto'>)

type Guarda = Pick<CandidatoDaRonda, 'funcionarioId' | 'nome'> & { prestador?: boolean }

/**
 * The identification fields start as null: comecarRonda writes over them, the automatic start
 * leaves them so.
 */
const execucaoNova = (ronda: Ronda, guarda: Guarda, uid: string): ExecucaoRonda => ({
  id: idNovo('exec'),
  rondaId: ronda.id,
  rondaNome: ronda.nome,
  clienteId: ronda.clienteId ?? null,
  postoId: ronda.postoId ?? null,
  visivelA: ronda.visivelA ?? [],
  funcionarioId: guarda.funcionarioId,
  funcionarioNome: guarda.nome,
  ...(guarda.prestador && { prestador: true }),
  iniciadaPorUid: uid,
  autenticacao: null,
  confiancaFacial: null,
  rubricaDataUrl: null,
  justificativa: null,
  data: hoje(),
  iniciadaEm: agoraEmISO(),
  finalizadaEm: null,
  passagens: [],
  trilha: [],
  ultimaPosicao: null,
  totalCheckpoints: ehPontoBase(ronda) ? 0 : ronda.checkpoints.length,
  regra: carimbarRegra(ronda),
  status: 'em_andamento',
})

interface Inicio {
  ronda: Ronda
  guarda: CandidatoDaRonda
  identificacao: Identificacao
  volta?: VoltaComDia
  /** A ronda, ainda aberta, de quem estava no posto. */
  rendidaId?: string
  uid: string
}

/** Responde o id da volta e o que dizer. Lança quando o servidor recusa. */
export async function comecarRonda({ ronda, guarda, identificacao, volta, rendidaId, uid }: Inicio) {
  // The order of the spreads matters: the later ones replace the nulls and today's date. A volta
  // of the 31st begun after midnight keeps the 31st in data, while iniciadaEm holds the real
  // instant.
  const execucao: ExecucaoRonda = {
    ...execucaoNova(ronda, guarda, uid),
    ...identificacao,
    ...(volta && { data: volta.data }),
  }
  const { sincronizado, rejeitado } = await gravarComPendencia(
    comecarExecucao(execucao, rendidaId),
    undefined,
    `Início da ronda ${ronda.nome}`,
  )
  // Being offline is not a refusal: it goes on, and only the phrase changes.
  if (rejeitado) throw new Error('Não consegui iniciar a ronda.')
  const semRede = sincronizado ? '' : ' (offline — sincroniza depois)'
  return { id: execucao.id, dizer: `Ronda de ${primeiroNome(guarda.nome)} iniciada${semRede} — bom trabalho!` }
}

/** Nulo quando outro telefone do posto já a começou. */
export async function comecarSozinha(
  ronda: Ronda,
  { guarda, hora, data }: DecisaoDoInicio,
  uid: string,
): Promise<{ id: string; dizer: string } | null> {
  // The decision must bring a guarda: the assertion checks nothing at run time, and a null would
  // throw here.
  const nova = execucaoNova(ronda, guarda!, uid)
  // With hora and data the id comes from the ronda, the day and the hour instead of chance, so it
  // replaces the one in nova. Without them the random id stays, and the return below falls back to
  // it.
  const daVolta = hora && data ? { id: idDoInicioAutomatico(ronda.id, data, hora), hora, data } : {}
  const gravacao = comecarExecucao({
    ...nova,
    ...daVolta,
    inicioAutomatico: true,
    inicioAutomaticoPor: ronda.inicioAutomatico?.ligadoPor ?? null,
  })
  // Attached before the await, so a refusal already has a handler when it arrives.
  gravacao.catch(assumirRecusa)
  const { rejeitado } = await gravarComPendencia(gravacao)
  return rejeitado
    ? null
    : { id: daVolta.id ?? nova.id, dizer: `Ronda de ${primeiroNome(guarda!.nome)} iniciada automaticamente.` }
}
