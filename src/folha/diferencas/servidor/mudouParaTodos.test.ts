/*
 * Opens a test server, pays one month for Ana, Bia and Caio, then changes something that month was
 * calculated from and checks whose recado appears. The setup runs once, at module level, and the
 * tests share its bank, so their order matters: some undo what they changed, others leave it for
 * the tests after them. Most cases write a document, wait for the gatilhos and read the recados or
 * the pedido. A few call mudouParaTodos and mesesEmQueMudou directly, with no bank at all.
 */
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { convencao, ligadas, SINDICATOS, versoes } from '@/convencoes/regua/paraTestes'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { diasDoMes, mesAnterior, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularMes } from '../../calculo/calcularMes'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { corpoDoFechamento, linhaAFechar, planoDoFechamento } from '../../fechamento/planoDoFechamento'
import { FOLHA_COM_LINHAS } from '../../folhaFechada'
import { diferencasDaLinha } from '../mudancasDepoisDoPagamento'
import { mesesEmQueMudou, mudouParaTodos } from '../oQueValeParaTodos'
import { assinaturaDasDiferencas, recadoEmAberto } from '../recados'
import type { RecadoDoMesFechado } from '../tipos'
import { lembrarDoQueFicou } from './deixarRecado'
import { TABELAS_EMBUTIDAS } from './tabelasEmbutidas.rotina'

// A diferença da noite tem o valor do mês: a de novembro não é a de dezembro.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-12-15T12:00:00-03:00') })
const { banco, gatilhos, rotinas } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * With the clock held at 15 December 2026, MES is 2026-11, the paid month, and ESTE_MES is
 * 2026-12-01, a month still unpaid. Both are read after the clock is set; before it, they would
 * follow the machine's date.
 */
const MES = mesAnterior(hoje().slice(0, 7))
const ESTE_MES = `${hoje().slice(0, 7)}-01`
/** Com "/" à frente, é da plataforma. */
const gravar = (caminho: string, dados: object) =>
  banco.mesclar(caminho.startsWith('/') ? caminho.slice(1) : `${RAIZ}/${caminho}`, dados)
const lerMes = () => lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia: MES, empresaId: 'e1', hoje: hoje() })

await gravar('empresas/e1', { nome: 'Alfa' })
const tarifasVT = ['a', 'b'].map(id => ({ id, nome: id, modo: 'onibus', valorCentavos: 3_00 }))
await gravar('config/dp', { tarifasVT, ...ligadas() })
const tabela = (percentual: number) => ({ nome: 'Tabela', noturno: { percentual } })
/**
 * Clauses given here sit beside the link to table t and win over it: the state convention has none
 * and takes the table's 25, while the city one fixes its own 40.
 */
const daTabela = (clausulas: object = {}) => ({ versoes: versoes({ bibliotecaConvencaoId: 't', ...clausulas }) })
await gravar('/convencoes/t', tabela(25))
for (const { id, ...sindicato } of SINDICATOS) await gravar(`sindicatos/${id}`, sindicato)
for (const { id, ...instrumento } of [
  convencao('estadual', daTabela()),
  convencao('municipal', { sindicatoLaboralId: 'cidade', ...daTabela({ adicionais: { noturnoPercentual: 40 } }) }),
])
  await gravar(`instrumentos/${id}`, instrumento)
