import { mesBr } from '@/data/calendario/textos'
import { dinheiroDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { dinheiroPeloSinal } from '@/data/papel/celulas'
import { negrito } from '@/data/papel/html'
import { notaDosAvisos } from '@/data/papel/papelFinanceiro'
import {
  daPrimeiraAUltima,
  type RecorteDoRelatorio,
  relatorioDeLista,
  tabelaPorMes,
} from '@/data/papel/relatorioDeLista'
import type { ResumoDoDfc } from '../demonstrativos/resumos/montarDfc'
import { colunasPorFolha, MM_DA_QUANTIA } from './colunasPorFolha'

export function papelDfc(dados: RecorteDoRelatorio & { dfc: ResumoDoDfc }): string {
  const { meses, totais, avisos } = dados.dfc
  const { blocos, orientacao } = colunasPorFolha(meses, MM_DA_QUANTIA)
  const tabela = (daFolha: typeof meses) =>
    tabelaPorMes(daFolha, mesBr, [
      ['(+) Recebido de clientes', mes => dinheiroDoPapel(mes.recebidoCentavos)],
      ['(−) Pagamentos operacionais', mes => dinheiroDoPapel(mes.pagoOperacionalCentavos)],
      [negrito('(=) Geração operacional'), mes => dinheiroPeloSinal(mes.geracaoOperacionalCentavos)],
      ['(−) Investimentos', mes => dinheiroDoPapel(mes.investimentoCentavos)],
      ['(−) Financiamentos (saídas)', mes => dinheiroDoPapel(mes.financiamentoCentavos)],
      [negrito('(=) Variação de caixa'), mes => dinheiroPeloSinal(mes.variacaoCentavos)],
    ])
  const regime = notaDoPapel(
    'Regime de caixa puro: só o que foi pago e recebido DE VERDADE. É o relatório que tem de bater com o extrato do banco.',
  )
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-dfc',
    titulo: 'DFC · Caixa realizado',
    tituloJanela: 'DFC — relatório',
    identificacao: daPrimeiraAUltima(meses.map(({ mes }) => mesBr(mes))),
    orientacao,
    destaques: [
      { rotulo: 'Recebido no período', valor: dinheiroDoPapel(totais.recebidoCentavos) },
      { rotulo: 'Geração operacional', valor: dinheiroDoPapel(totais.geracaoOperacionalCentavos) },
      { rotulo: 'Variação de caixa', valor: dinheiroDoPapel(totais.variacaoCentavos) },
    ],
    corpo: blocos.map(bloco => secaoDoPapel('', tabela(bloco))).join('') + notaDosAvisos(avisos) + regime,
  })
}
