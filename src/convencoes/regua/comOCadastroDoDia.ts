import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { todosNaData } from '@/data/passado/passado'
import type { Instrumento } from '../instrumentos'
import { type ReguaSindical, umaVezPor } from './registro'

// Milhares de pessoas perguntam pelos mesmos dias, e cada lista nova custaria outro índice.
const porDia = <T extends object>(naData: (registros: T, dia: Dia) => T) =>
  umaVezPor((registros: T) => {
    const lembrar = criarMemoria<T>()
    return (dia: Dia) => lembrar(dia, () => naData(registros, dia))
  })

const parametros = porDia<ParametrosDoDp>(cargosNaData)
const instrumentos = porDia<readonly Instrumento[]>(todosNaData)

interface ComOCadastro {
  config: ParametrosDoDp
  regua: ReguaSindical | null | undefined
}

/** O que a régua lê, como era no dia: a convenção que a empresa só segue do mês que vem em diante já está nos registros. */
export const comOCadastroDoDia = <C extends ComOCadastro>(pedido: C, dia: Dia): C => ({
  ...pedido,
  config: parametros(pedido.config)(dia),
  regua: pedido.regua && { ...pedido.regua, instrumentos: instrumentos(pedido.regua.instrumentos)(dia) },
})
