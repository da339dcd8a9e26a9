import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmMs, diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { quandoSeEspera, quemEstaNoTurno } from '@/escalas/agenda/escalaDoDia'
import type { Turno } from '@/escalas/tipos'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import { estaLigada, ocorrenciaAberta } from '../baseamento/janelas'
import { comecadasEmDobro, ehPontoBase, proximaVolta, rodaNaData, rodaNoDia } from '../programar/rondaProgramacao'
import type { EquipeDaRonda, ExecucaoRonda, GuardaDaRonda, Ronda } from '../tipos'
import { deServico } from './foraDeServico'
import { comQuemAindaAFaz, daEquipeDoPosto } from './quemAindaAFaz'

/** Quem acabou uma volta tem este tempo antes de outra começar sozinha. */
const DESCANSO_MS = 10 * 60_000

const comoGuarda = ({ funcionarioId, nome, prestador }: GuardaDaRonda): GuardaDaRonda => ({
  funcionarioId,
  nome,
  ...(prestador && { prestador }),
})

type DeQuemE = Pick<Ronda, 'inicioAutomatico' | 'guardas' | 'funcionarioId' | 'funcionarioNome'>

function quemElaNomeia({ inicioAutomatico, guardas = [], funcionarioId, funcionarioNome }: DeQuemE) {
  if (inicioAutomatico?.funcionarioId && inicioAutomatico.funcionarioNome)
    return comoGuarda({ ...inicioAutomatico, nome: inicioAutomatico.funcionarioNome })
  const [unico, ...outros] = guardas.filter(guarda => guarda.funcionarioId)
  if (unico && !outros.length) return comoGuarda(unico)
  return funcionarioId && funcionarioNome ? { funcionarioId, nome: funcionarioNome } : null
}

/** De quem é a ronda que começa sozinha; com a equipe do posto, nunca de quem saiu da empresa. */
export function guardaDoInicioAutomatico(ronda: DeQuemE, equipe?: EquipeDaRonda | null): GuardaDaRonda | null {
  const deHoje = comQuemAindaAFaz(ronda, equipe)
  const nomeado = quemElaNomeia(deHoje)
  if (nomeado || deHoje.guardas?.some(guarda => guarda.funcionarioId)) return nomeado
  // A ronda que não nomeia ninguém é da equipe do posto.
  const [doPosto, ...colegas] = equipe ? daEquipeDoPosto(equipe) : []
  return doPosto && !colegas.length ? comoGuarda(doPosto) : null
}

/** De quem a ronda pode ser quando começa sozinha. */
export function candidatosDoInicioAutomatico(ronda: DeQuemE, equipe?: EquipeDaRonda | null): GuardaDaRonda[] {
  const { guardas = [], funcionarioId, funcionarioNome } = comQuemAindaAFaz(ronda, equipe)
  const nomeados = guardas.filter(guarda => guarda.funcionarioId)
  if (funcionarioId && !nomeados.some(guarda => guarda.funcionarioId === funcionarioId))
    return [...nomeados, { funcionarioId, nome: funcionarioNome ?? '' }]
  return nomeados.length || !equipe ? nomeados : daEquipeDoPosto(equipe).map(comoGuarda)
}

/** À hora em que essa pessoa não está, a volta é de quem está no turno do posto, se é um só. Sem se saber de ninguém, fica dela. */
function guardaDeAgora(
  ronda: Ronda,
  agoraMs: number,
  equipe: EquipeDaRonda | null | undefined,
  turnos: readonly Turno[],
) {
  const deSempre = guardaDoInicioAutomatico(ronda, equipe)
  const vem = deServico(equipe, agoraMs)
  if (!deSempre || !vem || !ronda.postoId) return deSempre
  const ehDela = ({ funcionarioId }: { funcionarioId: string }) => funcionarioId === deSempre.funcionarioId
  // Quem acabou às 19:00 ainda pode estar a sair às 22:00, mas a volta já é de quem o rendeu.
  const ehAgora = (turno: Pick<Turno, 'data' | 'horario'>) => {
    const { deMs, ateMs } = quandoSeEspera(turno, 0)
    return deMs <= agoraMs && agoraMs < ateMs
  }
  const noTurno = quemEstaNoTurno({ postoId: ronda.postoId, agoraMs, turnos: turnos.filter(ehAgora) })
  // Na última noite da escala publicada, da pessoa já não há turnos por perto.
  const pelaLotacao = ({ horaEntrada: de, horaSaida: ate }: EquipeDaRonda['pessoas'][number]) =>
    !de || !ate || [-1, 0].some(dias => ehAgora({ data: somarDias(diaNoFuso(agoraMs), dias), horario: `${de}–${ate}` }))
  const ela = vem.pessoas.find(ehDela)
  if (ela && (!noTurno.length || noTurno.some(ehDela) || (!turnos.some(ehDela) && pelaLotacao(ela)))) return deSempre
  const [unico, ...colegas] = noTurno
  if (unico && !colegas.length)
    return comoGuarda(vem.pessoas.find(({ funcionarioId }) => funcionarioId === unico.funcionarioId) ?? unico)
  return quemElaNomeia(comQuemAindaAFaz(ronda, vem)) ?? deSempre
}

