/*
 * Runs a trial company through its months against a test server, checking how worked days turn
 * into balances, later deductions and payroll discounts. The setup at the top buys June, records
 * punches and absences, then buys July's VR, and the tests share that data. Their order matters: a
 * later test counts on the versions, cancelled orders and overwritten adjustments left by the ones
 * before it. Stored records are read straight from the database where the function's answer would
 * not show them.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { calcularPessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { PEDIDOS } from '../../pedidos/blocos'
import { quemFicouFora } from '../../pedidos/pedidoAvulso'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { contasDaPessoa } from '../avisosDaRescisao'
import { conferirLotes, extratosConferidos } from '../lotes'
import {
  APURACOES,
  type ApuracaoBeneficio,
  EXTRATOS,
  type ExtratoDaApuracao,
  LOTES_DAS_APURACOES,
  type LoteDaApuracao,
} from '../tipos'
import * as leituras from './leituras'
import { empresaDeEnsaio } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const todos = <T>(colecao: string) => servidor.banco.buscar<T>(`${RAIZ}/${colecao}`)
const paginas = { rh: await abrirPagina(servidor, 'RH'), financeiro: await abrirPagina(servidor, 'Financeiro') }
afterAll(() => Promise.all(Object.values(paginas).map(pagina => pagina.fechar())))
const alfa = await empresaDeEnsaio(servidor.banco, AMBIENTE_DE_TESTE, '2026-06', paginas)
/**
 * Records June as RH unless told otherwise; passing false asks for the same calculation without
 * storing it.
 */
const apurar = (gravar = true, competencia = '2026-06', como = paginas.rh) =>
  noServidor<typeof import('./beneficioApurar.funcao')>('beneficioApurar', { nuvem: como.nuvem })({
    competencia,
    empresaId: alfa.empresaId,
    gravar,
  })

// Each person stands for one case: Ana has absences and covered shifts, Bia has the 'ensaio-mes'
// profile, Caio has no June punches, and Davi will lose his schedule. They are admitted before the
// purchase so that June's orders include them.
await alfa.admitir('ana', '52998224725')
await alfa.admitir('bia', '11144477735', { perfilBeneficioId: 'ensaio-mes' })
await alfa.admitir('caio', '39053344705')
await alfa.admitir('davi', '16899535009')
const junho = { VR: await alfa.comprar('2026-06', 'VR'), VT: await alfa.comprar('2026-06', 'VT') }
await alfa.trabalhar('ana', { faltas: [3, 5], coberturas: [7, 8] })
await alfa.trabalhar('bia', { faltas: [3], coberturas: [7] })
await alfa.trabalhar('davi', {})
// Davi's punches stay while his schedule goes, which leaves worked days with no schedule to
// compare them with.
await servidor.banco.apagar(`${RAIZ}/escalas/davi`)
// Quem não estava nos pedidos de junho não tem dele nada a devolver.
await alfa.admitir('eva', '71428793860')
for (const id of ['ana', 'caio', 'eva']) await alfa.lancarFalta(id, 3)
// Fora do mês, mas na margem que se lê com ele: Caio continua sem ponto em junho.
await servidor.banco.mesclar(`${RAIZ}/pontos/caio-maio`, {
  funcionarioId: 'caio',
  tipo: 'Entrada',
  data: '2026-05-30T10:00:00.000Z',
})
// July is bought only after the triggers settle, because its deductions depend on the absences
// launched above.
await servidor.gatilhos.esperar()
const julho = await alfa.comprar('2026-07', 'VR')

