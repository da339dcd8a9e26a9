/*
 * Runs benefit orders against a test server, from draft to closing, together with the rules on
 * permissions, stale reads and simultaneous requests. The tests share one database: the company,
 * the profiles, ana and bia are written once, and the orders and payables are wiped before each
 * test. Settings, user permissions and clock-ins stay as the last test left them, so the order of
 * the tests matters. The helpers below go through the same server functions for assembling,
 * previewing and acting, and direct reads confirm what was stored.
 */
import { bancoDeDados, colecaoPorCaminho, lerConsulta } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import type { EntradaDe } from '@nuvem/servidor/funcoes/funcao'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { BLOCOS_DE_CONTAS, BLOCOS_DE_LINHAS, LINHAS_DOS_PEDIDOS, PEDIDOS } from '../blocos'
import { pedidosDaPessoa } from '../pedidosDaPessoa'
import type { LinhasDoPedido } from '../tipos'
import { pedidosDoAmbiente } from './guarda'

type Acao = typeof import('./beneficioPedidoAcao.funcao')
type Montar = typeof import('./beneficioPedidoMontar.funcao')

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Merges into the record, so a test can change one field and leave the others as they were.
 */
const gravar = (caminho: string, dados: object) => banco.mesclar(`${RAIZ}/${caminho}`, dados)
const guardados = pedidosDoAmbiente(banco, AMBIENTE_DE_TESTE)
const ler = async (id: string) => (await guardados.pedido(id))!
const previa = noServidor<typeof import('./beneficioPedidoPrevia.funcao')>('beneficioPedidoPrevia')
const MOTIVO = 'combinado com o cliente'

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
await gravar('config/dp', {
  perfis: [
    { id: 'dia', nome: 'Dia', vrValorDiaCentavos: 30_00, vtValorDiaCentavos: 10_00, vaValorCentavos: 200_00 },
    { id: 'mes', nome: 'Mês', vtValorDiaCentavos: 220_00, vtUnidade: 'mes' },
  ],
})
await gravar('postos/p', { nome: 'Portaria' })
async function admitir(id: string, cpf: string, ficha: object = {}) {
  await gravar(`funcionarios/${id}`, {
    nome: `${id} Lima`,
    cpf,
    matricula: cpf.slice(0, 4),
    dataNasc: '1990-01-01',
    status: 'Ativo',
    empresaId: 'e1',
    admissao: '2025-01-01',
    salarioCentavos: 3000_00,
    usaVT: true,
    usaVR: true,
    perfilBeneficioId: 'dia',
    valeTransporte: { cartoes: [{ id: 'c', operadora: 'jae' }] },
    ...ficha,
  })
  // Quinze plantões em junho, nos dias ímpares.
  await gravar(`escalas/${id}`, {
    funcionarioId: id,
    postoId: 'p',
    status: 'Ativo',
    tipoJornada: '12x36',
    diaBase: '2026-06-01',
  })
}
await admitir('ana', '52998224725')
// bia is the contrast to ana: her VT is per month and she has no VR, so a VR order has ana alone.
await admitir('bia', '11144477735', { perfilBeneficioId: 'mes', usaVR: false })