export interface DecisaoDoInicio {
  iniciar: boolean
  motivo: string
  guarda?: GuardaDaRonda
  /** Da volta de um percurso, que pode ser de um dia vizinho. */
  hora?: string
  data?: Dia
}

type Execucao = Pick<ExecucaoRonda, 'id' | 'rondaId' | 'data' | 'iniciadaEm' | 'finalizadaEm' | 'status'>

/** Se a ronda deve começar agora, sem ninguém tocar no telefone. */
export function decidirInicioAutomatico(
  ronda: Ronda,
  execucoes: readonly Execucao[],
  agora = agoraEmMs(),
  equipe?: EquipeDaRonda | null,
  turnos: readonly Turno[] = [],
): DecisaoDoInicio {
  const nao = (motivo: string): DecisaoDoInicio => ({ iniciar: false, motivo })
  if (ronda.inicioAutomatico?.ativo !== true) return nao('início automático desligado')

  const daRonda = execucoes.filter(({ rondaId }) => rondaId === ronda.id)
  const proxima = ehPontoBase(ronda) ? undefined : proximaVolta(ronda, daRonda, agora)
  const volta = proxima?.status === 'aguardando' ? proxima : undefined
  // A janela que passa da meia-noite é do dia em que abriu.
  const baseAberta =
    ehPontoBase(ronda) &&
    (ronda.janelasBase ?? []).filter(estaLigada).some(janela => {
      const ocorrencia = ocorrenciaAberta(janela, agora)
      return !!ocorrencia && rodaNaData(ronda, ocorrencia.dataISO) && !naoSeEsperaNinguem(ronda, ocorrencia.dataISO)
    })
  if (!volta && !baseAberta && !rodaNoDia(ronda, agora)) return nao('a ronda não roda neste dia da semana')

  const guarda = guardaDeAgora(ronda, agora, equipe, turnos)
  if (!guarda) return nao('falta escolher de quem é a ronda no interruptor do início automático')
  if (daRonda.some(({ status }) => status === 'em_andamento')) return nao('já existe uma ronda em andamento')
  // Quem fez a volta descansa da sua, e não da que está em dobro.
  const emDobro = new Set(comecadasEmDobro(ronda, daRonda))
  const acabouHaPouco = ({ finalizadaEm }: Execucao) => agora - (paraMs(finalizadaEm) ?? -Infinity) < DESCANSO_MS
  if (daRonda.some(execucao => !emDobro.has(execucao) && acabouHaPouco(execucao)))
    return nao('uma volta acabou de encerrar — aguardando alguns minutos')

  if (ehPontoBase(ronda))
    return baseAberta
      ? { iniciar: true, motivo: 'janela do ponto base aberta', guarda }
      : nao('fora das janelas do ponto base')
  if (volta) {
    const { hora, data } = volta
    return { iniciar: true, motivo: `volta das ${hora} esperando`, guarda, hora, data }
  }
  return nao(
    ronda.horarios?.length
      ? 'nenhuma volta esperando para iniciar agora'
      : 'a ronda não tem horários programados — o início automático precisa de horário',
  )
}

export function textoDeInicioAutomatico(
  ronda: Ronda,
  execucoes: readonly Execucao[],
  agora = agoraEmMs(),
  equipe?: EquipeDaRonda | null,
): string {
  if (ronda.inicioAutomatico?.ativo !== true) return 'Desligado.'
  const { iniciar, motivo } = decidirInicioAutomatico(ronda, execucoes, agora, equipe)
  if (iniciar) return `Pronta para iniciar sozinha (${motivo}) — falta o aplicativo estar aberto no celular do posto.`
  if (execucoes.some(({ rondaId, status }) => rondaId === ronda.id && status === 'em_andamento'))
    return 'Rodando agora.'
  return `Ligado, mas não vai iniciar agora: ${motivo}.`
}

/** Dois telefones do mesmo posto veem a mesma volta à espera: com o mesmo id, só a primeira começa. */
export const idDoInicioAutomatico = (rondaId: string, data: Dia, hora: string): string =>
  ['auto', rondaId, data, hora.replace(':', '')].join('_')
