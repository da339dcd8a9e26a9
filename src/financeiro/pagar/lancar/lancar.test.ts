/*
 * Checks the entry of a bill from reading to saving: the typed boleto line, the invoice XML, the
 * fields it fills, the warnings about repeated bills, the operations for instalments and repeating
 * bills, and the destination of the cost. Most tests are tables whose rows change one fact of a
 * valid base case, so a failing row points at one rule. The XML samples, empresaDe, existentes and
 * form are shared by several tests and are not changed by them. They must be declared above the
 * tables that use them, because test.each evaluates its rows while the module loads.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { leitorDaEmpresaQueDeve } from '../../recorrentes/empresaQueDeve'
import { conferirDuplicidade } from './conferirDuplicidade'
import { destinoDoCusto } from './destinoDoCusto'
import { lerLinhaDigitavel } from './lerLinhaDigitavel'
import { lerXmlDaNota } from './lerXmlDaNota'
import { preencherPelaNota } from './preencher'
import {
  contasAProcurar,
  lancamentoEditado,
  lancamentoNovo,
  type Repeticao,
  rascunhoDe,
  SEM_REPETICAO,
} from './rascunho'

/**
 * The three typed fields and the general check digit of a boleto. Each case appends the last 14
 * digits: a four-digit due date factor and ten digits of value in centavos.
 */
const CAMPOS_DO_BOLETO = '00190.50095 40144.816069 06809.350314 3'

// The factor counts days and restarted at 1000 after reaching 9999, so 9999 is 2025-02-21 and 1000
// is 2025-02-22, while 3737 read in 2008 is 2007-12-31. That is why the reader also takes today's
// date. A factor of 0000 gives no due date and a value of zeros gives null, not 0. In the 48-digit
// lines, the check digit closing each block of 12 must be dropped before the value is read:
// 0000000 and 6678 join into 66,78.
test.each([
  [`${CAMPOS_DO_BOLETO} 37370000000100`, '2008-01-01', { vencimentoISO: '2007-12-31', valorCentavos: 100 }],
  [`${CAMPOS_DO_BOLETO} 10000000000000`, '2025-01-01', { vencimentoISO: '2025-02-22', valorCentavos: null }],
  [`${CAMPOS_DO_BOLETO} 99990000000100`, '2026-01-01', { vencimentoISO: '2025-02-21', bancoNome: 'Banco do Brasil' }],
  [`${CAMPOS_DO_BOLETO} 00000000000100`, '2026-01-01', { vencimentoISO: null }],
  ['836200000005 667800481000 180975657313 001589636081', '', { tipo: 'arrecadacao', valorCentavos: 66_78 }],
  ['858900004609 524601791605 607593050865 831483000010', '', { tipo: 'arrecadacao', valorCentavos: 46_052_46 }],
  ['837000000005 000000000000 000000000000 000000000000', '', { ok: true, valorCentavos: null }],
])('%s lida em %s', (linha, hoje, lido) => expect(lerLinhaDigitavel(linha, hoje)).toMatchObject(lido))

// Rows go from the crudest failure to the subtlest. The repeated patterns are all 48 digits long,
// so they pass the length check and fail later: on the first digit, on a check digit, or on the
// third digit, where 5 is no known value indicator. The last row alters one digit of a good field,
// which its own check digit must catch.
test.each([
  ['boleto', 'não veio nenhum número'],
  ['7', 'tem 1 dígito —'],
  ['9'.repeat(48), 'não começa com 8'],
  ['81'.repeat(24), 'dígito verificador'],
  ['815'.repeat(16), 'indicador de valor desconhecido'],
  [`${CAMPOS_DO_BOLETO.replace('40144', '40145')} 37370000000100`, 'dígito verificador'],
])('%s é recusada', (linha, motivo) =>
  expect(lerLinhaDigitavel(linha)).toEqual({ ok: false, motivo: expect.stringContaining(motivo) }),
)

const CHAVE = '3'.repeat(44)
/**
 * Single quotes and spaces around the equals sign are valid XML and must be accepted. The
 * recipient comes before the issuer, so taking the first xNome would name the wrong party. At
 * 23:50-03:00 it is already 1 April in UTC, so the expected 2026-03-31 holds only if the date is
 * kept as written.
 */
