import type { Funcionario } from '@/cadastro/tipos'
import type { DeducoesDaPessoa } from './irrf'

/** Os campos da ficha de que depende o imposto de renda de quem recebe. */
export type FichaDoIrrf = Required<Pick<Funcionario, 'dependentesIrrf' | 'pensaoAlimenticiaCentavos'>>

/** Para a conta que os guarda consigo. */
export const fichaDoIrrf = ({ dependentesIrrf, pensaoAlimenticiaCentavos }: Partial<FichaDoIrrf>): FichaDoIrrf => ({
  dependentesIrrf: dependentesIrrf ?? 0,
  pensaoAlimenticiaCentavos: pensaoAlimenticiaCentavos ?? 0,
})

/** O que a ficha muda no imposto. Nenhuma conta lê um destes campos por si: o próximo tem de chegar a todas. */
export function deducoesDaFicha(ficha: Partial<FichaDoIrrf>): DeducoesDaPessoa {
  const { dependentesIrrf, pensaoAlimenticiaCentavos } = fichaDoIrrf(ficha)
  return { dependentes: dependentesIrrf, pensaoCentavos: pensaoAlimenticiaCentavos }
}

/** A pensão sai dos salários: as férias e as complementares não a descontam. */
export const deducoesForaDoSalario = (ficha: Partial<FichaDoIrrf>): DeducoesDaPessoa => ({
  ...deducoesDaFicha(ficha),
  pensaoCentavos: 0,
})
