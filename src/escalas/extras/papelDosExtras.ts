/*
 * Builds the printable HTML of a list of extras: the filters used, the totals, the table and, when
 * an employee is being paid by diária, a legal note at the end. The rules come from extra.ts, so
 * the paper agrees with the payment question on sums and warnings. The whole document is returned
 * as one string.
 */
import { dataDoPapel, destaquesDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, comApoio, linhaDosFiltros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Extra } from '../tipos'
import {
  AVISO_CLT_COMO_DIARIA,
  detalheDaSituacao,
  extrasEmOrdem,
  porConferir,
  situacaoDoExtra,
  somarExtras,
  VINCULOS_DO_EXTRA,
} from './extra'
import { centavosValidos, rotuloDaOrigemDoValorDoExtra } from './valorDoExtra'

/**
 * A missing or unusable amount is spelled out, so it can't be taken for a diária of zero.
 * Otherwise the origin of the price goes under the amount.
 */
function valorNoPapel({ valorCentavos, origemDoValor }: Extra): string {
  const valor = centavosValidos(valorCentavos)
  return valor
    ? comApoio(dinheiroDoPapel(valor), rotuloDaOrigemDoValorDoExtra(origemDoValor))
    : '<i>sem valor na tabela</i>'
}

/**
 * The six fixed widths add up to 82%, which leaves 18% for Situação, the one column without a
 * width. A new column has to take its share from these.
 */
const COLUNAS: ColunaDeRegistros<Extra>[] = [
  { cabecalho: 'Dia', largura: '10%', celula: extra => comApoio(dataDoPapel(extra.data), extra.horario) },
  { cabecalho: 'Pessoa', largura: '20%', celula: extra => comApoio(extra.funcionarioNome || '—') },
  { cabecalho: 'Posto', largura: '18%', celula: extra => comApoio(extra.postoNome || '—') },
  { cabecalho: 'Função', largura: '12%', celula: extra => comApoio(extra.funcao || '—') },
  {
    cabecalho: 'Vínculo',
    largura: '10%',
    // The asterisk refers to the note at the foot of the paper. Any bond other than freelancer is
    // shown as CLT.
    celula: ({ vinculo }) => (vinculo === 'freelancer' ? VINCULOS_DO_EXTRA.freelancer : `${VINCULOS_DO_EXTRA.clt}*`),
  },
  { cabecalho: 'Valor', largura: '12%', alinhamento: 'direita', celula: valorNoPapel },
  {
    cabecalho: 'Situação',
    // The detail and the warning may both be empty, as for an extra still to be paid with nothing
    // to check.
    celula: extra => comApoio(situacaoDoExtra(extra).rotulo, detalheDaSituacao(extra), porConferir(extra)),
  },
]

/**
 * The first figure counts cancelled extras and the other two don't, so they may not add up: three
 * extras with one cancelled, one priced and one unpriced give 3, 1 and 1.
 */
export function destaquesDosExtras(extras: readonly Extra[]) {
  const { centavos, comValor, semValor } = somarExtras(extras)
  return [
    { rotulo: 'Extras na lista', valor: `${extras.length}` },
    { rotulo: 'Total com valor', valor: formatarCentavos(centavos), apoio: `${comValor} extra(s)` },
    { rotulo: 'Sem valor na tabela', valor: `${semValor}` },
  ]
}

/**
 * A cancelled extra pays nobody, so it doesn't bring in the note by itself.
 */
export const temCltComoDiaria = (extras: readonly Extra[]): boolean =>
  extras.some(({ avisoClt, status }) => avisoClt && status !== 'cancelado')

interface Pedido {
  extras: readonly Extra[]
  marca: MarcaDoPapel
  titulo: string
  identificacao: string
  filtros: string
}

/**
 * filtros is taken out because it belongs in the body; the brand, title and identification go on
 * to montarPapel as they came. The CLT text is escaped before the bold tags go around it, since
 * the note receives markup.
 */
export const papelDosExtras = ({ extras, filtros, ...cabecalho }: Pedido): string =>
  montarPapel({
    ...cabecalho,
    relatorio: 'extras-a-pagar',
    orientacao: 'paisagem',
    fonte: 'moderna',
    densidade: 'media',
    corpo: [
      linhaDosFiltros(filtros),
      destaquesDoPapel(destaquesDosExtras(extras)),
      secaoDoPapel('Extras', tabelaDeRegistros(COLUNAS, extrasEmOrdem(extras), 'Nenhum extra nesta lista.')),
      temCltComoDiaria(extras) ? notaDoPapel(`<b>* ${escaparHtml(AVISO_CLT_COMO_DIARIA)}</b>`, 'atencao') : '',
    ].join(''),
  })
