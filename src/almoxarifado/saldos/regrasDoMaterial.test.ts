/*
 * Exercises the stock rules as pure functions: possession, EPI records, purchase suggestions,
 * counts, proof of delivery, codes and size checks. Small builders create lines and documents with
 * defaults, and each test overrides only the fields it is about. Dates are fixed against HOJE, so
 * results do not depend on the day the tests run.
 */
import { expect, test } from 'vitest'
import { devolucaoDaLinha } from '../epi/papeisDeEpi'
import type {
  ConfirmacaoFacial,
  DocumentoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  LinhaDoDocumento,
} from '../tiposDoMaterial'
import { avisosDeCa, situacaoDoCa } from './certificado'
import { lerCodigoDoAlmox, qrDaEtiquetaDoItem, qrDoComprovante } from './codigos'
import { descreverAparelho, pedeDesenhoAgora, regrasDaEntrega, resumoDaComprovacao } from './comprovacao'
import { problemaDaLinha } from './conferirDocumento'
import { consumosPorDia, curvaAbc, sugestaoDeCompra } from './consumo'
import { comAsDiferencas, linhaParaContar, linhasDaEtiqueta, linhasParaContar } from './contagem'
import { diferencasPorExplicar } from './diferencasPorExplicar'
import { fichaDeEpi } from './fichaDeEpi'
import { posseDoAlmox, saldoDoDestino } from './posse'
import { formatarQuantidade, quantidadeDigitada, quantosPorExtenso } from './quantidades'
import { saldosPorTamanho, situacaoDoSaldo } from './saldo'
import { chaveDoDestino, tituloDoDocumento } from './textosDoDocumento'

/**
 * Lateness, expiry and consumption windows below are worked out from this day.
 */
const HOJE = '2026-06-30'
const ana = { tipo: 'pessoa', funcionarioId: 'ana', nome: 'Ana' } as const
/**
 * Defaults to a size 40 boot on loan, so quantities left with the person are expected back.
 */
const linha = (quantidade: number, mais: Partial<LinhaDoDocumento> = {}): LinhaDoDocumento => ({
  itemId: 'bota',
  nome: 'Bota',
  categoria: 'epi',
  natureza: 'emprestimo',
  tamanho: '40',
  quantidade,
  ...mais,
})
/**
 * Shared by the whole file, so ids depend on what ran before; tests refer to a document's own id,
 * not to a literal.
 */
let n = 0
/**
 * Documents of the same day get the same time, which lets the cases below test ties within a day.
 */
const documento = (
  tipo: DocumentoDoAlmoxarifado['tipo'],
  dia: string,
  linhas: LinhaDoDocumento[],
  mais: Partial<DocumentoDoAlmoxarifado> = {},
): DocumentoDoAlmoxarifado => ({
  id: `d${++n}`,
  numero: `${n}`,
  tipo,
  quando: `${dia}T10:00:00.000-03:00`,
  localId: 'central',
  destino: ana,
  chaveIdempotencia: `d${n}`,
  linhas,
  ...mais,
})

test('o que volta abate primeiro o prazo mais próximo', () => {
  const saidas = ['2026-06-10', '2026-06-05', '2026-06-20'].map(devolverAte =>
    documento('saida', '2026-06-01', [linha(2, { devolverAte })]),
  )
  // Passed first in the array below but dated after the deliveries: the date decides, not the
  // position.
  const volta = documento('devolucao', '2026-06-02', [linha(3, { estado: 'danificado' })])
  // Of the 3 returned, 2 close 5 June and 1 comes off 10 June, which is now the earliest open date
  // and is before HOJE.
  expect(posseDoAlmox([volta, ...saidas], HOJE)).toMatchObject([
    { entregue: 6, devolvido: 3, comEle: 3, devolverAte: '2026-06-10', atrasado: true },
  ])
  // Only 3 are still out, so a return of 9 stops at zero instead of going to -6.
  const demais = documento('devolucao', '2026-06-03', [linha(9)])
  expect(posseDoAlmox([volta, ...saidas, demais], HOJE)).toMatchObject([
    { comEle: 0, devolverAte: null, atrasado: false },
  ])
  // The entry remains with 0 rather than vanishing from the map.
  expect(saldoDoDestino([volta, ...saidas, demais], { tipo: 'pessoa', id: 'ana' })).toEqual(new Map([['bota|40', 0]]))
})

