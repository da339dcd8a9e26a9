/*
 * Pins down the path from invoices to R-2020 events, from events to the comparison with the
 * Receita's totals, and from the confirmed credit to the expected guide. Small builders supply a
 * valid default and each table row overrides what it is about. Several of them cast partial
 * objects to the full type, so a field newly read by the tested code may be undefined here.
 * Amounts are in centavos.
 */
import { expect, test } from 'vitest'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Contrato, Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { conferirMesDaReinf, creditosConfirmadosPelaReceita, fechamentoDoMes, juntarCreditos } from './conferencia'
import { esperadoDaDctfweb } from './esperadoDaDctfweb'
import { classificacaoTributariaDaEmpresa, pendenciasDoPerfilDaReinf, tipoDeServicoDaReinf } from './fonte'
import { montarEventosR2020 } from './montarEventosR2020'
import { CATALOGO, CLIENTE, CONTRATO, EMPRESA, fatura, retido } from './paraTestes'
import { prazoDaReinf, venceuSemFechar } from './prazoDaReinf'
import type { EventoR2020, EventoReinf } from './tipos'

// The mark in the catalogue decides when it exists in the table: item 11.02 marked as portaria
// gives 100000025. A mark that clashes with the nbs, an unknown mark or an item that fits more
// than one type gives null and a reason, never a guess. Only a fragment of the reason is compared.
test.each([
  [{ itemLc116: '11.02', tipoServicoReinf: 'vigilancia', nbs: '1.1802.30.00' }, null, 'Monitoramento'],
  [{ itemLc116: '11.02', tipoServicoReinf: 'portaria' }, '100000025', 'marcado no catálogo'],
  [{ itemLc116: '11.02', tipoServicoReinf: 'jardim' }, null, 'não existe na Tabela 06'],
  [{ itemLc116: '07.10' }, '100000001', 'pelo item 7.10'],
  [{ itemLc116: '17.05' }, null, 'não decide sozinho'],
])('o tipo do serviço %j', (servico, codigo, motivo) =>
  expect(tipoDeServicoDaReinf({ id: 's', nome: 'S', ...servico })).toMatchObject({
    codigo,
    motivo: expect.stringContaining(motivo),
  }),
)

test.each<[Partial<Empresa>, string | null, string[]]>([
  [{ cnpj: '12.ABC.345/01DE-35' }, '99', []],
  [{ regimeTributario: 'simples', anexoSimples: 'IV' }, '02', []],
  [{ regimeTributario: 'simples' }, null, ['classTrib']],
  [
    { cnpj: '123', reinf: { classTrib: 'mei', contato: { nome: 'Ana', cpf: '52998224725', telefone: '999990000' } } },
    '04',
    ['cnpj', 'indEscrituracao', 'indDesoneracao', 'iniValid', 'contato'],
  ],
])('o perfil de %j', (mudanca, codigo, faltas) => {
  // The spread is shallow, so the last row replaces the whole reinf block. That drops obrigadaEcd,
  // optanteCprb and inicio, which is why their three fields come back as missing. toEqual also
  // fixes the order of the list.
  const empresa = { ...EMPRESA, ...mudanca }
  expect(classificacaoTributariaDaEmpresa(empresa).codigo).toBe(codigo)
  expect(pendenciasDoPerfilDaReinf(empresa).map(({ campo }) => campo)).toEqual(faltas)
})

type Cenario = { cliente?: Partial<Cliente>; contrato?: Partial<Contrato>; nota?: Partial<NotaFiscalServico> }

/**
 * Builds March 2024 from one contract and one client, each open to overrides. The system note is
 * tied to invoice f1 only, and is authorised and in production unless the case says otherwise;
 * without nota the list is empty and the invoice's own number and date count.
 */
const marco = (faturas: Fatura[], { cliente, contrato, nota }: Cenario = {}) =>
  montarEventosR2020({
    faturas,
    contratos: new Map([[CONTRATO.id, { ...CONTRATO, ...contrato }]]),
    clientes: new Map([[CLIENTE.id, { ...CLIENTE, ...cliente }]]),
    empresa: EMPRESA,
    config: CATALOGO,
    notasPorFatura: new Map([
      [
        'f1',
        nota
          ? [{ id: 'n', faturaId: 'f1', ambiente: 'producao', situacao: 'autorizada', ...nota } as NotaFiscalServico]
          : [],
      ],
    ]),
    perApur: '2024-03',
  })

