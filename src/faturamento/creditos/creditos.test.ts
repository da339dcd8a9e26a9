/*
 * Follows a withheld credit from forecast to expiry, offset and undo. Most tests derive credits
 * from in-memory invoices, passing a fixed day as today, and start from one base invoice of
 * 1,000,000 cents with just the relevant fields overridden. The last test stores invoices on the
 * test server, to see what a batch and an undo do when the stored invoice has changed since the
 * screen read it.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import type { Fatura } from '../tipos'
import { compensarCreditos, desfazerCompensacao } from './compensar'
import { creditosDeRetencao } from './creditosDeRetencao'
import { csvDosCreditos } from './csvDosCreditos'
import { patchDaCompensacao, patchDaCompensacaoDesfeita } from './marcaDeCompensado'
import { creditosDoInssPorEmpresaEMes, resumoDosCreditos } from './resumoDosCreditos'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')

/**
 * On 1,000,000 cents this gives 110,000 of INSS and 56,500 of PCC plus IRRF, leaving 833,500 for
 * the client to pay. The totals expected further down rest on these figures.
 */
const retencoes = retencoesDoContrato(1_000_000, { retencoes: { inssRetido: true, pccRetido: true, irrfRetido: true } })
  .gravadas!
/**
 * The overrides are spread last, so an explicit undefined also counts: passing dataEmissao as
 * undefined erases the emission date.
 */
const fatura = (campos: Partial<Fatura> = {}): Fatura => ({
  id: 'f',
  status: 'Emitida',
  clienteId: 'c',
  competencia: '2026-02',
  dataEmissao: '2026-03-15',
  valorCentavos: 1_000_000,
  retencoes,
  ...campos,
})
/**
 * The payment day comes before both the emission and the 2026-04-20 deadline, so the expected
 * retidoEm reveals which date the credit was born from.
 */
const PAGA = { status: 'Paga', dataPagamento: '2026-02-10' } as const
const COMPENSADAS = { ...retencoes, creditoCompensadoEm: '2026-05-02' }

// The rows sit on the edges. The credit exists on 2026-04-20 but not the day before. A deadline on
// Saturday, 20 June 2026, moves to the 22nd. The expiry warning starts at 360 days, so 2030-04-24
// (361 days left) has none and 2030-04-25 has it. The last valid day is 2031-04-20, and a credit
// born on 29 February 2024 lasts through 2029-03-01.
test.each<[hoje: string, Partial<Fatura>, estado: string, retidoEm: string | undefined, trecho: string]>([
  ['2026-04-19', PAGA, 'previsto', undefined, 'o tomador recolhe até 20/04/2026'],
  ['2026-04-20', {}, 'disponivel', '2026-04-20', 'o desconto se presume feito). Disponível para compensar'],
  ['2026-06-21', { dataEmissao: '2026-05-04' }, 'previsto', undefined, 'recolhe até 22/06/2026'],
  ['2030-04-24', PAGA, 'disponivel', '2026-04-20', '20/04/2026). Disponível para compensar'],
  ['2030-04-25', PAGA, 'disponivel', '2026-04-20', 'Prescreve em 12 meses — compense antes.'],
  ['2031-04-20', {}, 'disponivel', '2026-04-20', 'Prescreve em 0 meses'],
  ['2031-04-21', {}, 'vencido', '2026-04-20', 'recolhido pela nota em 20/04/2026, passou dos 5 anos.'],
  ['2026-12-01', { dataEmissao: undefined }, 'previsto', undefined, 'o tomador só retém no pagamento'],
  ['2026-12-01', { ...PAGA, dataEmissao: undefined }, 'disponivel', '2026-02-10', 'Retido em 10/02/2026. Disponível'],
  ['2029-03-01', { ...PAGA, dataEmissao: '', dataPagamento: '2024-02-29' }, 'disponivel', '2024-02-29', 'em 0 meses'],
  ['2029-03-02', { ...PAGA, dataEmissao: '', dataPagamento: '2024-02-29' }, 'vencido', '2024-02-29', 'Prescreveu'],
  ['2040-01-01', { retencoes: COMPENSADAS }, 'compensado', undefined, 'Compensado em 02/05/2026.'],
])('o INSS em %s', (hoje, campos, estado, retidoEm, trecho) => {
  const [credito] = creditosDeRetencao([fatura(campos)], hoje)
  expect([credito?.estado, credito?.retidoEm, credito?.valorCentavos]).toEqual([estado, retidoEm, 110_000])
  expect(credito?.explicacao).toContain(trecho)
})

