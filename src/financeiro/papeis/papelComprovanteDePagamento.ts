import type { Despesa } from '@/data/lancamentos/despesa'
import {
  dataDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { negrito } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import {
  COR_DO_QUITADO,
  colunasDeValor,
  linhaDeTotal,
  linhaDeValor,
  linhasDosAjustes,
  nomeComApoio,
  rodapeDoPapelFinanceiro,
} from '@/data/papel/papelFinanceiro'
import { paraCentavos } from '@/faturamento/fatura/leitura'
import { jurosEMulta } from '../demonstrativos/dinheiroDosTitulos'
import { valorDaDespesa } from './valorDaDespesa'

const doQueSeTrata = ({ descricao, referencia, dataVencimento, dataCompetencia }: Despesa) =>
  [descricao, referencia && `Doc.: ${referencia}`, `Vencimento ${dataDoPapel(dataVencimento || dataCompetencia)}`]
    .filter(Boolean)
    .join(' · ')

const tabelaDaComposicao = (despesa: Despesa) =>
  tabelaDoPapel(
    colunasDeValor(),
    [
      linhaDeValor('Valor da despesa', paraCentavos(despesa.valorCentavos)),
      ...linhasDosAjustes({
        Juros: jurosEMulta(despesa).juros,
        Multa: jurosEMulta(despesa).multa,
        Desconto: -paraCentavos(despesa.descontoCentavos),
      }),
    ],
    linhaDeTotal('Total pago', valorDaDespesa(despesa)),
  )

export function papelComprovanteDePagamento(dados: {
  despesa: Despesa
  categoriaNome?: string | null
  postoNome?: string | null
  contaApelido?: string | null
  marca: MarcaDoPapel
}): string {
  const { despesa, categoriaNome, postoNome, contaApelido, marca } = dados
  const { fornecedorNome, conciliacao } = despesa
  const dia = dataDoPapel(despesa.dataPagamento)
  const blocos = [
    destaquesDoPapel([
      { rotulo: 'Valor pago', valor: dinheiroDoPapel(valorDaDespesa(despesa)) },
      { rotulo: 'Data do pagamento', valor: dia },
      { rotulo: 'Forma', valor: despesa.formaPagamento || '—' },
    ]),
    secaoDoPapel('Pago a', nomeComApoio(fornecedorNome || '—', doQueSeTrata(despesa))),
    secaoDoPapel('Composição do valor', tabelaDaComposicao(despesa)),
    secaoDoPapel(
      'Classificação',
      `<p>Categoria: ${negrito(categoriaNome || '—')} · Centro de custo: ${negrito(postoNome || 'Estrutura')} · Competência: ${negrito(despesa.dataCompetencia?.slice(0, 7) || '—')}</p>`,
    ),
    contaApelido && notaDoPapel(`Débito na conta ${negrito(contaApelido)}.`),
    conciliacao &&
      notaDoPapel(`Conferido com o extrato do banco em ${dataDoPapel(conciliacao.em)} (conciliação bancária).`, 'ok'),
  ]
  return montarPapel({
    relatorio: 'comprovante-pagamento-despesa',
    marca,
    titulo: 'Comprovante de pagamento',
    identificacao: despesa.referencia || dia,
    selo: { texto: 'Pago', cor: COR_DO_QUITADO },
    corpo: blocos.filter(Boolean).join(''),
    rodape: rodapeDoPapelFinanceiro('Registro interno de pagamento'),
    tituloJanela: `Comprovante — ${fornecedorNome || despesa.descricao || ''}`,
  })
}
