/*
 * Runs the publication of accountant values end to end against a test server: drafts, publishing,
 * approval, undoing, the field lock and the daily routine. abrirCliente creates a fresh
 * environment and returns signed-in callers plus shortcuts; comATrava goes further and gets a
 * baseline approved, so the lock is on. Tests act through those callers and read the stored
 * records back. Some effects arrive through triggers, so tests wait for servidor.gatilhos before
 * reading them. The clock starts on 26 November 2026, and the months in the expectations follow
 * from it.
 */
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { consultarBaseNaData } from '@/data/base/consulta'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, somarDias, somarMeses, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { baseComOContador } from '@/data/contador/linhasPublicadas'
import { marcaDoAmbiente, valoresPublicados } from '@/data/contador/servidor/publicados'
import { escoposEmJogo } from '@/data/contador/vigencia'
import { type ComPassado, naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { retencoesComALei } from '@/faturamento/retencoes/lei/compararComALei'
import type { Contrato } from '@/faturamento/tipos'
import { admitir, type ContaDeTeste, criarConta, ligarACentral, vincularContador } from '../../paraTestes'
import { chaveDoCatalogo } from '../chaves'
import { chaveDaMudanca } from '../lote'
import type { DivergenciaDaCentral, ItemDoLote, MudancaDesdeAImportacao } from '../tipos'

// Os 4,65 % do contrato "a" só são os da lei até 2026; depois, seriam mais uma exceção.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-11-26T15:00:00Z') })
afterAll(() => vi.useRealTimers())

/**
 * One server serves the whole file; isolation comes from each client having its own orgId.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RECUSADA = { code: 'permission-denied' }
const MOTIVO = 'Conferido com o contrato assinado.'
const INSS = 'retencao.sofre.inss'
const ISS = 'retencao.sofre.iss'
const PCC = 'retencao.csrf.aliquota_total'
const REGIME = 'cnpj.regime_tributario'
/**
 * Each contract plays a part: a uses the 2026 rate, b has an exception of 3%, isento has no
 * retention fields, suspenso is not among the open ones and alheio belongs to another company.
 */
const CONTRATOS = {
  a: { retencoes: { inssRetido: true, pccRetido: true, pccPct: 4.65 } },
  b: { retencoes: { inssRetido: true, pccRetido: true, pccPct: 3 } },
  isento: {},
  suspenso: { status: 'Suspenso' },
  alheio: { empresaId: 'norte' },
}

let clientes = 0

async function abrirCliente(contratos: Record<string, object> = CONTRATOS) {
  const orgId = `cliente-${++clientes}`
  const raiz = `orgs/${orgId}`
  await ligarACentral(servidor, orgId)
  // fiscal.regime and regimeTributario disagree here: the first test expects the import to read
  // mei while the record keeps both.
  const fiscal = { regime: 'mei' }
  await banco.gravar(`${raiz}/empresas/sul`, {
    nome: 'Sul',
    regimeTributario: 'simples',
    cnaePreponderante: '8011-1/01',
    fiscal,
  })
  // The contract's own fields come last, so suspenso and alheio override the default status and
  // company.
  for (const [id, contrato] of Object.entries(contratos))
    await banco.gravar(`${raiz}/contratos/${id}`, { numero: id, status: 'Ativo', empresaId: 'sul', ...contrato })

  async function entrar({ email, senha }: ContaDeTeste, ehContador: boolean) {
    const { nuvem } = new PaginaDeTeste(servidor.endereco, { privada: true })
    onTestFinished(() => nuvem.fechar())
    await nuvem.autenticacao.entrar(email, senha)
    if (ehContador) await admitir(servidor, nuvem, orgId)
    // Adds orgId to each request and sets the function's real types aside, so tests can also send
    // input that is to be refused.
    const chamar = (nome: string, pedido: object) =>
      (noServidor(`contabil${nome}`, { nuvem }) as unknown as (pedido: object) => Promise<Record<string, never>>)({
        orgId,
        ...pedido,
      })
    // The caller is a function with nuvem attached, which lets a test write straight to the
    // database as that same signed-in user.
    return Object.assign(chamar, { nuvem })
  }
  const comPerfil = async (perfil: 'responsavel' | 'assistente', empresas = ['sul']) =>
    entrar(
      await vincularContador(servidor, orgId, { empresas, perfil, email: `${perfil}-${empresas}@${orgId}.example` }),
      true,
    )
  const dona = await criarConta(servidor, `admin@${orgId}.example`, { orgId })
  await banco.gravar(`${raiz}/usuarios/${dona.uid}`, { uid: dona.uid, nome: 'Dona', role: 'Admin', ativo: true })
  const [contador, admin] = await Promise.all([comPerfil('responsavel'), entrar(dona, false)])

  // resto is spread last and may replace any field of the item, such as escopo or vigencia. By
  // default the item is for company sul, from today with no end.
  const rascunhar = (loteId: string, chave: string, valor: unknown, resto: object = {}) =>
    contador('Rascunho', {
      acao: 'gravar',
      loteId,
      empresaId: 'sul',
      titulo: loteId,
      item: {
        chave,
        valor,
        unidade: chaveDoCatalogo(chave)?.unidade ?? 'tabela',
        escopo: { tipo: 'cnpj', id: 'sul' },
        vigencia: { inicio: hoje(), fim: null },
        ...resto,
      },
    })
  // Saves an imported item again as confirmed: same id, same value, now with a justification. The
  // new save also moves atualizadoEm forward, which semOQueSeDecidiuDepois compares.
  const conferir = (loteId: string, { id: itemId, ...item }: ItemDoLote) =>
    contador('Rascunho', {
      acao: 'gravar',
      loteId,
      empresaId: 'sul',
      titulo: 'x',
      itemId,
      item: { ...item, justificativa: MOTIVO },
    })
  // cientes carries the keys of the changes the administrator has seen. Without them, a baseline
  // whose records changed since the import returns mudancas and stays unpublished.
  const aprovar = (loteId: string, cientes?: string[]) => admin('DecidirLote', { loteId, decisao: 'aprovar', cientes })
  // Publicar doesn't publish a baseline at once: its origin sends it to the administrator, so the
  // lot is left waiting.
  async function enviarLinhaDeBase(): Promise<string> {
    const { loteId } = await contador('Rascunho', { acao: 'importar', empresaId: 'sul' })
    await contador('Publicar', { loteId })
    return loteId!
  }
  // Saves the draft and sends it in one step. The result may be aguardando_aprovacao, so tests
  // that need such a value applied call aprovar after it.
  async function publicar(...item: Parameters<typeof rascunhar>) {
    await rascunhar(...item)
    return (await contador('Publicar', { loteId: item[0] })).situacao
  }
  const ler = async (caminho: string) =>
    (await banco.ler<Record<string, Record<string, unknown>>>(`${raiz}/${caminho}`))!
  return {
    orgId,
    raiz,
    contador,
    admin,
    comPerfil,
    rascunhar,
    conferir,
    aprovar,
    enviarLinhaDeBase,
    publicar,
    ler,
    retencoes: async (id: string) => (await ler(`contratos/${id}`)).retencoes,
    async virarAChave(nome: 'Ativar' | 'Desligar') {
      await admin(nome, { confirmacao: nome })
      await servidor.gatilhos.esperar()
    },
  }
}

/**
 * Clears fiscal as well, since fiscal.regime would otherwise keep mei ahead of presumido.
 */
async function abrirPresumido(contratos?: Record<string, object>) {
  const cliente = await abrirCliente(contratos)
  await banco.atualizar(`${cliente.raiz}/empresas/sul`, { regimeTributario: 'presumido', fiscal: {} })
  return cliente
}

/**
 * No record changes between the import and the approval, so it passes on the first try, without
 * cientes.
 */
async function comATrava() {
  const cliente = await abrirCliente()
  await cliente.aprovar(await cliente.enviarLinhaDeBase())
  return cliente
}

const doContrato = (id: string) => ({ escopo: { tipo: 'contrato', id } })

test('a linha de base herda o que há, pergunta pelo que mudou e liga a trava sem mexer em nada', async () => {
  const { orgId, raiz, admin, contador, aprovar, enviarLinhaDeBase, ler, retencoes, publicar } = await abrirCliente()
  // The draft is saved; what fails is Publicar, because planejar wants a published baseline before
  // a manual lot touches this key.
  await expect(publicar('cedo', INSS, false)).rejects.toThrow('Publique antes a linha de base')
  const loteId = await enviarLinhaDeBase()
  const itens = await banco.buscar<ItemDoLote>(`${raiz}/contabil_lotes/${loteId}/itens`)
  const de = (chave: string) => itens.filter(um => um.chave === chave).map(um => `${um.escopo.id} ${um.valor}`)
  // Company sul retains INSS, so a and b need no item and isento becomes the exception. For PCC,
  // 3% is stored as 30000 and only b appears: the 4.65% of a is the law's rate in 2026.
  expect([de(REGIME), de(INSS).sort(), de(PCC)]).toEqual([['sul mei'], ['isento false', 'sul true'], ['b 30000']])
  expect(await admin('PreviaImpacto', { loteId })).toMatchObject({
    porAlcance: { contratos: { mudam: 0 } },
    impedimentos: [],
  })
  await expect(contador('DecidirLote', { loteId, decisao: 'aprovar' })).rejects.toMatchObject(RECUSADA)

  // A change after the import makes the first approval return the difference instead of
  // publishing; trava is still false then. Resending the keys accepts it.
  await banco.atualizar(`${raiz}/contratos/a`, { 'retencoes.inssRetido': false })
  const mudancas = (await aprovar(loteId)).mudancas! as MudancaDesdeAImportacao[]
  expect(mudancas).toMatchObject([{ docId: 'a', campo: 'retencoes.inssRetido', naImportacao: true, agora: false }])
  expect((await marcaDoAmbiente(banco, orgId)).trava).toBe(false)
  await aprovar(loteId, mudancas.map(chaveDaMudanca))

  expect(await marcaDoAmbiente(banco, orgId)).toMatchObject({ trava: true, sequencia: 1 })
  // Contract a is back to inssRetido true: the imported value prevails over the change made in
  // between. isento still has no retencoes, since an inherited false adds no field to it.
  for (const id of ['a', 'b'] as const) expect(await retencoes(id)).toEqual(CONTRATOS[id].retencoes)
  expect(await retencoes('isento')).toBeUndefined()
  expect(await ler('empresas/sul')).toMatchObject({
    regimeTributario: 'simples',
    cnaePreponderante: '8011-1/01',
    fiscal: { regime: 'mei' },
    gerenciadoPelaCentral: { regimeTributario: { estado: 'herdado' } },
  })
})

test('com a trava, nem o Admin nem o código do servidor mudam os campos; os selos, nunca', async () => {
  const { raiz, admin, virarAChave } = await comATrava()
  const daPagina = (campos: Record<string, unknown>) =>
    atualizarDocumento(documentoPorCaminho(admin.nuvem.banco, `${raiz}/empresas/sul`), campos)
  // fiscal {} counts as a change because it would erase fiscal.regime.
  for (const campos of [{ regimeTributario: 'real' }, { fiscal: {} }, { 'esocial.fpas': '507' }])
    await expect(daPagina(campos)).rejects.toMatchObject(RECUSADA)
  // Written through the server's own database handle, so the lock isn't just a rule for pages.
  await expect(banco.atualizar(`${raiz}/contratos/a`, { 'retencoes.seguirLei.pccPct': true })).rejects.toMatchObject(
    RECUSADA,
  )
  await expect(banco.gravar(`${raiz}/propostas/nova`, { regime: 'real' })).rejects.toMatchObject(RECUSADA)
  // The lock works by field: this write to the same document goes through.
  await daPagina({ fap: 1.5 })

  await virarAChave('Desligar')
  await daPagina({ regimeTributario: 'real' })
  for (const campos of [{ gerenciadoPelaCentral: {} }, { 'ajustesDaCentral.fap': true }])
    await expect(daPagina(campos)).rejects.toMatchObject(RECUSADA)
})

/** O que retém uma nota de R$ 10.000,00 deste contrato, numa cidade em que o ISS é de 5%. */
const notaDe = async ({ orgId, ler }: Awaited<ReturnType<typeof abrirCliente>>, contratoId: string) =>
  retencoesComALei(
    1_000_000,
    { ...(await ler(`contratos/${contratoId}`)), fiscal: { servicoId: 'limpeza' } } as unknown as Contrato,
    {
      centralLigada: true,
      competencia: '2026-11',
      config: lerServicosFiscais({
        baseFiscalAplicada: 4,
        servicos: [{ id: 'limpeza', nome: 'Limpeza', itemLc116: '07.10' }],
        municipios: [{ ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5 }],
      }),
      posto: { id: 'p', municipio: 'niteroi', uf: 'rj' } as Posto,
      empresa: (await ler('empresas/sul')) as unknown as Empresa,
      cliente: { tipoTomador: 'condominio', optanteSimples: false } as Cliente,
      fonte: baseComOContador(fonteDaBase(), await valoresPublicados(banco, orgId)),
    },
    { emissao: '2026-12-01', vencimento: '2026-12-20' },
  )

test('a linha de base de outro contador não desfaz o que o anterior decidiu: a fatura retém o mesmo', async () => {
  const cliente = await abrirPresumido()
  const { raiz, aprovar, enviarLinhaDeBase, publicar, contador, conferir } = cliente
  await aprovar(await enviarLinhaDeBase())
  const retido = async () => (await notaDe(cliente, 'a')).gravadas?.totalRetidoCentavos
  // On a note of 10,000.00, INSS at 11% is 1,100.00, ISS at 5% is 500.00 and PCC at 4.65% is
  // 465.00: 2,065.00 in total. Once ISS and PCC are turned off below, the INSS remains.
  expect(await retido()).toBe(206_500)
  // This baseline is imported before the two decisions below and approved after them, so its items
  // are older than what they could undo.
  const parada = await enviarLinhaDeBase()
  await publicar('iss', ISS, false)
  await publicar('pcc', 'retencao.sofre.pcc', false, doContrato('a'))
  expect(await retido()).toBe(110_000)
  // The two decisions changed the records, so they come back as mudancas and have to be
  // acknowledged. Even so, the older items give way in planejar.
  const mudancas = (await aprovar(parada)).mudancas! as MudancaDesdeAImportacao[]
  await aprovar(parada, mudancas.map(chaveDaMudanca))
  expect(await retido()).toBe(110_000)
  await aprovar(await enviarLinhaDeBase())
  expect(await retido()).toBe(110_000)

  const { loteId } = await contador('Rascunho', { acao: 'importar', empresaId: 'sul' })
  const itens = await banco.buscar<ItemDoLote>(`${raiz}/contabil_lotes/${loteId}/itens`)
  // Confirming each item turns it into a decision of the accountant. Once these are published
  // nothing inherited remains, hence the refusal of a further import.
  for (const item of itens) await conferir(loteId!, item)
  await contador('Publicar', { loteId })
  await aprovar(loteId!)
  await expect(enviarLinhaDeBase()).rejects.toThrow('não há o que importar')
})

const RETEM_ISS = { retencoes: { issRetido: true } }

test('o "Sim" que se confere na linha de base não acaba com o ISS do contrato que ninguém marcou', async () => {
  const contratos = { '014': RETEM_ISS, '022': RETEM_ISS, '030': {} }
  const cliente = await abrirPresumido(contratos)
  const { raiz, contador, aprovar, conferir } = cliente
  // Gives the ISS retained per contract, in cents, or undefined where the note has no such item,
  // which is how a lost retention would show.
  const issRetido = async () => {
    const notas = await Promise.all(Object.keys(contratos).map(id => notaDe(cliente, id)))
    return notas.map(({ gravadas }) => gravadas?.itens.find(({ id }) => id === 'iss')?.valorCentavos)
  }
  // 5% of 10,000.00 in the three contracts, including 030, which has no mark of its own.
  expect(await issRetido()).toEqual([500_00, 500_00, 500_00])
  const { loteId } = await contador('Rascunho', { acao: 'importar', empresaId: 'sul' })
  const itens = await banco.buscar<ItemDoLote>(`${raiz}/contabil_lotes/${loteId}/itens`)
  const daEmpresa = itens.find(({ chave, escopo }) => chave === ISS && escopo.tipo === 'cnpj')!
  expect(daEmpresa.valor).toBe(true)
  await conferir(loteId!, daEmpresa)
  await contador('Publicar', { loteId })
  await aprovar(loteId!)
  expect(await issRetido()).toEqual([500_00, 500_00, 500_00])
})

test('antes de se publicar, a prévia diz a que contrato o "Não" não chega, e o que fica como está noutro regime', async () => {
  const { contador, aprovar, enviarLinhaDeBase, publicar, rascunhar } = await abrirPresumido({
    '014': RETEM_ISS,
    '022': {},
    '030': {},
  })
  await aprovar(await enviarLinhaDeBase())
  const previa = async (loteId: string) => (await contador('PreviaImpacto', { loteId })).resumo
  await rascunhar('nao', ISS, false)
  // 014 got an inherited value of its own from the baseline, and that stands before the company's
  // No; 022 and 030 have none and aren't listed.
  expect(await previa('nao')).toContain('Não chega ao que já se herdou e ninguém conferiu: Contrato 014.')
  await publicar('pcc', 'retencao.sofre.pcc', true)
  await rascunhar('simples', REGIME, 'simples')
  expect(await previa('simples')).toContain('confira 1 valor em Retenções e em Contratos.')
})

test('publicar chega aos contratos em aberto e aos que vierem; o desfazer aprovado traz de volta', async () => {
  const { raiz, contador, aprovar, publicar, retencoes, ler } = await comATrava()
  expect(await publicar('iss', ISS, true)).toBe('publicado')
  await banco.gravar(`${raiz}/contratos/novo`, { status: 'Ativo', empresaId: 'sul' })
  const retemIss = () =>
    Promise.all(['a', 'novo', 'suspenso', 'alheio'].map(async id => (await retencoes(id))?.issRetido === true))
  await servidor.gatilhos.esperar()
  // In order: a, novo, suspenso, alheio. The suspended one gets the value when it is active again;
  // the other company's doesn't.
  expect(await retemIss()).toEqual([true, true, false, false])
  await banco.atualizar(`${raiz}/contratos/suspenso`, { status: 'Ativo' })
  await servidor.gatilhos.esperar()
  expect(await retemIss()).toEqual([true, true, true, false])

  // null on this key means following the law: pccPct disappears from b and seguirLei takes its
  // place.
  await publicar('lei', PCC, null, doContrato('b'))
  expect(await retencoes('b')).toEqual({
    inssRetido: true,
    pccRetido: true,
    issRetido: true,
    seguirLei: { pccPct: true },
  })
  for (const desfeito of ['iss', 'lei']) {
    const { loteId } = await contador('Desfazer', { loteId: desfeito, justificativa: MOTIVO })
    // The request alone changes nothing; the lot stays published until the administrator approves.
    expect((await ler(`contabil_lotes/${desfeito}`)).situacao).toBe('publicado')
    await aprovar(loteId!)
  }
  expect(await retemIss()).toEqual([false, false, false, false])
  expect(await retencoes('b')).toMatchObject({ pccPct: 3, seguirLei: {} })
  await expect(contador('Desfazer', { loteId: 'iss', justificativa: MOTIVO })).rejects.toThrow('lote publicado')
})

test('o contrato em que o contador manda reter PIS/COFINS/CSLL segue a lei do dia, até ele lhe pôr uma alíquota', async () => {
  const { raiz, publicar, ler } = await comATrava()
  await banco.gravar(`${raiz}/contratos/novo`, { status: 'Ativo', empresaId: 'sul', retencoes: { issPct: 5 } })
  await servidor.gatilhos.esperar()
  // The due date falls in 2027, when the law's rate gives 1 and not 4.65. After 30_000 is
  // published, the contract's own 3% wins over the law.
  const doContrato2027 = async () =>
    retencoesComALei(1_000_000, (await ler('contratos/novo')) as unknown as Contrato, null, {
      vencimento: '2027-02-10',
    }).gravadas?.itens.find(({ id }) => id === 'pcc')?.pct
  expect(await doContrato2027()).toBe(1)
  await publicar('aliquota', PCC, 30_000, doContrato('novo'))
  expect(await doContrato2027()).toBe(3)
})

test('o que se publica para um serviço ou um contrato não passa à outra empresa', async () => {
  const { orgId, raiz, publicar, retencoes } = await comATrava()
  // Both contracts have the same service but different companies, so matching by service alone
  // would reach both.
  for (const id of ['a', 'alheio'])
    await banco.atualizar(`${raiz}/contratos/${id}`, { fiscal: { servicoId: 'escolta' } })
  await publicar('servico', PCC, 20_000, { escopo: { tipo: 'servico', id: 'escolta' } })
  await publicar('contrato', ISS, true, doContrato('b'))
  // Moving b to norte leaves behind the value published for it while it belonged to sul.
  await banco.atualizar(`${raiz}/contratos/b`, { empresaId: 'norte' })
  await servidor.gatilhos.esperar()
  expect(await retencoes('a')).toMatchObject({ pccPct: 2 })
  expect(await retencoes('alheio')).toBeUndefined()
  expect(await retencoes('b')).not.toHaveProperty('issRetido')

  // With an empty base the answer can come only from published values: sul finds one, norte gets
  // pendente.
  const base = baseComOContador({ linhas: [], definicoes: {} }, await valoresPublicados(banco, orgId))
  const naFatura = (empresa: string) =>
    consultarBaseNaData(PCC, hoje(), base, { escopos: escoposEmJogo(empresa, 'escolta') })
  expect([naFatura('sul').tipo, naFatura('norte').tipo]).toEqual(['valor', 'pendente'])
})

test('o regime e a aprovação dupla esperam o Admin, que pode devolver; o valor futuro espera o dia', async () => {
  const { orgId, raiz, admin, aprovar, contador, publicar, rascunhar, ler } = await comATrava()
  expect(await publicar('regime', REGIME, 'real')).toBe('aguardando_aprovacao')
  await expect(rascunhar('regime', REGIME, 'presumido')).rejects.toThrow('só um rascunho pode mudar')
  // Refusing returns the lot to draft, which is what lets the same id be saved and sent again on
  // the next line.
  await admin('DecidirLote', { loteId: 'regime', decisao: 'recusar', motivo: MOTIVO })
  await publicar('regime', REGIME, 'presumido')
  await aprovar('regime')
  expect(await ler('empresas/sul')).toMatchObject({ regimeTributario: 'presumido', fiscal: {} })
  // toMatchObject accepts extra keys inside {}, so this stricter check is what shows fiscal.regime
  // is gone.
  expect((await ler('empresas/sul')).fiscal).toEqual({})

  await publicar('fpas', 'cnpj.fpas', '507', { vigencia: { inicio: somarDias(hoje(), 2) } })
  expect((await ler('empresas/sul')).esocial).toBeUndefined()
  const [futuro] = await banco.buscar(`${raiz}/contabil_valores`, { filtros: [['loteId', '==', 'fpas']] })
  // Moves the stored dates instead of the clock, then runs the daily routine as if that day had
  // come.
  async function virarODia(vigencia: object) {
    await banco.atualizar(`${raiz}/contabil_valores/${futuro!.id}`, { vigencia })
    await servidor.rotinas.rodar('valoresDoDia', orgId)
    return (await ler('empresas/sul')).esocial?.fpas
  }
  expect(await virarODia({ inicio: hoje(), fim: null })).toBe('507')
  expect(await virarODia({ inicio: '2020-01-01', fim: somarDias(hoje(), -1) })).toBeUndefined()

  await banco.mesclar(`${raiz}/contabil_config/geral`, { duplaAprovacao: true })
  expect(await publicar('inss', INSS, false)).toBe('aguardando_aprovacao')
  // Closing the current month blocks approval because the plan is checked again at that moment,
  // not just when the lot is sent.
  await banco.gravar(`${raiz}/contabil_fechamentos/sul`, { empresaId: 'sul', competencia: hoje().slice(0, 7) })
  await expect(aprovar('inss')).rejects.toThrow('está fechado')
  await expect(contador('Desfazer', { loteId: 'regime', justificativa: MOTIVO })).rejects.toThrow('está fechado')
})

test('a empresa muda desde o dia que o contador diz, e desfazer devolve-lhe os mesmos meses', async () => {
  const { raiz, admin, contador, aprovar, publicar, ler } = await comATrava()
  // With today on 2026-11-26 these are 2026-09-15 and 2026-10-15, so the regime starting on
  // 2026-10-01 falls between them.
  const [antes, passado] = [-2, -1].map(meses => `${somarMeses(hoje(), meses).slice(0, 7)}-15`) as [Dia, Dia]
  const regimes = async () => {
    const empresa = (await ler('empresas/sul')) as ComPassado & { regimeTributario?: unknown }
    return [antes, passado, hoje()].map(dia => naData(empresa, dia).regimeTributario)
  }
  await publicar('regime', REGIME, 'presumido', { vigencia: { inicio: `${passado.slice(0, 7)}-01`, fim: null } })
  const { resumo } = await admin('PreviaImpacto', { loteId: 'regime' })
  expect(resumo).toContain('muda também o que valia desde 10/2026')
  await aprovar('regime')
  expect(await regimes()).toEqual(['simples', 'presumido', 'presumido'])
  // Quem tinha a ficha aberta desde antes da publicação corrigia os meses de então por baixo da trava.
  const deAntes = { regimeTributario: 'real', valeDesde: antes, viu: [{ campo: 'regimeTributario', valor: 'simples' }] }
  await expect(
    atualizarDocumento(documentoPorCaminho(admin.nuvem.banco, `${raiz}/empresas/sul`), deAntes),
  ).rejects.toMatchObject(RECUSADA)
  await aprovar((await contador('Desfazer', { loteId: 'regime', justificativa: MOTIVO })).loteId!)
  expect(await regimes()).toEqual(['simples', 'simples', 'simples'])
})

// Each act reads 'regime from until', in months counted from the current one, or 'desfazer n',
// where n is the position of an earlier act. Expected values are for months -2, -1 and 0. In
// 'corrigir só um mês', real runs from September and presumido covers October alone, giving real,
// presumido, real.
test.each([
  ['corrigir só o dia de um valor', ['presumido 0', 'presumido -1'], ['simples', 'presumido', 'presumido']],
  ['desfazer um por engano', ['real -2', 'presumido 0', 'simples -1', 'desfazer 2'], ['real', 'real', 'presumido']],
  ['corrigir só um mês', ['real -2', 'presumido -1 -1'], ['real', 'presumido', 'real']],
  ['corrigir um de dois meses', ['real -2 -1', 'simples -2 -2'], ['simples', 'real', 'simples']],
  ['desfazer a correção de um mês', ['real -2', 'presumido -1 -1', 'desfazer 1'], ['real', 'real', 'real']],
  ['desfazer um que já deu lugar', ['real -2', 'presumido 0', 'desfazer 0'], ['simples', 'simples', 'presumido']],
])('cada mês fica com o que o contador publicou para ele: %s', async (_, atos, esperado) => {
  const { contador, aprovar, publicar, ler } = await comATrava()
  const mes = (n: unknown) => somarMeses(hoje(), Number(n)).slice(0, 7)
  for (const [i, ato] of atos.entries()) {
    // In an undo, de is the position of an earlier act, which is also its lot id; the vigencia
    // computed below isn't used then.
    const [regime = '', de, ate] = ato.split(' ')
    const vigencia = { inicio: `${mes(de)}-01`, fim: ate ? ultimoDiaDoMes(mes(ate)) : null }
    if (regime === 'desfazer') await contador('Desfazer', { loteId: de, justificativa: MOTIVO })
    else await publicar(`${i}`, REGIME, regime, { vigencia })
    // A regime lot waits for approval, as does an undo, so each act is approved before the next
    // begins.
    await aprovar(regime === 'desfazer' ? `desfazer__${de}` : `${i}`)
    await servidor.gatilhos.esperar()
  }
  const empresa = (await ler('empresas/sul')) as ComPassado & { regimeTributario?: unknown }
  expect([-2, -1, 0].map(n => naData(empresa, `${mes(n)}-15`).regimeTributario)).toEqual(esperado)
})

test('o valor de um só mês, publicado antes de ele chegar, não muda os meses que já passaram', async () => {
  const { orgId, aprovar, publicar, ler } = await comATrava()
  // The clock is shared by the tests in this file, so it is put back when this one ends.
  const agora = new Date()
  onTestFinished(() => void vi.setSystemTime(agora))
  const seguinte = `${somarMeses(hoje(), 1).slice(0, 7)}-01`
  // On 2026-11-26 this gives real from 2026-09-26, presumido for December only and simples from
  // 2027-01-01. All three are published before December arrives.
  const vigencias = {
    real: { inicio: somarMeses(hoje(), -2), fim: null },
    presumido: { inicio: seguinte, fim: ultimoDiaDoMes(seguinte.slice(0, 7)) },
    simples: { inicio: somarMeses(seguinte, 1), fim: null },
  }
  for (const [regime, vigencia] of Object.entries(vigencias)) {
    await publicar(regime, REGIME, regime, { vigencia })
    await aprovar(regime)
    await servidor.gatilhos.esperar()
  }
  // Five minutes into 2026-12-01 at UTC-3. The routine then switches to presumido, and 30 November
  // still reads as real.
  vi.setSystemTime(new Date(`${seguinte}T00:05:00-03:00`))
  await servidor.rotinas.rodar('valoresDoDia', orgId)
  const empresa = (await ler('empresas/sul')) as ComPassado & { regimeTributario?: unknown }
  const regimes = [somarDias(seguinte, -1), seguinte].map(dia => naData(empresa, dia).regimeTributario)
  expect(regimes).toEqual(['real', 'presumido'])
})

test('o servidor repete cada conferência e não confia na empresa do pedido', async () => {
  const { comPerfil, publicar, rascunhar } = await comATrava()
  // Each case gives a key, a value and part of the expected refusal. They can share lot x because
  // none of them gets saved. Percentages are integers where 1_000_000 is 100%, so 1_000_001 is
  // over the limit, and the text '4,65' isn't a percentage at all.
  const casos: [chave: string, valor: unknown, frase: string, resto?: object][] = [
    [REGIME, 'arbitrado', 'Escolha um dos valores'],
    ['cnpj.fpas', '51', 'Digite os 3 números'],
    ['cnpj.simples.aliquota_efetiva', 1_000_001, 'Acima do máximo'],
    ['cnpj.simples.aliquota_efetiva', '4,65', 'não é um percentual'],
    ['retencao.inss.aliquota', 10, 'não é publicada pelo contador'],
    ['contabil.depara.clientes', { conta_do_escritorio: '1' }, 'escolha a natureza'],
    [INSS, true, 'não é desta empresa', doContrato('alheio')],
    [INSS, true, 'para este alcance', { escopo: { tipo: 'cnpj', id: 'norte' } }],
    [INSS, true, 'O endereço da fonte', { fonte: { url: 'javascript:alert(1)' } }],
  ]
  for (const [chave, valor, frase, resto] of casos)
    await expect(rascunhar('x', chave, valor, resto)).rejects.toThrow(frase)
  // A draft may hold null; the refusal comes from Publicar.
  await expect(publicar('vazio', INSS, null)).rejects.toThrow('Preencha o valor.')

  await rascunhar('pronto', INSS, false)
  const [assistente, deOutra] = await Promise.all([comPerfil('assistente'), comPerfil('responsavel', ['norte'])])
  await expect(assistente('Publicar', { loteId: 'pronto' })).rejects.toMatchObject(RECUSADA)
  // One request body fits the four functions; the company of the lot is what refuses them, since
  // deOutra serves norte only.
  for (const nome of ['Publicar', 'PreviaImpacto', 'Desfazer', 'Rascunho'])
    await expect(deOutra(nome, { loteId: 'pronto', acao: 'descartar', justificativa: MOTIVO })).rejects.toMatchObject(
      RECUSADA,
    )
})

test('desligada, congela; religada, a trava volta quando nada difere ou o contador aceita', async () => {
  const { orgId, raiz, contador, virarAChave, ler, publicar } = await comATrava()
  const selo = async () => (await ler('contratos/a')).gerenciadoPelaCentral?.retencoes__inssRetido
  await virarAChave('Desligar')
  expect(await selo()).toMatchObject({ estado: 'congelado' })
  // Nothing was changed while it was off, so switching on restores the lock at once and the seal
  // goes back from congelado to herdado.
  await virarAChave('Ativar')
  expect(await marcaDoAmbiente(banco, orgId)).toMatchObject({ trava: true, motivo: 'trava-religada' })
  expect(await selo()).toMatchObject({ estado: 'herdado' })

  await virarAChave('Desligar')
  for (const id of ['a', 'b']) await banco.atualizar(`${raiz}/contratos/${id}`, { 'retencoes.inssRetido': false })
  await virarAChave('Ativar')
  // Publishing false for b matches what its record holds, which settles that difference; a still
  // differs and keeps the lock off.
  await publicar('b', INSS, false, doContrato('b'))
  await servidor.gatilhos.esperar()
  expect(await marcaDoAmbiente(banco, orgId)).toMatchObject({ trava: false, motivo: 'religada-com-divergencia' })
  const divergencias = await banco.buscar<DivergenciaDaCentral>(`${raiz}/contabil_divergencias`)
  expect(divergencias).toMatchObject([
    { situacao: 'aberta', resumo: 'Contrato a — Retém INSS: publicado Sim, encontrado Não' },
    { situacao: 'resolvida' },
  ])

  // Accepting keeps the false found in contract a and marks it in ajustesDaCentral; with no open
  // difference left, the lock returns.
  await contador('AnalisarDivergencia', { divergenciaId: divergencias[0]!.id, acao: 'aceitar', justificativa: MOTIVO })
  await servidor.gatilhos.esperar()
  await servidor.rotinas.rodar('valoresDoDia', orgId)
  expect((await marcaDoAmbiente(banco, orgId)).trava).toBe(true)
  expect(await ler('contratos/a')).toMatchObject({
    retencoes: { inssRetido: false },
    ajustesDaCentral: { retencoes__inssRetido: true },
  })
})

test('o valor que começa com o servidor parado entra na volta dele, também sem a trava', async () => {
  const { orgId, raiz, virarAChave, ler, publicar } = await comATrava()
  await virarAChave('Desligar')
  await banco.atualizar(`${raiz}/contratos/a`, { 'retencoes.inssRetido': false })
  await virarAChave('Ativar')
  expect((await marcaDoAmbiente(banco, orgId)).trava).toBe(false)
  await publicar('fpas', 'cnpj.fpas', '507', { vigencia: { inicio: somarDias(hoje(), 2) } })
  await servidor.gatilhos.esperar()
  const [futuro] = await banco.buscar(`${raiz}/contabil_valores`, { filtros: [['loteId', '==', 'fpas']] })
  await banco.atualizar(`${raiz}/contabil_valores/${futuro!.id}`, { vigencia: { inicio: somarDias(hoje(), -2) } })
  const voltar = async (parado: number) => {
    // Records when the routine last ran. The value started two days ago: a last run two days ago
    // had already covered that day, so nothing happens; with three days, the start falls in the
    // gap and 507 is applied.
    const feita = Date.parse(`${somarDias(hoje(), -parado)}T00:05:00-03:00`)
    await banco.gravar(`${raiz}/vezes_das_rotinas/valoresDoDia`, { feita })
    await servidor.rotinas.rodar('valoresDoDia', orgId)
    return (await ler('empresas/sul')).esocial?.fpas
  }
  expect(await voltar(2)).toBeUndefined()
  expect(await voltar(3)).toBe('507')
})

test('o contrato mexido sem a trava e suspenso até ela voltar recebe os valores ao reabrir', async () => {
  const { orgId, raiz, virarAChave, ler, publicar } = await comATrava()
  const mudar = async (id: string, campos: object) => {
    await banco.atualizar(`${raiz}/contratos/${id}`, campos)
    await servidor.gatilhos.esperar()
  }
  await virarAChave('Desligar')
  for (const id of ['a', 'b']) await mudar(id, { 'retencoes.inssRetido': false })
  // Suspending a takes it out of the open records while it still differs, so it doesn't hold the
  // lock back later.
  await mudar('a', { status: 'Suspenso' })
  await virarAChave('Ativar')
  // Este ganha um selo novo, e só então é mexido de novo.
  await publicar('b', INSS, true, doContrato('isento'))
  await mudar('isento', { 'retencoes.inssRetido': false, status: 'Suspenso' })
  // b goes back to the published value, which removes the last difference among open contracts,
  // and the lock is on after the routine.
  await mudar('b', { 'retencoes.inssRetido': true })
  await servidor.rotinas.rodar('valoresDoDia', orgId)
  expect((await marcaDoAmbiente(banco, orgId)).trava).toBe(true)

  // On reopening, each contract gets true again: a from the baseline, with state herdado, and
  // isento from its own publication.
  for (const [id, estado] of Object.entries({ a: 'herdado', isento: 'publicado' })) {
    await mudar(id, { status: 'Ativo' })
    expect(await ler(`contratos/${id}`), id).toMatchObject({
      retencoes: { inssRetido: true },
      gerenciadoPelaCentral: { retencoes__inssRetido: { estado } },
    })
  }
})