/**
 * 02:00 UTC on 1 April is still 23:00 on 31 March in Brasília, so this note belongs to March.
 * Cutting the month from the UTC text would put it in April.
 */
const DA_VIRADA = { numeroNfse: '90', dhEmi: '2024-04-01T02:00:00Z' }

// The last column is either "number: amount withheld" for an invoice that was declared or the
// field of its pending problem. Empty means the invoice is left out without a complaint. The
// informed withholding wins only when its gross matches the invoice: 9_000 over 90_000 is ignored
// for an invoice of 100_000, so 11_000 stays.
test.each<[string, Partial<Fatura>, Cenario, string]>([
  ['só prevista', { status: 'Prevista' }, {}, ''],
  ['de evento', { eventoIds: ['e'] }, {}, ''],
  ['de outra empresa', { empresaId: 'sul' }, {}, ''],
  ['com a nota no mês anterior', { dataNotaFiscal: '2024-02-29' }, {}, ''],
  ['sem nota, de outro mês', { numeroNotaFiscal: '', dataEmissao: '2024-02-10' }, {}, ''],
  ['sem nota', { numeroNotaFiscal: '' }, {}, 'nfs.numDocto'],
  ['com a data da nota ao contrário', { dataNotaFiscal: '05/03/2024' }, {}, 'nfs.dtEmissaoNF'],
  ['de pessoa física', {}, { cliente: { cnpj: '529.982.247-25' } }, 'ideTomador'],
  ['de monitoramento', {}, { contrato: { retencoes: { familia: 'monitoramento' } } }, 'tpServico'],
  ['sem base', { retencoes: retido(11_000, 0) }, {}, 'vlrBaseRet'],
  ['de um CNPJ com letras', {}, { cliente: { cnpj: '12.abc.345/01de-35' } }, '7: 11000'],
  ['com nota do sistema, na última noite do mês', {}, { nota: DA_VIRADA }, '90: 11000'],
  ['com nota só de teste', {}, { nota: { ...DA_VIRADA, ambiente: 'homologacao' } }, '7: 11000'],
  ['em que o cliente informou outra retenção', { retencoesInformadas: retido(9_000) }, {}, '7: 9000'],
  ['com a informada para outro bruto', { retencoesInformadas: retido(9_000, 1, 90_000) }, {}, '7: 11000'],
])('a fatura %s', (_, mudanca, cenario, esperado) => {
  const { eventos, pendencias } = marco([fatura(mudanca)], cenario)
  // Notes and problems are joined in one string, so a row also fails if an invoice shows up in
  // both or brings a second problem.
  const notas = eventos.flatMap(evento => evento.notas.map(nota => `${nota.numero}: ${nota.retencaoCentavos}`))
  expect([...notas, ...pendencias.map(({ problema }) => problema.campo)].join()).toBe(esperado)
})

// The taker written on the issued note wins over the client's record, with punctuation removed and
// letters kept. When the note carries a CPF, the CNPJ of the client's record is used instead.
test.each([
  ['12.ABC.345/0001-61', '12ABC345000161'],
  ['529.982.247-25', '11444777000161'],
])('o tomador é o da nota que saiu daqui, se tem CNPJ: %s', (documento, tomadorCnpj) => {
  const tomador = { tipo: 'cnpj', documento, nome: 'Porto, como era' } as const
  expect(marco([fatura()], { nota: { ...DA_VIRADA, tomador } }).eventos).toMatchObject([{ tomadorCnpj }])
})

test('as notas de um tomador vão num evento só, em ordem', () => {
  // Note 9 is dated 1 March and note 7 is dated 5 March, so the order follows the date, not the
  // number or the order of input. The totals are twice 100_000 and twice 11_000.
  const { eventos } = marco([fatura(), fatura({ id: 'f2', numeroNotaFiscal: '9', dataNotaFiscal: '2024-03-01' })])
  expect(eventos).toMatchObject([
    { notas: [{ numero: '9' }, { numero: '7' }], totais: { brutoCentavos: 200_000, retencaoCentavos: 22_000 } },
  ])
})

