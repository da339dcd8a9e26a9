import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { dataDoPapel, dinheiroDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { linhaDoTotalGeral } from '@/data/papel/celulas'
import { escaparHtml } from '@/data/papel/html'
import { nomeComApoio } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { despesaPaga, valorDaDespesa } from './valorDaDespesa'

export interface DespesasDoRelatorio extends RecorteDoRelatorio {
  despesas: readonly Despesa[]
  nomeDaCategoria: (despesa: Despesa) => string
  /** O nome do centro de custo; vazio quando não há. */
  nomeDoPosto: (despesa: Despesa) => string
}

export const destaqueDasDespesas = (rotulo: string, despesas: readonly Despesa[]) => ({
  rotulo,
  valor: dinheiroDoPapel(somaDe(despesas, valorDaDespesa)),
  apoio: `${despesas.length} lançamento(s)`,
})

function linhaDaDespesa(despesa: Despesa, { nomeDaCategoria, nomeDoPosto }: DespesasDoRelatorio): string {
  const { fornecedorNome, descricao } = despesa
  const textos = [
    dataDoPapel(despesa.dataVencimento || despesa.dataCompetencia),
    fornecedorNome ? nomeComApoio(fornecedorNome, descricao) : nomeComApoio(descricao),
    escaparHtml(nomeDaCategoria(despesa)),
    escaparHtml(nomeDoPosto(despesa)),
  ].map(html => `<td>${html}</td>`)
  return `<tr>${textos.join('')}<td class="cen">${escaparHtml(despesa.status)}</td><td class="dir">${dinheiroDoPapel(valorDaDespesa(despesa))}</td></tr>`
}

export function papelContasAPagar(dados: DespesasDoRelatorio): string {
  const { despesas } = dados
  const abertas = despesas.filter(despesa => !despesaPaga(despesa) && despesa.status !== 'Cancelada')
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-contas-a-pagar',
    titulo: 'Relatório · Contas a Pagar',
    tituloJanela: 'Contas a Pagar — relatório',
    destaques: [
      { rotulo: 'Lançamentos', valor: String(despesas.length) },
      destaqueDasDespesas('Em aberto', abertas),
      destaqueDasDespesas('Pago', despesas.filter(despesaPaga)),
    ],
    corpo: tabelaDoPapel(
      [
        { cabecalho: 'Vencimento', largura: '12%' },
        { cabecalho: 'Fornecedor / descrição' },
        { cabecalho: 'Categoria', largura: '16%' },
        { cabecalho: 'Centro de custo', largura: '16%' },
        { cabecalho: 'Status', alinhamento: 'centro', largura: '10%' },
        { cabecalho: 'Valor', alinhamento: 'direita', largura: '13%' },
      ],
      despesas.map(despesa => linhaDaDespesa(despesa, dados)),
      linhaDoTotalGeral('Total do recorte', 5, somaDe(despesas, valorDaDespesa)),
    ),
    linhas: despesas.length,
  })
}
