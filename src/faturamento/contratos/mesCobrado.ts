import type { Mes } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import { coberturaDosPostos } from '../medir/coberturaDosPostos'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura } from '../tipos'
import { contratoNoMes } from './contratoNoMes'
import { valorDoMesDoContrato } from './valorDoMes'

/** O que uma fatura é no mês do contrato dela: a do mês, ou uma cobrança ao lado dela. */
export type OQueCobra = 'o-mes' | 'a-mais'

export const ROTULOS_DO_QUE_COBRA: Readonly<Record<OQueCobra, string>> = {
  'o-mes': 'É a fatura do mês',
  'a-mais': 'É uma cobrança a mais',
}

type Resposta = Pick<Fatura, 'adicional' | 'cobraOMes'>

export const oQueCobra = ({ adicional }: Resposta): OQueCobra => (adicional ? 'a-mais' : 'o-mes')

/** Como a fatura guarda a resposta; sem uma, nada se guarda. */
export const respostaDoQueCobra = (resposta: OQueCobra | '' | undefined): Resposta => ({
  ...(resposta === 'a-mais' && { adicional: true }),
  ...(resposta === 'o-mes' && { cobraOMes: true }),
})

/** A fatura que o sistema fez, ou que veio de outro, já se sabe o que cobra. */
const digitada = ({ origem, medicaoId, importacao }: Fatura) => origem !== 'recorrencia' && !medicaoId && !importacao

/** Ligada ao contrato por alguém, o que ela cobra é o que essa pessoa disse, e pode ser engano. */
export const podeMudarOQueCobra = (fatura: Fatura): boolean =>
  !!fatura.contratoId && (!!fatura.adicional || !!fatura.cobraOMes || digitada(fatura))

/** O que se cobra pelo mês: o que se mediu, ou o valor do contrato. */
export function valorACobrarNoMes(contrato: Contrato, competencia: Mes, medicoes: readonly Medicao[] = []): number {
  const medicao = medicoes.find(uma => uma.contratoId === contrato.id && uma.competencia.slice(0, 7) === competencia)
  if (medicao) return (medicao.valores ?? coberturaDosPostos(medicao)).brutoCentavos
  return valorDoMesDoContrato(contratoNoMes(contrato, competencia), competencia).valorCentavos
}

/** Um extra ligado ao contrato passaria pela fatura do mês, que nunca mais se cobraria: só quem o fez sabe o que é. */
export function duvidaDoQueCobra(fatura: Fatura, valorDoMesCentavos: number): string | null {
  const bruto = brutoDaFatura(fatura)
  if (fatura.adicional || fatura.cobraOMes || !digitada(fatura) || bruto * 2 >= valorDoMesCentavos) return null
  return `${formatarCentavos(bruto)} é muito menos do que os ${formatarCentavos(valorDoMesCentavos)} do mês: diga se é a fatura do mês ou uma cobrança a mais.`
}
