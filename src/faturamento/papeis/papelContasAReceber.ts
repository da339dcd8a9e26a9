/*
 * Turns a list of invoices into the accounts receivable report: highlights on top, an optional
 * ageing section, then one row per invoice. Open and paid invoices are picked from the same list
 * by two predicates, each with its own way of measuring money. The ageing bands are computed by
 * the caller and are not derived here from the invoices.
 */
import type { Dia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { faturaEmAberto, faturaPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { dataDoPapel, dinheiroDoPapel } from '@/data/papel/blocos'
import { nomeComApoio } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista, secaoDeFaixas } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { paraCentavos } from '../fatura/leitura'
import { lerSituacaoDaFatura } from '../fatura/situacaoDaFatura'
import { saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'
import { valorRecebidoDaFaturaPaga } from './valorRecebido'

interface ContasAReceber extends RecorteDoRelatorio {
  faturas: readonly Fatura[]
  nomeDoCliente: (fatura: Fatura) => string
  aging: readonly { rotulo: string; valorCentavos: number }[]
  hoje?: Dia
}

/**
 * The sum and the count in the supporting text come from the same filtered list, so they describe
 * the same invoices. The valor function decides what is being added: outstanding balance for one
 * highlight, money received for the other.
 */
const destaqueDe = (rotulo: string, faturas: readonly Fatura[], valor: (fatura: Fatura) => number) => ({
  rotulo,
  valor: dinheiroDoPapel(somaDe(faturas, valor)),
  apoio: `${faturas.length} fatura(s)`,
})

const referencia = ({ competencia, descricao }: Fatura) => (competencia ? `Ref. ${competencia}` : descricao || 'Avulsa')

/**
 * A paid invoice shows what was received, any other its full value. The open highlight adds
 * saldoEmAbertoDaFatura instead, so this column need not add up to the highlights.
 */
const valorDaLinha = (fatura: Fatura) =>
  faturaPaga(fatura) ? valorRecebidoDaFaturaPaga(fatura) : paraCentavos(fatura.valorCentavos)

export function papelContasAReceber(dados: ContasAReceber): string {
  // The default day is taken once per call and then shared by every row, so one report judges all
  // statuses against the same date.
  const { faturas, nomeDoCliente, aging, hoje = diaDeHoje() } = dados
  const colunas: ColunaDeRegistros<Fatura>[] = [
    { cabecalho: 'Vencimento', largura: '12%', celula: f => dataDoPapel(f.dataVencimento) },
    { cabecalho: 'Cliente / referência', celula: f => nomeComApoio(nomeDoCliente(f), referencia(f)) },
    { cabecalho: 'Status', alinhamento: 'centro', largura: '12%', celula: f => lerSituacaoDaFatura(f, hoje).rotulo },
    { cabecalho: 'Pagamento', alinhamento: 'direita', largura: '12%', celula: f => dataDoPapel(f.dataPagamento) },
    { cabecalho: 'Valor', alinhamento: 'direita', largura: '14%', celula: f => dinheiroDoPapel(valorDaLinha(f)) },
  ]
  // One band above zero prints all the bands; if none is, the section disappears and the table
  // stands alone.
  const idades = aging.some(({ valorCentavos }) => valorCentavos > 0)
    ? secaoDeFaixas('Aging da carteira em aberto', aging, faixa => dinheiroDoPapel(faixa.valorCentavos))
    : ''
  // The first highlight counts the whole list, including any invoice that neither the open nor the
  // paid filter selects.
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-contas-a-receber',
    titulo: 'Relatório · Contas a Receber',
    tituloJanela: 'Contas a Receber — relatório',
    destaques: [
      { rotulo: 'Faturas', valor: String(faturas.length) },
      destaqueDe('Em aberto', faturas.filter(faturaEmAberto), saldoEmAbertoDaFatura),
      destaqueDe('Recebido', faturas.filter(faturaPaga), valorRecebidoDaFaturaPaga),
    ],
    corpo: idades + tabelaDeRegistros(colunas, faturas, 'Nenhuma fatura neste recorte.'),
    linhas: faturas.length,
  })
}