const NFE = `<NFe><infNFe Id = 'NFe${CHAVE}'><nNF>77</nNF><dhEmi>2026-03-31T23:50:00-03:00</dhEmi>
  <dest><xNome>Nós</xNome></dest><emit><CNPJ>12ABC34501DE35</CNPJ><xNome>Sá &amp; Filhos</xNome></emit><vNF>1019.90</vNF></infNFe></NFe>`

/**
 * Two traps: dhProc falls on the day after the emission in dhEmi, and vLiq is the net 950.00 while
 * the expected value is the gross 1000.00.
 */
const NACIONAL = `<NFSe><infNFSe Id="NFS1"><nNFSe>15</nNFSe><dhProc>2026-04-01T08:00:00-03:00</dhProc>
  <emit><CNPJ>11222333000181</CNPJ><xNome>Sol Limpeza</xNome></emit><valores><vLiq>950.00</vLiq></valores>
  <DPS><infDPS><dhEmi>2026-03-31T23:50:00-03:00</dhEmi><prest><CNPJ>11222333000181</CNPJ></prest>
  <toma><xNome>Nós</xNome></toma><valores><vServPrest><vServ>1000.00</vServ></vServPrest></valores></infDPS></DPS></infNFSe></NFSe>`

/**
 * The root is NFe, as in a goods invoice, yet it must be read as a service one, and the customer
 * comes before the provider.
 */
const DE_SAO_PAULO = `<NFe><ChaveNFe><NumeroNFe>15</NumeroNFe></ChaveNFe><DataEmissaoNFe>2026-03-31T23:50:00</DataEmissaoNFe>
  <CPFCNPJTomador><CNPJ>99888777000166</CNPJ></CPFCNPJTomador><RazaoSocialTomador>Nós</RazaoSocialTomador>
  <CPFCNPJPrestador><CNPJ>11222333000181</CNPJ></CPFCNPJPrestador><RazaoSocialPrestador>Sol Limpeza</RazaoSocialPrestador>
  <ValorServicos>1000</ValorServicos></NFe>`

const RPS = `<Rps><Numero>15</Numero><DataEmissao>2026-03-31</DataEmissao><ValorServicos>1000.00</ValorServicos>
  <Tomador><Cnpj>99888777000166</Cnpj><RazaoSocial>Nós</RazaoSocial></Tomador>
  <Prestador><CpfCnpj><Cnpj>11222333000181</Cnpj></CpfCnpj><RazaoSocial>Sol Limpeza</RazaoSocial></Prestador></Rps>`

/**
 * The provider's name and CNPJ sit in two different elements and must be joined into one supplier.
 */
const EM_DOIS_LUGARES = `<InfNfse><Numero>15</Numero><DataEmissao>2026-03-31</DataEmissao>
  <PrestadorServico><RazaoSocial>Sol Limpeza</RazaoSocial></PrestadorServico><ValorServicos>1000.00</ValorServicos>
  <Prestador><CpfCnpj><Cnpj>11222333000181</Cnpj></CpfCnpj></Prestador>
  <Tomador><Cnpj>99888777000166</Cnpj><RazaoSocial>Nós</RazaoSocial></Tomador></InfNfse>`

const DE_SERVICO = { NACIONAL, DE_SAO_PAULO, RPS, EM_DOIS_LUGARES }

// All four layouts describe the same invoice, so one expectation serves them. A further layout
// needs just a new key in DE_SERVICO that states these same facts.
test.each(Object.entries(DE_SERVICO))('a nota de serviço %s diz quem a emitiu', (_, xml) =>
  expect(lerXmlDaNota(xml)).toMatchObject({
    tipo: 'nfse',
    fornecedorNome: 'Sol Limpeza',
    fornecedorCnpj: '11222333000181',
    valorCentavos: 1000_00,
    dataEmissaoISO: '2026-03-31',
    numero: '15',
  }),
)

