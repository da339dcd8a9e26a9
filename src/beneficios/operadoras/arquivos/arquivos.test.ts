/*
 * Exercises file generation end to end, first through arquivosDoMes for each layout and then
 * through arquivoDoTradutor for a whole order. The small builders create one valid person, Ana,
 * whose numbers fit together, and each case changes just the detail it is about. Expected lines
 * are written out by position, so a field that moves by one column fails. The clock is fixed,
 * because dates and file names depend on it.
 */
import { describe, expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import type { CabecalhoDoPedido, LinhaDoPedido, LinhasDoPedido } from '../../pedidos/tipos'
import { bytesDoArquivo } from '../arquivoDaOperadora'
import type { DadosDaOperadora } from '../tipos'
import { nomeAbreviadoNoCartao } from '../vr/entrada'
import { arquivoDoTradutor } from './arquivoDoTradutor'
import { arquivosDoMes, type PedidoDosArquivos } from './arquivosDoMes'
import { larguraDaMatricula } from './larguraDaMatricula'
import type { FichaDoArquivo, PessoaDoArquivo } from './tipos'

const CNPJ = '11222333000181'
/**
 * Complete enough for the layouts to come out; cases blank or replace one field to provoke a
 * block.
 */
const DADOS: DadosDaOperadora = {
  cep: '20040-020',
  logradouro: 'Rua A',
  numero: '1',
  bairro: 'Centro',
  cidade: 'Rio',
  uf: 'RJ',
  vrLocalEntrega: 'matriz',
  idClienteOperadora: '77',
  rioCidade: '2',
  rioRede: '1',
  rioTipoCartao: '4',
}
/**
 * Two trips a day, so a fare of 470 costs 940 per day.
 */
const trecho = (id: string, tarifaCentavos: number, cartao = 'riocard') => ({
  id,
  descricao: `Linha ${id}`,
  modo: 'onibus' as const,
  tarifaId: null,
  tarifaCentavos,
  viagensDia: 2,
  cartao,
})
const cartao = (operadora: 'riocard' | 'jae', numero: string) => ({ id: operadora, operadora, numero })
const VALE = { trechos: [trecho('a', 470), trecho('b', 530)], cartoes: [cartao('riocard', '1234567890123')] }

/**
 * The default values agree with the two legs of VALE: 2 × 470 + 2 × 530 = 2000 a day, and 22 days
 * make 44000. Change one and the others usually have to follow.
 */
const pessoa = (ficha: Partial<FichaDoArquivo> = {}, resto: Partial<PessoaDoArquivo> = {}): PessoaDoArquivo => ({
  func: {
    id: 'ana',
    nome: 'Ana Conceição',
    cpf: '529.982.247-25',
    matricula: '12',
    dataNasc: '1990-03-04',
    empresaId: 'e',
    sexo: 'F',
    valeTransporte: VALE,
    ...ficha,
  } as FichaDoArquivo,
  postoId: null,
  postoNome: 'Portaria',
  valorDiaCentavos: 2000,
  dias: 22,
  carregarCentavos: 44000,
  ...resto,
})
const BIA = { id: 'bia', nome: 'Bia', cpf: '111.444.777-35', matricula: '13' }

const ajustes = (dados: DadosDaOperadora = {}, cnpj = CNPJ) => ({
  empresas: [{ id: 'e', nome: 'Vigília Ltda', cnpj }],
  porEmpresa: { e: { ...DADOS, ...dados } },
  agora: new Date('2026-02-10T15:04:05Z'),
})

/**
 * The benefit is deduced from the layout id: starting with "vr" or ending in "-vr" means VR,
 * anything else VT. `mais` is spread last, so a case can override it.
 */
function gerar(layoutId: string | null, pessoas: PessoaDoArquivo[], mais: Partial<PedidoDosArquivos> = {}) {
  const beneficio = /^vr|-vr$/.test(layoutId ?? '') ? 'VR' : 'VT'
  const mes = arquivosDoMes(
    { ...ajustes(), layoutId, beneficio, pessoas, competencia: '2026-03', ...mais },
    fonteDaBase(),
  )
  const [arquivo] = mes.arquivos
  const motivos = mes.bloqueios.flatMap(({ motivos }) => motivos.map(({ texto }) => texto)).join('\n')
  // The last line also ends in CRLF, so the split leaves an empty piece that is cut off. A blocked
  // file gives an empty list of lines.
  return { ...mes, arquivo: arquivo!, linhas: arquivo?.conteudo.split('\r\n').slice(0, -1) ?? [], motivos }
}
/**
 * Positions count from 1 and include both ends, as in a layout table: 17 to 27 is 11 characters.
 */
const em = (linha: string | undefined, de: number, ate: number) => linha?.slice(de - 1, ate)

describe('cada campo na sua posição', () => {
  test('VR: local, centro de custo do posto e o crédito que não pode ficar no passado', () => {
    // Only "op" is tied to the person's post. The exact list of record types below shows that the
    // other cost centre adds no record.
    const dados: DadosDaOperadora = {
      vrNomeLocal: 'Sede',
      vrTipoLogradouro: 'Rua',
      vrCnpjLocal: CNPJ,
      vrCentroPorPosto: { p: 'op' },
      vrCentrosCusto: [
        { codigo: 'op', nome: 'Operação' },
        { codigo: 'adm', nome: 'Ninguém usa' },
      ],
    }
    const { linhas, arquivo } = gerar('vr', [pessoa({}, { postoId: 'p' })], {
      ...ajustes(dados),
      competencia: '2026-02',
    })
    expect(linhas.map(linha => linha.slice(0, 2))).toEqual(['00', '10', '11', '20', '30', '50', '60', '99'])
    // The last nine characters of each 350-column line are its running number, starting at 1.
    expect(linhas.map(linha => linha.slice(341))).toEqual(linhas.map((_, i) => `00000000${i + 1}`))
    expect(em(linhas[0], 1, 31)).toBe(`00011${CNPJ}Vigília Ltda`)
    expect(em(linhas[1], 273, 282)).toBe('RJ20040020')
    // The widths add up to the slice: 11 + 30 + 12 + 10 + 64 + 8 + 1 = 136 characters, from 17 to
    // 152.
    expect(em(linhas[4], 17, 152)).toBe(
      `52998224725${'MATRIZ'.padEnd(30)}${'OP'.padEnd(12)}${'12'.padEnd(10)}${'Ana Conceição'.padEnd(64)}04031990F`,
    )
    // The fifth of February is already past on the fixed date, the 10th, so the credit carries the
    // 10th and a warning says why.
    expect(em(linhas[5], 17, 27)).toBe('VBR10022026')
    expect(em(linhas[6], 71, 81)).toBe('00000044000')
    expect(arquivo.avisos.join()).toContain('o dia 05 da competência já passou')
  })

  test('RioCard: o pedido, e o cadastro que se julga à parte', () => {
    const { linhas, arquivo } = gerar(
      'riocard',
      [pessoa()],
      ajustes({ rioEntrega: 'A', rioAgencia: '12', rioDiaLiberacao: '31' }),
    )
    // Each line opens with a five-digit sequence and a two-digit type. The registration number
    // fills 15 columns, the release day 31 becomes 31032026, and the closing line repeats the
    // total of 44000.
    expect(linhas).toEqual([
      `0000101PEDIDO01.00${CNPJ}`,
      '000020212             00044000',
      '000030331032026A0012',
      '00004990000044000',
    ])
    // Reads the user record from the separate registration file that comes along as a complement
    // of the order.
    const usuarioCom = (dados: DadosDaOperadora, tel = '(21) 99876-5432') =>
      gerar('riocard', [pessoa({ tel })], ajustes(dados)).arquivo.complementos[0]?.conteudo.split('\r\n')[1]
    // After the CPF come the daily use (002000), city (02), network (01), the 13-digit card and
    // its type (04). That is 36 characters, and the rest stays blank until additional data is
    // required.
    expect(em(usuarioCom({}), 63, 201)).toBe('529982247250020000201123456789012304'.padEnd(139))
    expect(em(usuarioCom({ rioDadosAdicionais: 'exige' }), 99, 141)).toBe(`04031990F${' '.repeat(21)}21 998765432 `)
    // Area code 55 looks just like the country code. Both spellings must give the same result, so
    // the prefix may only be removed when an area code still follows it.
    for (const tel of ['(55) 99876-5432', '+55 55 99876-5432'])
      expect(em(usuarioCom({ rioDadosAdicionais: 'exige' }, tel), 129, 141)).toBe('55 998765432 ')
    // The time in the name is 12:04:05 for a clock at 15:04:05 UTC, three hours behind.
    expect(arquivo.nomeArquivo).toBe(`PEDIDO_0100_${CNPJ}_20260210_120405.txt`)
    // A missing city blocks only the registration complement; the order file itself still comes
    // out.
    expect(gerar('riocard', [pessoa()], ajustes({ rioCidade: '' })).arquivo.complementosBloqueados).toHaveLength(1)
  })

  test('APB: um item por condução, e o cartão que não cabe vai em branco', () => {
    const { linhas, arquivo } = gerar('apb', [pessoa()])
    // Two records of type 5, one for each leg of the journey.
    expect(linhas.map(linha => linha[0]).join('')).toBe('0123559')
    // The accents are gone from the name, and the 13-digit card number gives way to eight zeros
    // instead of being cut to another number.
    expect([em(linhas[3], 35, 50), em(linhas[3], 148, 153), em(linhas[3], 163, 176), em(linhas[3], 280, 287)]).toEqual([
      '001ANA CONCEICAO',
      '040390',
      '00052998224725',
      '00000000',
    ])
    // The quantity is 44, from 2 trips × 22 days, beside the fare of 470.
    expect(em(linhas[4], 106, 156)).toBe(`0000000000004400000000000470000000${' '.repeat(10)}N000001`)
    // The trailer counts 7 records, as in the sequence above, and ends with the 2 items.
    expect(em(linhas[6], 1, 37)).toBe('9000007000001000001000001000000000002')
    expect(arquivo.avisos.join()).toMatch(/Ana Conceição: o número do cartão não cabe/)
  })

  test('Alelo: endereço e mãe só de quem os tem', () => {
    const { linhas } = gerar('alelo', [pessoa({ cep: '20040020', nomeMae: 'Maria' }), pessoa(BIA)])
    // Ana has records 4 and 5 after her two items; Bia, without address or mother's name, goes
    // straight from her items to the end.
    expect(linhas.map(linha => linha[0]).join('')).toBe('01233452339')
    // Fare 470 in 12 digits, quantity 044, then the 13-digit card.
    expect(em(linhas[3], 87, 114)).toBe('0000000004700441234567890123')
    expect(em(linhas[5], 191, 203)).toBe('N000000044000')
    // Counts 2 people and 4 items, two legs each, while the address and mother records count 1.
    expect(em(linhas[10], 1, 31)).toBe('9000001000002000004000001000001')
  })
})

// The number is the fixed line width; 0 marks a file separated by semicolons, where columns are
// counted instead.
test.each([
  ['vr', 350],
  ['apb', 600],
  ['alelo', 240],
  ['vr-posicional', 73],
  ['vt-cartao-valor', 0],
  ['generico-vr', 0],
])('%s: nome nenhum tira uma coluna do lugar nem cria um registro', (layout, largura) => {
  const limpo = gerar(layout, [pessoa()])
  // The name carries a line break followed by what looks like a record 60, a leading equals sign,
  // separators, a combining accent and characters outside Latin-1.
  const { linhas, arquivo } = gerar(layout, [pessoa({ nome: '=Jose\u0301\r\n60;"Łuk\tğ” 😀 ÿ\u0085\u2028李' })])
  const forma = (linha: string) => (largura ? linha.length : linha.split(';').length)
  // Compared with the same person under a plain name, so an extra record fails as well as a
  // shifted column.
  expect(linhas.map(forma)).toEqual(limpo.linhas.map(linha => largura || forma(linha)))
  expect(arquivo.totalArquivoCentavos).toBe(44000)
  expect(linhas.join('')).toMatch(layout === 'apb' ? /JOSE 60/ : /JOSÉ 60/i)
  // No control character may remain, nor a cell that starts with an equals sign, which a
  // spreadsheet would read as a formula.
  expect(linhas.join('')).not.toMatch(/\p{Cc}|;=/u)
  // In a one-byte encoding the bytes must read back as the same text; a character taking two bytes
  // would push the later columns along.
  if (arquivo.codificacao !== 'utf-8')
    expect(Buffer.from(bytesDoArquivo(arquivo)).toString('latin1')).toBe(arquivo.conteudo)
})

// Each row gives the layout, the change to Bia's record, the change to the order and part of the
// expected reason. Ana stays valid, so the case also shows that one bad record withholds the whole
// file. Spaces and punctuation don't hide a repetition: "12  " clashes with 12, and the bare CPF
// with the formatted one.
test.each<[string, Partial<FichaDoArquivo>, Partial<PedidoDosArquivos>, string]>([
  ...['vr', 'riocard', 'apb', 'alelo'].map((layout): [string, object, object, string] => [
    layout,
    {},
    ajustes({}, '12ABC34501DE35'),
    'tem letras',
  ]),
  ['vr', { cpf: '52998224725' }, {}, 'Bia: CPF repetido (também em Ana Conceição)'],
  ['vr', { dataNasc: '1990-02-31' }, {}, 'Bia: a data de nascimento "1990-02-31" não é'],
  ['vr', {}, { beneficio: 'VA', ...ajustes({ vaProduto: 'VBR' }) }, 'o crédito cairia no cartão errado'],
  ['riocard', { matricula: '12  ' }, {}, 'a matrícula 12 aparece 2 vezes'],
  ['riocard', { matricula: '1'.repeat(16) }, {}, 'não corto'],
  ['riocard', {}, ajustes({ rioDiaLiberacao: '32' }), 'não é um dia do mês'],
  ['alelo', { cpf: '123' }, {}, 'Bia: CPF inválido (123)'],
  ['apb', {}, ajustes({ formatoValor: 'inteiro', idClienteOperadora: '' }), 'Código da empresa na operadora'],
])('%s não sai: %#', (layout, ficha, mais, motivo) => {
  const { arquivos, motivos } = gerar(layout, [pessoa(), pessoa({ ...BIA, ...ficha })], mais)
  expect(motivos).toContain(motivo)
  expect(arquivos).toEqual([])
})

// The 470 fare goes out as 500, and 44 trips make 22000 against the 20680 ordered. The sum of the
// file catches the rounding.
test('em reais inteiros, a tarifa quebrada não fecha e o arquivo não sai', () => {
  const quebrada = pessoa(
    { valeTransporte: { ...VALE, trechos: [trecho('a', 470)] } },
    { valorDiaCentavos: 940, carregarCentavos: 20680 },
  )
  expect(gerar('apb', [quebrada], ajustes({ formatoValor: 'inteiro' })).motivos).toContain(
    'soma R$ 220,00 e o pedido R$ 206,80',
  )
})

test('o vale pago por mês é um item só', () => {
  // 22000 times 22 days is not the 22000 to be loaded, so the value is a monthly one and goes as a
  // single unit.
  const mensal = pessoa(
    { valeTransporte: { ...VALE, trechos: [] } },
    { valorDiaCentavos: 22000, dias: 22, carregarCentavos: 22000 },
  )
  expect(em(gerar('alelo', [mensal]).linhas[3], 87, 101)).toBe('000000022000001')
})

test('no cadastro da RioCard, o vale do mês inteiro não vai como o uso de um dia', () => {
  // With one day the multiplication does work out, 22000 × 1, so only the fares, 2000 a day,
  // reveal that this is not daily use. The six columns stay blank while the order keeps the full
  // value.
  const mensal = pessoa({}, { valorDiaCentavos: 22000, dias: 1, carregarCentavos: 22000 })
  const { linhas, arquivo } = gerar('riocard', [mensal])
  expect(em(linhas[1], 23, 30)).toBe('00022000')
  expect(em(arquivo.complementos[0]?.conteudo.split('\r\n')[1], 63, 81)).toBe(`52998224725${' '.repeat(6)}02`)
})

test('duas conduções não repetem o CPF; duas pessoas, sim', () => {
  // 44 × 470 = 20680 and 44 × 530 = 23320, which together make Ana's 44000. Her two rows share a
  // CPF legitimately; Bia's copy of it leaves her out with her full value.
  const { linhas, fora } = gerar('vt-quantidade-linha', [pessoa(), pessoa({ ...BIA, cpf: '52998224725' })])
  expect(linhas.slice(1)).toEqual([
    '52998224725;ANA CONCEIÇÃO;Linha a;Riocard Mais;44;206,80',
    '52998224725;ANA CONCEIÇÃO;Linha b;Riocard Mais;44;233,20',
  ])
  expect(fora).toMatchObject([
    { pessoaId: 'bia', motivo: 'CPF repetido (também em Ana Conceição)', valorCentavos: 44000 },
  ])
})

test('na planilha, o CPF que perdeu os zeros da frente sai inteiro, e o vazio não vira zeros', () => {
  // A spreadsheet drops leading zeros, so 191 is padded to 11 digits. A CPF of only spaces must
  // count as missing, or the padding would make a number out of nothing.
  const { linhas, fora } = gerar('generico-vr', [pessoa({ cpf: '191' }), pessoa({ ...BIA, cpf: ' ' })])
  expect(linhas.slice(1)).toEqual(['00000000191;ANA CONCEIÇÃO;12;440,00;03/2026'])
  expect(fora).toMatchObject([{ pessoaId: 'bia', motivo: 'sem CPF cadastrado' }])
})

// Middle names shrink to initials without the "dos", disappear if that is still too long, and a
// short name stays whole.
test.each([
  ['Maria Aparecida dos Santos Oliveira', 'MARIA A S OLIVEIRA'],
  ['Maximiliano Jose Pedro Vasconcelos', 'MAXIMILIANO VASCONCELOS'],
  ['Ana da Silva', 'ANA DA SILVA'],
])('no cartão, %s', (nome, abreviado) => expect(nomeAbreviadoNoCartao(nome)).toBe(abreviado))

// Null means no width is known for the layout, so no warning about cutting is given.
test('a largura da matrícula', () =>
  expect(['vr', 'riocard', 'generico-vr', 'vt-cartao-valor'].map(larguraDaMatricula)).toEqual([10, 15, null, null]))

describe('o arquivo de um pedido', () => {
  // Leg a is on Jaé and leg b on RioCard, so an order for Jaé must take only part of the person's
  // transport.
  const DOIS_CARTOES = {
    trechos: [trecho('a', 470, 'jae'), trecho('b', 530)],
    cartoes: [...VALE.cartoes, cartao('jae', '9')],
  }
  // The line itself holds the Jaé part, 2 × 470 = 940 a day and 20680 in 22 days, while `vtPessoa`
  // keeps the whole 2000 a day for the generator to divide again.
  const linha = (ficha: Partial<FichaDoArquivo>, resto: Partial<LinhaDoPedido> = {}) => {
    const { func, ...carga } = pessoa({ valeTransporte: DOIS_CARTOES, ...ficha })
    const noJae = { valorDiaCentavos: 940, carregarCentavos: 20680, vtPessoa: carga }
    return {
      ...carga,
      funcionarioId: func.id,
      nome: func.nome,
      ficha: func,
      ajuste: null,
      ...noJae,
      ...resto,
    } as LinhaDoPedido
  }
  // `totalCentavos` is the approved total and the frozen lines are version 1; a case makes them
  // disagree through the total or `mais`.
  function doPedido(linhas: LinhaDoPedido[], totalCentavos: number, mais: Partial<CabecalhoDoPedido> = {}, dados = {}) {
    const pedido = {
      beneficio: 'VT',
      operadora: 'jae',
      empresaId: 'e',
      competencia: '2026-03',
      linhasVersao: 1,
      totais: { totalCentavos },
      ...mais,
    }
    const congeladas: LinhasDoPedido = {
      pedidoId: 'p',
      versao: 1,
      linhas,
      tabela: [],
      integracoes: [],
      foraDoPedido: [],
    }
    return arquivoDoTradutor(pedido as CabecalhoDoPedido, congeladas, ajustes(dados), fonteDaBase())!
  }
  const ajuste = (paraDias: number) =>
    ({ ajuste: { paraDias, paraCentavos: paraDias * 940 } }) as Partial<LinhaDoPedido>

  test('leva só a parte do cartão, já ajustada, e quem zerou não o segura', () => {
    // Ana's 20 days × 940 give the approved 18800. Bia's zero days put her on the list of those
    // left out without blocking the file.
    const { prova, fora, arquivo } = doPedido([linha({}, ajuste(20)), linha(BIA, ajuste(0))], 18800)
    expect(prova).toBe(
      'O arquivo, lido de volta coluna a coluna, soma R$ 188,00 — exatamente o pedido aprovado (R$ 188,00), em 1 pessoa(s).',
    )
    expect(fora).toMatchObject([{ nome: 'Bia', motivo: 'valor zero — não vai no arquivo' }])
    expect(arquivo?.nomeArquivo).toBe(`vt-jae-jae-vigilia-ltda-${CNPJ}-2026-03.csv`)
  })

  // One cent of difference, another version, and a person without CPF. In the last row the total
  // is right, 2 × 20680 = 41360, so the block can only come from Bia being left out.
  test.each([
    [[linha({})], 20681, {}, 'o pedido APROVADO R$ 206,81'],
    [[linha({})], 20680, { linhasVersao: 2 }, 'não são as que foram aprovadas'],
    [[linha({}), linha({ ...BIA, cpf: '' })], 41360, {}, '1 parte(s) deste pedido ficariam fora deste arquivo (Bia)'],
  ])('nada pela metade: %#', (linhas, total, mais, motivo) => {
    const { arquivo, bate, bloqueios } = doPedido(linhas, total, mais)
    expect([arquivo, bate]).toEqual([null, false])
    expect(bloqueios.join()).toContain(motivo)
  })

  test('o dado que falta vem com o caminho até ele', () => {
    const { bloqueios, destino } = doPedido(
      [linha({}, { vtPessoa: null })],
      20680,
      { beneficio: 'VR', operadora: 'vr' },
      { vrLocalEntrega: '' },
    )
    // The missing delivery place must show up once, even if both the company data check and the
    // layout's own check notice it.
    expect(bloqueios).toHaveLength(1)
    expect(destino).toMatchObject({ empresaId: 'e', operadora: 'vr', aba: 'essencial', campo: 'vrLocalEntrega' })
  })
})