test('as antecipações nascem no pagamento; a lista vai do mais antigo ao previsto, sem as canceladas', () => {
  const faturas = [fatura({ id: 'aberta' }), fatura({ id: 'paga', ...PAGA }), fatura({ status: 'Cancelada' })]
  // On this day the paid invoice's PCC and IRRF have 346 days left and count as expiring, while
  // both INSS credits, with 415 days, do not.
  const creditos = creditosDeRetencao(faturas, '2030-03-01', { incluirPccIrrf: true })
  expect(creditos.map(um => `${um.faturaId} ${um.tipo ?? 'inss'} ${um.estado}`)).toEqual([
    'paga pcc disponivel',
    'paga irrf disponivel',
    'aberta inss disponivel',
    'paga inss disponivel',
    'aberta pcc previsto',
    'aberta irrf previsto',
  ])
  // Available is 2 × 110,000 + 56,500 = 276,500. The open invoice's forecast is 20,000 rather than
  // 56,500 because its PCC and IRRF are read as the invoice would stand on the given day, not from
  // the stored retention.
  expect(resumoDosCreditos(creditos)).toMatchObject({
    disponivelCentavos: 276_500,
    previstoCentavos: 20_000,
    vencendoCentavos: 56_500,
    maisAntigo: { retidoEm: '2026-02-10' },
  })
})

test('paga com uma glosa, o que se reteve nela também se compensa, em qualquer ordem que se lance a nota de crédito', () => {
  // The 800,000 received plus the 33,500 credit note add up to the 833,500 net, which settles the
  // invoice. There is no dataPagamento, so the day has to come from the receipt.
  const recebimentos = [{ em: '2026-03-10', valorCentavos: 800_000 }]
  const glosada = fatura({ status: 'Paga', recebimentos, notasCredito: [{ id: 'n', valorCentavos: 33_500 } as never] })
  const [pcc] = creditosDeRetencao([glosada], '2026-06-01', { incluirPccIrrf: true }).filter(um => um.tipo === 'pcc')
  expect(pcc).toMatchObject({ estado: 'disponivel', retidoEm: '2026-03-10' })
  const compensada = { ...glosada, retencoes: { ...glosada.retencoes!, creditoCompensadoEm: '2026-05-20' } }
  const [inss] = creditosDeRetencao([compensada], '2026-06-01')
  expect(inss).toMatchObject({ estado: 'compensado', retidoEm: '2026-03-10' })
})

test('o INSS do mês é da empresa da fatura, ou da do contrato, e só das emitidas', () => {
  // Two invoices count, one through its own company and one through its contract, giving 2 ×
  // 110,000. The third is not issued yet and the fourth has no company.
  const faturas = [
    fatura({ empresaId: 'e' }),
    fatura({ contratoId: 'k', ...PAGA }),
    fatura({ empresaId: 'e', status: 'Prevista' }),
    fatura(),
  ]
  const contratos = new Map([['k', { id: 'k', empresaId: 'e' }]])
  expect([...creditosDoInssPorEmpresaEMes(faturas, contratos)]).toEqual([['e|2026-03', 220_000]])
})

