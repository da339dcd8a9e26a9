import { type Dia, somarDias } from '@/data/calendario/dias'
import { classeDoErro } from '@/sessao/erros/classes'
import type { Lotacao } from '../tipos'
import { diasDeVolta, motivoParaNaoVoltar } from './diasDeVolta'
import { turnosDaPessoa } from './historicoDaEscala'

/** Para quem ainda não tem à mão os turnos da pessoa. */
export async function lerMotivoParaNaoVoltar(antes: Lotacao, depois: Lotacao, dias: readonly Dia[]) {
  const voltam = diasDeVolta(antes, depois, dias).sort()
  if (!voltam.length) return null
  const turnos = await turnosDaPessoa(depois.funcionarioId, somarDias(voltam[0]!, -1), somarDias(voltam.at(-1)!, 1))
  return motivoParaNaoVoltar(depois.funcionarioNome, depois, voltam, turnos)
}

const EM_POSTO_QUE_NAO_SE_VE =
  'O servidor recusou: num dos dias em que volta a trabalhar, a pessoa pode estar escalada num posto que você não vê. Peça a quem vê todos os postos.'

/** Quem só vê alguns postos não acha, antes de gravar, o turno que o servidor achou noutro. */
export const recusaDaVolta = (erro: unknown): unknown =>
  classeDoErro(erro) === 'permission-denied' ? new Error(EM_POSTO_QUE_NAO_SE_VE) : erro