// Namespace prefixes are ignored, and NumeroLote must not pass for Numero. A vNF inside a comment
// or inside a CDATA name is not a tag: 480.00 is read, not 48000.00. A CDATA section that holds a
// whole XML document is opened, however. When just the customer is named, fornecedorNome stays
// null instead of borrowing that name. Rows with motivo must be refused for that specific reason.
test.each([
  [NFE, { fornecedorNome: 'Sá & Filhos', valorCentavos: 1019_90, dataEmissaoISO: '2026-03-31', chave: CHAVE }],
  [
    '<n:NumeroLote>1</n:NumeroLote><n:Numero>9</n:Numero><n:ValorServicos>80</n:ValorServicos>',
    { tipo: 'nfse', numero: '9', valorCentavos: 80_00, fornecedorNome: null },
  ],
  // O que não se assina não muda a nota, e o que é só texto também não.
  ['<emit></emit><!-- <vNF>48000.00</vNF> --><vNF>480.00</vNF>', { valorCentavos: 480_00 }],
  [
    '<emit><xNome><![CDATA[A & B <vNF>48000.00</vNF>]]></xNome></emit><vNF><![CDATA[480.00]]></vNF>',
    { valorCentavos: 480_00, fornecedorNome: 'A & B <vNF>48000.00</vNF>' },
  ],
  [
    '<Resposta><Xml><![CDATA[<?xml version="1.0"?><ValorServicos>80</ValorServicos><Prestador><RazaoSocial>A &amp; B</RazaoSocial></Prestador>]]></Xml></Resposta>',
    { valorCentavos: 80_00, fornecedorNome: 'A & B' },
  ],
  ['%PDF', { motivo: expect.stringContaining('não parece um XML') }],
  ['<emit></emit><ValorServicos>1</ValorServicos>', { motivo: expect.stringContaining('(vNF)') }],
  ['<ValorServicos>x</ValorServicos>', { motivo: expect.stringContaining('ilegível') }],
  ['<CTe><infCte><emit><xNome>Frete</xNome></emit></infCte></CTe>', { motivo: expect.stringContaining('é um CT-e') }],
  ['<MDFe><infMDFe><emit></emit></infMDFe></MDFe>', { motivo: expect.stringContaining('é um MDF-e') }],
  [
    '<Rps><ValorServicos>1</ValorServicos><Tomador><RazaoSocial>Nós</RazaoSocial></Tomador></Rps>',
    { fornecedorNome: null },
  ],
  ['<protNFe/>', { motivo: expect.stringContaining('não reconheci') }],
])('XML %#', (xml, lido) => expect(lerXmlDaNota(xml)).toMatchObject(lido))

// About a million characters of openers that are never closed, for example 250,000 times "<!--". A
// reader that searched to the end of the text again for each opener would take quadratic time and
// miss the one-second limit.
test.each(['<Tomador>', '<!--', '<![CDATA['])('um XML de %s sem fim lê-se depressa', nada => {
  const antes = performance.now()
  lerXmlDaNota(`<ValorServicos>1</ValorServicos>${nada.repeat(1_000_000 / nada.length)}`)
  expect(performance.now() - antes).toBeLessThan(1_000)
})

// The registered CNPJ has punctuation and the XML one has none, so they must be compared without
// it. The registered name replaces the one on the invoice. With no match, fornecedorId is an empty
// string rather than absent, which is what clears an earlier choice in the form.
test('a nota acha o fornecedor pelo CNPJ, com letras, e solta o que estava escolhido se não o acha', () => {
  const cadastro = [{ id: 'f1', nome: 'Sá Ltda', cnpj: '12.ABC.345/01DE-35' }]
  expect(preencherPelaNota(NFE, cadastro).campos).toMatchObject({ fornecedorId: 'f1', fornecedorNome: 'Sá Ltda' })
  expect(preencherPelaNota(NFE, []).campos).toMatchObject({ fornecedorId: '', referencia: '77' })
})

// With February closed, March is still open and the invoice keeps its own date. With April closed
// too, it moves to the first day of the next open month, 2026-05-01, and the note says so.
test.each([
  ['2026-02', '2026-03-31', /anexar o PDF \(DANFE\) ou a foto da nota abaixo: o XML só preenche os campos\.$/],
  ['2026-04', '2026-05-01', /A nota é de 03\/2026, que já fechou: conta em 05\/2026\.$/],
])('a nota de 31/03, com tudo fechado até %s, conta em %s', (fechadoAte, dataCompetencia, texto) =>
  expect(preencherPelaNota(NFE, [], fechadoAte)).toMatchObject({
    campos: { dataCompetencia },
    nota: { texto: expect.stringMatching(texto) },
  }),
)

const SEM_DIZER = /só preenche os campos\.$/

