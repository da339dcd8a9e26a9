import { mesmaRubrica, type OpcaoDeLancamento, type OpcoesDaEmpresa } from '@/convencoes/rubricas/rubricasLancaveis'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import type { RubricaDoLancamento } from './tipos'

export const recusaDaRubrica = (
  natureza: string,
  rubrica: RubricaDoLancamento,
  opcoes: readonly OpcaoDeLancamento[],
): string | null =>
  opcoes.some(opcao => opcao.natureza === natureza && mesmaRubrica(opcao.rubrica, rubrica))
    ? null
    : `A rubrica ${rubrica.codRubr} — ${rubrica.nome} não está mais liberada (ou mudou de incidência): confira em Rubricas da empresa.`

type Lancada = Pick<PessoaDaPrevia, 'empresaId'> & {
  func: Pick<PessoaDaPrevia['func'], 'nome'>
  r: Pick<PessoaDaPrevia['r'], 'lancamentos'>
}

/** O lançamento guarda a classe que a rubrica tinha: a folha continuaria a pagá-lo por ela, e o governo contaria outra coisa. */
export const lancadosComOutraIncidencia = (
  pessoas: readonly Lancada[],
  daEmpresa: (empresaId: string) => OpcoesDaEmpresa,
): string[] =>
  pessoas.flatMap(({ func, empresaId, r }) => {
    const { opcoes, paradas } = daEmpresa(empresaId)
    return r.lancamentos.flatMap(({ natureza, rubrica }) => {
      // A que já não se lança à mão continua a ser o que era.
      const liberada =
        rubrica &&
        (opcoes.some(opcao => mesmaRubrica(opcao.rubrica, rubrica)) ||
          paradas.some(parada => mesmaRubrica(parada.rubrica, rubrica)))
      return liberada && recusaDaRubrica(natureza, rubrica, opcoes)
        ? `${func.nome}: "${rubrica.nome}" mudou de incidência. Cancele o lançamento e lance de novo.`
        : []
    })
  })

type ComSalario = Omit<Lancada, 'empresaId'> & Pick<PessoaDaPrevia, 'salarioContratualCentavos'>

/** O percentual vira dinheiro quando se lança: o lançamento que repete não acompanha o salário que muda depois. */
export const percentuaisDeOutroSalario = (pessoas: readonly ComSalario[]): string[] =>
  pessoas.flatMap(({ func, salarioContratualCentavos: salario, r }) =>
    r.lancamentos.flatMap(({ rubrica, pedidoCentavos }) => {
      // Com uma quantidade, o fator é o adicional da hora.
      if (!salario || !rubrica?.fator || rubrica.quantidade) return []
      const deAgora = Math.round((salario * rubrica.fator) / 100)
      return Math.abs(deAgora - pedidoCentavos) > 1
        ? `${func.nome}: "${rubrica.nome}" paga ${formatarCentavos(pedidoCentavos)}, e ${percentualEmTexto(rubrica.fator)} do salário são ${formatarCentavos(deAgora)}`
        : []
    }),
  )
