import type { Dia } from '@/data/calendario/dias'
import { SITUACAO_ATIVO } from './situacaoDaPessoa'
import type { Cargo, Funcionario } from './tipos'
import { vinculoPadrao } from './vinculo'

interface Chegada {
  /** Por onde a pessoa entra sabe-se às vezes outro. */
  vinculo?: string
  /** O da lista da empresa: traz o salário dele. */
  cargo?: Cargo
  /** Desde quando o ponto conta; sem ele, desde a criação da ficha. */
  pontoDesde?: Dia
}

/** Com que começa uma ficha, venha a pessoa por onde vier. O que já se sabe dela põe-se por cima. */
export const quemEntra = ({ vinculo = vinculoPadrao, cargo, pontoDesde }: Chegada = {}) =>
  ({
    vinculo,
    status: SITUACAO_ATIVO,
    ...(cargo?.salarioBaseCentavos && { salarioCentavos: cargo.salarioBaseCentavos }),
    ...(pontoDesde && { pontoDesde }),
  }) satisfies Partial<Funcionario>