// The note mentions a withholding just when the net value is present, above zero and below the
// gross: 80,00 less 75,20 leaves 4,80. The \s in the patterns matches the non-breaking space that
// currency formatting puts after R$.
test.each([
  [NACIONAL, /\. O valor líquido da nota é R\$\s950,00: os outros R\$\s50,00 são impostos retidos ou descontos, e não/],
  [
    '<ValorServicos>80</ValorServicos><ValorLiquidoNfse>75.2</ValorLiquidoNfse>',
    /é R\$\s75,20: os outros R\$\s4,80 são/,
  ],
  ['<ValorServicos>80</ValorServicos><ValorLiquidoNfse>0.00</ValorLiquidoNfse>', SEM_DIZER],
  ['<ValorServicos>80</ValorServicos><ValorLiquidoNfse>80.00</ValorLiquidoNfse>', SEM_DIZER],
  [DE_SAO_PAULO, SEM_DIZER],
])('o que a nota retém diz-se a quem a lança: %#', (xml, texto) =>
  expect(preencherPelaNota(xml, []).nota?.texto).toMatch(texto),
)

const parte = (centavos: number, postoId = 'p') => ({ categoriaId: 'c', postoId, centroCustoId: null, centavos })

/**
 * Contract 'mudou' belongs to e2 now but belonged to e1 up to this date, so a bill due on
 * 2027-01-10 must still count as e1's.
 */
const ATE_JANEIRO = { campo: 'empresaId', ate: '2027-01-31', valor: 'e1' }
const empresaDe = leitorDaEmpresaQueDeve({
  postos: ['e1', 'e2', 'mudou'].map(id => ({ id: `posto-${id}`, contratoId: id })),
  contratos: [
    { id: 'e1', empresaId: 'e1' },
    { id: 'e2', empresaId: 'e2' },
    { id: 'mudou', empresaId: 'e2', ...{ anteriores: [ATE_JANEIRO] } },
  ],
  clientes: [],
  empresas: [],
})

/**
 * The three bills that are not cancelled are worth 100, 90 and 110, which gives a median of 100,00
 * and just reaches the minimum of three for a typical value. The cancelled one must never be
 * matched.
 */
const ANTIGA = { fornecedorNome: 'Luz', valorCentavos: 100_00, dataVencimento: '2026-01-10', referencia: '123' }
const existentes: Despesa[] = [
  { ...ANTIGA, id: 'a', status: 'Pago' },
  { ...ANTIGA, id: 'b', status: 'Pendente', referencia: '2', valorCentavos: 90_00 },
  { ...ANTIGA, id: 'c', status: 'Pendente', referencia: '3', valorCentavos: 110_00 },
  { ...ANTIGA, id: 'd', status: 'Cancelada', referencia: '4' },
]

// The default of 95,00 equals no stored value, so each row triggers by its own fields alone. A
// value of 1000,00 is 10 times the median and passes the threshold of 3 times. Reference 4 exists
// just on the cancelled bill, and a value of zero skips the checks. No warnings join into an empty
// string, which is what /^$/ accepts.
test.each([
  [{ referencia: 'NF-e 000.123' }, /MESMA referência nº 123 .*, JÁ PAGO/],
  [{ valorCentavos: 90_00, dataVencimento: '2026-01-10' }, /MESMO valor/],
  [{ valorCentavos: 1000_00 }, /10× acima do típico .* em 3 lançamentos/],
  [{ referencia: '4' }, /^$/],
  [{ referencia: '123', valorCentavos: 0 }, /^$/],
  [{ referencia: '123', fornecedorNome: 'Água' }, /^$/],
])('lançar %j', (campos, aviso) => {
  const nova = { fornecedorNome: ' LUZ', valorCentavos: 95_00, ...campos }
  expect(
    conferirDuplicidade({ nova, existentes, empresaDe })
      .map(({ texto }) => texto)
      .join(),
  ).toMatch(aviso)
})

// With no supplier on either side, the description identifies who is paid, ignoring upper and
// lower case.
test.each([
  ['o mesmo nome', 'aluguel da sede', 1],
  ['outro nome', 'Condomínio', 0],
])('sem fornecedor em nenhuma, a conta igual acha-se pela descrição: %s', (_, descricao, avisos) => {
  const aluguel = { descricao: 'Aluguel da Sede', valorCentavos: 4_000_00, dataVencimento: '2026-05-10' }
  const existentes: Despesa[] = [{ id: 'a', status: 'Pendente', ...aluguel }]
  expect(conferirDuplicidade({ nova: { ...aluguel, descricao }, existentes, empresaDe })).toHaveLength(avisos)
})

