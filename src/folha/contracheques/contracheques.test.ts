/*
 * Covers the payslip from the choice of codes to the printed text, running the real modules on
 * small results built by hand. resultadoDeTeste supplies a base month, each case changes only what
 * it needs, and the helpers wrap the result as a document, a closing or a preview row. Amounts are
 * in centavos. The month paid is November 2026, and several cases turn on whether a closing came
 * before or after a change made in December.
 */
import { expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { resultadoDeTeste } from '../calculo/paraTestes'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import type { LancamentoAplicado, ReciboDeFeriasDoMes, ResultadoDaFolha } from '../calculo/tipos'
import { type FolhaFechada, idDaFolhaFechada } from '../folhaFechada'
import { codigosDasVerbas } from './codigosDasVerbas'
import { conferirContracheque } from './conferirContracheque'
import { contrachequeDoMes } from './contrachequeDoMes'
import { contrachequesCongelados } from './contrachequesCongelados'
import { demonstrativoDePagamento } from './demonstrativoDePagamento'
import { contrachequesDaPrevia, dadosDoHolerite } from './holeritesDaPrevia'
import { renderizarContracheques } from './papel/renderizar'

const competencia = '2026-11'
const empresas = [
  { id: 'alfa', nome: 'Alfa', cnpj: '11222333000181' },
  { id: 'beta', nome: 'Beta' },
] as Empresa[]
const ficha = (id: string, nome = id) => ({ id, nome, empresaId: 'alfa', cpf: '12345678909' }) as Funcionario

/**
 * By default the whole requested amount was applied. The id is the natureza itself, so two
 * launches of one natureza in the same result need another id through resto.
 */
const lancado = (natureza: LancamentoAplicado['natureza'], valorCentavos: number, resto = {}): LancamentoAplicado => ({
  id: natureza,
  natureza,
  valorCentavos,
  pedidoCentavos: valorCentavos,
  descricao: null,
  referencia: null,
  ...resto,
})

/**
 * The numbers must close by hand. Proventos: 250240 of salary + 30000 + 2000 + 9000 + 1000 + 10000
 * = 302240, with the 4000 of Sunday overtime already inside the 9000. Salário-família (6500) and
 * reembolso (5000) stay outside, so the paper shows 313740. Descontos: 27897 of INSS + 1500 + 500
 * + 103701 = 133598, which leaves 180142.
 */
const DE_TUDO = resultadoDeTeste({
  periculosidade: 0,
  insalubridade: 30000,
  adicionalNoturno: 2000,
  horasNoturnasDePagamento: 7.5,
  horaExtra: 9000,
  horaExtraDomFer: 4000,
  minutosHoraExtra: 90,
  dsrHoraExtra: 1000,
  proventos: 302240,
  salarioFamilia: 6500,
  salarioFamiliaExplicacao: '1 cota de R$ 65,00 — pago pela empresa',
  descontoVT: 1500,
  vtDiasPagos: 22,
  adiantamentoQuinzenal: 100000,
  descontoDoMesAnterior: 700,
  adiantamentos: 103701,
  descontos: 133598,
  liquido: 180142,
  percentuais: { periculosidade: 0, insalubridade: 20, adiantamentoQuinzenal: 40 },
  descontosRecorrentes: [{ descricao: 'Consignado', referencia: '2/10', valorCentavos: 3000 }],
  lancamentos: [
    lancado('diferencaSalarial', 10000, { referencia: '2026-10' }),
    lancado('reembolso', 5000, { rubrica: { codRubr: '320', ideTabRubr: 'P', nome: 'Auxílio celular' } }),
    lancado('descontoAvulso', 500),
  ],
})

const documentoDe = (r: ResultadoDaFolha, codigos: Record<string, string> = {}) =>
  contrachequeDoMes({
    ficha: ficha('ana'),
    r,
    competencia,
    empresa: { nome: 'Alfa' },
    codigos: new Map(Object.entries(codigos)),
  })

/**
 * Descontos come out negative, so one column tells both the side and the amount.
 */
const linhasDe = (...pedido: Parameters<typeof documentoDe>) =>
  documentoDe(...pedido).verbas.map(v => [v.codigo, v.descricao, v.referencia, v.provento ?? -v.desconto!])

test('cada parte do resultado tem a sua linha, e as linhas dão os totais', () => {
  // The 320 of the reembolso comes from its own rubrica and beats the 999 of the company. The last
  // line is what remains of adiantamentos once the named parts are taken out: 103701 − 100000 −
  // 3000 − 700 = 1.
  expect(linhasDe(DE_TUDO, { salarioBase: '001', reembolso: '999', descontoRecorrente: '700' })).toEqual([
    ['001', 'Salário', '30/30 avos', 250240],
    [null, 'Adicional de insalubridade', '20%', 30000],
    [null, 'Adicional noturno', '7,5 h', 2000],
    [null, 'Horas extras', '1:30 h', 9000],
    [null, 'DSR sobre horas extras', null, 1000],
    [null, 'Diferença salarial', '10/2026', 10000],
    ['320', 'Auxílio celular', null, 5000],
    [null, 'Salário-família', '1 cota de R$ 65,00', 6500],
    [null, 'INSS', null, -27897],
    [null, 'Vale-transporte', '22 dias', -1500],
    [null, 'Desconto avulso', null, -500],
    ['700', 'Consignado', '2/10', -3000],
    [null, 'Adiantamento quinzenal', '40%', -100000],
    [null, 'Desconto do mês anterior', 'não coube', -700],
    [null, 'Adiantamento', null, -1],
  ])
  expect(conferirContracheque(documentoDe(DE_TUDO)).motivos).toEqual([])
})

// The slice picks the overtime lines, which follow salary, insalubridade and night pay. The
// ordinary part is the 9000 less the 4000 of Sundays and holidays.
test('a hora de domingo sai à parte quando a empresa tem rubrica para ela', () =>
  expect(linhasDe(DE_TUDO, { horaExtraDomFer: '062' }).slice(3, 5)).toEqual([
    [null, 'Horas extras (50%)', null, 5000],
    ['062', 'Horas extras em domingo e feriado (100%)', null, 4000],
  ]))

// One centavo of excess is absorbed by the salary line, which goes from 250240 to 250241, and the
// sums close. Two are too many to be rounding: the salary stays as it was and the check reports
// the gap.
test.each([
  [1, 250241, true],
  [2, 250240, false],
])('com %i centavo(s) de sobra nos proventos', (sobra, salario, fecha) => {
  // proventos and liquido rise together, so the líquido sum still holds and only the lines can
  // disagree with their total.
  const documento = documentoDe(resultadoDeTeste({ proventos: 325312 + sobra, liquido: 297415 + sobra }))
  expect([documento.verbas[0]!.provento, conferirContracheque(documento).fecha]).toEqual([salario, fecha])
})

const TROCA = '2026-12-10T12:00:00.000Z'
const rubrica = (codigo: string, verba: string | null, resto: Partial<RubricaDaEmpresa>): RubricaDaEmpresa => ({
  id: codigo,
  codigo,
  tipo: 'rubrica',
  empresaId: 'alfa',
  iniValid: '2026-01',
  dados: { codRubr: codigo, ideTabRubr: 'P', verba },
  ...resto,
})
/**
 * Four candidates for the same verba: 900 belongs to another company, 050 ended in October, 202 is
 * linked from TROCA on, and 101 was linked from June until TROCA. Only the last two can answer for
 * Alfa in November.
 */
const RUBRICAS = [
  rubrica('900', 'salarioBase', { empresaId: 'beta' }),
  rubrica('050', 'salarioBase', { fimValid: '2026-10' }),
  rubrica('202', 'salarioBase', { verbaDesde: TROCA }),
  rubrica('101', null, { periodosDaVerba: [{ verba: 'salarioBase', desde: '2026-06-01T00:00:00.000Z', ate: TROCA }] }),
]

// The third case sits exactly on the boundary: at TROCA the new link already counts and the old
// one no longer does. In the last, May comes before the first link began, so the verba has no code
// at all.
test.each([
  ['aberta', null, '202'],
  ['fechada antes da troca', '2026-12-05T12:00:00.000Z', '101'],
  ['fechada na hora da troca', TROCA, '202'],
  ['fechada antes de qualquer ligação', '2026-05-05T12:00:00.000Z', undefined],
])('o código do salário na folha %s', (_, fechadaEm, codigo) =>
  expect(codigosDasVerbas(RUBRICAS, 'alfa', competencia, fechadaEm).get('salarioBase')).toBe(codigo),
)

/**
 * A null empresaId stands for the closing of all companies together. The default fechadaEm is five
 * days before TROCA, so these payslips must show the old code, 101.
 */
const fechamento = (empresaId: string | null, pessoas: string[], resto = {}) =>
  ({
    id: idDaFolhaFechada(competencia, empresaId),
    competencia,
    empresaId,
    pagamentoEm: '2026-12-07',
    fechadaEm: '2026-12-05T12:00:00.000Z',
    linhas: pessoas.map(id => ({ funcionarioId: id, funcionarioNome: id, postoNome: 'Torre', r: resultadoDeTeste() })),
    ...resto,
  }) as FolhaFechada

/**
 * The ficha already says Supervisor, but the change starts in December; the November payslip must
 * go back to the role in antes.
 */
const PROMOVIDO_DEPOIS: Funcionario['vigenciasContratuais'] = [
  {
    aPartirDe: '2026-12-01',
    motivo: 'promocao',
    em: 'x',
    antes: { cargo: 'Vigilante' },
    muda: { cargo: 'Supervisor' },
  },
]

test('cada pessoa de um mês fechado sai uma vez, e a empresa reaberta fica de fora', () => {
  const reaberto = fechamento('beta', ['caio'], { reabertaEm: TROCA })
  // zeca is in the general closing and in Alfa's, and the company's own closing must win. ana is
  // only in the general one and has no ficha, yet still gets a payslip.
  const { itens, reabertos } = contrachequesCongelados({
    competencia,
    empresas,
    rubricas: RUBRICAS,
    fichas: [{ ...ficha('zeca'), cargo: 'Supervisor', vigenciasContratuais: PROMOVIDO_DEPOIS }],
    fechamentos: [fechamento(null, ['zeca', 'ana']), fechamento('alfa', ['zeca']), reaberto],
  })
  expect(itens.map(({ chave, fechamentoId }) => [chave, fechamentoId])).toEqual([
    ['ana|', '2026-11'],
    ['zeca|alfa', '2026-11__alfa'],
  ])
  // toMatchObject also compares the length of arrays, so the two empty objects demand exactly
  // three lines without saying what is in the others.
  expect(itens[1]!.contracheque).toMatchObject({
    origem: 'congelado',
    pagamento: { data: '2026-12-07' },
    pessoa: { cpf: '***.456.789-**', posto: 'Torre', cargo: 'Vigilante' },
    verbas: [{ codigo: '101' }, {}, {}],
  })
  expect(reabertos).toEqual([reaberto])
})

test('quem foi reaberto sozinho espera que o fechem de novo, também se está no fechamento de todas as empresas', () => {
  const doMes = (fechamentos: FolhaFechada[]) =>
    contrachequesCongelados({ competencia, empresas, rubricas: [], fichas: [], fechamentos })
  // ana is reopened in Alfa's closing but intact in the general one. Taking her from there would
  // bring back the payslip that was reopened, so she must be missing from itens.
  const { itens, pessoasReabertas } = doMes([
    fechamento('alfa', ['ana', 'bia'], { pessoasReabertas: ['ana'] }),
    fechamento(null, ['ana']),
  ])
  expect([itens.map(({ funcionarioId }) => funcionarioId), pessoasReabertas]).toEqual([['bia'], ['ana']])
})

const MES = { competencia, empresas, fechadasDoMes: [fechamento('alfa', ['ana', 'bia', 'caio'])] }
/**
 * agora carries today's calculation for the person, apart from the stored result; the default null
 * means there is nothing to compare with.
 */
const linha = (func: Funcionario, congelada: boolean, r = resultadoDeTeste(), agora: PessoaDaPrevia | null = null) => ({
  func,
  r,
  congelada,
  agora,
  empresaId: 'alfa',
  postoNome: 'Torre',
})

test('só se publica quem está na lista e continua fechado', () => {
  // All three are in the closing, but caio has no row and stays out. bia has a row that isn't
  // frozen, so hers is marked ao_vivo, an origin that origemCongelada doesn't accept.
  const itens = contrachequesDaPrevia(MES, []).itensAPublicar([linha(ficha('ana'), true), linha(ficha('bia'), false)])
  expect(itens.map(({ funcionarioId, documento }) => [funcionarioId, documento.origem])).toEqual([
    ['ana', 'congelado'],
    ['bia', 'ao_vivo'],
  ])
})

test('também o de quem já está noutra empresa, que quem publica não vê, se a pessoa não foi reaberta', () => {
  // caio has no preview row: his ficha goes in the second argument and his amounts can come only
  // from the closing. The masked CPF in the result shows that this ficha was used.
  const deFora = [ficha('caio')]
  const publicados = (pessoasReabertas: string[]) => {
    const fechadasDoMes = [fechamento('alfa', ['ana', 'caio'], { pessoasReabertas })]
    const itens = contrachequesDaPrevia({ ...MES, fechadasDoMes }, []).itensAPublicar(
      [linha(ficha('ana'), true)],
      deFora,
    )
    return itens.map(({ funcionarioId, documento }) => [funcionarioId, documento.pessoa.cpf])
  }
  expect([publicados([]), publicados(['caio'])]).toEqual([
    [
      ['ana', '***.456.789-**'],
      ['caio', '***.456.789-**'],
    ],
    [['ana', '***.456.789-**']],
  ])
})

/**
 * Tags become spaces, so words of neighbouring cells don't stick together. The second replace also
 * turns non-breaking spaces into plain ones, which is why the expected texts can write "R$ 20,00"
 * with an ordinary space.
 */
const emTexto = (html: string) => html.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ')
const textoDoHolerite = (...pedido: Parameters<typeof linha>) =>
  emTexto(demonstrativoDePagamento(dadosDoHolerite(MES, linha(...pedido)), { empresa: 'Grupo', cor: '#123456' }))

test('o mês pago em dois dias diz o que se recebeu em cada um, também na declaração', () => {
  // The líquido is for the whole month, so the second day gets what the first left: 459127 −
  // 451021 = 8106, the R$ 81,06 expected below. Its date comes from pagamentoEm of the closing.
  const r = resultadoDeTeste({ liquido: 4591_27, pagoAntes: [{ em: '2026-12-04', centavos: 4510_21 }] })
  const mes = { ...MES, fechadasDoMes: [fechamento('alfa', ['ana'], { pagamentoEm: '2026-12-30' })] }
  const daAna = linha(ficha('ana'), true, r)
  const documento = contrachequesDaPrevia(mes, []).contrachequeDaPessoa(daAna)
  const holerite = demonstrativoDePagamento(dadosDoHolerite(mes, daAna), { empresa: 'Grupo', cor: '#123456' })
  const partes = 'R$ 4.510,21 em 04/12/2026 e R$ 81,06 em 30/12/2026'
  const [classico, moderno] = ['classico', 'moderno'].map(id => emTexto(renderizarContracheques(id, [documento])))
  expect(classico).toContain(`Data do pagamento ${partes}`)
  expect(classico).toContain(`discriminada neste recibo: ${partes}.`)
  expect(moderno).toContain(`Crédito de ${partes}`)
  expect(emTexto(holerite)).toContain(`conforme discriminado acima: ${partes}.`)
})

test('o holerite explica só o valor que a conta de hoje ainda dá', () => {
  // Today's night pay is 2500 against the 2000 that was paid, so its explanation would describe
  // another amount and must not appear. Overtime is still 9000 in both, so its explanation may.
  const hoje = {
    r: { ...DE_TUDO, adicionalNoturno: 2500 },
    noturno: { explicacao: 'Conta do noturno.', horasDePagamento: 9 },
    extra: { explicacao: 'Conta da extra.', minutosComuns: 60, minutosDomingoFeriado: 30 },
  } as PessoaDaPrevia
  const texto = textoDoHolerite(ficha('ana', '<i>Ana'), true, DE_TUDO, hoje)
  // The name carries a tag on purpose: emTexto would remove it if it were printed raw, so finding
  // &lt;i&gt; proves it was escaped. The order in the pattern also demands both copies, the
  // employee's first.
  expect(texto).toMatch(/1ª via — Colaborador\..*&lt;i&gt;Ana.*2ª via — Empresa\./)
  expect(texto).toMatch(/Adicional noturno R\$ 20,00.*Horas extras 1h30 R\$ 90,00.*Conta da extra\./)
  expect(texto).toContain('Total de proventos R$ 3.137,40 Total de descontos R$ 1.335,98')
  expect(texto).toContain('Alfa — CNPJ 11.222.333/0001-81. Demonstrativo emitido')
  expect(texto).not.toMatch(/Conta do noturno|são uma prévia/)
})

test('as férias do mês são ditas no holerite e no contracheque', () => {
  const recibo = {
    inicio: '2026-11-30',
    fim: '2026-12-29',
    diasNoMes: 1,
    liquidoCentavos: 390000,
  } as ReciboDeFeriasDoMes
  // The holiday takes 1 day of November and leaves 29/30 of salary to pay, which is why avosPagos
  // is 29 in the result below.
  const ferias = { recibos: [recibo], dias: 1, baseInssCentavos: 14458, inssRetidoCentavos: 1084, inssDoMesCentavos: 0 }
  const r = resultadoDeTeste({ avosPagos: 29, ferias })
  expect(textoDoHolerite(ficha('ana'), false, r)).toContain(
    'Férias: 30/11/2026 a 29/12/2026 (1 dia neste mês) — pagas no recibo de férias, à parte (líquido R$ 3.900,00). Este holerite paga 29/30',
  )
  // These messages are compared as stored, without emTexto, so the non-breaking space after R$ has
  // to be written out. The holiday and INSS sentences arrive as one message, not two.
  expect(documentoDe(r).mensagens).toEqual([
    'Férias de 30/11/2026 a 29/12/2026: pagas no recibo de férias, à parte. Este demonstrativo paga 29/30 de salário. A base de INSS e FGTS inclui R$\u00a0144,58 das férias deste mês; o INSS que o recibo já descontou por este mês (R$\u00a010,84) foi abatido.',
  ])
})

test('o mês fechado de novo depois de uma complementar diz que ela já descontou parte do INSS', () => {
  // The underscore separates reais from centavos: 500_00 is R$ 500,00. The same sentence is sought
  // in the holerite and in the contracheque, so the two papers can't drift apart.
  const r = resultadoDeTeste({ jaComplementado: { baseInssCentavos: 500_00, inssCentavos: 60_00 } })
  const dito =
    'As faixas do INSS contam também R$ 500,00 já pagos em folha complementar; o INSS que ela descontou (R$ 60,00) foi abatido.'
  expect(textoDoHolerite(ficha('ana'), true, r)).toContain(dito)
  expect(emTexto(renderizarContracheques('classico', [documentoDe(r)]))).toContain(dito)
})

/**
 * Without recibos, ondeMaisSaiuOInss and the holiday message stay silent, and what is left to test
 * is the base alone.
 */
const COM_FERIAS = { recibos: [], dias: 10, baseInssCentavos: 105174, inssRetidoCentavos: 0, inssDoMesCentavos: 0 }

// The INSS base adds the holiday to the salary: 218616 + 105174 = 323790. Accident days add 50000
// to the FGTS base only, giving 373790. The FGTS of each case is 8% of its own base, as in 373790
// × 0.08 = 29903, so a wrong base would stand out beside it.
test.each<[string, Partial<ResultadoDaFolha>, inss: string, fgts: string, doMes: string]>([
  ['férias no mês', { ferias: COM_FERIAS, fgts: 25903 }, '3.237,90', '3.237,90', '259,03'],
  [
    'férias e dias de acidente que o INSS paga',
    { ferias: COM_FERIAS, baseFgtsDoAcidente: 50000, fgts: 29903 },
    '3.237,90',
    '3.737,90',
    '299,03',
  ],
  ['só salário', { fgts: 17489 }, '2.186,16', '2.186,16', '174,89'],
])('com %s, imprimem-se as bases de que saíram o INSS e o FGTS', (_, mudancas, inss, fgts, doMes) => {
  const r = resultadoDeTeste({ baseInssCentavos: 218616, ...mudancas })
  expect(textoDoHolerite(ficha('ana'), true, r)).toContain(`LÍQUIDO A RECEBER R$ ${inss} R$ ${fgts} R$ ${doMes} R$ `)
  expect(emTexto(renderizarContracheques('classico', [documentoDe(r)]))).toContain(
    `Sal. contr. INSS ${inss} Base cálc. FGTS ${fgts} FGTS do mês ${doMes} `,
  )
})