test.each<[string, Partial<Fatura>]>([
  ['na retenção da emissão', { retencoes: COMPENSADAS }],
  ['na que o cliente informou', { retencoesInformadas: COMPENSADAS }],
  ['na informada, de uma fatura emitida sem retenção', { retencoes: undefined, retencoesInformadas: COMPENSADAS }],
])('a marca %s se desfaz e se refaz', (_, campos) => {
  // Without PCC and IRRF an invoice gives at most one credit, so the first one is the INSS.
  const estado = (uma: Fatura) => creditosDeRetencao([uma], '2026-06-01')[0]?.estado
  const desfazer = (motivo: string) =>
    patchDaCompensacaoDesfeita(fatura(campos), { hojeISO: '2026-06-01', por: 'Ana', motivo })
  // The reason is measured without its outer spaces: ' erro ' has six characters but just four
  // that count.
  expect(() => desfazer(' erro ')).toThrow('mínimo 5 caracteres')
  const desfeita = fatura({ ...campos, ...desfazer('foi engano') })
  // The redo starts from the undone invoice, so it also has to clear the traces the undo left
  // behind.
  const refeita = { ...desfeita, ...patchDaCompensacao(desfeita, '2026-06-01') }
  expect([fatura(campos), desfeita, refeita].map(estado)).toEqual(['compensado', 'disponivel', 'compensado'])
  expect(refeita.retencoes ?? refeita.retencoesInformadas).not.toHaveProperty('compensacaoDesfeitaMotivo')
})

test('no arquivo, o nome do cliente não abre coluna, linha nem fórmula', () => {
  const [credito] = creditosDeRetencao([fatura()], '2026-06-01')
  // Index 1 skips the header. The semicolon becomes a comma, the line break a space, and the
  // leading equals sign gets an apostrophe; without a numero, the id fills the invoice column.
  expect(csvDosCreditos([{ ...credito!, clienteNome: '=Sol; Mar\nLtda' }]).split('\r\n')[1]).toBe(
    "2026-02;'=Sol, Mar Ltda;f;2026-04-20;1100,00;disponivel;",
  )
})

test('o lote grava o que pode, pula o que não está disponível e devolve o que falhou', async () => {
  const caminho = (id: string) => `orgs/${AMBIENTE_DE_TESTE}/faturas/${id}`
  // Three fates in one batch: 'cancelada' is cancelled on the server after the local copy was
  // made, 'boa' can be written, and 'nova', issued on 2026-06-01, is still a forecast and gets
  // skipped.
  const faturas = [
    fatura({ id: 'cancelada' }),
    fatura({ id: 'boa' }),
    fatura({ id: 'nova', dataEmissao: '2026-06-01' }),
  ]
  for (const { id, ...dados } of faturas) await servidor.banco.gravar(caminho(id), dados)
  await servidor.banco.atualizar(caminho('cancelada'), { status: 'Cancelada' })
  // Pairing by index works because the first two credits share a date and the forecast sorts last,
  // so the credits keep the order of the invoices. Other dates could break the pairing.
  const marcados = creditosDeRetencao(faturas, '2026-06-01').map((um, i) => ({
    ...um,
    fatura: faturas[i]!,
    clienteNome: 'Sol',
  }))
  // The skipped credit is in neither count; restam brings back just the one that failed, so that
  // it can stay selected.
  expect(await compensarCreditos(marcados, '2026-06-01')).toEqual({
    ok: false,
    texto: expect.stringContaining('1 gravado(s); 1 não: Sol 2026-02: '),
    restam: ['cancelada'],
  })
  expect(await servidor.banco.ler(caminho('boa'))).toMatchObject({ retencoes: { creditoCompensadoEm: '2026-06-01' } })

  // Um colega corrige a retenção depois de a tela se abrir.
  const aberta = { ...(await servidor.banco.ler<Fatura>(caminho('boa')))!, id: 'boa' }
  // The copy in aberta still holds the old amount. The undo must keep this 9,900, which it would
  // lose if it wrote back the whole retention from the screen.
  await servidor.banco.atualizar(caminho('boa'), { 'retencoes.creditoInssCentavos': 99_00 })
  await desfazerCompensacao(aberta, { hojeISO: '2026-06-02', por: 'Ana', motivo: 'foi engano' })
  const { retencoes } = (await servidor.banco.ler<Fatura>(caminho('boa')))!
  expect(retencoes).toMatchObject({ creditoInssCentavos: 99_00, compensacaoDesfeitaPor: 'Ana' })
  expect(retencoes).not.toHaveProperty('creditoCompensadoEm')
})