// Due on the 14th and debited on the 10th is 4 days apart, within the limit of 5; the 20th is 10
// days away. The value must match to the centavo. A debit that already names its supplier, or that
// did not come from a statement line, is left out.
test.each<[string, object, object, boolean]>([
  ['quatro dias depois do débito', {}, {}, true],
  ['que o débito não pode ser', { dataVencimento: '2026-05-20' }, {}, false],
  ['de outro valor', { valorCentavos: 512_35 }, {}, false],
  ['com o fornecedor já dito na outra', {}, { fornecedorNome: 'Água' }, false],
  ['que alguém lançou à mão', {}, { criadoPelaLinha: undefined }, false],
])('a conta que chega depois do débito automático: %s', (_, nova, campos, avisa) => {
  const debito: Despesa = {
    id: 'd',
    descricao: 'DEB AUT ENERGIA',
    status: 'Pago',
    valorCentavos: 512_34,
    dataPagamento: '2026-05-10',
    criadoPelaLinha: 'F1',
    ...campos,
  }
  const lancada = { fornecedorNome: 'Luz', valorCentavos: 512_34, dataVencimento: '2026-05-14', ...nova }
  const [aviso] = conferirDuplicidade({ nova: lancada, existentes: [debito], empresaDe })
  if (!avisa) return expect(aviso).toBeUndefined()
  expect(aviso?.texto).toMatch(
    /^O banco já debitou R\$\s512,34 em 10\/05\/2026 \(DEB AUT ENERGIA\), e a despesa existe/,
  )
})

// The two due dates differ, so the same-boleto rule stays silent and the match rests on value,
// person and expense date. Exactly one of the two must have origemCampo.
test('o gasto de alguém, pedido no aplicativo e lançado à mão, diz-se a quem vem depois, seja quem for', () => {
  const gasto = { fornecedorNome: 'Beto', valorCentavos: 180_00, dataCompetencia: '2027-01-10' }
  const daRua = {
    ...gasto,
    dataVencimento: '2027-01-20',
    origemCampo: { despesaCampoId: 'g', porNome: 'Beto', em: '' },
  }
  const aMao = { ...gasto, dataVencimento: '2027-01-12' }
  const avisos = (nova: typeof aMao, outra: typeof aMao, editandoId?: string) =>
    conferirDuplicidade({ nova, existentes: [{ ...outra, id: 'a', status: 'Pendente' }], empresaDe, editandoId }).map(
      ({ texto }) => texto.replaceAll('\u00a0', ' '),
    )
  const fim = 'Se é o mesmo gasto, seria reembolsado duas vezes.'
  expect(avisos(daRua, aMao)).toEqual([`Já há uma conta de R$ 180,00 a Beto (vence em 12/01/2027). ${fim}`])
  expect(avisos(aMao, daRua)).toEqual([`Já há uma despesa de campo de R$ 180,00 a Beto (vence em 20/01/2027). ${fim}`])
  // Dois tanques iguais, o do mês seguinte, o de outra pessoa, e a conta que já existe e só se corrige.
  expect([
    avisos(daRua, daRua),
    avisos({ ...aMao, dataCompetencia: '2027-02-10' }, daRua),
    avisos({ ...aMao, fornecedorNome: 'Bia' }, daRua),
    avisos(aMao, daRua, 'outra'),
  ]).toEqual([[], [], [], []])
})

// The Pix of the 11th is 17 days before the due date, too far for the 5-day debit rule. It is
// caught because it follows the expense within 20 days and its description contains the person's
// name. The last row fails because a payment on the 8th comes before the expense.
test.each([
  ['PIX ENVIADO BETO RAMOS', '2027-01-11', 'debitada'],
  ['PIX ENVIADO BIA LIMA', '2027-01-11', ''],
  ['PIX ENVIADO BETO RAMOS', '2027-01-08', ''],
])('o reembolso aprovado em 28/01 de um gasto de 10/01, e o extrato com "%s" em %s: %s', (descricao, dia, tipo) => {
  const nova = {
    ...{ fornecedorNome: 'Beto', valorCentavos: 180_00, dataCompetencia: '2027-01-10', dataVencimento: '2027-01-28' },
    origemCampo: { despesaCampoId: 'g', porNome: 'Beto', em: '' },
  }
  const doExtrato: Despesa = {
    ...{ id: 'x', status: 'Pago', valorCentavos: 180_00, descricao, criadoPelaLinha: '1', dataPagamento: dia },
    dataCompetencia: dia,
  }
  const avisos = conferirDuplicidade({ nova, existentes: [doExtrato], empresaDe })
  expect(avisos.map(um => um.tipo).join()).toBe(tipo)
})