const TODOS = ['ana', 'bia', 'caio']
const trechos = ['a', 'b'].map(id => ({ id, tarifaId: id, tarifaCentavos: 3_00, viagensDia: 2 }))
// Dos três, só o vigilante tem convenção.
for (const [id, horaEntrada] of Object.entries({ ana: '22:00', bia: '08:00', caio: '22:00' })) {
  await gravar(`postos/${id}`, { nome: `Posto de ${id}`, clienteId: 'c', uf: 'RJ', municipio: 'Maricá' })
  await gravar(`escalas/${id}`, {
    funcionarioId: id,
    postoId: id,
    status: 'Ativo',
    tipoJornada: '5x2',
    horaEntrada,
  })
  const contrato = { status: 'Ativo', empresaId: 'e1', admissao: '2020-01-10', salarioCentavos: 3000_00 }
  // Ana works the same nights as Caio but follows no convention, and Bia works by day. So a night
  // percentage changed in a convention reaches only Caio, and one changed in config/dp reaches
  // only Ana.
  const cargo = id === 'caio' ? 'Vigilante' : ''
  await gravar(`funcionarios/${id}`, { nome: id, cargo, ...contrato, usaVT: true, valeTransporte: { trechos } })
}
// Quinze noites: 120 horas de pagamento.
for (const dia of diasDoMes(MES).slice(4, 19))
  for (const id of ['ana', 'caio']) {
    const batida = (tipo: string, data: string) =>
      gravar(`pontos/${id}-${tipo}-${dia}`, { funcionarioId: id, postoId: id, tipo, data })
    // The times are UTC: 01:00 of the next day is 22:00 of `dia` at -03:00, and the exit at 09:00
    // is 06:00. That makes 8 hours a night, and 15 nights give the 120.
    await batida('Entrada', `${somarDias(dia, 1)}T01:00:00.000Z`)
    await batida('Saída', `${somarDias(dia, 1)}T09:00:00.000Z`)
  }
// The gatilhos set off by the setup must finish while no payroll is closed, when pedirRevisao
// finds nothing to ask for. Running after the closing, they would count as changes to a paid
// month.
await gatilhos.esperar()
const contexto = await lerMes()
const plano = planoDoFechamento(contexto)
/**
 * What is paid comes from the same calculation the review later repeats, so right after the
 * closing the two agree and any difference comes from what a test changes.
 */
const linhas = (await calcularMes(contexto)).pessoas.map(pessoa => linhaAFechar(plano, pessoa))
const corpo = corpoDoFechamento(plano, linhas, { por: 'DP', em: `${ESTE_MES}T00:00:00.000Z`, pagamentoEm: ESTE_MES })
await banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, plano.id, corpo))
await gatilhos.esperar()

/** Quem, depois da mudança, tem um mês pago a rever. */
async function aRever(caminho: string, mudanca: object) {
  // Numa máquina ocupada, o relógio do teste quase não anda, e duas mudanças na mesma hora são uma só.
  vi.advanceTimersByTime(1_000)
  await gravar(caminho, mudanca)
  await gatilhos.esperar()
  const recados = await banco.buscar<{ funcionarioId: string; dispensa?: object }>(`${RAIZ}/recados_do_mes_fechado`)
  // Each call starts without recados, so the next result shows only what its own change caused.
  // The ones with a dispensa are deleted too, although they are not returned.
  for (const { id } of recados) await banco.apagar(`${RAIZ}/recados_do_mes_fechado/${id}`)
  return recados.filter(({ dispensa }) => !dispensa).map(({ funcionarioId }) => funcionarioId)
}

const base = (...municipios: string[]) => ({ base: { uf: 'RJ', municipios } })

const promovidaEm = (aPartirDe: string) => ({
  cargo: 'Vigilante',
  vigenciasContratuais: [
    { aPartirDe, muda: { cargo: 'Vigilante' }, antes: { cargo: 'Porteira' }, motivo: 'promocao', em: '' },
  ],
})
/** Publicada em dezembro, com uma alíquota só. */
const tabelaDoInss = (desde: string) => ({
  chave: 'folha.inss_empregado.tabela',
  dimensoes: {},
  escopo: { tipo: 'global', id: null },
  valor: { faixas: [{ ate_centavos: 9000_00, aliquota: 50_000 }] },
  vigencia: { inicio: desde, fim: null },
  situacao: 'confirmado',
  entraNoCalculo: true,
  desfeita: false,
})
const semCargo = { cargo: '', vigenciasContratuais: [] }