const pessoal = (mais: Partial<LinhaDoDocumento> = {}) => linha(1, { natureza: 'pessoal', ...mais })
/**
 * An old boot handed back for disposal; the deliveries come from nova.
 */
const velha = (dia: string) => documento('devolucao', dia, [pessoal({ estado: 'descarte' })])
const nova = (dia: string) => documento('saida', dia, [pessoal()])

// The last column is how many boots stay with the person. A discarded piece does not cancel one
// delivered on the same day, so rows two and three keep 1, while a good return on that day does
// cancel it. A day later, the discarded piece is the delivered one and 0 remain. In the first row
// the return finds nothing delivered and takes nothing.
test.each<[string, DocumentoDoAlmoxarifado[], number]>([
  ['a de antes do sistema volta, e depois a nova sai', [velha('2026-06-01'), nova('2026-06-02')], 1],
  ['no balcão, a nova escreveu-se primeiro', [nova('2026-06-01'), velha('2026-06-01')], 1],
  ['a troca seguinte', [nova('2026-06-01'), nova('2026-06-09'), velha('2026-06-09')], 1],
  ['a nova volta boa no mesmo dia', [nova('2026-06-01'), documento('devolucao', '2026-06-01', [pessoal()])], 0],
  ['a de ontem estragou-se', [nova('2026-06-01'), velha('2026-06-02')], 0],
])('quantas botas ficam com a pessoa: %s', (_, documentos, comEle) => {
  expect(posseDoAlmox(documentos, HOJE)).toMatchObject([{ comEle }])
  // The EPI record has to reach the same number as the possession from the same documents.
  const naFicha = fichaDeEpi(documentos, 'ana', HOJE).map(um => um.quantidade - um.quantidadeDevolvida)
  expect(naFicha.reduce((soma, n) => soma + n, 0)).toBe(comEle)
})

test('o que se repõe por extravio já não se pede de volta, nem atrasa; estornada a reposição, volta a dever-se', () => {
  const entregar = (dia: string, quantos: number, devolverAte: string, motivo: string | null = null) =>
    documento('saida', dia, [linha(quantos, { devolverAte })], { motivo })
  // Replacing 3 lost pieces writes off 3 of the 4 already out: the 2 due on 8 June and 1 of those
  // due on 9 June.
  const reposicao = entregar('2026-06-20', 3, '2026-07-20', 'extravio')
  const documentos = [entregar('2026-06-01', 2, '2026-06-08'), entregar('2026-06-02', 2, '2026-06-09'), reposicao]
  // 7 delivered less 3 lost leaves 4: 1 due on 9 June and the 3 replacements due on 20 July.
  expect(posseDoAlmox(documentos, HOJE)).toMatchObject([
    { entregue: 7, devolvido: 0, perdido: 3, comEle: 4, devolverAte: '2026-06-09' },
  ])
  // This one closes 9 June, so the next date is 20 July and nothing is late.
  const volta = documento('devolucao', '2026-06-21', [linha(1)])
  const [posse] = posseDoAlmox([...documentos, volta], HOJE)
  expect(posse).toMatchObject({ comEle: 3, devolverAte: '2026-07-20', atrasado: false })
  // One text per delivery, in date order: the first wholly lost, the second with 1 returned and 1
  // lost, the replacement untouched. Non-breaking spaces are swapped for plain ones so the
  // expected text can be typed normally.
  expect(
    fichaDeEpi([...documentos, volta], 'ana', HOJE).map(um => devolucaoDaLinha(um).replaceAll('\u00a0', ' ')),
  ).toEqual(['Extraviado, reposto em 20/06/2026', '1 un em 21/06/2026 · 1 un extraviado, reposto em 20/06/2026', '—'])
  // With the replacement reversed, its 3 pieces and the loss both disappear: 2 + 2 = 4 are out
  // again, the earliest due on 8 June.
  const estornada = documentos.map(um => (um === reposicao ? { ...um, estornadoPor: 'x' } : um))
  expect(posseDoAlmox(estornada, HOJE)).toMatchObject([{ perdido: 0, comEle: 4, atrasado: true }])
  // Another reason writes nothing off, so 2 + 2 + 3 = 7 remain.
  expect(posseDoAlmox([...documentos.slice(0, 2), { ...reposicao, motivo: 'dano' }], HOJE)).toMatchObject([
    { comEle: 7 },
  ])
})