test('a falta já lançada sai adiantada do pedido seguinte, e a do ponto espera o fechamento', async () => {
  // One launched absence, on day 3, takes one 40.00 meal. Ana's absence on day 5 exists only as
  // missing punches, so it is not in this amount.
  const abatido = { centavos: -40_00, mesCorrente: { competencia: '2026-06', centavos: -40_00 } }
  expect((await alfa.ler(julho)).acertos).toMatchObject([
    { funcionarioId: 'ana', ...abatido },
    { funcionarioId: 'caio', ...abatido },
  ])

  const transporte = await alfa.congelar('2026-07', 'VT')
  const aviso = (await alfa.previa(transporte)).avisos.find(({ chave }) => chave === 'sem-batida')
  expect(aviso?.texto).toContain('ana Lima tem 2 dias sem batida em junho (03, 05/06)')
  expect(aviso?.pessoas).toContain('ana Lima — 2 dias em junho (03, 05/06)')
  // In this mode days without punches are deducted by the order itself. The order frozen before
  // the change no longer matches today's calculation, hence the divergence warning until it is
  // frozen again. Ana then loses 2 × 10.00, and Caio, who has no punches to judge by, loses only
  // the launched day.
  await servidor.banco.mesclar(`${RAIZ}/config/dp`, { beneficioFaltaDoPonto: { modo: 'pedido' } })
  expect((await alfa.previa(transporte)).avisos.map(({ chave }) => chave)).toContain('acerto-divergente')
  await alfa.agir('rh', transporte, 'congelar')
  expect((await alfa.ler(transporte)).acertos.map(a => [a.funcionarioId, a.centavos])).toEqual([
    ['ana', -20_00],
    ['caio', -10_00],
  ])
  expect((await alfa.previa(transporte)).semAbatimento).toMatchObject({
    bia: expect.stringContaining('nada a abater de junho'),
    eva: 'a pessoa não estava no pedido de junho: nada se comprou para ela',
  })

  // The failure has to be an ErroDaNuvem: the order's reading turns that kind into a warning and
  // rethrows others. It happens once, so only the next preview is affected, and the list of days
  // without punches must give way to the reading warning.
  vi.spyOn(leituras, 'percorrerOPonto').mockRejectedValueOnce(new ErroDaNuvem('unavailable', 'fora do ar'))
  const semOPonto = (await alfa.previa(transporte)).avisos.filter(({ chave }) => chave.startsWith('sem-batida'))
  expect(semOPonto).toEqual([
    { chave: 'sem-batida-leitura', texto: expect.stringContaining('nem desconta a falta do ponto') },
  ])
  // Cancelled so that its transport deductions do not count later: the following tests expect
  // Ana's 10.00 of transport still open.
  await alfa.agir('rh', transporte, 'cancelar')
})

test('cada dia vale o do posto em que foi trabalhado; o que é por mês conta uma vez; sem ponto ou sem escala, a conta espera', async () => {
  const { pessoas, versao, recusa } = await apurar(false)
  // A preview has no version and leaves the collection empty, even though the accounts come back
  // calculated.
  expect([versao, recusa, await todos(APURACOES)]).toEqual([null, null, []])
  const diferencas = pessoas.map(({ contas }) => [contas.VR?.diferencaPorPosto, contas['VT:jae']?.diferencaCentavos])
  // Ana missed days 3 and 5 and worked day 7 elsewhere, so her own post loses 3 × 40.00 and the
  // neighbour gains 40.00. Her transport loses two days and regains one for the day off worked on
  // the 8th: -10.00. Bia loses days 3 and 7 at her post, and her transport does not move.
  expect(diferencas).toEqual([
    // O acordo da empresa vale também no posto coberto; a folga trabalhada só dá transporte.
    [{ 'ensaio-sede': -120_00, 'ensaio-vizinho': 40_00 }, -10_00],
    [{ 'ensaio-sede': -80_00, 'ensaio-vizinho': 40_00 }, 0],
    [{ 'ensaio-sede': -40_00 }, 0],
    [{}, 0],
  ])
})

test('só quem prepara apura, e só o mês que acabou', async () => {
  await expect(apurar(true, '2099-01')).rejects.toThrow('ainda não acabou')
  await expect(apurar(true, '2026-06', paginas.financeiro)).rejects.toMatchObject({ code: 'permission-denied' })
})

test('a gravação interrompida não some com o saldo, e lotes mexidos não passam', async () => {
  expect((await apurar()).versao).toBe(1)
  const [primeira] = await todos<ApuracaoBeneficio>(APURACOES)
  expect((await apurar()).versao).toBe(2)
  const extratos = await todos<ExtratoDaApuracao>(EXTRATOS)
  const lotes = await todos<LoteDaApuracao>(LOTES_DAS_APURACOES)
  // Imitates extracts replaced by a run whose header never landed: they claim version 1 but their
  // accounts are empty. The balances below can therefore only come from the first run's lots.
  const { data } = extratosConferidos(
    extratos.map(extrato => ({ ...extrato, versao: 1, contas: {} })),
    [primeira!],
    lotes,
  )
  const contas = contasDaPessoa({ funcionarioId: 'ana', empresaId: alfa.empresaId }, data, [await alfa.ler(julho)])
  // Ana's meal difference is -120.00 + 40.00 = -80.00, and July already took 40.00, leaving
  // -40.00. No live order has taken anything from transport.
  expect(contas.map(({ chave, saldo }) => [chave, saldo])).toEqual([
    ['VR', -40_00],
    ['VT:jae', -10_00],
  ])

  expect(conferirLotes(primeira!, lotes).motivo).toBeNull()
  // Three ways of not closing: a lot that is missing, a total that disagrees with the people
  // counted, and a balance that is off by one cent.
  expect(conferirLotes({ ...primeira!, lotes: 2 }, lotes).motivo).toContain('falta o lote 2 de 2')
  expect(conferirLotes({ ...primeira!, totais: { ...primeira!.totais, semPonto: 0 } }, lotes).motivo).toContain(
    'sem ponto 1 × 0',
  )
  // This alters the lots in memory, so it must stay after the checks that need them intact.
  for (const { pessoas } of lotes) pessoas.ana!.contas.VR!.saldoCentavos++
  expect(conferirLotes(primeira!, lotes).motivo).toContain('o saldo de ana Lima (VR) não fecha')
})

