import { type Dia, somarDias } from '@/data/calendario/dias'
import { MAXIMO_DIAS_A_COBRIR, type PessoaACobrir } from '../../jornada/coberturas'
import { jornadaNaData } from '../../jornada/jornadaPorData'
import { turnosDe12Horas } from '../../jornada/turnosDe12Horas'
import type { Lotacao, LotacaoValendo, MotivoDaCobertura, Posto } from '../../tipos'
import type { Expedientes } from '../../valendo/expedientes'
import { lotacoesValendo } from '../../valendo/lotacoesValendo'
import { type CelulaDoDia, deixaAVaga } from '../celulas'
import { quemSobraDasVagas, SEM_CARGO } from '../efetivo'
import type { LugarNaAgenda } from '../gravarTurnos'
import { horasDoTurno } from '../turno'

/** No lugar do id de quem é coberto. */
export const VAGA_EM_ABERTO = 'vaga'

export interface PedidoDeCobertura {
  /** Vazio: o turno não cobre ninguém. */
  cobertoId: string
  motivo: MotivoDaCobertura
  funcao: string
  entrada: string
  saida: string
  ate: Dia
  comoDiaria: boolean
}

/** Como a de quem se cobre vale neste posto: nos dias em que ela não viria trabalhar, não há o que cobrir. */
export function lotacaoACobrir(
  cobertoId: string,
  { postoId, data }: LugarNaAgenda,
  { escalas, expedientes }: { escalas: readonly Lotacao[]; expedientes: Expedientes },
): LotacaoValendo | undefined {
  const dela = escalas.filter(({ funcionarioId }) => funcionarioId === cobertoId)
  const periodo = { de: data, ate: somarDias(data, MAXIMO_DIAS_A_COBRIR) }
  return lotacoesValendo(dela, periodo, { expedientes }).find(lotacao => lotacao.postoId === postoId)
}

/** A função e as horas de quem se cobre; sem ninguém, as da primeira linha com vaga. */
export function lugarACobrir(celula: CelulaDoDia, coberto: PessoaACobrir | undefined, lotacao: Lotacao | undefined) {
  const pessoa = celula.pessoas.find(({ funcionarioId }) => funcionarioId === coberto?.funcionarioId)
  const linha = celula.cobertura.find(({ vago }) => vago) ?? celula.cobertura[0]
  const jornada = lotacao && jornadaNaData(lotacao, celula.data)
  const { entrada, saida } = horasDoTurno(pessoa?.horario)
  const [turno] = (jornada && turnosDe12Horas(jornada)) || []
  const funcao = pessoa?.funcao ?? linha?.funcao ?? ''
  return {
    motivo: coberto?.motivoSugerido ?? 'vaga',
    funcao: funcao === SEM_CARGO ? '' : funcao,
    entrada: turno?.horaEntrada || entrada || jornada?.horaEntrada || linha?.horaInicio || '',
    saida: turno?.horaSaida || saida || jornada?.horaSaida || linha?.horaFim || '',
  } satisfies Partial<PedidoDeCobertura>
}

type QuemVai = readonly { id: string; cargo?: string }[]

/** Quem vai a mais, preenchidas as vagas deste dia; nulo quando o posto não as conta. */
function quemVaiAMais(
  escolhidos: QuemVai,
  { funcao, entrada }: PedidoDeCobertura,
  { previstos }: Pick<Posto, 'previstos'>,
  { cobertura, conferirCargos }: CelulaDoDia,
): string[] | null {
  if (!previstos?.length || conferirCargos) return null
  const pessoas = escolhidos.map(({ id, cargo }) => ({ id, funcao: funcao || cargo, horaEntrada: entrada }))
  const doContrato = cobertura.filter(({ indice }) => indice !== null)
  return quemSobraDasVagas(doContrato, pessoas).map(({ id }) => id)
}

/** No lugar de alguém, ninguém vai de reforço. */
export const quemVaiDeReforco = (
  escolhidos: QuemVai,
  pedido: PedidoDeCobertura,
  posto: Pick<Posto, 'previstos'>,
  celula: CelulaDoDia,
): string[] | null => (pedido.cobertoId === VAGA_EM_ABERTO ? quemVaiAMais(escolhidos, pedido, posto, celula) : null)

/** Se a agenda mostra que ninguém está no lugar de quem se cobre; de quem falta, só quando quem vai não fica a mais. */
export function lugarAberto(
  escolhidos: QuemVai,
  pedido: PedidoDeCobertura,
  posto: Pick<Posto, 'previstos'>,
  celula: CelulaDoDia,
): boolean {
  const coberto = celula.pessoas.find(({ funcionarioId }) => funcionarioId === pedido.cobertoId)
  if (coberto?.cobertaPor) return false
  return (!!coberto && !deixaAVaga(coberto)) || quemVaiAMais(escolhidos, pedido, posto, celula)?.length === 0
}

export function textoDoReforco(escolhidos: number, reforcos: number): string {
  const preenchem = escolhidos - reforcos
  const partes = [
    preenchem && (preenchem > 1 ? `${preenchem} preenchem as vagas` : '1 preenche a vaga'),
    reforcos && (reforcos > 1 ? `${reforcos} são reforço` : '1 é reforço'),
  ]
  // Quem vem no lugar de alguém, chamado antes de se lançar a falta, passaria por gente a mais, que não a cobre.
  const noLugarDeAlguem = preenchem ? '' : ' Se alguém falta, escolha-o em "Cobrindo".'
  return `${partes.filter(Boolean).join(', ')}.${noLugarDeAlguem}`
}
