/*
 * Runs billing against a test server and a test mailbox, with the clock moved by hand around the
 * turn of the year. Most tests take one path: move the clock and sign in, write a contract or
 * proposal straight to the database, act through the forms or the server functions, bill a month
 * from within the next one, then read the invoices back. The test of the expired contract instead
 * hands plain data, and its own date, to the calculations. Clock, database and mailbox are shared,
 * so the order of steps within a test matters.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { subirPdfParaEnvio } from '@/data/arquivos/envios'
import { ligarAmbiente } from '@/sessao/ambiente'
import { calcularAFaturar } from '../../emitir/aFaturar'
import { emitirUmaFatura } from '../../emitir/emitirFaturas'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { impedimentosDoMes } from '../../fechamento/fecharOMes'
import type { Contrato, Fatura } from '../../tipos'
import { doClienteAnterior, semOClienteAnterior } from '../formulario/doClienteAnterior'
import { abrirContrato, camposDoContrato } from '../formulario/formularioDoContrato'
import { atualizarContrato } from '../formulario/salvarContrato'
import { faturarContratos } from './faturarContratos'

// Only Date is faked; timers stay real, so waits on the server or the mailbox can still end.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-28T15:00:00Z') })
const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
/**
 * The mailbox has to be open already, because the server is started with its variables.
 */
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
ligarAmbiente(AMBIENTE_DE_TESTE)
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const lerContrato = async (id: string) => ({ ...(await banco.ler<Contrato>(`${RAIZ}/contratos/${id}`))!, id })
const faturasDe = (contratoId: string) =>
  banco.buscar<Fatura>(`${RAIZ}/faturas`, { filtros: [['contratoId', '==', contratoId]] })

/**
 * Clock first, sign-in after, so that the sign-in happens on the new day. 15:00 UTC is noon in
 * Brasília, the same date in both.
 */
async function irPara(dia: string) {
  vi.setSystemTime(new Date(`${dia}T15:00:00Z`))
  await entrarNoTeste(servidor, 'Financeiro')
}

const VIGENTE = { clienteId: 'c', empresaId: 'e', status: 'Ativo', vigenciaInicio: '2026-01-01', diaVencimento: 10 }