test('um documento estornado e o estorno não deixam rastro', () => {
  // The original carries estornadoPor and the reversal carries estornaDocumentoId; both must be
  // left out, without even a zero entry.
  const saida = documento('saida', '2026-06-01', [linha(2)], { estornadoPor: 'x' })
  const estorno = documento('saida', '2026-06-02', [linha(2)], { estornaDocumentoId: saida.id })
  expect(posseDoAlmox([saida, estorno], HOJE)).toEqual([])
  expect(fichaDeEpi([saida, estorno], 'ana', HOJE)).toEqual([])
})

test('a troca vencida aparece só na última entrega, até ela voltar inteira', () => {
  const entregar = (dia: string) => documento('saida', dia, [linha(1, { vidaUtilDias: 30 })])
  // Both pieces outlived their 30 days before HOJE, but the January one was superseded by the
  // March one.
  const documentos = [entregar('2026-01-01'), entregar('2026-03-01')]
  // A function, so that it reads the list again after the return is pushed.
  const vencidas = () => fichaDeEpi(documentos, 'ana', HOJE).map(({ trocaVencida }) => trocaVencida)
  expect(vencidas()).toEqual([false, true])
  // Returning 2 closes both deliveries, so there is no piece left to replace.
  documentos.push(documento('devolucao', '2026-04-01', [linha(2)]))
  expect(vencidas()).toEqual([false, false])
  expect(fichaDeEpi(documentos, 'ana', HOJE)[1]).toMatchObject({ devolvidoEm: '2026-04-01', estadoNaDevolucao: 'bom' })
})

const item = (campos: Partial<ItemDoAlmoxarifado>) => ({ id: 'i', nome: 'Luva', ...campos })

// Columns are the item's fields, available quantity, daily consumption, quantity to buy and
// reason. The first order is 18, three lots of 6. At 0.5 a day, 7 available asks for nothing, 6
// asks for 8, and 5.5 asks for 9, a whole number. A null consumption means no history.
test.each([
  [{ minimo: 10, maximo: 0, multiploCompra: 6 }, 4, 0, 18, 'Abaixo do mínimo'],
  [{}, 6, 0.5, 8, 'Abaixo do ponto de pedido sugerido'],
  [{}, 7, 0.5, 0, 'Em dia'],
  [{}, 5.5, 0.5, 9, 'Abaixo do ponto de pedido sugerido'],
  [{}, 0, null, 0, 'Sem mínimo e sem histórico de consumo'],
  // 93 em 90 dias, por 30 dias, são 31, e não 32.
  [{ prazoEntregaDias: 23 }, 0, 93 / 90, 62, 'Abaixo do ponto de pedido sugerido'],
])('sugere a compra de %j com %d disponíveis', (campos, disponivel, consumo, comprar, motivo) => {
  expect(sugestaoDeCompra(item(campos), disponivel, consumo)).toMatchObject({ comprar, motivo })
})

