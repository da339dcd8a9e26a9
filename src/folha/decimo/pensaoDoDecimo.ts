import type { BaseParaCalculo } from '@/data/base/linhas'
import { normalizarTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { falaDePensao } from '../familia/pensao'
import { irrfDoMes } from '../tabelas/irrf'

const PENSAO_DO_DECIMO = 'Pensão do 13º'

/** O número sozinho também é um dia, ou parte do de um processo: em Minas Gerais, todos têm ".8.13.". */
const DO_DECIMO = /\b13[.\s]?([oº°](?![\p{L}\p{N}])|sal(ario)?\b)|\bdecimo/u

/** Só o motivo do desconto diz que a pensão é a do 13º, e não a do mês. */
export const ehPensaoDoDecimo = (...textos: (string | null | undefined)[]): boolean =>
  falaDePensao(...textos) && textos.some(texto => DO_DECIMO.test(normalizarTexto(texto)))

/** O imposto do 13º a menos, pela pensão. */
export const irrfQueAPensaoAbate = (decimo: Parameters<typeof irrfDoMes>[0], baseLegal: BaseParaCalculo): number =>
  irrfDoMes({ ...decimo, pensaoCentavos: 0 }, baseLegal).centavos - irrfDoMes(decimo, baseLegal).centavos

/** Se o 13º também a paga, só a decisão judicial o diz. */
export const avisoDaPensaoDoDecimo = (irrfCentavos: number): string =>
  `A pensão alimentícia abate ${formatarCentavos(irrfCentavos)} do imposto deste 13º, e não se tira dele. Se a decisão judicial o inclui, desconte-a na Pré-folha do mês, com o motivo "${PENSAO_DO_DECIMO}"; se não, acerte o imposto com a contabilidade.`