// Each row gives the change, how to undo it and who should be told, Caio when nobody is named. In
// the union row, adding MARICÁ, where the postos are, moves Caio from the state convention at 25
// to the city one at 40. The rows dated ESTE_MES expect nobody, because November stays as it was
// paid.
test.each<[string, string, object, object, string[]?]>([
  ['na cláusula', 'instrumentos/estadual', daTabela({ adicionais: { noturnoPercentual: 40 } }), daTabela()],
  ['na tabela que a plataforma mantém', '/convencoes/t', tabela(40), tabela(25)],
  ['na base do sindicato', 'sindicatos/cidade', base('NITEROI', 'MARICÁ'), base('NITEROI')],
  ['na função de quem passou a segui-la', 'funcionarios/ana', promovidaEm(`${MES}-01`), semCargo, ['ana']],
  ['na tabela do INSS', '/fiscal_global_valores/inss', tabelaDoInss(`${MES}-01`), { desfeita: true }, TODOS],
  ['na do INSS, só daqui em diante', '/fiscal_global_valores/deste', tabelaDoInss(ESTE_MES), { desfeita: true }, []],
  ['na função, só daqui em diante', 'funcionarios/ana', promovidaEm(ESTE_MES), semCargo, []],
])(
  'o que muda depois de pago o mês, %s, diz-se de quem recebeu outro valor; desfeito, de ninguém',
  async (_, caminho, mudanca, comoEra, quem = ['caio']) => {
    expect(await aRever(caminho, mudanca)).toEqual(quem)
    expect(await aRever(caminho, comoEra)).toEqual([])
  },
)

test('a tabela que vem numa versão nova do sistema também pede que se revejam os meses pagos pela antiga', async () => {
  const pedidoDepois = async (mudar?: (linha: LinhaDeCalculo) => LinhaDeCalculo) => {
    const { linhas } = (await banco.ler<{ linhas: LinhaDeCalculo[] }>(TABELAS_EMBUTIDAS)) ?? { linhas: [] }
    if (mudar) await banco.gravar(TABELAS_EMBUTIDAS, { linhas: linhas.map(mudar) })
    // An earlier test or call may have left a pedido for this month, and even one already dealt
    // with stays in the bank with `quem` empty. Only after deleting it does its presence prove
    // that this run asked.
    await banco.apagar(`${RAIZ}/meses_pagos_a_rever/${MES}`)
    await rotinas.rodar('tabelasEmbutidas')
    return !!(await banco.ler(`${RAIZ}/meses_pagos_a_rever/${MES}`))
  }
  const minimoDe = (ano: string) => (linha: LinhaDeCalculo) =>
    linha.chave === 'folha.salario_minimo' && linha.vigencia.inicio?.startsWith(ano) ? { ...linha, valor: 1 } : linha
  expect(await pedidoDepois()).toBe(false)
  // The stored copy plays the older version: its 2026 minimum wage becomes 1, the routine sees
  // that November would change, asks for the review and stores the current tables. That is why the
  // next call gives false. The 2024 line does not reach the paid month, so altering it asks for
  // nothing.
  expect(await pedidoDepois(minimoDe('2026'))).toBe(true)
  expect(await pedidoDepois()).toBe(false)
  expect(await pedidoDepois(minimoDe('2024'))).toBe(false)
  const reducaoDesde = (inicio: string) => (linha: LinhaDeCalculo) =>
    linha.chave === 'folha.irrf.reducao_mensal' ? { ...linha, vigencia: { ...linha.vigencia, inicio } } : linha
  // Here only the start date differs: the stored copy says December, the current table starts
  // earlier, and so November was paid without it.
  expect(await pedidoDepois(reducaoDesde(ESTE_MES))).toBe(true)
  // A que a versão anterior ainda não trazia.
  const { linhas } = (await banco.ler<{ linhas: LinhaDeCalculo[] }>(TABELAS_EMBUTIDAS))!
  await banco.gravar(TABELAS_EMBUTIDAS, { linhas: linhas.filter(({ chave }) => chave !== 'folha.irrf.reducao_mensal') })
  expect(await pedidoDepois()).toBe(true)
})