test('o prazo que cai no domingo passa para a segunda', () =>
  expect(prazoDaReinf('2026-02')).toEqual({ data: '2026-03-16', dia: 15, adiado: true }))

const par = (retencaoCentavos: number) => ({ brutoCentavos: 100, baseCentavos: 100, retencaoCentavos })
const notas = (retencao: number) => [{ tomadorCnpj: '1', totais: par(retencao) } as EventoR2020]
/**
 * The additional amount is fixed at 1, so a principal of 10 stands for 11 withheld. That is what
 * makes total(..., 10) agree with notas(11).
 */
const total = (tipo: 'R-9001' | 'R-9011', retPrincCentavos: number, baseCentavos = 100) => ({
  tipo,
  ilegiveis: 0,
  prestados: [{ tomadorCnpj: '1', baseCentavos, retPrincCentavos, retAdicCentavos: 1 }],
})
const evento = (resto: Partial<EventoReinf>) =>
  ({
    tipo: 'R-2020',
    perApur: '2024-03',
    situacao: 'aceito',
    tomadorCnpj: '1',
    totais: par(11),
    ...resto,
  }) as EventoReinf
const aceito = evento({ totalizador: total('R-9001', 10) })
const fechamento = (retido: number) => evento({ tipo: 'R-2099', empresaId: 'e', totalizador: total('R-9011', retido) })

// The deadline for March 2024 is 15 April. The comparison is strict, so the day itself is still on
// time and the 16th is late. A rehearsal environment, a closed month or a month with no lines
// doesn't count as late.
test.each<[string, 'producao' | 'falso', EventoR2020[], EventoReinf[], string, boolean]>([
  ['no próprio dia', 'producao', notas(11), [aceito], '2024-04-15', false],
  ['no dia seguinte', 'producao', notas(11), [aceito], '2024-04-16', true],
  ['já fechado', 'producao', notas(11), [aceito, fechamento(10)], '2024-04-16', false],
  ['sem nada a declarar', 'producao', [], [], '2024-04-16', false],
  ['no ensaio', 'falso', notas(11), [aceito], '2024-04-16', false],
])('o prazo do mês venceu, %s', (_, ambiente, calculado, eventos, hoje, venceu) => {
  const conferencia = conferirMesDaReinf({ perApur: '2024-03', calculado, eventos })
  expect(venceuSemFechar(prazoDaReinf('2024-03'), { ...conferencia, ambiente }, hoje)).toBe(venceu)
})

// Once there is a closing, its R-9011 is compared in place of the R-9001: a principal of 9 plus 1
// is 10 and diverges from 11. The base counts too, so 101 against 100 diverges with equal
// withholding. With no notes left, a closing whose list lacks the taker still agrees, since the
// event was excluded before it. A refused event counts as not sent.
test.each<[EventoR2020[], EventoReinf[], string, string]>([
  [notas(11), [aceito], 'confere', 'R-9001'],
  [notas(11), [aceito, fechamento(10)], 'confere', 'R-9011'],
  [notas(11), [aceito, fechamento(9)], 'diverge', 'fale com o suporte'],
  [notas(11), [evento({ totalizador: total('R-9001', 10, 101) })], 'diverge', 'fale com o suporte'],
  [notas(12), [aceito], 'diverge', 'As notas mudaram'],
  [notas(12), [evento({ situacao: 'enviado' })], 'diverge', 'não bate com as notas de hoje'],
  [[], [evento({ situacao: 'enviado' })], 'diverge', 'R-9000'],
  [[], [aceito], 'diverge', 'R-9000'],
  [[], [aceito, fechamento(10)], 'diverge', 'R-9000'],
  [
    [],
    [aceito, evento({ tipo: 'R-2099', totalizador: { ...total('R-9011', 0), prestados: [] } })],
    'confere',
    'R-9011',
  ],
  [notas(11), [evento({ situacao: 'recusado' })], 'so_no_sistema', 'Preparar o mês'],
  [notas(11), [evento({ situacao: 'na_fila' })], 'aguardando', 'Aguardando'],
  [[], [fechamento(10)], 'so_na_receita', 'R-9000'],
])('conferência %#', (calculado, eventos, situacao, motivo) =>
  expect(conferirMesDaReinf({ eventos, perApur: '2024-03', calculado }).linhas).toMatchObject([
    { situacao, motivo: expect.stringContaining(motivo) },
  ]),
)

