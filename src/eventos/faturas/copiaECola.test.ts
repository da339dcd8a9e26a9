/*
 * Checks that the Pix code can be copied in one piece from two PDFs: the event invoice, made by
 * the pdfDeFolhas job, and the contract invoice, printed from HTML by a browser. Both files go
 * through the same text extraction, and the code must come out as one whole line. It runs once
 * with a short recipient and once with a long one, since length is what could make the code wrap.
 */
import { expect, onTestFinished, test } from 'vitest'
import { semScripts } from '@/data/papel/html'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import pdfDeFolhas from '@/data/pdf/servidor/pdfDeFolhas.trabalho'
import { papelDaFaturaParaCliente } from '@/faturamento/papeis/papelDaFaturaParaCliente'
import { abrirNavegador } from '../../../ferramentas/base/navegador'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { pixDaFatura } from './pixDaFatura'
import { folhasDaFatura } from './servidor/folhasDaFatura'

/* Quem paga do próprio telefone não lê o QR que tem na tela: copia o código do arquivo. */

const FATURA = {
  numero: 'EV-2027-000123',
  clienteNome: 'Casa Azul',
  emissor: { nome: 'Alfa Eventos' },
  itens: [],
  subtotalCentavos: 1_234_567_89,
  totalCentavos: 1_234_567_89,
  dataEmissao: '2027-01-04',
  dataVencimento: '2027-01-20',
  status: 'emitida',
} as unknown as FaturaDeEvento

const recebimento = (chave: string, nome: string, cidade: string) =>
  ({ pix: { chave, nome, cidade }, origem: 'conta', recusa: null }) as const
const CURTO = recebimento('11222333000181', 'Alfa – Eventos', 'Rio de Janeiro')
/** A maior chave que o banco aceita, com nome e cidade que também enchem o lugar deles. */
const COMPRIDO = recebimento(
  `${'financeiro.'.repeat(5)}oficial@${'a'.repeat(6)}.example`,
  'OFICINA DE FESTAS E SHOWS',
  'S J DO V DO RIO',
)

/** O texto de um PDF como se copia dele, com as quebras de linha. */
async function copiado(bytes: Uint8Array): Promise<string> {
  // Only the first page is read, so a code pushed to a second page would fail the test.
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  // The copy gives pdf.js a plain Uint8Array of its own: it rejects a Node Buffer and may take
  // over the memory it receives.
  const pdf = await getDocument({ data: new Uint8Array(bytes), verbosity: 0 }).promise
  const { items } = await (await pdf.getPage(1)).getTextContent()
  // Entries without str are structure markers, not text. hasEOL marks the end of a drawn line, so
  // a wrapped code comes out with a break inside it.
  return items.map(item => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('')
}

test.each([
  ['de costume', CURTO],
  ['mais comprido', COMPRIDO],
])('o código Pix %s copia-se inteiro do arquivo da fatura de um evento e da de um contrato', async (_, quem) => {
  const codigo = pixDaFatura(FATURA, quem)!
  const daFatura = folhasDaFatura({ fatura: FATURA, recebimento: quem, comoPagar: '' })
  const doEvento = await pdfDeFolhas.executar(daFatura, { andar() {}, entregar: async () => {} })
  // On an array toContain compares whole elements, so a code that is split, or joined to a label,
  // does not match.
  expect((await copiado(doEvento)).split('\n')).toContain(codigo)

  const navegador = await abrirNavegador()
  // Registered before the assertions, so the browser closes even when one of them fails.
  onTestFinished(() => navegador.close())
  const pagina = await navegador.newPage()
  const papel = papelDaFaturaParaCliente({
    fatura: { numero: '123', dataVencimento: '2027-01-20', dataEmissao: '2027-01-04' },
    clienteNome: 'Casa Azul',
    pagamento: { saldoCentavos: FATURA.totalCentavos, copiaECola: codigo },
    composicao: [{ tipo: 'total', rotulo: 'Total a pagar', valorCentavos: FATURA.totalCentavos }],
    situacao: { rotulo: 'Em aberto', tom: 'neutro' },
    marca: marcaDoPapelFinanceiro({ nome: 'Alfa Eventos' }),
  })
  await pagina.setContent(semScripts(papel))
  // Content wider than the body means something sticks out sideways, which text extraction alone
  // would not reveal.
  const cortado = await pagina.evaluate(() => document.body.scrollWidth > document.body.clientWidth)
  expect(cortado).toBe(false)
  const doContrato = await pagina.pdf({ preferCSSPageSize: true, printBackground: true })
  expect((await copiado(doContrato)).split('\n')).toContain(codigo)
})
