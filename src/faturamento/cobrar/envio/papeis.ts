/*
 * Builds the HTML of the two papers a customer receives, the single invoice and the cover of a
 * grouped charge, each paired with the reason it carries no Pix, if there is one. Both pass
 * through quemCobra, which works out the issuer, the receiving data, the Pix and the brand. The
 * cover is first given the shape of an invoice, so that the same path serves it. Turning the HTML
 * into a PDF and sending it are left to the callers.
 */
import type { Cliente } from '@/cadastro/tipos'
import { dataDoPapel, destaquesDoPapel, dinheiroDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { nomeComApoio, rodapeDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { qrDoPixPng } from '@/data/qr/pixQr'
import { rotuloDoDocumento } from '@/data/texto/documento'
import { faturaContestada } from '../../fatura/faturaContestada'
import {
  comSaldoParaCliente,
  EM_ANALISE,
  linhasDaFatura,
  mesAnoDaCompetencia,
  situacaoDaFaturaParaCliente,
} from '../../papeis/faturaParaCliente'
import { comoPagar, papelDaFaturaParaCliente, quemRecebe } from '../../papeis/papelDaFaturaParaCliente'
import { sublinhaDoRecebedor } from '../../papeis/sublinhaDoRecebedor'
import type { Fatura } from '../../tipos'
import { capaComoFatura, numeroDaLinha, SITUACOES_DA_LINHA, situacaoDaCobranca } from '../agrupada/situacaoDaCobranca'
import { type CobrancaAgrupada, ESTADOS_DA_COBRANCA, type FaturasPorId } from '../agrupada/tipos'
import { dadosDeRecebimento, empresaQueEmite, faturaNoDiaPrevisto, pixDoSaldo } from '../recebimento'
import type { CadastrosDaCobranca } from '../useCadastrosDaCobranca'

export interface PapelParaEnvio {
  html: string
  /** Por que saiu sem Pix. */
  semPix: string | null
}

const COR_DA_COBRANCA = '#1e293b'

/**
 * Joins label and number, as in "CNPJ" followed by the digits; without a registered document it
 * gives null.
 */
const documentoDe = (cliente: Cliente | undefined) =>
  cliente?.cnpj ? `${rotuloDoDocumento(cliente.cnpj, cliente.tipoPessoa)} ${cliente.cnpj}` : null

/**
 * The steps depend on each other: the issuer decides the receiving data, which together with the
 * invoice decides the Pix, whose copy-and-paste text becomes the QR image. The result is spread
 * whole into the invoice paper, so its key names matter there.
 */
async function quemCobra(fatura: Fatura, { empresas, contas, erro }: CadastrosDaCobranca) {
  // A failed registry reading stops here, before a paper is made with the wrong issuer or account;
  // the senders catch the error and show its message.
  if (erro) throw new Error(erro)
  const empresa = empresaQueEmite(fatura, empresas)
  const recebimento = dadosDeRecebimento(empresa, contas)
  const pagamento = pixDoSaldo({ fatura, recebimento })
  const marca: MarcaDoPapel = {
    empresa: recebimento.recebedor,
    cor: COR_DA_COBRANCA,
    logoDataUrl: empresa?.logoDataUrl ?? null,
    sublinha: sublinhaDoRecebedor(recebimento),
  }
  return { recebimento, pagamento, marca, qrDataUrl: await qrDoPixPng(pagamento.copiaECola) }
}

export async function papelDaFaturaParaEnvio(gravada: Fatura, cadastros: CadastrosDaCobranca): Promise<PapelParaEnvio> {
  // From here on only this version is used, for the Pix as well as the text, so paper and code
  // can't disagree; gravada is not read again.
  const fatura = faturaNoDiaPrevisto(gravada, cadastros.hoje)
  const cliente = cadastros.clientes.find(({ id }) => id === fatura.clienteId)
  const cobrador = await quemCobra(fatura, cadastros)
  const contas = comSaldoParaCliente(fatura)
  // A withholding whose total is 0 goes in as null, and a customer missing from the registry is
  // printed as "Cliente".
  const html = papelDaFaturaParaCliente({
    ...cobrador,
    fatura,
    clienteNome: cliente?.nome || 'Cliente',
    clienteDocumento: documentoDe(cliente),
    cobrancaAgrupada: fatura.agrupamento?.numero,
    composicao: linhasDaFatura({
      ...contas,
      retencoes: contas.retencoes?.totalRetidoCentavos ? contas.retencoes : null,
    }),
    situacao: situacaoDaFaturaParaCliente(contas, cadastros.hoje),
  })
  // With nothing left to pay the missing Pix is no news, so a zero balance gives null even when
  // pagamento carries a reason.
  return { html, semPix: contas.saldoCentavos ? cobrador.pagamento.motivo : null }
}

/**
 * Five columns, which each row must match: four text cells plus the amount. The total row spans
 * the first four with colspan 4, so adding a column means changing all three places.
 */
const COLUNAS = [
  { cabecalho: 'Fatura' },
  { cabecalho: 'Tomador' },
  { cabecalho: 'Competência' },
  { cabecalho: 'Situação' },
  { cabecalho: 'A pagar', alinhamento: 'direita' },
] as const

export async function papelDaCobrancaParaEnvio(
  cobranca: CobrancaAgrupada,
  faturas: FaturasPorId,
  cadastros: CadastrosDaCobranca,
): Promise<PapelParaEnvio> {
  const { estado, saldoCentavos, linhas } = situacaoDaCobranca(cobranca, faturas, cadastros.hoje)
  // The cover carries the balance just computed, so the Pix charges the same amount that the paper
  // shows as total.
  const capa = capaComoFatura(cobranca, saldoCentavos, faturas)
  const cobrador = await quemCobra(capa, cadastros)
  // Only an active charge can show the under-analysis seal; in other statuses the seal keeps the
  // label of its estado.
  const contestada = cobranca.status === 'ativa' && faturaContestada(capa)
  const clienteDe = (id: string | undefined) => cadastros.clientes.find(cliente => cliente.id === id)
  const pagador = clienteDe(cobranca.pagadorClienteId)
  // The customer is found through the invoice, so a line whose invoice is not in the map has an
  // undefined tomador but still gets its row.
  const celulas = linhas.map(linha => {
    const tomador = clienteDe(faturas.get(linha.faturaId)?.clienteId)?.nome
    const textos = [
      numeroDaLinha(linha),
      tomador,
      mesAnoDaCompetencia(linha.competencia),
      SITUACOES_DA_LINHA[linha.situacao],
    ]
    // Names are free text going into raw HTML, hence the escaping of every text cell.
    return `<tr>${textos.map(texto => `<td>${escaparHtml(texto)}</td>`).join('')}<td class="dir">${dinheiroDoPapel(linha.saldoAgoraCentavos)}</td></tr>`
  })
  const total = dinheiroDoPapel(saldoCentavos)
  // When the balance is zero the payment instructions are left out, though the recipient block
  // remains.
  const html = montarPapel({
    relatorio: 'fatura-cliente',
    marca: cobrador.marca,
    titulo: 'Cobrança agrupada',
    identificacao: `Nº ${cobranca.numero}`,
    selo: { texto: contestada ? EM_ANALISE : ESTADOS_DA_COBRANCA[estado], cor: COR_DA_COBRANCA },
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Total a pagar', valor: total },
        { rotulo: 'Vencimento', valor: dataDoPapel(cobranca.vencimento) },
        { rotulo: 'Faturas', valor: String(linhas.length) },
      ]),
      secaoDoPapel('Pagador', nomeComApoio(pagador?.nome || 'Cliente', documentoDe(pagador))),
      secaoDoPapel(
        'Faturas desta cobrança',
        tabelaDoPapel(
          COLUNAS,
          celulas,
          `<tr><td colspan="4"><b>Total a pagar</b></td><td class="dir"><b>${total}</b></td></tr>`,
        ),
      ),
      saldoCentavos ? comoPagar(cobrador) : '',
      quemRecebe(cobrador.recebimento),
    ].join(''),
    rodape: rodapeDoPapelFinanceiro('Um pagamento quita todas as faturas desta cobrança'),
    tituloJanela: `Cobrança ${cobranca.numero}`,
  })
  return { html, semPix: cobrador.pagamento.motivo }
}