test('do fechamento, que é do CNPJ inteiro, cada estabelecimento conta só o seu, e a guia abate tudo', () => {
  // The closing carries 30 + 1 = 31 withheld over a base of 100 for the whole CNPJ. Of this,
  // deOutras assigns 20 over 40 to the branch, which leaves 11 over 60 for company e.
  const doCnpj: EventoReinf = {
    ...fechamento(30),
    ambiente: 'producao',
    deOutras: [{ empresaId: 'filial', tomadorCnpj: '1', baseCentavos: 40, retencaoCentavos: 20 }],
    irmas: ['filial', 'semNotas'],
  }
  // The sister with no notes gets an explicit 0. That entry tells its credit is confirmed as
  // nothing, which differs from having no answer yet.
  expect(Object.fromEntries(creditosConfirmadosPelaReceita([doCnpj]))).toEqual({
    'e|2024-03': 11,
    'filial|2024-03': 20,
    'semNotas|2024-03': 0,
  })
  const vista = (retencao: number, baseCentavos: number, resto: object) =>
    conferirMesDaReinf({
      perApur: '2024-03',
      calculado: [{ tomadorCnpj: '1', totais: { ...par(retencao), baseCentavos } } as EventoR2020],
      ...resto,
    })
  // The branch holds no closing of its own, so it gets its sister's through fechamentoDoMes. Both
  // views must match on their own share, yet both report the full 31, because the guide is paid
  // for the whole CNPJ.
  const daFilial = { fechamentoDeOutro: fechamentoDoMes([doCnpj], '2024-03', 'filial') }
  for (const { linhas, ...mes } of [vista(11, 60, { eventos: [doCnpj] }), vista(20, 40, daFilial)]) {
    expect(linhas).toMatchObject([{ situacao: 'confere' }])
    expect(mes).toMatchObject({ fechadoNaReceita: true, creditoConfirmadoCentavos: 31 })
  }
})

test('só o fechamento da produção confirma um crédito', () => {
  const eventos: EventoReinf[] = [
    { ...fechamento(10), ambiente: 'producao' },
    { ...fechamento(70), ambiente: 'restrita' },
  ]
  // The confirmed 11 replaces the earlier 5 for the same company and month; they are not added.
  // The 70 from the restricted environment is ignored.
  const { mapa, confirmadas } = juntarCreditos(new Map([['e|2024-03', 5]]), creditosConfirmadosPelaReceita(eventos))
  expect([[...mapa], [...confirmadas]]).toEqual([[['e|2024-03', 11]], ['e|2024-03']])
})

// First row: 1_000_000 - 20_000 of family allowance - 300_000 of credit + 150_000 of IRRF =
// 830_000, equal to the informed amount. Credit only reduces social security, so in the second row
// 980_000 is used, 220_000 is left over and the IRRF stays due. When the allowance exceeds the
// total, as with 10_000, the base stops at zero and no credit is used. Without a total the
// expected value is null, not zero.
test.each([
  [300_000, 1_000_000, { esperadoCentavos: 830_000, diferencaCentavos: 0, sobraCentavos: 0 }],
  [1_200_000, 1_000_000, { esperadoCentavos: 150_000, creditoUsadoCentavos: 980_000, sobraCentavos: 220_000 }],
  [300_000, 10_000, { esperadoCentavos: 150_000, creditoUsadoCentavos: 0 }],
  [300_000, undefined, { origem: 'sem_esocial', esperadoCentavos: null, creditoCentavos: 300_000 }],
])('a guia com crédito de %i e previdência de %s', (creditoConfirmadoCentavos, totalCr, esperado) =>
  expect(
    esperadoDaDctfweb({
      creditoConfirmadoCentavos,
      creditoPrevistoCentavos: 1,
      informadoCentavos: 830_000,
      s5011: { valores: { totalCr, salarioFamilia: 20_000 } },
      s5012: { valores: { irrf: 150_000 } },
    }),
  ).toMatchObject(esperado),
)
