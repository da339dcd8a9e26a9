import { contaNoMes } from '@/cadastro/situacaoDaPessoa'
import { emLista } from '@/data/texto/basico'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { percentuaisDeOutroSalario } from '../../lancamentos/rubricaLiberada'
import { rotuloDoLancamento, textoDaQuantia } from '../../lancamentos/textos'
import { lancamentosNoTermo } from '../../rescisao/verbasDoMes'
import { type Conferencias, comONome } from './conferencia'

/** Os que um termo confirmado da pessoa já paga ou desconta. */
export const lancadosNoTermo = ({ rescisoes }: ContextoDaFolha, funcionarioId: string): string[] =>
  (rescisoes.get(funcionarioId) ?? []).flatMap(lancamentosNoTermo)

/** Os que nem a folha nem um termo pagam ou descontam, de quem sai neste mês ou já tinha saído. */
function porAcertarNaSaida(contexto: ContextoDaFolha, saidas: readonly PessoaDaPrevia[]): string[] {
  const { competencia, funcionarios, hoje, lancamentos } = contexto
  // Quem saiu antes do mês nem aparece na folha dele: o que já se tinha lançado ficaria por pagar, e ninguém veria.
  const jaTinhamSaido = funcionarios.flatMap(func => {
    const doMes = lancamentos.get(func.id)
    if (!doMes || contaNoMes(func, competencia, hoje)) return []
    return { func, seus: doMes.filter(um => um.situacao === 'ativo' && um.competencia === competencia) }
  })
  // Diz-se o que se lançou, e não o que dele caberia no líquido de um mês que não se paga.
  const deQuemSai = saidas.map(({ func, r }) => ({
    func,
    seus: r.lancamentos
      // O que conta como salário está no saldo dele, que o termo paga.
      .filter(({ contaComoSalario }) => !contaComoSalario)
      .map(lancado => ({ ...lancado, valorCentavos: lancado.pedidoCentavos })),
  }))
  return [...deQuemSai, ...jaTinhamSaido].flatMap(({ func, seus }) => {
    const noTermo = lancadosNoTermo(contexto, func.id)
    const quais = seus
      .filter(({ id }) => !noTermo.includes(id))
      .map(lancado => `${lancado.descricao || rotuloDoLancamento(lancado)} (${textoDaQuantia(lancado)})`)
    return quais.length ? comONome(func.nome, emLista(quais)) : []
  })
}

/** O que se lançou à mão, e esta folha deixa de fora. */
export const dosLancamentos: Conferencias = (contexto, { saidas }) => [
  {
    nivel: 'ressalva',
    chave: 'lancamento-de-outra-empresa',
    caso: p => p.lancamentosDeOutraEmpresa,
    comQuemSai: true,
    oQue: 'com lançamento que ficou na empresa antiga, fora da conta: abra a pessoa e passe-o para a atual',
  },
  {
    nivel: 'ressalva',
    chave: 'lancamento-de-quem-sai',
    casos: porAcertarNaSaida(contexto, saidas),
    oQue: 'de saída com lançamento que esta folha não paga nem desconta: acerte na rescisão',
  },
]

export const dosPercentuais: Conferencias = (_, { pessoas, saidas }) => [
  {
    nivel: 'ressalva',
    chave: 'percentual-de-outro-salario',
    casos: percentuaisDeOutroSalario([...pessoas, ...saidas]),
    oQue: [
      'lançamento é um percentual do salário de antes: encerre-o e lance de novo',
      'lançamentos são um percentual do salário de antes: encerre-os e lance de novo',
    ],
  },
]