// Ids start again from the same numbers after this, but `logs` is not wiped and still holds the
// entries of earlier orders with the same id.
beforeEach(async () => {
  for (const colecao of [PEDIDOS, LINHAS_DOS_PEDIDOS, BLOCOS_DE_LINHAS, BLOCOS_DE_CONTAS, 'despesas'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
})

/**
 * By default, the June VT of the whole company. The new `chave` makes a call a separate request;
 * passing the same one twice repeats the request.
 */
const montar = (dados: Partial<EntradaDe<Montar['default']>> = {}) =>
  noServidor<Montar>('beneficioPedidoMontar')({
    chave: crypto.randomUUID(),
    competencia: '2026-06',
    beneficio: 'VT',
    empresaId: 'e1',
    operadora: '',
    forma: 'pix',
    ...dados,
  })

async function agir(pedidoId: string, acao: string, dados: object = {}) {
  // Sends the version a freshly loaded screen would have. `dados` is spread after it, so a test
  // can put an old version in its place.
  const { linhasVersao } = await ler(pedidoId)
  const resposta = await noServidor<Acao>('beneficioPedidoAcao')({ pedidoId, linhasVersao, acao, ...dados } as never)
  // A refusal by the order's rules comes back as text, while a lack of permission rejects the
  // promise; the tests check the two in different ways.
  return resposta.ok ? 'ok' : resposta.motivo
}

async function congelado(dados: Parameters<typeof montar>[0] = {}) {
  // Takes the first order, which is enough while the people involved share one operator.
  const [id = ''] = (await montar(dados)).ids
  expect(await agir(id, 'congelar')).toBe('ok')
  return id
}

/**
 * Acknowledges the warnings as they stand at this moment, because sending is refused while one is
 * pending. The result returned is that of the sending.
 */
async function mandar(id: string) {
  await agir(id, 'ciente', { avisos: (await previa({ pedidoId: id })).avisos })
  return agir(id, 'enviar-para-aprovacao')
}

/**
 * The text of the block carries its numbers, and whoever releases it sends that text back as proof
 * of what was read.
 */
const travaDaAna = async (pedidoId: string) =>
  (await previa({ pedidoId })).travas.find(({ chave }) => chave === 'direito-ana')?.texto ?? ''

/**
 * Pass `trava` to release with a text read earlier; without it, the current one is read just
 * before.
 */
const liberarAna = async (id: string, trava?: string) =>
  agir(id, 'liberar-direito', { funcionarioId: 'ana', motivo: MOTIVO, trava: trava ?? (await travaDaAna(id)) })

const avulso = (de: string, ate: string) => ({ pessoasIds: ['ana'], avulso: { motivo: 'correcao', de, ate } })

test('do rascunho ao encerramento: quem prepara não aprova, e o enviado não se cancela', async () => {
  await entrarNoTeste(servidor, 'RH')
  const id = await congelado({ beneficio: 'VR', operadora: 'flash' })
  const ajuste = { funcionarioId: 'ana', paraCentavos: 500_00, justificativa: MOTIVO }
  // Version 0 is older than the frozen lines, so the adjustment is refused before the valid one
  // below.
  expect(await agir(id, 'ajustar', { ...ajuste, linhasVersao: 0 })).toContain('mudaram')
  expect(await agir(id, 'ajustar', ajuste)).toBe('ok')
  expect(await agir(id, 'enviar-para-aprovacao')).toMatch(/dê ciente em \d aviso/)
  expect(await mandar(id)).toBe('ok')
  expect(await agir(id, 'ajustar', ajuste)).toContain('devolva para ajustar')
  await expect(agir(id, 'aprovar')).rejects.toMatchObject({ code: 'permission-denied' })

  // The roles are complementary here: Financeiro cannot assemble an order but can approve the one
  // RH prepared.
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(montar()).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await agir(id, 'aprovar')).toBe('ok')
  const envio = { numeroOperadora: ' 77 ', formaPagamento: 'pix', vencimento: '2026-05-28' }
  expect(await agir(id, 'marcar-enviado', envio)).toBe('ok')
  expect(await agir(id, 'cancelar', { motivo: MOTIVO })).toContain('não se cancela')
  // The day needs its leading zeros: '2026-6-1' is refused and '2026-06-01' passes.
  expect(await agir(id, 'marcar-creditado', { dia: '2026-6-1' })).toContain('Informe a data')
  expect(await agir(id, 'marcar-creditado', { dia: '2026-06-01' })).toBe('ok')
  expect(await agir(id, 'encerrar')).toBe('ok')

  const pedidos = await guardados.pedidos([], 'ana')
  // The adjustment changed the amount and not the days: still 15 shifts, but 500.00 instead of 15
  // × 30.00 = 450.00.
  expect(pedidosDaPessoa(pedidos, 'ana')).toMatchObject([
    { valorCentavos: 500_00, dias: 15, ajustado: true, conta: true },
  ])
  // Assembling and freezing come first in the trail, so index 2 is the adjustment; the attempt
  // refused for its old version left no entry.
  expect(pedidos[0]!.trilha[2]!.motivo).toBe(`ana Lima: 450.00 → 500.00 — ${MOTIVO}`)
  const auditoria = await banco.buscar(`${RAIZ}/logs`, { filtros: [['docId', '==', id]] })
  // One audit record for each trail entry. The count holds because this is the first test to use
  // this id, as `logs` is kept between tests.
  expect(auditoria).toHaveLength(pedidos[0]!.trilha.length)
})

test('o ciente é do que se leu: se o aviso mudou entretanto, lê-se outra vez', async () => {
  await entrarNoTeste(servidor, 'RH')
  const id = await congelado({ beneficio: 'VR', operadora: 'flash' })
  const desligar = (desligamentoEm: string | null) => gravar('funcionarios/ana', { desligamentoEm })
  onTestFinished(async () => void (await desligar(null)))
  await desligar('2026-06-20')
  const { avisos } = await previa({ pedidoId: id })
  expect(avisos.map(({ chave }) => chave)).toContain('diferencas')
  // Leaving on the 20th keeps ten June shifts and leaving on the 10th keeps five, so the text read
  // before no longer describes the order.
  await desligar('2026-06-10')
  expect(await agir(id, 'ciente', { avisos })).toContain('Os avisos mudaram')
  // The refusal must not leave a partial acknowledgement behind.
  expect((await ler(id)).cientes).toEqual([])
  expect(await mandar(id)).toBe('ok')
})

test('acima do direito trava; a liberação só vale para aqueles números; o Admin que preparou não aprova', async () => {
  await entrarNoTeste(servidor, 'RH')
  const id = await congelado()
  const ajustar = (paraDias: number) => agir(id, 'ajustar', { funcionarioId: 'ana', paraDias, justificativa: MOTIVO })
  const liberar = () => liberarAna(id)
  // June gives ana 15 shifts, so 17 is two above her right and raises the block.
  await ajustar(17)
  expect(await mandar(id)).toContain('resolva 1 trava(s)')
  await expect(liberar()).rejects.toMatchObject({ code: 'permission-denied' })

  await entrarNoTeste(servidor, 'Admin')
  expect(await liberar()).toBe('ok')
  expect((await previa({ pedidoId: id })).travas).toEqual([])
  // 16 is less than the 17 released and still blocks: the release covers those exact numbers, not
  // everything below them. The excess is now 16 − 15 = 1 day.
  await ajustar(16)
  expect((await previa({ pedidoId: id })).travas).toMatchObject([
    { funcionarioId: 'ana', texto: expect.stringContaining('passou 1 dia.') },
  ])
  await liberar()
  expect(await mandar(id)).toBe('ok')
  expect(await agir(id, 'aprovar')).toContain('quem prepara não aprova')
  // This setting lets the Admin who prepared the order approve it too. It is merged into the
  // shared settings and stays on for the tests that follow.
  await gravar('config/dp', { compras: { adminPreparaEAprovaBeneficio: true } })
  expect(await agir(id, 'aprovar')).toBe('ok')
})

test('a aprovação confere o direito contra os outros pedidos como estão hoje', async () => {
  await entrarNoTeste(servidor, 'RH')
  // The first ten days hold five shifts and the second order takes the other ten, so together they
  // reach 15, exactly ana's right.
  const primeiro = await congelado(avulso('2026-06-01', '2026-06-10'))
  const resto = await congelado()
  expect(await mandar(resto)).toBe('ok')
  // Now 6 + 10 = 16. The block appears in the order already sent, though its own lines did not
  // change, which is why approval has to calculate again.
  await agir(primeiro, 'ajustar', { funcionarioId: 'ana', paraDias: 6, justificativa: MOTIVO })
  await entrarNoTeste(servidor, 'Financeiro')
  expect(await agir(resto, 'aprovar')).toContain('Há 1 trava(s)')
})

test('só se libera o que se leu: outro pedido da pessoa que mudou entretanto pede outra leitura', async () => {
  await entrarNoTeste(servidor, 'Admin')
  const primeiro = await congelado(avulso('2026-06-01', '2026-06-10'))
  const resto = await congelado()
  const ajustar = (id: string, paraDias: number) =>
    agir(id, 'ajustar', { funcionarioId: 'ana', paraDias, justificativa: MOTIVO })
  // 5 in the first order and 11 here make 16, one above the right.
  await ajustar(resto, 11)
  const lida = await travaDaAna(resto)
  // The total goes to 15 + 11 = 26, so the text kept in `lida` is out of date although this order
  // was not touched.
  await ajustar(primeiro, 15)
  expect(await liberarAna(resto, lida)).toContain('Os números mudaram')
  expect(await liberarAna(resto)).toBe('ok')
})

test('o avulso compra o período pelo direito do mês inteiro, e o que é por mês só uma vez', async () => {
  await entrarNoTeste(servidor, 'RH')
  const dias = async (id: string) => (await ler(id)).direito
  // The shifts fall on odd days: five up to the 10th, seven from the 11th to the 24th, and 15 − 5
  // − 7 = 3 left for the order of the whole month. bia's monthly amount comes in whole, counted as
  // one day.
  expect(await dias(await congelado(avulso('2026-06-01', '2026-06-10')))).toMatchObject({ ana: { dias: 5 } })
  expect(await dias(await congelado(avulso('2026-06-11', '2026-06-24')))).toMatchObject({ ana: { dias: 7 } })
  expect(await dias(await congelado())).toMatchObject({ ana: { dias: 3 }, bia: { dias: 1, centavos: 220_00 } })
  // With the whole month bought, nobody has anything left and no order is created.
  expect((await montar()).ids).toEqual([])

  const alimentacao = { beneficio: 'VA', operadora: 'flash' } as const
  await congelado({ ...alimentacao, ...avulso('2026-06-01', '2026-06-10') })
  // VA is a monthly amount, so the first period already used it up and the second finds nothing to
  // buy.
  expect((await montar({ ...alimentacao, ...avulso('2026-06-11', '2026-06-30') })).ids).toEqual([])
})

test('quem saiu antes do período não entra no avulso, nem se a saída foi lançada depois de montar', async () => {
  await entrarNoTeste(servidor, 'RH')
  const pedido = { beneficio: 'VA', operadora: 'flash', ...avulso('2026-06-20', '2026-06-30') } as const
  const [id = ''] = (await montar(pedido)).ids
  // The order was assembled while ana was still active. Freezing calculates again, and by then her
  // departure on the 10th comes before the period that starts on the 20th.
  await gravar('funcionarios/ana', { status: 'Desligado', desligamentoEm: '2026-06-10' })
  onTestFinished(async () => void (await gravar('funcionarios/ana', { status: 'Ativo', desligamentoEm: null })))
  expect(await agir(id, 'congelar')).toContain('Ninguém com valor a carregar')
  expect(await montar(pedido)).toEqual({ ids: [], repetidos: [] })
})

test('quem ficou de fora de um pedido de escolhidos entra ao refazer a conferência, já com o que lhe faltava', async () => {
  await entrarNoTeste(servidor, 'RH')
  const [id = ''] = (await montar({ pessoasIds: ['ana', 'bia'] })).ids
  const comCartao = (inativo: boolean) =>
    gravar('funcionarios/bia', { valeTransporte: { cartoes: [{ id: 'c', operadora: 'jae', inativo }] } })
  onTestFinished(async () => void (await comCartao(false)))
  // With her one card inactive, bia is left out at the freeze, and the order's list of chosen
  // people shrinks to ana.
  await comCartao(true)
  expect(await agir(id, 'congelar')).toBe('ok')
  expect((await ler(id)).pessoasIds).toEqual(['ana'])
  await comCartao(false)
  // The frozen lines remember who was left out, and the calculation adds them back to the chosen
  // people, so bia shows up as an entry before anything is frozen again.
  expect((await previa({ pedidoId: id })).diferencas).toMatchObject([{ funcionarioId: 'bia', tipo: 'entrou' }])
  expect(await agir(id, 'congelar', { motivo: MOTIVO })).toBe('ok')
  expect((await ler(id)).pessoasIds).toEqual(['ana', 'bia'])
})

test('quem se desliga depois da aprovação aparece antes de o arquivo sair', async () => {
  await entrarNoTeste(servidor, 'RH')
  const id = await congelado({ beneficio: 'VR', operadora: 'flash' })
  await mandar(id)
  await entrarNoTeste(servidor, 'Financeiro')
  expect(await agir(id, 'aprovar')).toBe('ok')
  // Starts with no differences, so what appears below comes from the departure alone.
  expect((await previa({ pedidoId: id })).diferencas).toEqual([])
  // Five shifts at 30.00 make the 150.00 expected below. The warnings are empty because an
  // approved order returns its differences and nothing else to resolve.
  await gravar('funcionarios/ana', { status: 'Desligado', desligamentoEm: '2026-06-10' })
  onTestFinished(async () => void (await gravar('funcionarios/ana', { status: 'Ativo', desligamentoEm: null })))
  // De 15 plantões ficam os dos dias 1, 3, 5, 7 e 9.
  expect(await previa({ pedidoId: id })).toMatchObject({
    diferencas: [{ funcionarioId: 'ana', deCentavos: 450_00, paraCentavos: 150_00 }],
    avisos: [],
  })
})

test('quem trocou de cartão depois de congelado aparece: no cartão de antes, o crédito se perde', async () => {
  await entrarNoTeste(servidor, 'RH')
  const comNumero = (numero: string) =>
    gravar('funcionarios/ana', { valeTransporte: { cartoes: [{ id: 'c', operadora: 'jae', numero }] } })
  await comNumero('111')
  const id = await congelado()
  // The amounts stay the same, so a comparison of values would miss this; it is the identification
  // of the lines that gives it away.
  await comNumero('222')
  onTestFinished(async () => void (await comNumero('')))
  const { diferencas, avisos } = await previa({ pedidoId: id })
  expect(diferencas).toMatchObject([{ funcionarioId: 'ana', tipo: 'identificacao', texto: 'ana Lima: mudou o cartão' }])
  expect(avisos.find(({ chave }) => chave === 'diferencas')?.texto).toContain('ana Lima — mudou o cartão')
})

test('fora dos três papéis, só lê e aprova quem recebeu o direito, e mesmo ele não prepara', async () => {
  await entrarNoTeste(servidor, 'RH')
  const id = await congelado()
  await mandar(id)
  // Reduces the preview and the four direct queries to their distinct outcomes: a single value
  // means that they all agree.
  const lerTudo = () =>
    Promise.allSettled([
      previa({ pedidoId: id }),
      ...[PEDIDOS, LINHAS_DOS_PEDIDOS, BLOCOS_DE_LINHAS, BLOCOS_DE_CONTAS].map(colecao =>
        lerConsulta(colecaoPorCaminho(bancoDeDados, `${RAIZ}/${colecao}`)),
      ),
    ]).then(leituras => [...new Set(leituras.map(({ status }) => status))])
  await entrarNoTeste(servidor, 'Operacional')
  expect(await lerTudo()).toEqual(['rejected'])
  await expect(agir(id, 'aprovar')).rejects.toMatchObject({ code: 'permission-denied' })

  // The right to approve brings reading with it, both in the preview and in the collections, but
  // not assembling.
  await gravar(`usuarios/${servidor.uids.Operacional}`, { permissoes: { acoes: { beneficiosAprovarPedido: true } } })
  await entrarNoTeste(servidor, 'Operacional')
  expect(await lerTudo()).toEqual(['fulfilled'])
  await expect(montar()).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await agir(id, 'aprovar')).toBe('ok')
})