test('o consumo de 90 dias conta hoje e desconta o que se estornou', () => {
  // A positive delta on an exit stands for its reversal.
  const saiu = (delta: number, quando: string) => ({ itemId: 'i', tipo: 'saida', delta, quando }) as const
  // Ninety days ending on 30 June begin on 2 April: 29 days of April, 31 of May and 30 of June.
  // Net exits are 90 + 9 - 9 = 90, or 1 a day, and the 50 of 1 April fall outside.
  const linhas = [saiu(-90, `${HOJE}T23:59`), saiu(-9, '2026-04-02T10:00'), saiu(9, '2026-04-03T10:00')]
  expect(consumosPorDia([...linhas, saiu(-50, '2026-04-01T10:00')], HOJE, 90)).toEqual(new Map([['i', 1]]))
})

test('o item que cruza os 80% ainda é da classe A', () => {
  // The costs add up to 100, so each one is also its percentage. The running total before each
  // item is 0, 70, 90 and 96: the second starts below 80 and stays in A even though it ends at 90.
  const linhas = [70, 20, 6, 4].map((custo, i) => {
    return { itemId: `i${i}`, tipo: 'perda', delta: -1, quando: HOJE, custoUnitarioCentavos: custo } as const
  })
  expect(curvaAbc(linhas).map(({ classe }) => classe)).toEqual(['A', 'A', 'B', 'C'])
})

// A certificate is still good on its last day, so one ending on HOJE gives no warning. The wording
// differs between delivering and receiving, and a return is not checked even without a number.
test.each([
  ['saida', null, null, 'sem número de CA no cadastro'],
  ['saida', '123', '2026-06-29', 'Pode entregar o que foi comprado dentro da validade'],
  ['entrada', '123', '2026-06-29', 'confira com o fornecedor'],
  ['saida', '123', null, 'sem a data de validade da consulta oficial'],
  ['saida', '123', HOJE, ''],
  ['devolucao', null, null, ''],
] as const)('%s de EPI com CA %s até %s', (tipo, ca, caValidade, aviso) => {
  const epi = { ca, caValidade, caConsultadoEm: null, vidaUtilDias: null }
  const itens = new Map([['bota', { nome: 'Bota', categoria: 'epi', epi } as const]])
  // Two lines of the same item must produce a single warning.
  const avisos = avisosDeCa({ tipo, linhas: [linha(1), linha(2)] }, { itens, hoje: HOJE })
  expect(avisos).toEqual(aviso ? [expect.stringContaining(aviso)] : [])
})

test('o CA que vence em 30 dias já avisa', () => {
  const ate = (caValidade: string) =>
    situacaoDoCa({ ca: '1', caValidade, caConsultadoEm: null, vidaUtilDias: null }, HOJE).situacao
  // Yesterday has expired, today through the 30th day ahead (30 July) is about to expire, and the
  // 31st day ahead is still valid.
  expect(['2026-06-29', HOJE, '2026-07-30', '2026-07-31'].map(ate)).toEqual([
    'vencido',
    'vencendo',
    'vencendo',
    'valido',
  ])
})

test('o que se moveu depois do número não é diferença; o que foi ajustado nunca saiu', () => {
  // The shelf held 10 at 10h, and the balance is 8 now because 2 left at 11h.
  const contagem = {
    localId: 'central',
    linhas: [{ itemId: 'i', tamanho: null, nome: 'Luva', unidade: 'un', contado: 10, contadoEm: '2026-06-10T10' }],
  }
  const doItem = { itemId: 'i', tamanho: null }
  const movimentos = [
    { ...doItem, tipo: 'saida', quando: '2026-06-10T11', delta: -2 },
    // O de outra contagem da mesma prateleira.
    { ...doItem, tipo: 'ajuste', quando: '2026-06-10T13', delta: -1 },
  ] as const
  const saldos = new Map([['i', { id: 'i', porLocal: { central: { unico: { saldo: 8, reservado: 0 } } } }]])
  // Undoing the exit gives 8 + 2 = 10, equal to the count. Undoing the -1 adjustment as well would
  // give 11 and a false difference of -1.
  expect(comAsDiferencas(contagem, saldos, movimentos)).toMatchObject([{ esperado: 10, delta: 0 }])
})