test('o saldo passa de uma apuração à outra, que não se grava sobre uma desatualizada', async () => {
  const { pessoas } = await apurar(true, '2026-07')
  // Ana brings -80.00 from June and July's order took -40.00 of it, so -40.00 remains. With July's
  // transport order cancelled, that account exists only to carry its -10.00 forward.
  expect(pessoas[0]?.contas).toMatchObject({
    VR: { saldoAnteriorCentavos: -80_00, acertosCentavos: -40_00, saldoCentavos: -40_00 },
    'VT:jae': { soSaldo: true, saldoCentavos: -10_00 },
  })
  // Reopening a June order makes June's run outdated. July then answers with a refusal and a null
  // version instead of throwing.
  await alfa.agir('financeiro', junho.VT, 'reabrir')
  expect(await apurar(true, '2026-07')).toMatchObject({
    versao: null,
    recusa: expect.stringContaining('deixou de pagar'),
  })
})

test('o desconto que acompanha um crédito entra na folha do mês do pedido', async () => {
  async function descontoDaAna() {
    const mes = await lerMesDaFolha(servidor.banco, AMBIENTE_DE_TESTE, {
      competencia: '2026-07',
      empresaId: null,
      hoje: '2026-07-01',
    })
    return calcularPessoaDaPrevia(mes, mes.quadro.get('ana')!).beneficios.vr.descontoCentavos
  }
  // Measured before and after, so the expected value is just the 8.00 added, whatever the usual
  // discount is.
  const antes = await descontoDaAna()
  const acertos = [{ funcionarioId: 'ana', centavos: 40_00, porPosto: {}, descontoNaFolhaCentavos: 8_00 }]
  await servidor.banco.atualizar(`${RAIZ}/beneficios_pedidos_contas/${julho}_0000`, { acertos })
  expect(await descontoDaAna()).toBe(antes + 8_00)
})

test('o que a primeira compra tirou do mês de antes dela, comprado por fora, pode ser conferido', async () => {
  // Called twice: May is refused at first, and accepted once June's order carries an adjustment
  // that describes what was bought outside.
  const mesDeAntes = () => apurar(false, '2026-05')
  await expect(mesDeAntes()).rejects.toThrow('é anterior à compra')
  // Fifteen days at 40.00 make the 600.00 that stands in for a May order; the adjustment's -40.00
  // is the difference expected back.
  const fora = { previstoCentavos: 600_00, previstoDias: 15, valorDiaCentavos: 40_00, postoId: 'ensaio-sede' }
  const mesCorrente = { competencia: '2026-05', centavos: -40_00, postoId: 'ensaio-sede', fora }
  const acertos = [{ funcionarioId: 'ana', centavos: -40_00, porPosto: {}, mesCorrente }]
  await servidor.banco.atualizar(`${RAIZ}/beneficios_pedidos_contas/${junho.VR}_0000`, { acertos })
  expect((await mesDeAntes()).pessoas).toMatchObject([
    { funcionarioId: 'ana', contas: { VR: { previstoCentavos: 600_00, diferencaCentavos: -40_00 } } },
  ])
})

test('quem voltou num mês sem pedido é nomeado, e o pedido seguinte não o dá por comprado por fora', async () => {
  const pedidos = await todos<CabecalhoDoPedido>(PEDIDOS)
  const funcionarios = await todos<Funcionario>('funcionarios')
  // Only the date changes between the two calls, since the same missing August order means
  // something different in July and in August.
  const nomeados = (hoje: string) =>
    quemFicouFora({ competencia: '2026-08', hoje, pedidos, funcionarios }).comDias.map(({ func }) => func.id)
  expect(nomeados('2026-08-10')).toContain('ana')
  // Em julho, o pedido de agosto ainda podia estar por fazer.
  expect(nomeados('2026-07-10')).toEqual([])
  // August has no order and none was declared as bought outside, so September must deduct nothing
  // for it and must say why.
  const setembro = await alfa.congelar('2026-09', 'VR')
  expect((await alfa.ler(setembro)).acertos.filter(({ mesCorrente }) => mesCorrente)).toEqual([])
  const { semAbatimento } = await alfa.previa(setembro)
  expect(semAbatimento.ana).toBe('a pessoa não estava em pedido nenhum de agosto: nada se comprou para ela')
})