beforeEach(async () => {
  // Tests reuse ids such as contratos/k and propostas/p, and an invoice left from one would turn
  // up in the next one's search by contract.
  for (const colecao of ['contratos', 'faturas', 'propostas'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('empresas/e', { nome: 'Atalaia', cnpj: '11222333000181', chavePix: '11222333000181', pixCidade: 'Rio' })
  await guardar('clientes/c', { nome: 'Aurora', email: 'sindico@aurora.example' })
  await guardar('clientes/novo', { nome: 'Boreal', email: 'sindico@boreal.example' })
})

test('o extra de dezembro liga-se ao contrato, e em janeiro dezembro ainda se cobra inteiro', async () => {
  await irPara('2026-12-28')
  await guardar('contratos/k', { ...VIGENTE, numero: 'CT-0007', valorMensalCentavos: 61_440_00 })
  const extra = { clienteId: 'c', empresaId: 'e', competencia: '2026-12', dataVencimento: '2027-01-10' }
  const { faturaId } = await emitirUmaFatura({
    tipo: 'avulsa',
    idempotencia: 'ronda-extra',
    corpo: { ...extra, status: 'Prevista', valorCentavos: 800_00 },
  })
  const ligar = (cobra?: 'a-mais') =>
    acaoDaFatura({
      acao: 'ligar-ao-contrato',
      faturaId: faturaId!,
      contratoId: 'k',
      motivo: 'A nota pede o contrato',
      cobra,
    })
  // Without `cobra` the link is refused; the same invoice then goes through once it is declared an
  // extra charge.
  await expect(ligar()).rejects.toThrow('diga se é a fatura do mês ou uma cobrança a mais')
  await ligar('a-mais')
  await irPara('2027-01-04')
  await faturarContratos(banco, AMBIENTE_DE_TESTE, '2026-12')
  // A sort without a comparator compares numbers as text: "6144000" comes before "80000", hence
  // the larger amount first. December keeps its full price beside the extra.
  expect((await faturasDe('k')).map(({ valorCentavos }) => valorCentavos).sort()).toEqual([61_440_00, 800_00])
})

test('o contrato que venceu no fim do ano, e ninguém renovou, tem janeiro à espera na lista e no fechamento', async () => {
  const vencido = { ...VIGENTE, id: 'k', numero: 'CT-0042', valorMensalCentavos: 42_199_48, vigenciaFim: '2026-12-31' }
  const nada = { encerramentos: [], medicoes: [], faturas: [], empresas: [], clientes: [], postos: [] }
  const dados = { ...nada, hoje: '2027-02-01', contratos: [vencido as Contrato] }
  const { itens } = calcularAFaturar({ ...dados, centralLigada: false, config: null })
  // The full month is expected, not a pro rata: the end on 31/12 falls before January begins, so
  // no day of January is cut.
  expect(itens.find(({ competencia }) => competencia === '2027-01')).toMatchObject({
    situacao: 'bloqueado',
    brutoCentavos: 42_199_48,
    motivos: ['Vigência venceu em 31/12/2026 e o contrato segue ativo — renove ou encerre'],
  })
  const fechar = { ...dados, mes: '2027-01', fechadoAte: '2026-12', notas: [], pedidos: [], cfgFat: null }
  // An array given to toMatchObject must also match in length, so this is the one impediment and
  // CT-0042 its one example.
  expect(impedimentosDoMes(fechar)).toMatchObject([{ exemplos: ['CT-0042 em 01/2027'] }])
})

test('do contrato que em janeiro passa a outro cliente, cada um recebe só as faturas dos seus meses', async () => {
  await irPara('2026-12-28')
  const faturamento = { email: 'contas@aurora.example', emitirDireto: true }
  await guardar('contratos/k', { ...VIGENTE, numero: 'CT-0039', valorMensalCentavos: 40_368_42, faturamento })
  const guardado = await lerContrato('k')
  const aoAbrir = abrirContrato(guardado)
  const mudado = { ...aoAbrir, clienteId: 'novo' }
  const ficam = semOClienteAnterior(mudado, doClienteAnterior(mudado, aoAbrir))
  const campos = camposDoContrato(ficam, guardado, 'Marta', '2026-12-28T15:00:00Z')
  // The new client counts from January, which leaves December with the client it had.
  await atualizarContrato(guardado, { ...campos, valeDesde: '2027-01-01' })
  // Um colega, com a janela aberta desde antes, escrevia o e-mail do cliente que já lá não está.
  const doColega = { ...campos, clienteId: 'c', faturamento: { email: 'financeiro@aurora.example' } }
  // The colleague saves from the same `guardado`, read before the change above, so the client it
  // holds is out of date and the whole save is refused.
  await expect(atualizarContrato(guardado, doColega)).rejects.toThrow('Outra pessoa mudou "Cliente"')

  // Each month is billed on the 4th of the following one, after the change of client was saved.
  for (const mes of ['2026-12', '2027-01']) {
    await irPara(mes === '2026-12' ? '2027-01-04' : '2027-02-04')
    await faturarContratos(banco, AMBIENTE_DE_TESTE, mes)
  }
  const enviar =
    noServidor<typeof import('../../cobrar/servidor/enviarFaturaAoCliente.funcao')>('enviarFaturaAoCliente')
  // Ordered by month, so that the recipients below read December first, then January.
  const faturas = (await faturasDe('k')).sort((a, b) => a.competencia!.localeCompare(b.competencia!))
  const mandar = async () => {
    // Emptied at each round, so the result holds just the letters of this one.
    smtp.cartas = []
    for (const { id } of faturas) {
      const caminho = await subirPdfParaEnvio(uids.Financeiro, new Blob(['%PDF-1.4\n%%EOF']))
      await enviar({ faturaId: id, caminho })
    }
    return smtp.cartas.map(({ para }) => para.join())
  }
  expect(await mandar()).toEqual(['sindico@aurora.example', 'sindico@boreal.example'])
  // An address written now on the contract belongs to the new client: January follows it, December
  // does not.
  await banco.atualizar(`${RAIZ}/contratos/k`, { faturamento: { email: 'contas@boreal.example' } })
  expect(await mandar()).toEqual(['sindico@aurora.example', 'contas@boreal.example'])
})

// One date comes before the service starts and the other after it; the amount must not depend on
// when the contract was created.
test.each(['2026-11-05', '2026-11-20'])(
  'o serviço de 09/11 cobra 22 dias de novembro, criado o contrato em %s',
  async dia => {
    await irPara(dia)
    await guardar('propostas/p', {
      numero: '1',
      status: 'Aceita',
      clienteId: 'c',
      empresaId: 'e',
      itens: [{ cargo: 'Porteiro', quantidade: 2, modo: 'pessoas', jornada: '12x36' }],
      aceite: { nome: 'Dora', totalMensalCentavos: 123_665_92, em: '2026-11-04T12:00:00Z' },
    })
    const gerar =
      noServidor<typeof import('@/vendas/aceite/servidor/gerarContratoDaProposta.funcao')>('gerarContratoDaProposta')
    const { contratoId } = await gerar({ propostaId: 'p', inicio: '2026-11-09' })
    await irPara('2026-12-01')
    await faturarContratos(banco, AMBIENTE_DE_TESTE, '2026-11')
    // From 9 to 30 November there are 22 of 30 days: 123.665,92 × 22 / 30 = 90.688,34, in a single
    // invoice.
    expect(await faturasDe(contratoId)).toMatchObject([{ competencia: '2026-11', valorCentavos: 90_688_34 }])
  },
)
