import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'

type ComContratos = Partial<
  Pick<Funcionario, 'admissao' | 'desligamentoEm' | 'matricula' | 'rescisaoId' | 'esocial' | 'contratosAnteriores'>
>

/** De quem foi readmitido, o contrato desse mês: nenhum começa no mês em que o outro acabou. */
export function noContratoDoMes<F extends ComContratos>(ficha: F, mes: Mes): F {
  const { contratosAnteriores, ...atual } = ficha
  if (!contratosAnteriores?.length) return ficha
  const anterior = contratosAnteriores.findLast(({ admissao }) => admissao.slice(0, 7) <= mes)
  if (!anterior || (ficha.admissao ?? '').slice(0, 7) <= mes) return atual as F
  const { matriculaNoEsocial, ...contrato } = anterior
  return { ...atual, rescisaoId: '', ...contrato, esocial: { ...atual.esocial, matriculaNoEsocial } } as unknown as F
}