test('fechado de novo o 13º, revê-se a folha de dezembro, que dizia o que lhe faltava', async () => {
  const folha = `${RAIZ}/folhas_fechadas/2025-12__e1`
  // Written without gatilhos, so that only the closing of the 13º can create the pedido. The sheet
  // is deleted the same way at the end, or later tests would find a second paid month.
  await banco.semGatilhos().gravar(folha, { competencia: '2025-12', empresaId: 'e1' })
  const fechar = async (situacao: string) => {
    await gravar('decimos_fechados/2025_anual_e1', { ano: 2025, parcela: 'anual', empresaId: 'e1', situacao })
    await gatilhos.esperar()
    return !!(await banco.ler(`${RAIZ}/meses_pagos_a_rever/2025-12`))
  }
  // The three calls run in order on the same document: the first closing and the reopening ask for
  // nothing, and only the second closing does.
  expect([await fechar('fechada'), await fechar('reaberta'), await fechar('fechada')]).toEqual([false, false, true])
  for (const caminho of [folha, `${RAIZ}/decimos_fechados/2025_anual_e1`]) await banco.semGatilhos().apagar(caminho)
})

test('desfeita a mudança, sai o recado que a revisão deixou, e fica o que já havia', async () => {
  const doCaio = `recados_do_mes_fechado/${MES}__caio`
  const deAntes = `${ESTE_MES}T12:00:00.000Z`
  const mudar = async (percentual: number) => {
    vi.advanceTimersByTime(1_000)
    await gravar('/convencoes/t', tabela(percentual))
    await gatilhos.esperar()
    return (await banco.ler<RecadoDoMesFechado>(`${RAIZ}/${doCaio}`))?.ultimaMudancaEm || null
  }
  await mudar(40)
  // The second change must keep what existed before the first one, which was nothing. If it kept
  // the time of the 40 as the earlier state, going back to 25 would restore that time instead of
  // giving null.
  expect(await mudar(45)).not.toBeNull()
  expect(await mudar(25)).toBeNull()
  await gravar(doCaio, { competencia: MES, funcionarioId: 'caio', ultimaMudancaEm: deAntes })
  expect(await mudar(40)).not.toBe(deAntes)
  // Now there was a recado before the review: the change to 40 puts a newer time over it, and the
  // return to 25, the percentage paid, brings the old time back.
  expect(await mudar(25)).toBe(deAntes)
  await banco.apagar(`${RAIZ}/${doCaio}`)
})

const daBia = `${RAIZ}/recados_do_mes_fechado/${MES}__bia`
/** Se, publicada a tabela, há o que rever à Bia. */
async function publicar(aliquota: number, desfeita = false) {
  vi.advanceTimersByTime(1_000)
  const valor = { faixas: [{ ate_centavos: 9000_00, aliquota }] }
  await gravar('/fiscal_global_valores/outra', { ...tabelaDoInss(`${MES}-01`), valor, desfeita })
  await gatilhos.esperar()
  const recado = await banco.ler<RecadoDoMesFechado>(daBia)
  return recadoEmAberto(recado ?? undefined, ESTE_MES, null)
}

test('o que um acerto deixou por lembrar, por causa de uma tabela, sai quando ela se desfaz', async () => {
  expect(await publicar(50_000)).toBe(true)
  // Moves the clock so that the acerto is later than the publication before it, and publicar moves
  // it again before the next table.
  vi.advanceTimersByTime(1_000)
  const acertadoEm = new Date().toISOString()
  await banco.transacao(async t =>
    lembrarDoQueFicou(t, AMBIENTE_DE_TESTE, { competencia: MES, funcionarioId: 'bia', acertadoEm }),
  )
  expect([await publicar(40_000), await publicar(40_000, true)]).toEqual([true, false])
})