// Columns are the steps, what each count found and the difference left unexplained, starting from
// 10. Where an exit of 3 was later reversed, finding 10 means it never happened and finding 7
// means the goods did leave, so both leave 0. Finding 5 is 2 short of the nearer explanation,
// hence -2.
test.each([
  ['a saída que nunca houve', [{ quando: '1', quantidade: -3, estornadoEm: '3' }], [10], [0]],
  ['a que se escreve de novo com outro nome', [{ quando: '1', quantidade: -3, estornadoEm: '3' }], [7], [0]],
  ['a que sumiu sem papel', [{ quando: '1', quantidade: -3, estornadoEm: '3' }], [5], [-2]],
  [
    'uma entrada e uma saída que nunca houve, vistas por contagens diferentes',
    [
      { quando: '1', quantidade: 3, estornadoEm: '5' },
      { quando: '3', quantidade: -2, estornadoEm: '6' },
    ],
    [10, 10],
    [0, 0],
  ],
  [
    'o engano que se desfez entre duas contagens, e só a segunda acertou',
    [
      { quando: '1', quantidade: 3, estornadoEm: '3' },
      { quando: '1', quantidade: -3, estornadoEm: '5' },
    ],
    [10, 10],
    [0, 0],
  ],
])('as contagens dizem o que os estornos não dizem: %s', (_, passos, contados, porExplicar) => {
  // Counts fall at times 2 and 4, between the steps; single digits keep their order when compared
  // as text.
  const contagens = contados.map((contado, i) => ({ contado, contadoEm: String(2 * i + 2) }))
  expect(diferencasPorExplicar(10, passos, contagens)).toEqual(porExplicar)
})

test('os ajustes da comprovação valem mesmo mal gravados', () => {
  // An unknown signature mode falls back to the drawing, and the text 'true' is not taken as a
  // boolean. The list loses its blanks, its repeats after trimming and its non-text entries.
  expect(
    regrasDaEntrega({
      assinaturaNaEntrega: 'carimbo',
      rostoNaBaixaEAjuste: 'true',
      fotoComprovacaoTipos: ['Arma', ' Arma ', '', 3],
    }),
  ).toEqual({ assinaturaNaEntrega: 'desenho', rostoNaBaixaEAjuste: false, fotoComprovacaoTipos: ['Arma'] })
})

/**
 * The time is in UTC; the summary below shows 13:05Z as 10:05.
 */
const rosto = (resultado: ConfirmacaoFacial['resultado'], motivo?: string): ConfirmacaoFacial => ({
  resultado,
  em: '2026-06-30T13:05:00Z',
  aparelho: 'iPhone',
  ...(motivo && { motivo }),
})

// In face mode the drawing is a fallback: not asked for before the attempt or after a match, only
// after a failure. In the combined mode it is asked for even after a match.
test.each([
  ['desenho', null, true],
  ['rosto', null, false],
  ['rosto', rosto('confere'), false],
  ['rosto', rosto('falhou'), true],
  ['rosto-e-desenho', rosto('confere'), true],
] as const)('com "%s", o desenho se pede depois do rosto %j: %s', (assinaturaNaEntrega, confirmacao, pede) => {
  expect(pedeDesenhoAgora({ assinaturaNaEntrega }, confirmacao && { confirmacao })).toBe(pede)
})

// Columns are the face result, what was kept as proof and the summary. A drawing alone gives no
// summary. A failure whose reason is the camera reads as camera unavailable, not as a face that
// did not match.
test.each([
  [null, {}, ''],
  [null, { temDesenho: true }, ''],
  [null, { motivoSemFoto: 'sem câmera' }, 'Câmera indisponível — sem assinatura nem foto'],
  [null, { temFoto: true, temDesenho: true }, 'Foto tirada no momento da entrega, com assinatura'],
  [rosto('sem-cadastro'), { temFoto: true, temDesenho: true }, 'Sem rosto cadastrado — assinatura e foto'],
  [rosto('falhou', 'a câmera foi negada'), { temDesenho: true }, 'Câmera indisponível — só assinatura'],
  [
    rosto('confere'),
    { temFoto: true },
    'Reconhecimento facial confirmado em 30/06/2026 às 10:05, aparelho iPhone, com foto',
  ],
])('resume a prova %j com %j', (confirmacao, ficou, resumo) => {
  expect(resumoDaComprovacao(confirmacao, ficou)).toBe(resumo)
})

