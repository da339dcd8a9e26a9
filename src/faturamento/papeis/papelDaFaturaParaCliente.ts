/*
 * Lays out the invoice a client receives: main figures, client, what is being charged, how the
 * value is made up, how to pay and who receives the money. The caller supplies the composition,
 * status and payment data already worked out. The composition's total row drives the main figure
 * and also decides whether payment instructions appear at all. Sections with nothing to say return
 * an empty string and vanish when the body is joined.
 */
import {
  dataDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { ehImagemEmDados, escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import {
  COR_DO_QUITADO,
  colunasDeValor,
  linhaDeTotal,
  linhaDeValor,
  nomeComApoio,
  rodapeDoPapelFinanceiro,
} from '@/data/papel/papelFinanceiro'
import { letraMiuda } from '@/data/papel/tabelaDeRegistros'
import { formatarCnpj } from '@/data/texto/documento'
import type { Fatura } from '../tipos'
import {
  type LinhaDaComposicao,
  mesAnoDaCompetencia,
  type PrazoParaCliente,
  SEM_PIX_PARA_O_CLIENTE,
  type SituacaoParaCliente,
  vencimentoParaCliente,
} from './faturaParaCliente'

type Texto = string | null
type Identificacao = 'numero' | 'descricao' | 'competencia' | 'dataEmissao'

export interface DadosDaFaturaParaCliente {
  fatura: PrazoParaCliente & { [C in Identificacao]?: Texto } & {
    [C in keyof Pick<Fatura, 'numeroParcela' | 'totalParcelas'>]?: number | null
  }
  clienteNome: string
  clienteDocumento?: Texto
  /** O número da cobrança que reúne esta fatura: o Pix é o dela. */
  cobrancaAgrupada?: Texto
  pagamento?: { saldoCentavos: number; copiaECola?: Texto; motivo?: Texto } | null
  qrDataUrl?: Texto
  recebimento?: { recebedor?: Texto; cnpj?: Texto; endereco?: Texto; logoDataUrl?: Texto } | null
  composicao: readonly LinhaDaComposicao[]
  situacao: SituacaoParaCliente
  segundaVia?: boolean
  marca: MarcaDoPapel
}

/**
 * The Record type demands a colour for each tone, so adding a tone to SituacaoParaCliente fails to
 * compile until it gets one here.
 */
const COR_DO_TOM: Record<SituacaoParaCliente['tom'], string> = {
  ok: COR_DO_QUITADO,
  neutro: '#475569',
  atencao: '#b45309',
  perigo: '#dc2626',
}

/**
 * The instalment is printed only when both numbers are present and non-zero: 2 and 12 give
 * 'Parcela 2/12', while 2 alone gives nothing. A missing month is filtered out the same way,
 * without leaving a stray separator.
 */
function referencia({ descricao, competencia, numeroParcela, totalParcelas }: DadosDaFaturaParaCliente['fatura']) {
  const mes = mesAnoDaCompetencia(competencia)
  const parcela = numeroParcela && totalParcelas && `Parcela ${numeroParcela}/${totalParcelas}`
  return nomeComApoio(
    descricao || 'Serviços prestados',
    [mes && `Competência ${mes}`, parcela].filter(Boolean).join(' · '),
  )
}

function tabelaDaComposicao(composicao: readonly LinhaDaComposicao[]): string {
  const linha = ({ tipo, rotulo, valorCentavos }: LinhaDaComposicao) =>
    (tipo === 'subtotal' ? linhaDeTotal : linhaDeValor)(rotulo, valorCentavos)
  // Splits the rows in two, since tabelaDoPapel takes the total separately from the ordinary rows.
  // Subtotals stay among the ordinary rows in their original order, with the heavier total style.
  const linhas = (doTotal: boolean) => composicao.filter(({ tipo }) => (tipo === 'total') === doTotal).map(linha)
  // Explanations are gathered from all rows and placed after the table, so a note never interrupts
  // the column of amounts.
  const explicacoes = composicao.flatMap(({ explicacao }) => (explicacao ? notaDoPapel(escaparHtml(explicacao)) : []))
  return tabelaDoPapel(colunasDeValor(), linhas(false), linhas(true).join('')) + explicacoes.join('')
}

/**
 * O código copia-se do papel guardado em PDF, e partido em linhas o banco recusa-o: a letra é a que cabe na largura da folha. Sem a
 * medida exata, as letras pequenas encostam-se, e há leitores que perdem os brancos.
 */
const estiloDoCodigo = (codigo: string) =>
  `font-family:monospace;font-size:${Math.min(8, 850 / codigo.length)}pt;text-rendering:geometricPrecision;white-space:nowrap`

/**
 * The order of the checks matters. An invoice inside a grouped charge points to that charge even
 * if it has Pix data of its own, so that the client does not pay twice. Without a copy-and-paste
 * code, a given motivo produces the fixed client wording, and the internal reason itself is not
 * printed; with no motivo nothing appears.
 */
export function comoPagar({ cobrancaAgrupada, pagamento, qrDataUrl }: Partial<DadosDaFaturaParaCliente>): string {
  if (cobrancaAgrupada)
    return notaDoPapel(
      `Esta fatura faz parte da cobrança agrupada <b>${escaparHtml(cobrancaAgrupada)}</b>: pague por ela, uma vez só.`,
      'atencao',
    )
  if (!pagamento?.copiaECola) return pagamento?.motivo ? notaDoPapel(SEM_PIX_PARA_O_CLIENTE) : ''
  // The address goes into src as it is, so ehImagemEmDados must accept it first. When it does not,
  // qr is empty and the sentence below also drops its mention of the QR code.
  const qr = ehImagemEmDados(qrDataUrl)
    ? `<img src="${qrDataUrl}" alt="QR Code do Pix" style="width:36mm;flex:none"/>`
    : ''
  const { saldoCentavos, copiaECola } = pagamento
  // The code is non-empty at this point, so the division in estiloDoCodigo cannot be by zero. A
  // code of 100 characters works out at 8.5pt and is capped at 8; one of 170 characters gets 5pt.
  return secaoDoPapel(
    'Pague com Pix',
    `<div style="break-inside:avoid"><div style="display:flex;gap:5mm;align-items:center;margin-bottom:2mm">${qr}
<p style="margin:0">No aplicativo do seu banco, pague <b>${dinheiroDoPapel(saldoCentavos)}</b> ${qr && 'lendo o QR Code ou '}com o Pix copia e cola:</p></div>
<p style="${estiloDoCodigo(copiaECola)}">${escaparHtml(copiaECola)}</p></div>`,
  )
}

export function quemRecebe(recebimento: DadosDaFaturaParaCliente['recebimento']): string {
  // The recipient's name is the condition for the section: a CNPJ or address without it prints
  // nothing.
  if (!recebimento?.recebedor) return ''
  const { recebedor, cnpj, endereco } = recebimento
  return secaoDoPapel(
    'Quem recebe',
    nomeComApoio(recebedor, cnpj && `CNPJ ${formatarCnpj(cnpj)}`) + letraMiuda(endereco),
  )
}

export function papelDaFaturaParaCliente(dados: DadosDaFaturaParaCliente): string {
  const { fatura, clienteNome, composicao, situacao, marca } = dados
  // Without a total row the balance counts as zero, which also leaves the payment section out. The
  // amount beside the Pix code comes from pagamento.saldoCentavos instead, so the two figures must
  // agree when the data is assembled.
  const total = composicao.find(({ tipo }) => tipo === 'total')
  const saldo = total?.valorCentavos ?? 0
  // The brand's own logo wins and the recipient's logo fills in when there is none. Spreading into
  // a new object leaves the caller's marca unchanged.
  return montarPapel({
    relatorio: 'fatura-cliente',
    marca: { ...marca, logoDataUrl: marca.logoDataUrl || dados.recebimento?.logoDataUrl },
    titulo: dados.segundaVia ? 'Fatura · 2ª via' : 'Fatura',
    identificacao: fatura.numero ? `Nº ${fatura.numero}` : mesAnoDaCompetencia(fatura.competencia),
    selo: { texto: situacao.rotulo, cor: COR_DO_TOM[situacao.tom] },
    corpo: [
      destaquesDoPapel([
        { rotulo: total?.rotulo ?? 'Saldo', valor: dinheiroDoPapel(saldo) },
        { rotulo: 'Vencimento', valor: vencimentoParaCliente(fatura) || '—' },
        { rotulo: 'Emissão', valor: dataDoPapel(fatura.dataEmissao) },
      ]),
      secaoDoPapel('Cliente', nomeComApoio(clienteNome, dados.clienteDocumento)),
      secaoDoPapel('Referente a', referencia(fatura)),
      secaoDoPapel('Composição do valor', tabelaDaComposicao(composicao)),
      saldo > 0 ? comoPagar(dados) : '',
      quemRecebe(dados.recebimento),
    ].join(''),
    rodape: rodapeDoPapelFinanceiro('Esta fatura não substitui a nota fiscal de serviço'),
    tituloJanela: `Fatura ${fatura.numero ? `${fatura.numero} ` : ''}— ${clienteNome}`,
  })
}
