import { duracaoEmHoras } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { RegraBeneficio } from '../tipos'

export interface ContagemDeVales {
  dias: number
  vales: number
  extras: number
  curtos: number
  tolerados: number
  semDuracao: number
  refeitorio: number
  refeitorioConcedido: number
  foraAdmissao: number
}

export const contagemVazia = (): ContagemDeVales => ({
  dias: 0,
  vales: 0,
  extras: 0,
  curtos: 0,
  tolerados: 0,
  semDuracao: 0,
  refeitorio: 0,
  refeitorioConcedido: 0,
  foraAdmissao: 0,
})

const TOLERANCIA_PADRAO_MIN = 10
const toleranciaDe = ({ valeExtraToleranciaMin }: RegraBeneficio): number =>
  valeExtraToleranciaMin ?? TOLERANCIA_PADRAO_MIN

interface DiaNoPosto {
  foraPelaAdmissao: boolean
  refeitorio: boolean
  concedeComRefeitorio: boolean
}

/** Soma um dia de trabalho à contagem: quantos vales ele dá, ou por que não dá nenhum. */
export function contarPlantao(
  contagem: ContagemDeVales,
  regra: RegraBeneficio,
  minutos: number | null,
  { foraPelaAdmissao, refeitorio, concedeComRefeitorio }: DiaNoPosto,
): void {
  if (foraPelaAdmissao) {
    contagem.foraAdmissao++
    return
  }
  if (refeitorio && regra.refeitorioDoTomador === 'dispensa') {
    if (!concedeComRefeitorio) {
      contagem.refeitorio++
      return
    }
    contagem.refeitorioConcedido++
  }
  if (regra.jornadaMinimaMin) {
    if (minutos === null) contagem.semDuracao++
    else if (minutos <= regra.jornadaMinimaMin) {
      contagem.curtos++
      return
    }
  }
  const passou = regra.valeExtraAcimaDeMin && minutos !== null ? minutos - regra.valeExtraAcimaDeMin : 0
  const extra = passou > toleranciaDe(regra) ? 1 : 0
  if (passou > 0 && !extra) contagem.tolerados++
  contagem.dias++
  contagem.vales += 1 + extra
  contagem.extras += extra
}

const entreParenteses = (texto: string | null | undefined): string => (texto ? ` (${texto})` : '')

/** "15 dias − 2 de até 6h00 (cláusula 12) = …": de onde saiu o número de vales. */
export function contagemDosVales(regra: RegraBeneficio, contagem: ContagemDeVales): string {
  const { dias, curtos, refeitorio, foraAdmissao, extras } = contagem
  const total = dias + curtos + refeitorio + foraAdmissao
  const clausula = (propria: string | null | undefined) => entreParenteses(propria || regra.clausula)
  const unidade = regra.unidade === 'plantao' ? ['plantão', 'plantões'] : ['dia', 'dias']
  return [
    pluralizar(total, unidade[0]!, unidade[1]!),
    curtos && ` − ${curtos} de até ${duracaoEmHoras(regra.jornadaMinimaMin!)}${clausula(regra.jornadaMinimaClausula)}`,
    refeitorio && ` − ${refeitorio} com refeição servida pelo tomador${clausula(regra.refeitorioClausula)}`,
    foraAdmissao && ` − ${foraAdmissao} fora da regra de admissão${clausula(regra.admitidosClausula)}`,
    extras &&
      ` + ${pluralizar(extras, 'vale extra', 'vales extras')} por jornada acima de ${duracaoEmHoras(regra.valeExtraAcimaDeMin!)} (${regra.valeExtraClausula || regra.clausula}; tolerância de ${toleranciaDe(regra)} min)`,
  ]
    .filter(Boolean)
    .join('')
}

export function notasDaContagem(regra: RegraBeneficio, { tolerados, semDuracao }: ContagemDeVales): string {
  const passaram = tolerados
    ? `; ${pluralizar(tolerados, 'plantão passou', 'plantões passaram')} de ${duracaoEmHoras(regra.valeExtraAcimaDeMin!)} por até ${toleranciaDe(regra)} min — dentro da tolerância, sem vale extra`
    : ''
  const semMedida = semDuracao
    ? `; ${pluralizar(semDuracao, 'dia sem a duração conhecida foi contado', 'dias sem a duração conhecida foram contados')} (a regra de até ${duracaoEmHoras(regra.jornadaMinimaMin!)} não pôde ser conferida)`
    : ''
  return passaram + semMedida
}
