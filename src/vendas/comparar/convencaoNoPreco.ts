import { acharCargo } from '@/cadastro/cargos'
import { categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import { convencoesVigentes } from '@/cadastro/cargos/salariosDosCargos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Cargo } from '@/cadastro/tipos'
import { pisoNaConvencao } from '@/convencoes/pisosDaFolha'
import { adicionaisDaTabela } from '@/convencoes/regua/biblioteca'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'

/** Onde se escolhe uma convenção, e não há nenhuma. */
export const SEM_CONVENCOES_NA_BIBLIOTECA =
  'Só aparecem aqui as convenções da biblioteca. As que a empresa digitou em Sindicatos e Convenções não trazem pisos.'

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
  config: Pick<ParametrosDoDp, 'cargos' | 'categoriaDosCargos' | 'enquadramentoDeCargos'>
  parametros: ParametrosDoPreco
  dia: Dia
}

interface ConvencaoNumLugar {
  uf: string
  municipio: string
  /** A escolhida. */
  convencao: string
}

/**
 * As que valem no lugar e no dia; o acordo de uma empresa, só para ela. A escolhida fica também depois de acabar: até sair a
 * nova, é ela que o posto e a proposta seguem.
 */
export function convencoesDoLugar(
  convencoes: readonly ConvencaoDaBiblioteca[],
  { uf, municipio, convencao: escolhida }: ConvencaoNumLugar,
  dia: Dia,
  cnpjs: ReadonlySet<string>,
): ConvencaoDaBiblioteca[] {
  const vigentes = new Set(convencoesVigentes(convencoes, dia, cnpjs))
  return convencoes.filter(
    convencao =>
      (vigentes.has(convencao) || convencao.id === escolhida) &&
      (!uf || convencao.uf === uf) &&
      (!municipio ||
        !convencao.municipios?.length ||
        convencao.municipios.some(nome => normalizarTexto(nome) === normalizarTexto(municipio))),
  )
}

/** Nula enquanto vale. */
export const convencaoQueAcabou = (
  convencao: Pick<ConvencaoDaBiblioteca, 'vigenteAte'> | undefined,
  dia: Dia,
  qual: string,
): string | null =>
  convencao?.vigenteAte && convencao.vigenteAte < dia
    ? `A convenção ${qual} valeu até ${diaBr(convencao.vigenteAte)}, e o preço usa os salários dela. Escolha a de agora; se ainda não saiu, conte com o reajuste.`
    : null

/** Os salários, a noite e o divisor de uma convenção, no lugar dos da empresa; os da empresa, na função que ela não cobre. */
export function precoNaConvencao({ convencao, funcao, config, parametros, dia }: Pedido): PrecoNaConvencao {
  const cargo = acharCargo(config.cargos, funcao)
  const daTabela = cargo?.salarioBaseCentavos ?? 0
  const daEmpresa = {
    parametros,
    cargos: cargo ? [cargo] : [],
    feriadoPagoNo12x36: true,
    salarioCentavos: daTabela,
  }
  if (!convencao) return daEmpresa
  const piso = pisoNaConvencao({ config, competencia: dia.slice(0, 7) }, funcao, convencao)?.centavos ?? 0
  const { categoria } = categoriaSindicalDoCargo(funcao, config)
  if (categoria && convencao.categoria && categoria !== convencao.categoria)
    return { ...daEmpresa, naoServe: `Esta convenção é de outra categoria, e não de ${funcao}.` }
  if (!categoria && !piso) return { ...daEmpresa, naoServe: `Esta convenção não traz piso para ${funcao}.` }
  // Quem paga acima do piso continua a pagar; o salário que veio de outra convenção dá lugar ao desta.
  const salarioCentavos = cargo?.origem?.convencaoId && piso ? piso : Math.max(piso, daTabela)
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
  }
}
