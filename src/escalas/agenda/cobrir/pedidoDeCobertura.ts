import type { Dia } from '@/data/calendario/dias'
import type { PessoaACobrir } from '../../jornada/coberturas'
import { jornadaNaData } from '../../jornada/jornadaPorData'
import { turnosDe12Horas } from '../../jornada/turnosDe12Horas'
import type { Lotacao, MotivoDaCobertura } from '../../tipos'
import type { CelulaDoDia } from '../celulas'
import { SEM_CARGO } from '../efetivo'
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