// Without "Mobile" in the agent, Android counts as a tablet. The application flag adds its note to
// the phone but not to the Linux computer.
test.each([
  ['Mozilla (Linux; Android 14) Mobile', true, 'celular Android (aplicativo)'],
  ['Mozilla (Linux; Android 14)', false, 'tablet Android'],
  ['Mozilla (X11; Linux x86_64)', true, 'computador Linux'],
  ['', true, 'aparelho não identificado'],
])('o aparelho de "%s"', (agente, noAplicativo, nome) => expect(descreverAparelho(agente, noAplicativo)).toBe(nome))

test('cada código se lê de volta, e o de outra coisa não é do almoxarifado', () => {
  const itens = [{ id: 'i', codigoBarras: '789' }]
  const ler = (codigo: string) => lerCodigoDoAlmox(codigo, itens)
  // A size containing "|" must come back whole.
  expect(ler(qrDaEtiquetaDoItem('x', 'G|1'))).toEqual({ tipo: 'item', itemId: 'x', tamanho: 'G|1' })
  expect(ler(qrDoComprovante('d'))).toEqual({ tipo: 'documento', documentoId: 'd' })
  // A plain barcode is looked up among the items, ignoring spaces around it, and says nothing of
  // size.
  expect(ler(' 789 ')).toEqual({ tipo: 'item', itemId: 'i', tamanho: null })
  expect([ler(''), ler('ZOLT-ATIVO|i'), ler('https://x.example/app/equipamentos?bem=i')]).toEqual([null, null, null])
})

// "1.500" is refused because it may be one and a half or fifteen hundred, while "0.500" cannot be
// thousands and reads as 0.5.
test.each([
  ['1,5', 1.5],
  ['1.5', 1.5],
  ['0.500', 0.5],
  ['1.500', null],
  ['-2', null],
  ['dois', null],
])('lê a quantidade "%s"', (digitado, quantidade) => expect(quantidadeDigitada(digitado)).toBe(quantidade))

test('textos e chaves', () => {
  expect(tituloDoDocumento({ tipo: 'saida', destino: ana, estornaDocumentoId: 'x' })).toBe(
    'Estorno — Comprovante de entrega de material',
  )
  // Sector keys ignore case and outer spaces, so the same sector typed differently stays one
  // destination.
  expect(chaveDoDestino({ tipo: 'setor', nome: ' Portaria Sul ' })).toBe('setor|portaria sul')
  // Zero takes the plural; only exactly 1 takes the singular.
  expect([0, 1, 1500].map(quantos => quantosPorExtenso(quantos, 'item', 'itens'))).toEqual([
    '0 itens',
    '1 item',
    '1.500 itens',
  ])
  // The raw sum is 0.30000000000000004, rounded before it is written. An absent quantity shows a
  // dash instead of 0.
  expect([formatarQuantidade(0.1 + 0.2), formatarQuantidade(null)]).toEqual(['0,3', '—'])
})

test('os tamanhos fora da grade que têm registro vêm depois dela', () => {
  const saldo = { porLocal: { central: { GG: { saldo: 1, reservado: 0 } }, sul: { P: { saldo: 4, reservado: 1 } } } }
  // The blank entry in the grade is dropped. P has 4 with 1 reserved, so 3 are available; GG is
  // outside the grade but has a record, so it follows.
  expect(saldosPorTamanho({ grade: ['P', ''] }, saldo)).toEqual([
    { tamanho: 'P', saldo: 4, disponivel: 3 },
    { tamanho: 'GG', saldo: 1, disponivel: 1 },
  ])
  // Against a minimum of 5, exactly 5 is already enough.
  expect([-1, 0, 1, 5].map(quanto => situacaoDoSaldo(quanto, 5))).toEqual(['negativo', 'zerado', 'abaixo', 'ok'])
})

