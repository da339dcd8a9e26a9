/*
 * Covers the operator rules from stored data to the bytes of the file: whose data apply, what the
 * card and tabs say, who uses an operator, which VR places go, how links are read and how
 * transport items add up. Most cases are table rows with the smallest data that trigger one rule,
 * often on top of `COM_LOCAL`, which removes the one gap an empty VR record would have. Results
 * are checked through the public functions, so the texts shown to people are part of the contract.
 */
import { describe, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { TarifaVt } from '../tipos'
import { bytesDoArquivo, diaEHoraLocal } from './arquivoDaOperadora'
import { dadosDaOperadoraDaEmpresa } from './dadosDaEmpresa'
import { lerDestinoNosParametros, linkParaOsParametros } from './destinoEmParametros'
import { estadoDaAba, estadoDaOperadora, operadoraMudou, usoDaOperadora } from './estadoDaOperadora'
import { itensDeValeTransporte } from './itensDeValeTransporte'
import { OPERADORAS } from './operadoras'
import type { CodigoDaOperadora, DadosDaOperadora } from './tipos'
import { previaDoArquivoVR } from './vr/previaDoArquivo'

/**
 * One CNPJ with punctuation and one without, since both forms must come out clean.
 */
const ALFA = { id: 'alfa', nome: 'Alfa', cnpj: '11.222.333/0001-81' }
const BETA = { id: 'beta', nome: 'Beta', cnpj: '11444777000161' }
const ACEITO = { em: '2026-03-11T01:00:00Z', porNome: 'Rosana' }
/**
 * In lower case on purpose: the VR preview has to show it as `SEDE`.
 */
const COM_LOCAL = { vrLocalEntrega: 'sede' }

describe('de quem são os dados', () => {
  const antigos = { vrLocalEntrega: 'ANTIGO' }
  // The last column is either the expected origin or a piece of the refusal, according to whether
  // the data were resolved. In the row of undone choices, a null and a blank space leave nothing
  // filled in, so the old data still serve.
  test.each([
    ['antigos sem CNPJ, uma empresa', [ALFA], {}, antigos, 'legado'],
    ['antigos sem CNPJ, duas empresas', [ALFA, BETA], {}, antigos, 'o grupo tem 2 empresas'],
    ['antigos de outro CNPJ', [ALFA], {}, { ...antigos, cnpj: BETA.cnpj }, 'são do CNPJ 11.444.777/0001-61'],
    ['os próprios vencem os antigos', [ALFA], COM_LOCAL, { ...antigos, cnpj: ALFA.cnpj }, 'empresa'],
    ['escolhas desfeitas não são cadastro', [ALFA], { compraPorSistema: { jae: null }, cep: ' ' }, antigos, 'legado'],
    ['antigos só com o CNPJ', [ALFA], {}, { cnpj: BETA.cnpj }, 'nenhum'],
    ['empresa inativa', [BETA], COM_LOCAL, null, 'ou está inativa'],
  ])('%s', (_, empresas, alfa, legado, esperado) => {
    // Only `alfa` has an entry, and it is the company asked for in each row; the row with Beta
    // alone therefore stands for an inactive Alfa.
    const achados = dadosDaOperadoraDaEmpresa({ empresaId: 'alfa', empresas, porEmpresa: { alfa }, legado })
    expect(achados.ok ? achados.origem : achados.motivo).toContain(esperado)
  })

  // Alfa's own record has just the mark, so the settings come from the old data and the mark from
  // the company.
  test('a marca do teste é da empresa, mesmo com os dados antigos', () => {
    const porEmpresa = { alfa: { homologado: { vr: ACEITO } } }
    expect(
      dadosDaOperadoraDaEmpresa({ empresaId: 'alfa', empresas: [ALFA], porEmpresa, legado: antigos }),
    ).toMatchObject({
      cnpj: '11222333000181',
      dados: { ...antigos, homologado: { vr: ACEITO } },
    })
  })
})

describe('o cartão da operadora', () => {
  // Goes through the real resolution instead of building its result by hand, so a bad CNPJ reaches
  // the card as a refusal. There are no old data and no people: use comes solely from `pedidos`.
  const estadoCom = (
    alfa: DadosDaOperadora,
    mais: { layout?: CodigoDaOperadora; pat?: boolean; cnpj?: string; pedidos?: number } = {},
  ) => {
    const { layout = 'vr', pat, cnpj = ALFA.cnpj, pedidos = 0 } = mais
    const achados = dadosDaOperadoraDaEmpresa({
      empresaId: 'alfa',
      empresas: [{ ...ALFA, cnpj }],
      porEmpresa: { alfa },
    })
    return estadoDaOperadora(layout, achados, pat, { pessoas: 0, pedidos })
  }

  // A `cep` alone does not put `apb` in use, but one order does, and its three gaps then appear.
  // With just VBR contracted, the VA has no product and blocks; limiting the benefits to VR takes
  // the VA out of the order and the gap goes with it. An acceptance set to null equals none.
  test.each<[Parameters<typeof estadoCom>, string]>([
    [[{}], 'Não usada'],
    [[{ cep: '20000000' }, { layout: 'apb' }], 'Não usada'],
    [[{}, { pedidos: 1 }], 'Falta: Código do local de entrega'],
    [[{ cep: '20000000' }, { layout: 'apb', pedidos: 1 }], 'Falta: Código da empresa na operadora e mais 2'],
    [[{}, { layout: 'riocard', cnpj: '123' }], 'Falta: CNPJ da empresa'],
    [[COM_LOCAL], 'Falta o pedido-teste'],
    [[{ ...COM_LOCAL, homologado: { vr: ACEITO } }], 'Pronta'],
    [[{ ...COM_LOCAL, homologado: { vr: null } }], 'Falta o pedido-teste'],
    [[{ ...COM_LOCAL, vrProduto: 'XYZ' }], 'Falta: produto do VR'],
    [[{ ...COM_LOCAL, vrProdutosContratados: ['VBR'] }], 'Falta: produto do VA'],
    [[{ ...COM_LOCAL, vrProdutosContratados: ['VBR'], vrBeneficios: 'VR' }], 'Falta o pedido-teste'],
  ])('%j → %s', (entrada, rotulo) => expect(estadoCom(...entrada).rotulo).toBe(rotulo))

  // Each row breaks one rule and names the list it must land in. The first shows that a CNPJ with
  // letters gets past the length check and is stopped by the VR header.
  test.each<['faltas' | 'avisos', DadosDaOperadora, Parameters<typeof estadoCom>[1], string]>([
    ['faltas', {}, { cnpj: '12.ABC.345/01DE-35' }, '(12.ABC.345/01DE-35) tem letras'],
    ['faltas', { vaProduto: 'VBR' }, {}, 'o crédito cairia no cartão errado'],
    ['faltas', { vrLocais: [{ nome: 'Filial' }] }, {}, 'o 2º local de entrega está sem código'],
    ['faltas', { vrNomeLocal: 'Sede', uf: 'rj', cep: '123' }, {}, 'a cidade, o CEP'],
    ['faltas', { vrCentrosCusto: [{ codigo: 'ADMINISTRATIVO', nome: 'A' }] }, {}, 'a VR aceita 12'],
    ['avisos', { vrProduto: 'VBA' }, {}, 'o VR desta empresa sai como Alimentação (VBA)'],
    ['avisos', { vrProduto: 'axr' }, { pat: true }, 'inscrita no PAT e o pedido da VR sai com produto Auxílio (AXR)'],
    ['avisos', {}, { pat: false }, 'Alimentação/Refeição (VBR, VBA)'],
    ['avisos', { vrEmailResponsavel2: 'a@example.com' }, {}, 'preencha o nome do local'],
  ])('%s de %j', (lista, dados, mais, trecho) => {
    const { faltas, avisos } = estadoCom({ ...COM_LOCAL, ...dados }, mais)
    // The computed key overwrites one of the two empty lists, so the row demands exactly one item
    // there and none in the other: a rule that fires twice, or drags another along, fails.
    expect({ faltas, avisos }).toEqual({
      faltas: [],
      avisos: [],
      [lista]: [expect.objectContaining({ texto: expect.stringContaining(trecho) })],
    })
  })

  // `COM_LOCAL` is left out so the first tab has a gap. A post pointing to null fills nothing,
  // hence `opcional`, while the default cost centre alone makes its tab `completa`.
  test('sem saber do PAT não há aviso, e cada aba diz como está', () => {
    const dados = { vrProduto: 'AXR', vrCentroPadrao: 'ADM', vrLocalPorPosto: { cais: null } }
    const estado = estadoCom(dados)
    expect(estado.avisos).toEqual([])
    expect(OPERADORAS.vr.abas.map(aba => estadoDaAba('vr', aba, dados, estado))).toEqual([
      'falta',
      'opcional',
      'completa',
      'confirmar',
    ])
  })

  // Compared with an empty record. Blanks, null posts and another operator's mark are no change; a
  // list with one blank place and an explicit `false` are.
  test.each<[CodigoDaOperadora, DadosDaOperadora, boolean]>([
    ['vr', { cep: '', vrLocalPorPosto: { cais: null }, homologado: { riocard: ACEITO } }, false],
    ['vr', { vrLocais: [{ codigo: '' }] }, true],
    ['jae', { compraPorSistema: { riocard: 'portal' } }, false],
    ['riocard', { compraPorSistema: { riocard: 'portal' } }, true],
    ['apb', { cpfComZerosAEsquerda: false }, true],
  ])('%s não salvo com %j: %s', (layout, dados, mudou) => expect(operadoraMudou(layout, dados, {})).toBe(mudou))
})

const TABELA: TarifaVt[] = [{ id: 'trem', nome: 'Trem', modo: 'trem', valorCentavos: 460, sistema: 'riocard' }]
/**
 * The leg's own fare is zero, so the 460 has to come from the table through `tarifaId`. Two trips
 * make 920 a day.
 */
const TREM = { id: 't', descricao: 'Trem', modo: 'trem', tarifaId: 'trem', tarifaCentavos: 0, viagensDia: 2 } as const

test('usa a operadora quem está ativo na empresa e tem cartão ou trecho dela', () => {
  const pessoa = (valeTransporte: object, mais = {}) =>
    ({ empresaId: 'alfa', status: 'Ativo', admissao: '2020-01-01', valeTransporte, ...mais }) as Funcionario
  const pedido = { empresaId: 'alfa', estado: 'aprovado', beneficio: 'VT', operadora: 'riocard' } as const
  // Two people count: one by the leg's tariff, one by the card. The third has an inactive card, a
  // null leg and a tariff no longer in the table, so nothing ties them to `riocard`. The last two
  // fall by company and by dismissal. Of the orders, the cancelled one, the other operator's and
  // the other company's drop out.
  const uso = usoDaOperadora('riocard', {
    pessoas: [
      pessoa({ trechos: [TREM] }),
      pessoa({ cartoes: [{ operadora: 'riocard' }] }),
      pessoa({ cartoes: [{ operadora: 'riocard', inativo: true }], trechos: [null, { ...TREM, tarifaId: 'sumiu' }] }),
      pessoa({ trechos: [TREM] }, { empresaId: 'beta' }),
      pessoa({ trechos: [TREM] }, { status: 'Desligado', desligamentoEm: '2021-01-01' }),
    ],
    pedidos: [
      pedido,
      { ...pedido, estado: 'cancelado' },
      { ...pedido, operadora: 'jae' },
      { ...pedido, empresaId: 'beta' },
    ],
    empresaId: 'alfa',
    tabela: TABELA,
    hoje: '2026-05-04',
  })
  expect(uso).toEqual({ pessoas: 2, pedidos: 1 })
})

test('no arquivo da VR vão o padrão e o que algum posto ativo usa', () => {
  // `SEDE ` repeats the main place once normalized and must not appear twice. ILHA is tied to a
  // stopped post alone, so it is listed but does not go. Day 32 does not exist and comes out as 5.
  const dados: DadosDaOperadora = {
    ...COM_LOCAL,
    vrNomeLocal: 'Sede',
    vrEmailResponsavel1: 'a@example.com',
    vrDiaCredito: '32',
    vrLocais: [
      { codigo: 'cais', nome: 'Cais' },
      { codigo: 'ilha', nome: 'Ilha' },
      { codigo: 'SEDE ', nome: 'Repetido' },
    ],
    vrLocalPorPosto: { ativo: 'CAIS', parado: 'ILHA' },
    vrCentrosCusto: [{ codigo: 'adm' }, { codigo: 'op' }],
    vrCentroPadrao: 'ADM',
  }
  const previa = previaDoArquivoVR(dados, [
    { id: 'ativo', ativo: true },
    { id: 'parado', ativo: false },
  ])
  expect(previa.locais.map(({ codigo, vai }) => [codigo, vai])).toEqual([
    ['SEDE', true],
    ['CAIS', true],
    ['ILHA', false],
  ])
  // The counts follow what goes, not what is registered: SEDE and CAIS make 2 places, and of the
  // two cost centres just the default is in use.
  expect(previa).toMatchObject({ diaDoCredito: 5, registros: { locais: 2, cnpj: 0, emails: 1, centros: 1 } })
})

test('o link leva ao campo, e o que não se conhece nele é ignorado', () => {
  // `&` and the space would break the address if not escaped.
  const destino = { empresaId: 'a&b c', operadora: 'vr', aba: 'entrega', campo: 'cep' } as const
  // `tecnico` goes in but must not show up in the link, nor come back when it is read.
  const link = linkParaOsParametros({ ...destino, tecnico: 'registro 10' })
  const ler = (consulta: string) => lerDestinoNosParametros(new URLSearchParams(consulta))
  expect(link).toBe('/app/beneficios?aba=beneficios&empresa=a%26b+c&operadora=vr&assunto=entrega&campo=cep')
  expect(ler(link.split('?')[1]!)).toEqual(destino)
  // `+` decodes to a space: `vr ` is not a known code, and a field made of a space becomes null.
  // `constructor` guards against looking the tab up as an object property.
  expect(ler('empresa=a&operadora=vr+&assunto=constructor&campo=+')).toEqual({
    empresaId: 'a',
    operadora: null,
    aba: null,
    campo: null,
  })
  // A blank company voids the whole destination, even with a valid operator.
  expect(ler('empresa=+&operadora=vr')).toBeNull()
})

// 920 equals two fares of 460, so they are listed, 2 × 15 = 30. 930 does not match, and filtering
// by `jae` leaves no fare at all: both go as one item of 15 days. A negative value gives nothing.
test.each([
  [920, undefined, [{ codigo: 'trem', nome: 'Trem', valorUnitarioCentavos: 460, quantidade: 30 }]],
  [930, undefined, [{ codigo: '', nome: 'VALE TRANSPORTE', valorUnitarioCentavos: 930, quantidade: 15 }]],
  [920, ['jae'], [{ codigo: '', nome: 'VALE TRANSPORTE', valorUnitarioCentavos: 920, quantidade: 15 }]],
  [-5, undefined, []],
])('os itens de um dia de %i centavos em %j fecham com ele', (valorDiaCentavos, sistemas, itens) => {
  const linha = {
    valorDiaCentavos,
    sistemas,
    dias: 15,
    trechos: [TREM],
    tabela: TABELA,
    integracoes: [],
    pessoa: {},
    dia: '2026-05-01',
  }
  expect(itensDeValeTransporte(linha, fonteDaBase())).toEqual(itens)
})

test('o arquivo sai na codificação do leiaute, com a hora de São Paulo', () => {
  // `Ç` is one byte in ISO-8859-1, but `ő` is not in that set and becomes `?` (0x3f), keeping one
  // byte per character.
  expect([...bytesDoArquivo({ conteudo: 'Çő\r\n', codificacao: 'iso-8859-1', bom: false })]).toEqual([
    0xc7, 0x3f, 13, 10,
  ])
  // With `bom`, the three marker bytes come first, and the same `Ç` now takes two bytes.
  expect([...bytesDoArquivo({ conteudo: 'Ç', codificacao: 'utf-8', bom: true })]).toEqual([
    0xef, 0xbb, 0xbf, 0xc3, 0x87,
  ])
  // 02:05:09 UTC is 23:05:09 of the day before in São Paulo, so both date and hour must be
  // converted together.
  expect(diaEHoraLocal(new Date('2026-05-02T02:05:09Z'))).toEqual({ dia: '2026-05-01', hora: '230509' })
})