test('quem gasta o mesmo todas as semanas não ouve sempre da mesma conta, nem da que se lança sozinha', () => {
  const conta = (dia: string, mais: Partial<Despesa> = {}): Despesa => ({
    id: dia,
    status: 'Pendente',
    fornecedorNome: 'Beto',
    valorCentavos: 50_00,
    dataCompetencia: `2027-01-${dia}`,
    dataVencimento: '2027-02-05',
    ...mais,
  })
  const pedida = (dia: string) => conta(dia, { origemCampo: { despesaCampoId: dia, porNome: 'Beto', em: '' } })
  const tipos = (nova: Despesa, ...existentes: Despesa[]) =>
    conferirDuplicidade({ nova, existentes, empresaDe }).map(({ tipo }) => tipo)
  const aMao = conta('11', { referencia: '77' })
  // Both stored bills are within 20 days, and having more than one narrows the window to 6. The
  // request of the 3rd is 7 days away and drops out, which leaves the manual bill, 1 day away.
  expect(tipos(pedida('10'), pedida('03'), aMao)).toEqual(['reembolso'])
  // All three candidates fall within 20 days, but the nearest is 7 days away, so the narrower
  // window leaves none.
  expect(tipos(pedida('18'), pedida('03'), pedida('10'), aMao)).toEqual([])
  expect(tipos(pedida('10'), conta('10', { contaFixaId: 'ajuda' }))).toEqual([])
  // A mesma nota diz-se antes de tudo.
  const deAntes = conta('11', { referencia: '77', dataCompetencia: '2026-03-11' })
  // A reimbursement match with the request of the 10th exists as well, but a duplicate takes its
  // place, so a single warning appears.
  expect(tipos(aMao, pedida('10'), deAntes)).toEqual(['duplicata'])
})

test.each<[string, object, object, boolean]>([
  ['da entrega, com o frete', {}, {}, true],
  ['da entrega, mas de muito mais', { valorCentavos: 7_600_00 }, {}, false],
  ['da entrega, que já tem a sua nota', {}, { referencia: '9' }, false],
  ['da entrega, já paga', {}, { status: 'Pago' }, false],
  ['da estimativa do mesmo mês', { valorCentavos: 9_000_00 }, { id: 'fixa' }, true],
  ['da estimativa de outro mês', { dataVencimento: '2027-03-20' }, { id: 'fixa' }, false],
  ['da conta fixa que não é estimada', {}, { id: 'fixa', observacao: '' }, false],
])('a nota que chega depois da conta dela: %s', (_, nova, campos, avisa) => {
  const conta: Despesa = {
    id: 'compra_p_0',
    status: 'Pendente',
    fornecedorNome: 'Calçados Sul',
    valorCentavos: 6_000_00,
    dataVencimento: '2027-02-09',
    contaFixaId: 'f',
    competenciaFixa: '2027-02',
    observacao: 'VALOR ESTIMADO — confira o boleto.',
    ...campos,
  }
  const lancada = { fornecedorNome: 'Calçados Sul', referencia: '4471', valorCentavos: 6_180_00 }
  const avisos = conferirDuplicidade({
    nova: { ...lancada, dataVencimento: '2027-02-20', ...nova },
    existentes: [conta],
    empresaDe,
  })
  const texto =
    'Já há uma conta de R$ 6.000,00 a Calçados Sul, sem o número da nota (vence em 09/02/2027). Se é esta, complete aquela em vez de lançar outra.'
  expect(avisos.map(aviso => aviso.texto.replaceAll('\u00a0', ' '))).toEqual(avisa ? [texto] : [])
})

