import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { temPrograma } from '../programar/descricaoDaRonda'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { regraDaExecucao } from './rondaRegra'

/** A ronda como a volta a guardou. Quanto devia durar, só o servidor o decide: é ele que a fecha. */
const rondaQueSaiu = (execucao: ExecucaoRonda): Ronda => ({
  id: execucao.rondaId,
  nome: execucao.rondaNome,
  clienteId: execucao.clienteId ?? null,
  postoId: execucao.postoId ?? null,
  funcionarioId: null,
  funcionarioNome: null,
  ...(execucao.regra && { tipo: execucao.regra.tipo }),
  checkpoints: regraDaExecucao(execucao, null).checkpoints,
  janelasBase: regraDaExecucao(execucao, null).janelasBase,
  encerrarAutomatico: false,
})

/**
 * As que se podem fazer aqui, e a que a central apagou, suspendeu, ou passou a outros, com alguém a fazê-la: essa acaba-se, e
 * não se começa outra vez.
 */
export function rondasDoTelefone(rondas: readonly Ronda[], execucoes: readonly ExecucaoRonda[]) {
  const daqui = mapaPorId(rondas)
  const programadas = mapaPorId(rondas.filter(ronda => ronda.status !== 'Inativo' && temPrograma(ronda)))
  const porAcabar = execucoes
    .filter(({ rondaId, status }) => status === 'em_andamento' && !programadas.has(rondaId))
    .map(execucao => ({ ...rondaQueSaiu(execucao), janelasBase: [] }))
  const sairam = execucoes.filter(({ rondaId }) => !daqui.has(rondaId)).map(rondaQueSaiu)
  return {
    ativas: [...programadas.values(), ...mapaPorId(porAcabar).values()].toSorted((a, b) =>
      compararTexto(a.nome, b.nome),
    ),
    /** Também a que acabou de acabar. */
    porId: new Map([...mapaPorId(sairam), ...daqui]),
  }
}