test('o dia do crédito que o arquivo da VR leva, digitado ou não, avisa quando passa do limite', async () => {
  await entrarNoTeste(servidor, 'RH')
  const pedidoId = await congelado({ beneficio: 'VR', operadora: 'vr' })
  const aviso = async () => (await previa({ pedidoId })).avisos.find(({ chave }) => chave === 'dia-do-credito')?.texto
  expect(await aviso()).toContain('no dia 5, depois do limite de 01/06/2026')
  // Nobody had typed a day, and the warning above still spoke of day 5. Day 1 falls on the limit
  // itself, which is not late.
  await gravar('config/dp', { operadorasPorEmpresa: { e1: { vrDiaCredito: '1' } } })
  expect(await aviso()).toBeUndefined()
})

test('ao mesmo tempo: montar não repete id nem rascunho, e congelar não compra a mesma pessoa', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Two calls with the same key, one separate request for the same draft, and one for ana alone,
  // all in flight together.
  const [a, b, ...outras] = await Promise.all([
    montar({ chave: 'k' }),
    montar({ chave: 'k' }),
    montar(),
    montar({ pessoasIds: ['ana'] }),
  ])
  expect(a).toEqual(b)
  const ids = [a, ...outras].flatMap(resposta => resposta.ids)
  // The three distinct requests leave two ids, since the draft for the whole company is not
  // created twice.
  expect(ids.toSorted()).toEqual(['2026-06_e1_VT_jae_1', '2026-06_e1_VT_jae_2'])
  await Promise.all(ids.map(id => agir(id, 'congelar')))
  // Both orders include ana, but just one of the simultaneous freezes may keep her, whichever it
  // is.
  expect((await guardados.pedidos([])).filter(({ calculados }) => calculados.ana)).toHaveLength(1)
})