test('dispensada uma diferença, a de outra tabela diz-se de novo; desfeita essa, volta a calar-se', async () => {
  expect(await publicar(50_000)).toBe(true)
  const deAgora = await lerMes()
  const [fechada] = deAgora.fechadasDoMes
  const linha = fechada!.linhas.find(({ funcionarioId }) => funcionarioId === 'bia')!
  const assinatura = assinaturaDasDiferencas(diferencasDaLinha(deAgora, fechada!, linha))
  vi.advanceTimersByTime(1_000)
  await banco.mesclar(daBia, { dispensa: { em: new Date().toISOString(), assinatura } })
  // The dispensa holds the signature of the difference made by 50_000. With 40_000 the signature
  // is another, so the recado opens again; back at 50_000 it matches the dismissed one and closes.
  expect([await publicar(40_000), await publicar(50_000)]).toEqual([true, false])
  await aRever('/fiscal_global_valores/outra', { desfeita: true })
})

test('a função de quem não está na folha não pede que se refaça a conta dos outros', async () => {
  const pedido = () => banco.ler(`${RAIZ}/meses_pagos_a_rever/${MES}`)
  await gravar('funcionarios/dora', { nome: 'Dora', cargo: 'Porteira', empresaId: 'e1', admissao: ESTE_MES })
  const deAntes = await pedido()
  vi.advanceTimersByTime(1_000)
  await gravar('funcionarios/dora', { cargo: 'Vigilante' })
  await gatilhos.esperar()
  // Dora was admitted this month and has no line in the November payroll, so the gatilho finds no
  // paid month of hers and pedirRevisao returns before writing. The pedido must stay exactly as it
  // was.
  expect(await pedido()).toEqual(deAntes)
})

test('a função de um não refaz a conta dos outros', async () => {
  expect(await aRever('/convencoes/t', tabela(40))).toEqual(['caio'])
  // Caio is still owed the 40 here, but his recado was deleted by the previous call and this
  // pedido names only Ana. If the whole month were redone, he would appear beside her.
  expect(await aRever('funcionarios/ana', promovidaEm(`${MES}-01`))).toEqual(['ana'])
  expect(await aRever('funcionarios/ana', semCargo)).toEqual([])
  expect(await aRever('/convencoes/t', tabela(25))).toEqual([])
})

const integracao = (valeDesde: string) => ({
  integracoesVT: [{ id: 'i', nome: 'Duas por uma', tarifaIds: ['a', 'b'], conducoes: 2, tetoCentavos: 3_00 }],
  valeDesde,
})
const tetoPelosDias = (valeDesde: string) => ({ tetoVtProporcionalPorEmpresa: { e1: true }, valeDesde })
const noturno = (percentual: number, valeDesde: string) => ({ noturno: { percentual }, valeDesde })

// These rows are not undone, so each one adds to those before it. The 30% night rate dated from
// the paid month stays in config/dp, which is why Ana appears again in the row about Bia's posto:
// that change redoes everybody's account.
test.each<[string, string, object, string[]]>([
  ['o fecho do financeiro', 'config/dp', { fechadoAte: MES }, []],
  ['o telefone do posto', 'postos/ana', { telefone: '11 5555-0000' }, []],
  ['a integração das passagens, só daqui em diante', 'config/dp', integracao(ESTE_MES), []],
  ['o teto do transporte pelos dias, só daqui em diante', 'config/dp', tetoPelosDias(ESTE_MES), []],
  ['o adicional noturno, só daqui em diante', 'config/dp', noturno(25, ESTE_MES), []],
  ['o adicional noturno, desde o mês pago', 'config/dp', noturno(30, `${MES}-01`), ['ana']],
  [
    'o risco de um posto',
    'postos_risco/bia',
    { adicionalPericulosidade: true, vigenteDe: `${MES}-01` },
    ['ana', 'bia'],
  ],
])('o que vale para todos e se soube depois de pago o mês: %s', async (_, caminho, mudanca, quem) => {
  expect(await aRever(caminho, mudanca)).toEqual(quem)
})