// The fixed bill moved to Monday the 11th while the boleto keeps Sunday the 10th, so the
// same-boleto rule misses it. The match comes from competenciaFixa, the month of the new due date,
// and an equal value. Being paid does not silence it, but belonging to another company does.
test.each<[string, object, object, string]>([
  ['no mesmo mês', {}, {}, 'vence em 11/01/2027'],
  ['já paga', {}, { status: 'Pago', dataPagamento: '2027-01-08' }, 'JÁ PAGA em 08/01/2027'],
  ['de outro mês', { dataVencimento: '2027-02-10' }, {}, ''],
  ['e a nova é de outro valor', { valorCentavos: 80_00 }, {}, ''],
  ['de outra empresa', { postoId: 'posto-e1' }, { empresaId: 'e2' }, ''],
])('o boleto de domingo, e a conta fixa que venceria na segunda: %s', (_, campos, daConta, quando) => {
  const aluguel = { fornecedorNome: 'Imóveis Sul', valorCentavos: 3_000_00 }
  const fixa: Despesa = {
    ...aluguel,
    id: 'fixa_m_2027-01',
    status: 'Pendente',
    dataVencimento: '2027-01-11',
    contaFixaId: 'm',
    competenciaFixa: '2027-01',
    ...daConta,
  }
  const nova = { ...aluguel, dataVencimento: '2027-01-10', ...campos }
  const [aviso] = conferirDuplicidade({ nova, existentes: [fixa], empresaDe })
  expect(aviso?.texto ?? '').toMatch(quando ? new RegExp(`^Já há uma conta .*${quando}.* complete aquela`) : /^$/)
})

// No bill is stored, so a warning can come just from the model. It is not marked as estimated, so
// the value must be equal. When empresaId is empty, the company is worked out from the posto's
// contract on the bill's date.
test.each<[string, object, boolean]>([
  ['do mesmo valor', {}, true],
  ['de outro valor', { valorCentavos: 80_00 }, false],
  ['de outra empresa', { empresaId: 'e2' }, false],
  ['no posto da mesma empresa', { empresaId: '', postoId: 'posto-e1' }, true],
  ['num posto de outra empresa', { empresaId: '', postoId: 'posto-e2' }, false],
  ['num posto que só depois foi de outra', { empresaId: '', postoId: 'posto-mudou' }, true],
  [
    'dividido por postos de duas',
    { empresaId: '', rateio: [parte(1_000_00, 'posto-e1'), parte(2_000_00, 'posto-e2')] },
    true,
  ],
  ['de outro fornecedor', { fornecedorNome: 'Luz' }, false],
])('o boleto que chega antes de a conta fixa se lançar: %s', (_, campos, avisa) => {
  const aluguel = { fornecedorNome: 'Imóveis Sul', valorCentavos: 3_000_00, empresaId: 'e1' }
  const modelo = { ...aluguel, id: 'm', descricao: 'Aluguel', diaVencimento: 10, vigenciaInicio: '2026-01' }
  const nova = { ...aluguel, dataVencimento: '2027-01-10', ...campos }
  const [aviso] = conferirDuplicidade({ nova, existentes: [], modelosPorLancar: [modelo], empresaDe })
  if (!avisa) return expect(aviso).toBeUndefined()
  expect(aviso?.texto).toMatch(/^"Aluguel" se repete, e a conta de 01\/2027 ainda vai ser lançada sozinha/)
})

// Excluding the edited bill by id is not enough: compra_p_1 has the same value and no invoice
// number, and would be suggested if editing did not turn that check off.
test('quem completa a conta de uma entrega com a nota não é mandado completar a da entrega seguinte', () => {
  const daSul = { fornecedorNome: 'Calçados Sul', valorCentavos: 6_000_00, dataVencimento: '2027-02-09' }
  const existentes = ['compra_p_0', 'compra_p_1'].map((id): Despesa => ({ ...daSul, id, status: 'Pendente' }))
  const nova = { ...daSul, referencia: '4471', dataVencimento: '2027-02-20' }
  expect(conferirDuplicidade({ nova, existentes, empresaDe, editandoId: 'compra_p_0' })).toEqual([])
})

const form = rascunhoDe({ descricao: 'Rádios', valorCentavos: 100_00, dataVencimento: '2026-01-31' })

// The centavo left over from 100,00 in three goes to the first instalment, and each share still
// adds up: 13,34 + 13,33 + 13,33 = 40,00. Due dates count from the original day 31, so February's
// 28 does not carry over to March.
test('as parcelas somam a conta, cada uma com a sua divisão, e só a primeira leva o boleto', () => {
  const dividida = { ...form, rateio: [parte(60_00), parte(40_00)], linhaDigitavel: '1' }
  const { operacoes } = lancamentoNovo('x', dividida, { ...SEM_REPETICAO, modo: 'parcelada', parcelas: 3 })
  expect(
    operacoes.map(({ campos: c }) => [
      c.valorCentavos,
      c.rateio?.map(p => p.centavos),
      c.dataVencimento,
      c.linhaDigitavel,
    ]),
  ).toEqual([
    [33_34, [20_00, 13_34], '2026-01-31', '1'],
    [33_33, [20_00, 13_33], '2026-02-28', undefined],
    [33_33, [20_00, 13_33], '2026-03-31', undefined],
  ])
})

