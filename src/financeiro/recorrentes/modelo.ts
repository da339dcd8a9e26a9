/*
 * Holds the rules of the modelo behind a conta fixa: how often it repeats, which values are
 * acceptable, how it is described in words and when its classification follows that of a despesa.
 * validarContaFixa turns the despesa being launched into a modelo, after errosDaRepeticao has
 * approved the form. The functions are pure: they return messages, fields or a decision, and leave
 * asking and saving to the caller.
 */
import { ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { Despesa, LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { ContaFixa } from './tipos'

export type TipoDoValor = 'fixo' | 'variavel'

/**
 * Also the list of accepted cycles: errosDaRepeticao refuses a number that is not here, such as 4,
 * and textoDaContaFixa takes its wording from these labels.
 */
export const PERIODICIDADES = [
  { meses: 1, rotulo: 'Todo mês' },
  { meses: 2, rotulo: 'A cada 2 meses (bimestral)' },
  { meses: 3, rotulo: 'A cada 3 meses (trimestral)' },
  { meses: 6, rotulo: 'A cada 6 meses (semestral)' },
  { meses: 12, rotulo: 'Todo ano' },
] as const

export const periodicidadeEmTexto = (meses = 1): string =>
  meses === 1 ? 'mensal' : meses === 12 ? 'anual' : `a cada ${meses} meses`

/**
 * Null means no error, and blank is valid because it stands for no end. The format is checked
 * first, as comparing text only makes sense between two months. An end equal to the start passes
 * and gives a single month.
 */
export function erroDoFim(ate: string, inicio: Mes): string | null {
  if (!ate) return null
  if (!ehMes(ate)) return 'O "até quando" precisa ser um mês (mês/ano).'
  return ate < inicio ? 'O "até quando" é antes do primeiro vencimento.' : null
}

interface ComoSeRepete {
  periodicidadeMeses: number
  ate?: string
}

/**
 * One entry per field, with a falsy value where all is well. The end is checked only when the due
 * date is valid, since the first month is taken from it.
 */
export function errosDaRepeticao(form: LancamentoDaDespesa, { periodicidadeMeses, ate = '' }: ComoSeRepete) {
  const { dataVencimento, valorCentavos } = form
  const venceUmDia = ehDiaIso(dataVencimento)
  return {
    descricao: !form.descricao?.trim() && 'Descreva a despesa.',
    valorCentavos: !(Number.isFinite(valorCentavos) && valorCentavos > 0) && 'Informe o valor.',
    dataVencimento: !venceUmDia && 'A conta que se repete precisa do vencimento: é dele que sai o dia de cada mês.',
    periodicidadeMeses:
      !PERIODICIDADES.some(({ meses }) => meses === periodicidadeMeses) &&
      'Escolha de quanto em quanto tempo a conta se repete.',
    ate: venceUmDia && erroDoFim(ate.trim(), dataVencimento.slice(0, 7)),
  }
}

/** O modelo de que a conta que se está lançando é o primeiro mês. */
export function validarContaFixa(
  form: LancamentoDaDespesa,
  tipo: TipoDoValor,
  repeticao: ComoSeRepete,
): { competencia: Mes; modelo: Omit<ContaFixa, 'id'>; erro?: undefined } | { erro: string } {
  // Returns either the first error or the modelo with its competencia, never both, so the caller
  // can tell them apart by erro.
  const erro = primeiroErro(errosDaRepeticao(form, repeticao))
  if (erro) return { erro }
  const { periodicidadeMeses, ate = '' } = repeticao
  const { dataVencimento = '', valorCentavos, fornecedorId, fornecedorDocumento } = form
  const competencia = dataVencimento.slice(0, 7)
  // The due date supplies both start and day: 2024-03-15 gives vigenciaInicio 2024-03 and
  // diaVencimento 15. The supplier's document is kept only when there is no fornecedorId.
  const modelo = {
    descricao: form.descricao?.trim() ?? '',
    ...(fornecedorId ? { fornecedorId } : fornecedorDocumento && { fornecedorDocumento }),
    fornecedorNome: form.fornecedorNome?.trim() ?? '',
    ...classificacaoDe(form),
    empresaId: form.empresaId ?? '',
    valorCentavos: Math.round(valorCentavos),
    diaVencimento: Number(dataVencimento.slice(8)),
    periodicidadeMeses,
    vigenciaInicio: competencia,
    vigenciaFim: ate.trim(),
    valorEstimado: tipo === 'variavel',
    ativo: true,
    observacao: form.observacao?.trim() ?? '',
  }
  return { competencia, modelo }
}

export function textoDaContaFixa(tipo: TipoDoValor, periodicidadeMeses: number, vencimento?: string, ate?: string) {
  const rotulo = PERIODICIDADES.find(({ meses }) => meses === periodicidadeMeses)?.rotulo ?? 'Todo mês'
  // Drops the part in brackets to fit mid-sentence: "A cada 3 meses (trimestral)" becomes "a cada
  // 3 meses".
  const periodicidade = rotulo.replace(/\s*\(.*\)$/, '').toLowerCase()
  const dia = ehDiaIso(vencimento) ? `, dia ${Number(vencimento.slice(8))}` : ''
  const fim = ehMes(ate) ? ` até ${mesBr(ate)}` : ', sem data para acabar'
  const estimativa = tipo === 'variavel' ? ' O valor é uma estimativa: confira em cada boleto.' : ''
  return `Esta conta entra agora em Contas a Pagar e se repete ${periodicidade}${dia}${fim}. As próximas aparecem sozinhas quando o mês chega, e já contam na previsão do caixa.${estimativa}`
}

export type Classificacao = Pick<ContaFixa, 'categoriaId' | 'postoId' | 'centroCustoId'>

/**
 * Blanks are explicit, so writing the result over a modelo also clears the fields the source does
 * not have.
 */
export const classificacaoDe = ({ categoriaId, postoId, centroCustoId }: Classificacao) => ({
  categoriaId: categoriaId ?? '',
  postoId: postoId ?? '',
  centroCustoId: centroCustoId ?? '',
})

/**
 * O que o modelo ainda não dizia completa-se sem perguntar; o que ele dizia só se troca com o sim de quem lança. Um modelo não
 * tem divisão: com a de uma conta dividida, as próximas iriam inteiras para o lugar da primeira parte.
 */
export function decidirClassificacaoDaContaFixa(
  modelo: Classificacao,
  despesa: Classificacao & Pick<Despesa, 'rateio'>,
) {
  if (despesa.rateio?.length) return 'nada'
  // Reduces a classification to two values, category and place. The posto comes before the centro
  // de custo, so a centro that differs under the same posto is not a change.
  const eixos = ({ categoriaId, postoId, centroCustoId }: Classificacao) => [
    categoriaId || '',
    postoId || centroCustoId || '',
  ]
  const tinha = eixos(modelo)
  const tem = eixos(despesa)
  // Keeps the old values of the modelo that differ, not the new ones. Going from no place to
  // "posto-3" leaves [''], nothing is lost and the answer is 'gravar'; going from "posto-1" to
  // "posto-3" leaves ['posto-1'] and the answer is 'perguntar'.
  const trocados = tinha.filter((valor, i) => valor !== tem[i])
  // A despesa with no classification at all never changes the modelo.
  if (!trocados.length || !tem.some(Boolean)) return 'nada'
  return trocados.some(Boolean) ? 'perguntar' : 'gravar'
}
