/*
 * Holds a launch as typed in the form and turns it into the entry used to build the launch.
 * tipoEscolhido resolves the tipo string to a company rubric or a built-in nature; comOTipo relies
 * on it to adjust the form when the type changes, and entradaDoFormulario to build the entry. Both
 * return new objects and leave the given form untouched.
 */
import type { OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import type { EntradaDaLinha } from './lancamentoDaLinha'
import { type DescricaoDaNatureza, ehNatureza, NATUREZAS_DO_LANCAMENTO } from './naturezas'
import { minutosDigitados } from './textos'

export type Repeticao = 'mes' | 'semFim' | 'ate'

export interface FormularioDoLancamento {
  /** Uma natureza, ou "rub:" e a chave de uma rubrica da empresa. */
  tipo: string
  valorCentavos: number
  /** As horas de uma natureza de horas, ou a quantidade de uma rubrica. */
  quantidade: string
  percentual: string
  verbaZerada: string
  referencia: string
  descricao: string
  repeticao: Repeticao
  /**
   * Reaches the entry only when repeticao is 'ate'; otherwise a month left here is ignored.
   */
  ate: string
}

export const FORMULARIO_EM_BRANCO: FormularioDoLancamento = {
  tipo: 'horaExtraMes',
  valorCentavos: 0,
  quantidade: '',
  percentual: '',
  verbaZerada: '',
  referencia: '',
  descricao: '',
  repeticao: 'mes',
  ate: '',
}

export type RubricaOferecida = { opcao: OpcaoDeLancamento; empresaId: string }

export const tipoDaRubrica = ({ chave }: OpcaoDeLancamento): string => `rub:${chave}`

export function tipoEscolhido(tipo: string, oferecidas: readonly RubricaOferecida[]) {
  const rubrica = oferecidas.find(({ opcao }) => tipoDaRubrica(opcao) === tipo)
  // A rubric lends its own nature; otherwise tipo itself is tried. An unknown nature gets no
  // description, so fields such as unidade and repete come back undefined.
  const natureza = rubrica?.opcao.natureza ?? tipo
  const descricao: Partial<DescricaoDaNatureza> = ehNatureza(natureza) ? NATUREZAS_DO_LANCAMENTO[natureza] : {}
  return { ...descricao, natureza, rubrica }
}

export function comOTipo(
  form: FormularioDoLancamento,
  tipo: string,
  oferecidas: readonly RubricaOferecida[],
): FormularioDoLancamento {
  const opcao = tipoEscolhido(tipo, oferecidas).rubrica?.opcao
  // A repetição que a rubrica anterior propôs não passa calada para o tipo seguinte.
  if (!opcao) return { ...form, tipo, repeticao: 'mes' }
  // The rubric's defaults replace what was typed, but the amount stays when there is no default
  // for it. A 'fixo' rubric starts as 'semFim' even without recorrentePorPadrao.
  return {
    ...form,
    tipo,
    valorCentavos: opcao.valorPadraoCentavos ?? form.valorCentavos,
    quantidade: '',
    percentual: opcao.percentualPadrao ? quantidadeEmTexto(opcao.percentualPadrao) : '',
    repeticao: opcao.recorrentePorPadrao || opcao.modo === 'fixo' ? 'semFim' : 'mes',
  }
}

export function entradaDoFormulario(
  form: FormularioDoLancamento,
  oferecidas: readonly RubricaOferecida[],
): EntradaDaLinha {
  // repete decides first: without it the recurrence is null whatever the form says. With it, 'mes'
  // gives null, 'semFim' gives { ate: null }, and 'ate' gives the month, or '?' when it is blank.
  const { natureza, rubrica, repete } = tipoEscolhido(form.tipo, oferecidas)
  const { valorCentavos, quantidade, percentual, verbaZerada, referencia, descricao, repeticao } = form
  return {
    natureza,
    valorCentavos,
    verbaZerada,
    referencia,
    descricao,
    quantidadeMinutos: minutosDigitados(quantidade),
    // "Até" sem o mês é ilegível, e não "sem fim".
    recorrencia: repete && repeticao !== 'mes' ? { ate: repeticao === 'ate' ? form.ate || '?' : null } : null,
    rubrica: rubrica && { ...rubrica, valorDigitadoCentavos: valorCentavos, quantidade, percentual },
  }
}
