/*
 * Finds the night-work settings for one person in one month. Everything that changes over time
 * (settings, union instruments, posts, contract and working hours) is taken at a single reference
 * day of that month, so the pieces agree with one another.
 */
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { contratoNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { adicionaisPelaRegua, baseDosAdicionais } from '@/convencoes/regua/adicionais'
import type { Biblioteca } from '@/convencoes/regua/biblioteca'
import type { ReguaSindical } from '@/convencoes/regua/registro'
import type { Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { todosNaData } from '@/data/passado/passado'
import type { ParametrosNoturno } from '@/folha/adicionais/adicionalNoturno'
import { jornadaNaData } from '../jornada/jornadaPorData'
import type { Lotacao, Posto } from '../tipos'

interface MesDaPessoa {
  mes: Mes
  pessoa: Funcionario
  lotacao: Lotacao
  /**
   * Passed undated: they are brought to the reference day here.
   */
  postos: readonly Posto[]
  parametros: ParametrosDoDp
  regua: ReguaSindical
  convencoes: Biblioteca
}

/** Como a folha conta a noite desta pessoa: pela convenção ou pelo acordo dela, nos meses em que são eles que mandam. */
export function noiteDaPessoa(pedido: MesDaPessoa): Partial<ParametrosNoturno> | undefined {
  const { mes, pessoa, lotacao, postos, parametros, regua, convencoes } = pedido
  const dia = diaDeReferencia(mes)
  const config = cargosNaData(parametros, dia)
  const adicionaisDe = adicionaisPelaRegua({
    regua: { ...regua, instrumentos: todosNaData(regua.instrumentos, dia) },
    config,
    competencia: mes,
    postosById: mapaPorId(todosNaData(postos, dia)),
    convencoes,
    base: baseDosAdicionais(config),
  })
  const contrato = contratoNaData(noContratoDoMes(pessoa, mes), dia)
  // Both the calculator and its answer may be missing, when no convention or agreement applies.
  // The next line then falls back to the general settings, which may themselves hold no noturno.
  const adicionais = adicionaisDe?.(contrato, lotacao.postoId, jornadaNaData(lotacao, dia).tipoJornada)
  return adicionais?.noturno ?? config.noturno
}
