import { estaAtivaEm, type FichaComSituacao } from '@/cadastro/situacaoDaPessoa'
import type { Dia } from '@/data/calendario/dias'
import type { AusenciasParaEscalar } from '@/escalas/conferir/ausencias'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import type { Veiculo } from '@/frota/tipos'
import { type PessoaDaEscolta, SEM_DIA, type VeiculoDaEscolta } from './pendencias'

interface Ficha extends FichaComSituacao {
  nome: string
  cnvValidade?: string
  cursoEscoltaValidade?: string
}

/** A ficha e o login da pessoa, como as regras da escolta os leem. */
export const pessoaDaEscolta = (ficha: Ficha, uid: string | undefined, dia: Dia): PessoaDaEscolta => ({
  nome: ficha.nome,
  desligado: dia === SEM_DIA ? !estaAtivaEm(ficha) : !estaAtivaEm(ficha, dia),
  uid: uid ?? '',
  cnvValidade: ficha.cnvValidade ?? '',
  cursoEscoltaValidade: ficha.cursoEscoltaValidade ?? '',
})

export function cuidadoComAAusencia(
  { ausenciaNoDia, cuidadoNoDia }: AusenciasParaEscalar,
  fichaId: string,
  dia: Dia,
): string | null {
  const ausencia = ausenciaNoDia(fichaId, dia)
  return ausencia ? `está de ${ausencia} neste dia` : cuidadoNoDia(fichaId, dia)
}

/** O carro que alguém da guarnição já retirou está onde devia. */
export function veiculoDaEscolta(veiculo: Veiculo, guarnicao: ReadonlySet<string>): VeiculoDaEscolta {
  const estado = estadoDoVeiculo(veiculo)
  return {
    ativo: estado.estado !== 'inativo',
    manutencaoAbertas: veiculo.manutencao.abertas,
    emUsoPorOutro: estado.estado === 'em-uso' && !guarnicao.has(estado.comUid),
  }
}

/** De cada ficha, o login que abre o aplicativo de campo. */
export const loginsPorFicha = (
  usuarios: readonly { id: string; funcionarioId?: string | null; ativo?: boolean }[],
): Map<string, string> =>
  new Map(usuarios.flatMap(({ id, funcionarioId, ativo }) => (funcionarioId && ativo ? [[funcionarioId, id]] : [])))