test('o posto novo, e o risco que só vale deste mês em diante, não pedem que se refaça nenhum mês pago', () => {
  const risco = { adicionalPericulosidade: true, vigenteDe: ESTE_MES }
  expect(mudouParaTodos({ colecao: 'postos', antes: null, depois: { uf: 'RJ' } })).toBe(false)
  // The month returned is the current one, still unpaid, so pedirRevisao would find no closed
  // payroll for it.
  expect(mesesEmQueMudou({ colecao: 'postos_risco', antes: null, depois: risco }, hoje())).toEqual([
    ESTE_MES.slice(0, 7),
  ])
})

test('a convenção que já era seguida, e só agora se anexou à empresa ou se disse de outro tipo, pede que se refaçam os meses dela', () => {
  const depois = { ...convencao('cct', { versoes: versoes({}, { vigenteDe: `${MES}-01`, vigenteAte: `${MES}-28` }) }) }
  for (const eraAntes of [{ anexos: [] }, { tipo: 'ACT' }]) {
    const mudanca = { colecao: 'instrumentos', antes: { ...depois, ...eraAntes }, depois }
    expect(mudouParaTodos(mudanca)).toBe(true)
    expect(mesesEmQueMudou(mudanca, hoje())).toEqual([MES])
  }
  const comObservacao = { ...depois, versoes: versoes({ observacoes: ['cesta no Natal'] }) }
  const soOTexto = { colecao: 'instrumentos', antes: { ...depois, versoes: versoes({}) }, depois: comObservacao }
  // A note added to the text changes no amount, so no month is returned even though the document
  // is different.
  expect(mesesEmQueMudou(soOTexto, hoje())).toEqual([])
})

test('a exceção sindical que se diz tarde, ou se desfaz, pede que se refaçam os meses dela', () => {
  const excecao = { instrumentoId: 'cct', desde: `${MES}-01`, motivo: 'parecer do jurídico', por: 'DP', em: '' }
  const [antes, depois] = [{ id: 'ana' }, { id: 'ana', enquadramentoSindical: [excecao] }]
  for (const mudanca of [
    { colecao: 'funcionarios', antes, depois },
    { colecao: 'funcionarios', antes: depois, depois: antes },
  ]) {
    expect(mudouParaTodos(mudanca)).toBe(true)
    // The exception has no end date, so it reaches from MES to the current month, listed newest
    // first; adding it and removing it give the same months. Changing only its motivo gives none.
    expect(mesesEmQueMudou(mudanca, hoje())).toEqual([ESTE_MES.slice(0, 7), MES])
  }
  const outroMotivo = { id: 'ana', enquadramentoSindical: [{ ...excecao, motivo: 'parecer revisto' }] }
  expect(mesesEmQueMudou({ colecao: 'funcionarios', antes: depois, depois: outroMotivo }, hoje())).toEqual([])
})

test('a diferença que se disse não ser erro não volta a dizer-se', async () => {
  const deAgora = await lerMes()
  const [fechada] = deAgora.fechadasDoMes
  const daAna = diferencasDaLinha(
    deAgora,
    fechada!,
    fechada!.linhas.find(({ funcionarioId }) => funcionarioId === 'ana')!,
  )
  // Ana differs because of the 30% left in config/dp by the table of cases above. The value agrees
  // with ten points more on 120 hours at 3000,00 / 220: 1636,36 × 10% = 163,64.
  expect(daAna.propostas).toMatchObject([{ natureza: 'noturnoAnterior', valorCentavos: 163_64 }])
  const dispensa = { em: new Date().toISOString(), assinatura: assinaturaDasDiferencas(daAna) }
  await gravar(`recados_do_mes_fechado/${MES}__ana`, { competencia: MES, funcionarioId: 'ana', dispensa })
  // The risk of Bia's posto redoes the whole month, and Ana's difference comes out with the
  // signature already dismissed. Her recado has no daRevisao, so the review leaves it untouched,
  // and aRever skips it for its dispensa.
  expect(await aRever('postos_risco/bia', { insalubridadePct: 20 })).toEqual(['bia'])
})