// The search covers the whole bill first and then each instalment. The whole 100,00 equals no
// stored instalment, hence the leading undefined.
test('a conta em parcelas, que outra pessoa já lançou sem o número da nota, acha-se parcela a parcela', () => {
  const emTres: Repeticao = { ...SEM_REPETICAO, modo: 'parcelada', parcelas: 3 }
  const existentes = lancamentoNovo('x', form, emTres).operacoes.map(
    ({ id, campos }): Despesa => ({ valorCentavos: 0, ...campos, id, status: 'Pendente' }),
  )
  const avisos = contasAProcurar(form, emTres).map(nova => conferirDuplicidade({ nova, existentes, empresaDe }))
  expect(avisos.map(([aviso]) => aviso?.despesaId)).toEqual([undefined, 'x-1', 'x-2', 'x-3'])
})

test('a conta que se repete é o primeiro mês do modelo; a editada só manda o que mudou', () => {
  const { operacoes, modelo } = lancamentoNovo('m', form, { ...SEM_REPETICAO, modo: 'variavel' })
  expect(operacoes).toMatchObject([{ id: 'fixa_m_2026-01', campos: { contaFixaId: 'm', competenciaFixa: '2026-01' } }])
  expect(modelo).toMatchObject({ diaVencimento: 31, vigenciaInicio: '2026-01', valorEstimado: true })
  expect(() => lancamentoNovo('m', form, { ...SEM_REPETICAO, modo: 'fixo', ate: '2025-12' })).toThrow('é antes do')

  const guardada: Despesa = { ...existentes[1]!, descricao: 'Luz', dataCompetencia: '2026-01-01' }
  // The cleared reference must be sent as an empty string, since leaving it out would look like no
  // change.
  const editada = lancamentoEditado(guardada, { ...rascunhoDe(guardada), referencia: '' })
  expect(editada.operacoes).toEqual([{ op: 'mudar', id: 'b', campos: { referencia: '' } }])
})

test.each([
  [{ postoId: 'com' }, 'contrato'],
  [{ postoId: 'sem' }, 'posto-sem-contrato'],
  [{ postoId: 'outro' }, 'posto-sumido'],
  [{ centroCustoId: 's' }, 'setor'],
  [{}, 'estrutura'],
])('o custo de %j vai para %s', (destino, situacao) => {
  // Both postos carry a contratoId, but just 'com' exists among the contracts.
  const postos = ['com', 'sem'].map(id => ({ id, nome: id, contratoId: id }))
  const cadastros = { postos, clientes: [], contratos: [{ id: 'com' }], centrosCusto: [] }
  expect(destinoDoCusto({ ...destino, ...cadastros }).situacao).toBe(situacao)
})

// Nothing is stored in existentes, so a warning can come just from the payroll entry. A first name
// is enough to match the full name there, and an expense from late December still matches the
// January payroll. Monthly recurring and cancelled entries do not count.
test.each([
  ['pedido no aplicativo, por quem entra só com o primeiro nome', {}, {}, ['reembolso']],
  ['do mês anterior ao da folha', { dataCompetencia: '2026-12-28' }, {}, ['reembolso']],
  ['de outra pessoa', { fornecedorNome: 'Bia' }, {}, []],
  ['que se paga todo mês', {}, { recorrente: true as const }, []],
  ['que se cancelou na folha', {}, { situacao: 'cancelado' as const }, []],
])('o reembolso que a folha já leva: %s', (_, conta, lancado, avisos) => {
  const nova = {
    descricao: 'Táxi',
    valorCentavos: 85_00,
    fornecedorNome: 'Beto',
    dataCompetencia: '2027-01-10',
    ...conta,
  }
  const naFolha = { natureza: 'reembolso', situacao: 'ativo', competencia: '2027-01', valorCentavos: 85_00 }
  const lancadosNaFolha = [{ ...naFolha, funcionarioNome: 'Beto Lima', ...lancado } as LancamentoDaPrevia]
  expect(conferirDuplicidade({ nova, existentes: [], lancadosNaFolha, empresaDe }).map(({ tipo }) => tipo)).toEqual(
    avisos,
  )
})