// Columns are the document type (undefined for a request), what is left without a size, the
// expected problem and the place. An exit passes only while a positive leftover exists in that
// same place, an adjustment may also settle a negative one, and a return passes even with none.
test.each<[string, DocumentoDoAlmoxarifado['tipo'] | undefined, number, string | null, localId?: string]>([
  ['já nada sobra de antes da grade', 'saida', 0, 'Bota: escolha o tamanho.'],
  ['ainda sobra, e entrega-se até acabar', 'saida', 2, null],
  ['só sobra noutra base', 'saida', 2, 'Bota: escolha o tamanho.', 'sul'],
  ['o que ficou a dever-se não se deve mais', 'saida', -2, 'Bota: escolha o tamanho.'],
  ['o que ficou a dever-se acerta-se', 'ajuste', -2, null],
  ['o que entra agora tem tamanho', 'entrada', 2, 'Bota: escolha o tamanho.'],
  ['o que se requisita agora tem tamanho', undefined, 2, 'Bota: escolha o tamanho.'],
  ['volta o que se entregou antes da grade', 'devolucao', 0, null],
])('sem o tamanho, no item que passou a tê-los: %s', (_, tipo, sobra, problema, localId = 'central') => {
  const itens = new Map([['bota', { nome: 'Bota', grade: ['40'] }]])
  // The leftover sits only in 'central', so the row that asks for 'sul' finds nothing there.
  const saldos = new Map([['bota', { id: 'bota', porLocal: { central: { unico: { saldo: sobra, reservado: 0 } } } }]])
  const linha = { itemId: 'bota', tamanho: null, quantidade: 1 }
  expect(problemaDaLinha(linha, { itens, saldos }, { tipo, localId })).toBe(problema)
})

test('do que era de antes da grade só se conta o que ainda sobra ali', () => {
  const bota = { id: 'bota', nome: 'Bota', grade: ['40', '41'] }
  // The entry without a size, shown as null, is offered only while something remains under it, and
  // comes after the grade.
  const aContar = (sobra: number) => {
    const porLocal = { central: { unico: { saldo: sobra, reservado: 0 } } }
    const linhas = linhasParaContar([bota], new Map([['bota', { id: 'bota', porLocal }]]), 'central')
    return linhas.map(({ tamanho }) => tamanho)
  }
  expect([aContar(0), aContar(3)]).toEqual([
    ['40', '41'],
    ['40', '41', null],
  ])
})

// Columns are the size on the label, the sizes already in the count and the lines that open. A
// label without a size, or with one that has no record, opens the expected lines, or the item's
// grade when the count has none.
test.each<[string, string | null, string[], (string | null)[]]>([
  ['do tamanho que se espera', '40', ['40', '41'], ['40']],
  ['sem tamanho', null, ['40', '41'], ['40', '41']],
  ['do que saiu da grade, e se achou na prateleira', '42', ['40', '41'], ['42']],
  ['que nunca houve', 'G', ['40', '41'], ['40', '41']],
  ['de um item que a contagem não esperava', null, [], ['40', '41']],
])('a etiqueta %s abre as linhas que se podem contar', (_, tamanho, naContagem, abertas) => {
  const bota = { id: 'bota', nome: 'Bota', grade: ['40', '41'] }
  const nada = { saldo: 0, reservado: 0 }
  // Size 42 has left the grade but keeps a record, even at zero, and that is what lets its label
  // open a line; G has no record at all.
  const saldo = { id: 'bota', porLocal: { central: { unico: nada, 42: nada } } }
  const linhas = naContagem.map(um => linhaParaContar(bota, um))
  const lidas = linhasDaEtiqueta({ linhas, localId: 'central' }, bota, tamanho, saldo)
  expect(lidas.map(linha => linha.tamanho)).toEqual(abertas)
})
