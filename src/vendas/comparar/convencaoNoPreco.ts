import { categoriaSindicalDoCargo } from '@/beneficios/categoriaDoCargo'
import { acharCargo } from '@/cadastro/cargos'
import type { Cargo } from '@/cadastro/tipos'
import { pisoNaConvencao } from '@/convencoes/pisosDaFolha'
import { adicionaisDaTabela } from '@/convencoes/regua/biblioteca'
import { convencoesVigentes } from '@/convencoes/salariosDosCargos'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia } from '@/data/calendario/dias'
import { normalizarTexto } from '@/data/texto/basico'
import type { ParametrosDoDp } from '@/folha/parametros'
import type { ParametrosDoPreco } from '../precos/tipos'

interface PrecoNaConvencao {
  parametros: ParametrosDoPreco
  /** Só o da função, com o salário que vale aqui. */
  cargos: readonly Cargo[]
  feriadoPagoNo12x36: boolean
  salarioCentavos: number
  /** Por que a convenção não serve para a função. */
  naoServe?: string
}

interface Pedido {
  convencao: ConvencaoDaBiblioteca | undefined
  funcao: string
  config: ParametrosDoDp
  parametros: ParametrosDoPreco
  dia: Dia
}

/** As que valem no lugar e no dia; o acordo de uma empresa, só para ela. */
export const convencoesDoLugar = (
  convencoes: readonly ConvencaoDaBiblioteca[],
  { uf, municipio }: { uf: string; municipio: string },
  dia: Dia,
  cnpjs: ReadonlySet<string>,
): ConvencaoDaBiblioteca[] =>
  convencoesVigentes(convencoes, dia, cnpjs).filter(
    convencao =>
      (!uf || convencao.uf === uf) &&
      (!municipio ||
        !convencao.municipios?.length ||
        convencao.municipios.some(nome => normalizarTexto(nome) === normalizarTexto(municipio))),
  )

/** Os salários, a noite e o divisor de uma convenção, no lugar dos da empresa. */
export function precoNaConvencao({ convencao, funcao, config, parametros, dia }: Pedido): PrecoNaConvencao {
  const cargo = acharCargo(config.cargos, funcao)
  const daTabela = cargo?.salarioBaseCentavos ?? 0
  if (!convencao)
    return { parametros, cargos: cargo ? [cargo] : [], feriadoPagoNo12x36: true, salarioCentavos: daTabela }
  const piso = pisoNaConvencao({ config, competencia: dia.slice(0, 7) }, funcao, convencao)?.centavos ?? 0
  // Quem paga acima do piso continua a pagar; o salário que veio de outra convenção dá lugar ao desta.
  const salarioCentavos = cargo?.origem?.convencaoId && piso ? piso : Math.max(piso, daTabela)
  const { categoria } = categoriaSindicalDoCargo(funcao, config)
  const { noturnoPercentual, horaNoturnaReduzida, divisor12x36, feriado12x36 } = adicionaisDaTabela(convencao)
  return {
    salarioCentavos,
    cargos: cargo ? [{ ...cargo, salarioBaseCentavos: salarioCentavos }] : [],
    feriadoPagoNo12x36: feriado12x36 !== 'como-dia-comum',
    parametros: {
      ...parametros,
      divisor12x36: divisor12x36 ?? parametros.divisor12x36,
      noturno: {
        ...parametros.noturno,
        ...(noturnoPercentual && { percentual: noturnoPercentual }),
        ...(typeof horaNoturnaReduzida === 'boolean' && { horaReduzida: horaNoturnaReduzida }),
      },
    },
    ...(categoria &&
      convencao.categoria &&
      categoria !== convencao.categoria && { naoServe: `Esta convenção é de outra categoria, e não de ${funcao}.` }),
  }
}