test('quem só cuida de outra empresa não monta, não confere nem lê', async () => {
  await entrarNoTeste(servidor, 'RH')
  const id = await congelado()
  // The role becomes RH, which can normally prepare orders, so the refusals below come from the
  // list of companies. The change stays on this user, so later tests should not count on
  // Financeiro's usual rights.
  await gravar(`usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e2'] }, role: 'RH' })
  await entrarNoTeste(servidor, 'Financeiro')
  for (const tentar of [
    montar,
    () => montar({ empresaId: '' }),
    () => previa({ pedidoId: id }),
    () => agir(id, 'cancelar', { motivo: MOTIVO }),
  ])
    await expect(tentar()).rejects.toMatchObject({ code: 'permission-denied' })
  // Queries made straight from the client, without going through a function, must be refused as
  // well.
  for (const colecao of [LINHAS_DOS_PEDIDOS, BLOCOS_DE_LINHAS, BLOCOS_DE_CONTAS]) {
    const tudo = lerConsulta(colecaoPorCaminho(bancoDeDados, `${RAIZ}/${colecao}`))
    await expect(tudo).rejects.toMatchObject({ code: 'permission-denied' })
  }
})

test.each([BLOCOS_DE_LINHAS, BLOCOS_DE_CONTAS])(
  'um bloco de outra versão em %s não passa por pedido inteiro',
  async colecao => {
    await entrarNoTeste(servidor, 'RH')
    const id = await congelado()
    // The block keeps its content and changes just its version. Reading must fail rather than join
    // pieces of different freezes.
    await gravar(`${colecao}/${id}_0000`, { versao: 9 })
    await expect(ler(id).then(guardados.linhas)).rejects.toMatchObject({ code: 'unavailable' })
  },
)

test('repartido pelas linhas de trabalho, o pedido é o mesmo, com o que se abate do mês em curso', async () => {
  await entrarNoTeste(servidor, 'RH')
  // Dos plantões de maio, ana só fez dois.
  for (const dia of ['02', '04'])
    for (const [hora, tipo] of [
      ['10', 'Entrada'],
      ['22', 'Saída'],
    ])
      await gravar(`pontos/ana-${dia}-${hora}`, {
        funcionarioId: 'ana',
        data: `2026-05-${dia}T${hora}:00:00.000Z`,
        tipo,
      })
  // Counting back from 1 June, the May shifts fall on even days, so this leave covers five of
  // them: 12, 14, 16, 18 and 20. At 10.00 each, that is the 50.00 taken off ana below.
  await gravar('ocorrencias/ana', {
    funcionarioId: 'ana',
    data: '2026-05-11',
    dataFim: '2026-05-20',
    status: 'Atestado',
  })
  const [pedidoId = ''] = (await montar()).ids
  const aqui = await previa({ pedidoId })
  expect(aqui.avisos.map(({ chave }) => chave)).toContain('sem-batida')
  expect(aqui.deHoje?.linhas.map(({ acerto }) => acerto?.centavos)).toEqual([-50_00, 0])

  // Forces a split in two, so the calculation goes through the jobs. The whole preview must come
  // out equal, including the order of the lines.
  const partes = vi.spyOn(servidor.trabalhos, 'partesPara').mockReturnValue(2)
  onTestFinished(() => partes.mockRestore())
  expect(await previa({ pedidoId })).toEqual(aqui)
  // Without this, the equality above would also pass if the split had never been considered.
  expect(partes).toHaveBeenCalled()
})

test('o pedido de um mês que passou compra os dias do contrato de então para quem foi readmitido', async () => {
  await entrarNoTeste(servidor, 'RH')
  await admitir('caio', '39053344705', {
    admissao: '2026-08-01',
    matricula: 'NOVA',
    contratosAnteriores: [{ admissao: '2025-01-01', desligamentoEm: '2026-06-10', matricula: 'VELHA' }],
  })
  onTestFinished(async () => void (await banco.apagar(`${RAIZ}/funcionarios/caio`)))
  const doCaio = async (pedido: Parameters<typeof montar>[0]) => {
    const [pedidoId = ''] = (await montar({ beneficio: 'VR', operadora: 'flash', ...pedido })).ids
    const linhas = pedidoId ? (await previa({ pedidoId })).deHoje?.linhas : []
    return linhas?.flatMap(linha => (linha.funcionarioId === 'caio' ? [[linha.matricula, linha.dias]] : []))
  }
  // The old contract ends on 10 June, so its shifts are the 1st, 3rd, 5th, 7th and 9th, under the
  // registration number of that time.
  expect(await doCaio({ competencia: '2026-06' })).toEqual([['VELHA', 5]])
  // July falls between the end of one contract and the start of the next, so there is nothing to
  // buy.
  expect(await doCaio({ competencia: '2026-07' })).toEqual([])
  const partes = vi.spyOn(servidor.trabalhos, 'partesPara').mockReturnValue(2)
  onTestFinished(() => partes.mockRestore())
  const avulso = { motivo: 'correcao' as const, de: '2026-06-08', ate: '2026-06-30' }
  // Between the 8th and the end of the contract on the 10th there is one shift, on the 9th. The
  // result must hold with the work split in two as well.
  expect(await doCaio({ competencia: '2026-06', pessoasIds: ['caio'], avulso })).toEqual([['VELHA', 1]])
})

test('com a passagem de julho já gravada, o pedido de junho divide-se pelos cartões e congela a tarifa de junho', async () => {
  await entrarNoTeste(servidor, 'RH')
  // 5.00 is the current fare and 4.70 applied up to 30 June, so a June order has to look in
  // `anteriores`.
  const passagem = (id: string, sistema: string) => ({
    id,
    nome: id,
    modo: 'onibus',
    sistema,
    valorCentavos: 5_00,
    anteriores: [{ campo: 'valorCentavos', ate: '2026-06-30', valor: 4_70 }],
  })
  const taxa = { desde: '2026-01-01', pct: 3, condicao: '', fonte: '' }
  await gravar('config/dp', {
    tarifasVT: [passagem('onibus', 'riocard'), passagem('vlt', 'jae')],
    taxasDasOperadorasVT: ['riocard', 'jae'].map(sistema => ({ ...taxa, id: sistema, sistema })),
  })
  await gravar('empresas/e3', { nome: 'Gama', cnpj: '11444777000161' })
  // The leg carries no fare of its own and points to the table. Two trips at 4.70 make 9.40 per
  // shift.
  const trecho = (tarifaId: string) => ({ id: tarifaId, modo: 'onibus', tarifaId, tarifaCentavos: 0, viagensDia: 2 })
  const cartoes = ['riocard', 'jae'].map(operadora => ({ id: operadora, operadora, numero: '1234567890' }))
  await admitir('caio', '39053344705', {
    empresaId: 'e3',
    valeTransporte: { trechos: [trecho('onibus'), trecho('vlt')], cartoes },
  })
  const { ids } = await montar({ empresaId: 'e3' })
  const pedidos = await Promise.all(ids.map(ler))
  // Each leg goes to the card of its own system, which gives two orders of 15 × 9.40 = 141.00.
  expect(pedidos.map(({ operadora, totais }) => [operadora, totais.totalCentavos]).sort()).toEqual([
    ['jae', 15 * 9_40],
    ['riocard', 15 * 9_40],
  ])
  const { totaisDeHoje } = await previa({ pedidoId: ids[0]! })
  // The fee is 3% of 141.00, that is 4.23.
  expect(totaisDeHoje).toMatchObject({ totalCentavos: 141_00, taxaCentavos: 4_23 })
  expect(await agir(ids[0]!, 'congelar')).toBe('ok')
  // What the draft showed is what gets frozen.
  expect((await ler(ids[0]!)).totais).toEqual(totaisDeHoje)
  // The frozen table holds June's fare as its value and drops the history, so a later reading does
  // not need to work out which fare applied.
  const congeladas = await banco.ler<LinhasDoPedido>(`${RAIZ}/${LINHAS_DOS_PEDIDOS}/${ids[0]}`)
  expect(congeladas?.tabela.map(({ valorCentavos, anteriores }) => [valorCentavos, anteriores])).toEqual([
    [4_70, undefined],
    [4_70, undefined],
  ])
})
