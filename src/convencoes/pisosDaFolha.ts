import type { Cargo } from '@/cadastro/tipos'
import { normalizarNomeDeCargo } from './nomeDeCargo'

interface PessoaComSalario {
  nome: string
  cargo?: string
  salarioCentavos: number
}

/** Quem ganha menos que o piso que o seu cargo puxou de uma convenção. */
export function pisosDaFolha<P extends PessoaComSalario>(pessoas: readonly P[], cargos: readonly Cargo[]) {
  const pisos = new Map(
    cargos
      .filter(({ origem }) => origem?.convencaoId)
      .map(cargo => [normalizarNomeDeCargo(cargo.nome), cargo.salarioBaseCentavos]),
  )
  const abaixo = (pisos.size ? pessoas : []).flatMap(pessoa => {
    const pisoCentavos = pisos.get(normalizarNomeDeCargo(pessoa.cargo)) ?? 0
    return pessoa.salarioCentavos > 0 && pessoa.salarioCentavos < pisoCentavos ? { ...pessoa, pisoCentavos } : []
  })
  return { abaixo }
}
